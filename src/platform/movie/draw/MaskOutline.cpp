/*
 * Gathers a mask's outline as convex parts, so that Painter can draw the masked content once in
 * each. Corners, soft flags and part ends grow together. When the outline stops being simple,
 * through a second figure, too many parts or a part bent inwards by stretching, Painter takes the
 * stencil instead.
 */
#include "platform/movie/draw/MaskOutline.h"

#include "platform/movie/draw/Mesh.h"
#include "platform/movie/draw/Polygon.h"

namespace movie {

void MaskOutline::clear() {
    figures = 0;
    corners.clear();
    soft.clear();
    ends.clear();
}

void MaskOutline::add(const Figure& figure, const Matrix& matrix) {
    // Corners are kept for the first figure only, but counting goes on, so that isSimple() fails
    // from the second one.
    if (++figures > 1) return;
    if (figure.kind != Figure::Kind::Drawing) {
        addRoundedOutline(corners, figure, matrix);
        soft.assign(corners.size(), true);
        ends.push_back(static_cast<std::uint32_t>(corners.size()));
    } else if (figure.drawing) {
        const std::vector<ConvexPart>& parts = figure.drawing->parts();
        // Without ends isSimple() is false while figures stays 1, which leads to the stencil.
        if (parts.size() > kMostParts) return;
        for (const ConvexPart& part : parts) {
            for (const std::uint16_t corner : part.corners) corners.push_back(figure.drawing->whole.points[corner]);
            soft.insert(soft.end(), part.isOuter.begin(), part.isOuter.end());
            ends.push_back(static_cast<std::uint32_t>(corners.size()));
        }
    }
    for (Point& corner : corners) corner = matrix.apply(corner);
}

void MaskOutline::stretch(std::size_t first, const Slices& slices, const Matrix& matrix) {
    for (std::size_t i = first; i < corners.size(); ++i) corners[i] = slices.apply(corners[i]);
    // What curves outside the margins may have got inward corners.
    std::size_t start = 0;
    for (const std::uint32_t end : ends) {
        if (end > first && !isConvex(std::span(corners).subspan(start, end - start))) addUnknown();
        start = end;
    }
    for (std::size_t i = first; i < corners.size(); ++i) corners[i] = matrix.apply(corners[i]);
}

} // namespace movie
