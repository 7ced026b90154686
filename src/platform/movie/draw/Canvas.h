// The picture of all stages together. It is kept from frame to frame, and only where something has changed is it drawn
// anew: most of a screen stands still most of the time. What lies below something solid isn't drawn at all.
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

    // Later layers over earlier ones. True: nothing below it can be seen.
    bool draw(std::span<const Layer> layers);
    // Onto the screen, over what the cameras have drawn.
    void show();

private:
    struct Pixels { // [x, xEnd) × [y, yEnd), from the lower left corner
        int x, y, xEnd, yEnd;
    };
    struct Tile {
        std::uint64_t look = 0; // what shows there, in which order; 0 = nothing
        // The lowest thing that must be drawn there: whatever comes before it is hidden.
        std::uint32_t layer = 0, piece = 0;
        int solidFrom = 0, solidTo = 0; // between these rows of the screen all below is hidden

        void hide(int from, int to);
    };

    void fit(int width, int height);
    Pixels pixelsOf(int column, int row) const;
    static Pixels pixelsIn(const Rect& solid, const Rect& area);
    void look(std::uint32_t number, const Layer& layer);
    void draw(std::span<const Layer> layers, const engine::gpu::Area& part) const;
    void findAreas(const std::vector<bool>& marked, std::vector<engine::gpu::Area>& areas) const;

    std::unique_ptr<engine::Surface> surface_;
    int columns_ = 0, rows_ = 0;
    std::vector<Tile> tiles_, before_;
    std::vector<bool> changed_, covered_;
    bool hidesAll_ = false;
    std::vector<engine::gpu::Area> changedAreas_, coveredAreas_;
};

} // namespace movie
