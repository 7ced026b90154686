// Plane geometry of the movie player: x right, y down.
#pragma once

#include "platform/engine/Maths.h"

#include <algorithm>
#include <string>

namespace movie {

using Point = engine::Vector2;
using engine::Rect;

inline float cross(Point a, Point b) { return a.x * b.y - a.y * b.x; }
inline bool overlap(const Rect& a, const Rect& b) {
    return a.x < b.xMax() && b.x < a.xMax() && a.y < b.yMax() && b.y < a.yMax();
}

// The extent of what has been added so far; nothing added has no extent at all, which differs from one of size 0.
class Extent {
public:
    bool empty() const { return left_ > right_; }
    void add(Point p) {
        left_ = std::min(left_, p.x);
        right_ = std::max(right_, p.x);
        top_ = std::min(top_, p.y);
        bottom_ = std::max(bottom_, p.y);
    }
    void add(const Rect& r) {
        add(Point{r.x, r.y});
        add(Point{r.xMax(), r.yMax()});
    }
    void add(const Extent& e) {
        if (!e.empty()) add(e.rect());
    }
    // A rectangle of size 0 at the origin when empty.
    Rect rect() const { return empty() ? Rect{} : Rect{left_, top_, right_ - left_, bottom_ - top_}; }

private:
    float left_ = INFINITY, top_ = INFINITY, right_ = -INFINITY, bottom_ = -INFINITY;
};

struct Margins {
    float left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const Margins&) const = default;
};

// x' = a x + c y + tx, y' = b x + d y + ty.
struct Matrix {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    // The smallest upright rectangle round the image of `r`.
    Rect apply(const Rect& r) const;
    float determinant() const { return a * d - b * c; }
    // Of a matrix that flattens everything: one that takes every point to the origin.
    Matrix inverse() const;
    // `inner` first, then `outer`.
    friend Matrix operator*(const Matrix& outer, const Matrix& inner) {
        return {outer.a * inner.a + outer.c * inner.b,
                outer.b * inner.a + outer.d * inner.b,
                outer.a * inner.c + outer.c * inner.d,
                outer.b * inner.c + outer.d * inner.d,
                outer.a * inner.tx + outer.c * inner.ty + outer.tx,
                outer.b * inner.tx + outer.d * inner.ty + outer.ty};
    }
    bool operator==(const Matrix&) const = default;
    std::string ToString() const; // for dumps of the display tree
};

// Angles in degrees, clockwise; `skew` turns the vertical axis further than the horizontal one.
Matrix placeMatrix(float x, float y, float scaleX, float scaleY, float rotation, float skew);

} // namespace movie
