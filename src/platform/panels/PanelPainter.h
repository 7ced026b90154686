// Draws the windows over the finished picture.
#pragma once

struct ImDrawData;
struct ImFontAtlas;

namespace panels {

class PanelPainter {
public:
    void takeLetters(ImFontAtlas& letters); // after they were made anew
    void draw(const ImDrawData& windows);

private:
    void start();

    unsigned program_ = 0, array_ = 0, corners_ = 0, indices_ = 0, letters_ = 0;
    int size_ = -1; // of the screen, in the program
};

} // namespace panels
