// What the device tells: fingers, pointer, keys. Sampled at the start of a frame and the same until its end. Points are
// pixels from the lower left corner of the screen.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/engine/drawing/Image.h"

#include <span>
#include <string>

union SDL_Event;

namespace gestures {

using Point = engine::Vector2;

struct Touch {
    enum class Phase : std::uint8_t { Down, Move, Up, Cancel }; // cancelled: taken by the system

    int finger = 0; // stays the same while it is down; the main mouse button is a finger too
    Phase phase = Phase::Down;
    Point point;
};

// A letter or digit key is its character in lower case: Key('d').
struct Key {
    int code;
    constexpr explicit Key(int code) : code(code) {}
    bool operator==(const Key&) const = default;

    static const Key Escape, Return, Backspace, Space, Left, Right, Up, Down, Shift, Control, F1, F12;
};

namespace Input {

void start(); // joins the frame; once
// Takes part of the frame by hand, for tests and scripts.
void handle(const SDL_Event& event);
void sample();

// This frame's changes, oldest first. A finger's moves are merged into one.
std::span<const Touch> touches();
bool fingerDown(int index);
Point pointer(); // of the latest finger or the mouse; stays after its release

// Escape is also the phone's back key. While the screen keyboard is open, letters are typed and not pressed.
bool wentDown(Key key);
bool wentUp(Key key);
bool isHeld(Key key);
bool wentDown(int mouseButton); // 0 the main one, 1 the secondary one
bool isHeld(int mouseButton);
// How far the mouse's wheel has been turned, in notches; away from the player is more than 0. One notch is spread over
// some frames, so that whatever follows moves smoothly.
float wheel();
// "Mouse X", "Mouse Y": movement in this frame, in pixels; "Horizontal", "Vertical": arrow keys or A D S W, -1 to 1.
float axis(std::string_view name);

Point screenSize(); // pixels
bool isTouchDevice();
bool isMouse(); // whether the latest press came from a mouse

void setCursor(const engine::Image& picture, Point hotSpot); // an empty picture: the usual one
std::string clipboard();
void setClipboard(const std::string& text);

} // namespace Input

} // namespace gestures
