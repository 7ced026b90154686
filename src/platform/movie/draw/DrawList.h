// What one frame of the movie layer consists of: triangles in screen pixels, in drawing order, in as few calls as
// textures and masks allow.
#pragma once

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Texture.h"
#include "platform/movie/Color.h"
#include "platform/movie/Geometry.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace movie {

struct Vertex {
    float x, y;          // pixels of the target, from its upper left corner
    float u, v;          // shares of the texture, from its upper left corner
    std::uint32_t color; // packed
};

// How masks use the stencil: what a mask covers counts one up, what it masks is drawn where the count has its depth.
enum class MaskStep : std::uint8_t { Draw, Enter, Leave };

struct DrawCall {
    engine::TexturePtr texture; // null: page `page` of the atlas
    int page = 0;
    Tone tone;                  // only for textures: everything else brings its final colours
    engine::gpu::Stencil marks; // of the game's own materials: what they leave and where they draw
    MaskStep step = MaskStep::Draw;
    std::uint8_t maskDepth = 0;
    std::uint32_t firstIndex = 0, indexCount = 0;
};

struct DrawList {
    // What one object has added to one call.
    struct Piece {
        Rect extent;
        std::uint32_t call;
        std::uint32_t firstIndex, indexCount;
        std::uint64_t look; // of the object and its place: differs when anything in it does
    };

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<DrawCall> calls;
    std::vector<Piece> pieces;

    void clear() {
        vertices.clear();
        indices.clear();
        calls.clear();
        pieces.clear();
    }
};

} // namespace movie
