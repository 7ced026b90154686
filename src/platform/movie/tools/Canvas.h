// A picture in memory that the graphics card draws into, without a window.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class Canvas {
public:
    Canvas(int width, int height);
    ~Canvas();
    Canvas(const Canvas&) = delete;

    int width() const { return width_; }
    int height() const { return height_; }
    void clear(float r, float g, float b, float a);
    std::vector<std::uint8_t> pixels() const; // r, g, b, a; the upper left one first
    void save(const std::string& path) const;

private:
    int width_, height_;
    unsigned framebuffer_ = 0, color_ = 0, stencil_ = 0;
};
