// The picture of all stages together. It is kept from frame to frame, and only where something has changed is it drawn
// anew: most of a screen stands still most of the time.
#pragma once

#include "platform/engine/drawing/Surface.h"
#include "platform/movie/draw/GpuPainter.h"

#include <memory>
#include <span>
#include <vector>

namespace movie {

class Canvas {
public:
    struct Layer {
        GpuPainter* painter;
        const DrawList* list;
        Atlas* atlas;
        Rect area; // pixels of the screen, from its lower left corner
    };

    // Onto the screen, over what the cameras have drawn; later layers over earlier ones.
    void draw(std::span<const Layer> layers);

private:
    void fit(int width, int height);
    void look(const Layer& layer);
    void findAreas(const std::vector<bool>& marked, std::vector<engine::gpu::Area>& areas) const;

    std::unique_ptr<engine::Surface> surface_;
    int columns_ = 0, rows_ = 0;
    std::vector<std::uint64_t> looks_, before_; // of each tile: what shows there, in which order; 0 = nothing
    std::vector<bool> changed_, covered_;
    std::vector<engine::gpu::Area> changedAreas_, coveredAreas_;
};

} // namespace movie
