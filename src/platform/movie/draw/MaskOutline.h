// What a mask looks like on the screen. A single figure is cut into convex parts, and what it masks is drawn once in
// each: that is cheaper than the stencil, and the edges are smooth.
#pragma once

#include "platform/movie/Geometry.h"

#include <cstdint>
#include <vector>

namespace movie {

struct Figure;
struct Slices;

struct MaskOutline {
    static constexpr std::size_t kMostParts = 12;
    static constexpr int kMany = 1000;

    int figures = 0; // drawn; with several, or one that is no outline, `ends` doesn't count
    std::vector<Point> corners;
    std::vector<std::uint8_t> soft;  // whether the edge that starts at a corner is one of the figure's own
    std::vector<std::uint32_t> ends; // of each part, one past its last corner

    void clear();
    bool isSimple() const { return figures == 1 && !ends.empty(); }
    void add(const Figure& figure, const Matrix& matrix);
    void addUnknown() { figures = kMany; } // letters, pictures
    // Puts the corners from number `first` on, which have no matrix yet, into a sprite whose margins keep their size.
    void stretch(std::size_t first, const Slices& slices, const Matrix& matrix);
};

} // namespace movie
