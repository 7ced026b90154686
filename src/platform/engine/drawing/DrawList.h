// What one picture consists of: gathered first, then sorted, sent to the GPU in one piece and drawn.
#pragma once

#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/Mesh.h"
#include "platform/engine/drawing/QuadStream.h"

namespace engine {

class DrawList {
public:
    // Where a block lies in what goes to the GPU.
    using Place = unsigned;

    struct Drawing {
        Mesh* mesh = nullptr; // null: quads of the stream
        int part = 0;         // the sub-mesh, or the first quad
        int count = 0;        // of quads
        const MaterialLook* look = nullptr;
        Texture* lightmap = nullptr;
        int shadowTaps = 0; // how often it looks at the shadow map
        Place object = 0;
        Place bones = 0; // for skinned materials
        Place material = 0, hull = 0;
        bool isMirrored = false;
    };

    DrawList();
    ~DrawList();

    void clear();
    Place add(const ObjectBlock& block) { return append(&block, sizeof block); }
    Place add(const BonesBlock& block) { return append(&block, sizeof block); }
    // Fills in what comes from the material, which may not change before the list is drawn. The distance from the
    // camera decides the order within a queue: near things first, see-through ones last.
    void add(Drawing drawing, const Material& material, float distance);
    void addShadow(Drawing drawing, const Material& material);
    QuadStream& quads() { return quads_; }

    void upload();
    void drawShadows(const FrameBlock& frame);
    void draw(const FrameBlock& frame);

private:
    struct Entry {
        std::uint64_t order;
        std::uint32_t drawing;
    };

    Place append(const void* block, size_t size);
    void takeLook(Drawing& drawing, const Material& material);
    void startPass(const FrameBlock& frame);
    void bindBlock(unsigned input, Place place, size_t size);
    void drawOnce(const Drawing& drawing, const gpu::DrawState& state, Place material);

    std::vector<std::uint8_t> blocks_;
    std::vector<Drawing> drawings_, shadows_;
    std::vector<Entry> entries_;
    QuadStream quads_;
    unsigned serial_ = 0; // tells which blocks of materials are in the list
    unsigned blockBuffer_ = 0, frameBuffer_ = 0;
    unsigned alignment_ = 256;
    std::array<Place, 4> bound_{}; // by input
};

} // namespace engine
