#include "platform/movie/draw/MaskOutline.h"

#include "platform/movie/draw/Mesh.h"

namespace movie {

void MaskOutline::clear() {
    figures = 0;
    corners.clear();
    soft.clear();
    ends.clear();
}

void MaskOutline::add(const Figure& figure, const Matrix& matrix) {
    if (++figures > 1) return;
    if (figure.kind != Figure::Kind::Drawing) {
        addRoundedOutline(corners, figure, matrix);
        soft.assign(corners.size(), true);
        ends.push_back(static_cast<std::uint32_t>(corners.size()));
    } else if (figure.drawing) {
        const std::vector<ConvexPart>& parts = figure.drawing->parts();
        if (parts.size() > kMostParts) return;
        for (const ConvexPart& part : parts) {
            for (const std::uint16_t corner : part.corners) corners.push_back(figure.drawing->whole.points[corner]);
            soft.insert(soft.end(), part.isOuter.begin(), part.isOuter.end());
            ends.push_back(static_cast<std::uint32_t>(corners.size()));
        }
    }
    for (Point& corner : corners) corner = matrix.apply(corner);
}

} // namespace movie
