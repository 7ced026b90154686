// Walks a display tree and writes the draw list of a frame. Everything joins one call unless a picture of its own or a
// mask that is no simple outline comes between.
#pragma once

#include "platform/movie/draw/Clipper.h"
#include "platform/movie/draw/MaskOutline.h"

#include "core/FunctionRef.h"

namespace engine {
class Material;
}

namespace movie {

class DisplayObject;
class TextLayout;

class Painter {
public:
    Painter() : builder_(atlas_) {}

    DrawList& list() { return list_; }
    Atlas& atlas() { return atlas_; }

    // `scale`: of content that is neither stretched nor shrunk; texts that grow into place are drawn ready for it.
    void start(float width, float height, float scale);
    // The object with all that its place and look do to it.
    void draw(DisplayObject& object);

    // ---- for display objects that draw themselves
    // A material brings its colour, its picture and the stencil marks of its shader.
    void figure(MeshCache& cache, const Figure& figure, const Matrix& place = {},
                const engine::Material* material = nullptr);
    // `source` in shares of the texture.
    void picture(MeshCache& cache, const engine::TexturePtr& texture, const Rect& box, const Rect& source, bool snaps);

    struct Letters {
        Color color;
        Color edge;
        float edgeWidth = 0; // outside the letters, in their units; 0 = none
        int shown = -1;      // how many characters; negative = all
    };
    struct LetterCache : MeshCache {
        float scale = 0;  // for which the letters were drawn
        float wanted = 0; // at the last frame
    };
    void letters(LetterCache& cache, const TextLayout& layout, const Letters& look);

    // The same once more somewhere else, as far as it lies in `area`.
    void shifted(Point by, const Rect& area, QuenCore::FunctionRef<void()> draw);

    // Set while a stretched object whose margins keep their size draws its children; null afterwards.
    void setSlices(const Slices* slices) { state_.childSlices = slices; }
    // What the object being drawn leads to on the screen.
    const Matrix& matrix() const { return state_.matrix; }

private:
    struct State {
        Matrix matrix, outer; // of the object being drawn, and of its parent
        Tone tone;
        const Slices* slices = nullptr;      // of its parent
        const Slices* childSlices = nullptr; // its own
        Matrix place;                        // in its parent, where that has slices
        Rect visible;                        // nothing outside shows
    };

    void enter(const DisplayObject& object);
    bool refresh(MeshCache& cache, const Matrix& matrix, const Tone& tone); // true: build it anew
    void emit(MeshCache& cache, Point origin, const engine::TexturePtr& texture, const Tone& tone,
              const engine::gpu::Stencil& marks = {});
    void findCrossed(const Rect& extent, Point origin);
    const Mesh& clipped(MeshCache& cache);
    void write(const Mesh& mesh, Point origin, std::uint32_t first, std::uint32_t last);
    void join(const engine::TexturePtr& texture, int page, const Tone& tone, const engine::gpu::Stencil& marks);

    void drawContent(DisplayObject& object);
    void drawInParts(DisplayObject& object, const MaskOutline& mask);
    void clip(const Rect& rect);
    // Borders that fade out over a pixel, where `soft` says so.
    void addBorders(std::span<const Point> outline, std::span<const std::uint8_t> soft);
    void drawMask(DisplayObject& mask, MaskStep step);

    Atlas atlas_;
    MeshBuilder builder_;
    DrawList list_;
    State state_;
    float scale_ = 1;
    std::vector<Border> borders_; // of all clips and masks round the object being drawn
    std::vector<Border> crossed_; // those that cut the mesh being written, from its origin
    Clipper clipper_;
    std::vector<std::unique_ptr<MaskOutline>> masks_; // of the masked objects being drawn, kept for their memory
    std::size_t masksInUse_ = 0;
    std::uint32_t meshStart_ = 0; // where the vertices of the mesh being written begin
    MaskStep step_ = MaskStep::Draw;
    std::uint8_t maskDepth_ = 0;
};

} // namespace movie
