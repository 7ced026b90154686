// The picture that the player sees. It is drawn into a surface of our own and copied to the window at the end of the
// frame, so that it is the same with a window and without, keeps its content, and can be read at any time.
#pragma once

#include "platform/engine/drawing/Surface.h"

#include <string>

struct SDL_Window;

namespace engine::Display {

struct Settings {
    std::string title;
    int width = 1080, height = 1920; // of the picture in pixels; a window is never larger than the screen
    int samples = 4;                 // for smooth edges; 1: none
    bool visible = true;             // false: no window, also where there is a screen; the first call decides
};

// Makes the graphics context, which then lasts as long as the process, and a window if there is a screen; without one
// all works alike, only nobody sees it. Later calls change title, size and samples. A failure is an
// InvalidOperationError.
void open(const Settings& settings);
bool isOpen();

// In pixels, now.
int width();
int height();
void resize(int width, int height);

const Surface& surface();
SDL_Window* window();               // null when nobody sees it
void setIcon(const Image& picture); // in the desktop's task bar

// Shows the finished picture.
void present();

// The picture as it stands, and as a PNG file.
Image picture();
QuenCore::Bytes png();

} // namespace engine::Display
