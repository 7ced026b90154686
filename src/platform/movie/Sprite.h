// A container that can be drawn into by code, and that takes presses.
#pragma once

#include "platform/engine/drawing/Material.h"
#include "platform/movie/Definition.h"
#include "platform/movie/DisplayContainer.h"
#include "platform/movie/draw/Mesh.h"

namespace movie {

// One thing that a sprite draws itself, below its children: a figure, or a picture in the figure's box. A material
// changes how it is drawn: with another colour, with the stencil marks of its shader.
struct DrawOperation {
    Figure figure;
    Matrix transform;
    engine::MaterialPtr material; // none: the figure as it is
    MeshCache cache;

    Rect area() const { return transform.apply(figure.box); }
    Color color() const;
    bool isPlainColor() const; // no gradient and no picture
};

class Sprite : public DisplayContainer {
public:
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
    // Paints over an operation, in its place.
    void replaceByRectangle(std::size_t operation, const Color& color);
    void clearOperations();

    // Margins that keep their size in the parent's units however the sprite is stretched.
    void setGrid(const std::optional<Margins>& margins) { grid_ = margins; }
    const std::optional<Margins>& grid() const { return grid_; }
    void rebuildGrid() {} // the margins are always up to date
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

// A figure of a movie: a sprite with one operation. Presses on it go to the clip that holds it.
class Shape : public Sprite {
public:
    explicit Shape(const Figure& figure) { setFigure(figure); }
    void setFigure(const Figure& figure);
    const Figure& figure() const { return operations_.front().figure; }

protected:
    DisplayObject* pick(Point point) override;
    void releaseOwnGraphics() override {} // it is not code's drawing
};

} // namespace movie
