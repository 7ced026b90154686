// Puts draw lists on whatever the graphics card draws into: a surface with a stencil.
#pragma once

#include "platform/movie/draw/Atlas.h"
#include "platform/movie/draw/DrawList.h"

#include <vector>

namespace movie {

class GpuPainter {
public:
    GpuPainter() = default; // the context may come later
    GpuPainter(const GpuPainter&) = delete;
    ~GpuPainter();

    // Draws over what is there, into `area`: pixels from the lower left corner. Takes the atlas' new letters and
    // gradients onto the card first.
    void draw(const DrawList& list, Atlas& atlas, const Rect& area);

private:
    void prepare();
    void upload(Atlas& atlas);
    void setPicture(const DrawCall& call);
    void setMask(const DrawCall& call);

    unsigned program_ = 0, array_ = 0, vertices_ = 0, indices_ = 0;
    int scale_ = -1, least_ = -1, multiply_ = -1, offset_ = -1, gray_ = -1, straight_ = -1;
    std::vector<unsigned> pages_;
};

} // namespace movie
