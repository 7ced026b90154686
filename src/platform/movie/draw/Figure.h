// What a shape of a movie looks like: an outline, its fill, and a line inside its edge.
#pragma once

#include "platform/movie/draw/Atlas.h"
#include "platform/movie/draw/Polygon.h"

#include <memory>

namespace movie {

// A colour or a gradient over the box of what is filled.
struct Fill {
    bool none = true;
    Color color;
    std::shared_ptr<const Gradient> gradient;

    Fill() = default;
    explicit Fill(const Color& color) : none(false), color(color) {}
    explicit Fill(Gradient gradient) : none(false), gradient(std::make_shared<const Gradient>(std::move(gradient))) {}

    // Whatever lies below it is hidden.
    bool isOpaque() const;
    bool operator==(const Fill& other) const;
};

// A drawn outline, cut into triangles once for all shapes and sizes that show it.
struct Drawing {
    std::vector<Point> outline; // tidy
    Rect box;
    Region whole;
    // With a line of the width that the drawing was made for: what remains inside it, and the line itself.
    Region inner, line;

    Drawing(std::span<const Point> points, float lineWidth);
    const std::vector<ConvexPart>& parts() const; // of the whole

private:
    mutable std::vector<ConvexPart> parts_; // made when it becomes a mask
};

struct Figure {
    enum class Kind : std::uint8_t { Rect, Oval, Drawing };

    Kind kind = Kind::Rect;
    Rect box;
    float radius = 0; // of a rectangle's corners
    std::shared_ptr<const Drawing> drawing;
    Fill fill, line;
    float lineWidth = 0;

    bool contains(Point point) const;
    bool operator==(const Figure&) const = default;
};

} // namespace movie
