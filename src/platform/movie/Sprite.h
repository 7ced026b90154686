// A container that can be drawn into by code, and that takes presses.
#pragma once

#include "platform/engine/Ref.h"
#include "platform/movie/DisplayContainer.h"

#include <optional>

namespace engine {
class Material;
using MaterialPtr = Ref<Material>;
} // namespace engine

namespace movie {

struct DrawOperation; // Shape.h
struct Slices;

class Sprite : public DisplayContainer {
public:
    Sprite();
    ~Sprite() override;

    bool buttonMode = false; // a mark for game code
    // Takes presses on its whole extent, not only on what is drawn.
    bool hitsWholeArea = false;
    // A child that stands for the whole sprite when it is pressed.
    std::shared_ptr<DisplayObject> hitArea() const { return hitArea_.lock(); }
    void setHitArea(const std::shared_ptr<DisplayObject>& area) { hitArea_ = area; }

    // ---- own drawing
    const std::vector<DrawOperation>& operations() const { return operations_; }
    void addRectangle(const Rect& rect, const Color& color);
    void addTile(engine::MaterialPtr material, const Matrix& transform, const Rect& rect);
    // For copying and changing: never none. The operation is drawn with it only once it is set.
    engine::MaterialPtr material(std::size_t operation) const;
    void setMaterial(std::size_t operation, engine::MaterialPtr material);
    void clearOperations();

    // Margins that keep their size in the parent's units however the sprite is stretched.
    void setGrid(const std::optional<Margins>& margins) { grid_ = margins; }
    const std::optional<Margins>& grid() const { return grid_; }
    // What the sprite shows repeats over the extent of that clip.
    void setTileBounds(const std::shared_ptr<DisplayObject>& bounds);

    // An empty box that counts in the size, and as a target for presses if `takesPresses`.
    void setBox(const std::optional<Rect>& box, bool takesPresses);
    const std::optional<Rect>& box() const { return box_; }

protected:
    Extent measure() const override;
    Extent measureSource() const override;
    void draw(Painter& painter) override;
    DisplayObject* pick(Point point) override;
    bool covers(Point point) const override;
    void addToMask(const Matrix& matrix, MaskOutline& mask) const override;
    void releaseOwnGraphics() override { clearOperations(); }

    std::vector<DrawOperation> operations_;

private:
    void drawContent(Painter& painter);
    Slices slices() const;
    void drawTiles(Painter& painter, const DisplayObject& bounds);

    std::optional<Rect> box_;
    bool boxTakesPresses_ = false;
    std::optional<Margins> grid_;
    std::weak_ptr<DisplayObject> hitArea_, tileBounds_;
};

} // namespace movie
