// Puts draw lists on whatever the graphics card draws into: a surface with a stencil.
#pragma once

#include "platform/movie/draw/Atlas.h"
#include "platform/movie/draw/DrawList.h"

#include <array>
#include <vector>

namespace movie {

class GpuPainter {
public:
    GpuPainter() = default; // the context may come later
    GpuPainter(const GpuPainter&) = delete;
    ~GpuPainter();

    // Takes a list to the card, with the letters and gradients that are new in the atlas.
    void load(const DrawList& list, Atlas& atlas);
    // Draws the list loaded last over what is there, into `area`: pixels from the lower left corner. With a part, only
    // what touches that, from its piece `first` on; the scissor area is the caller's.
    void draw(const DrawList& list, const Rect& area, const engine::gpu::Area* part = nullptr, std::size_t first = 0);

private:
    // One list on the card. Its memory is kept from list to list, as long as these are about as long.
    struct Buffers {
        unsigned array = 0, vertices = 0, indices = 0;
        std::size_t vertexBytes = 0, indexBytes = 0;
        void* drawn = nullptr; // the card tells by it that it needs the list no more
    };

    struct Program {
        unsigned id = 0;
        int scale = -1;
    };

    static Program makeProgram(const char* fragmentShader);
    void prepare();
    static void prepare(Buffers& buffers);
    void upload(Atlas& atlas);
    void drawIndices(std::uint32_t first, std::uint32_t count);
    void setPicture(const DrawCall& call);
    void setMask(const DrawCall& call);

    Program plain_, toned_;
    std::array<Buffers, 3> buffers_; // filled in turn: the card may still draw the lists before
    std::size_t loaded_ = 0;
    int least_ = -1, multiply_ = -1, offset_ = -1, gray_ = -1, straight_ = -1; // of the toned one
    std::vector<unsigned> pages_;
};

} // namespace movie
