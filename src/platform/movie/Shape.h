// What sprites draw themselves. Apart from Sprite.h, so that screens need not know how anything is drawn.
#pragma once

#include "platform/engine/drawing/Material.h"
#include "platform/movie/Sprite.h"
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
