#include "platform/movie/Geometry.h"

#include "core/NumberText.h"

#include <numbers>

namespace movie {

Rect Matrix::apply(const Rect& r) const {
    if (b == 0 && c == 0) {
        const float x0 = a * r.x + tx, x1 = a * r.xMax() + tx, y0 = d * r.y + ty, y1 = d * r.yMax() + ty;
        return {std::min(x0, x1), std::min(y0, y1), std::abs(x1 - x0), std::abs(y1 - y0)};
    }
    Extent extent;
    extent.add(apply(Point{r.x, r.y}));
    extent.add(apply(Point{r.xMax(), r.y}));
    extent.add(apply(Point{r.x, r.yMax()}));
    extent.add(apply(Point{r.xMax(), r.yMax()}));
    return extent.rect();
}

Matrix Matrix::inverse() const {
    const float det = determinant();
    if (std::abs(det) < 1e-20f) return {0, 0, 0, 0, 0, 0};
    const float i = 1 / det;
    return {d * i, -b * i, -c * i, a * i, (c * ty - d * tx) * i, (b * tx - a * ty) * i};
}

std::string Matrix::ToString() const {
    std::string text = "(";
    for (const float part : {a, b, c, d, tx, ty}) text += QuenCore::NumberText::format(part, "0.###") + " ";
    text.back() = ')';
    return text;
}

Matrix placeMatrix(float x, float y, float scaleX, float scaleY, float rotation, float skew) {
    if (rotation == 0 && skew == 0) return {scaleX, 0, 0, scaleY, x, y};
    constexpr float degree = std::numbers::pi_v<float> / 180;
    const float first = rotation * degree, second = (rotation + skew) * degree;
    return {scaleX * std::cos(first),
            scaleX * std::sin(first),
            -scaleY * std::sin(second),
            scaleY * std::cos(second),
            x,
            y};
}

} // namespace movie
