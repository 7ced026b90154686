// Draws the windows over the finished picture.
#pragma once

#include "platform/engine/drawing/Surface.h"

#include <memory>

struct ImDrawData;
struct ImFontAtlas;

namespace panels {

class PanelPainter {
public:
    void takeLetters(ImFontAtlas& letters); // after they were made anew
    // The next drawing has the game's picture in the upper left corner, at that part of its size.
    void addGame(float part);
    void draw(const ImDrawData& windows);

private:
    void start();
    void shrinkGame();

    unsigned program_ = 0, array_ = 0, corners_ = 0, indices_ = 0, letters_ = 0;
    int size_ = -1; // of the screen, in the program
    std::unique_ptr<engine::Surface> game_;
    bool hasGame_ = false;
};

} // namespace panels
