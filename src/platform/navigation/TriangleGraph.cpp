/*
 * Makes a graph of triangles that are joined where they share an edge, and finds the one nearest
 * to a point. The constructor turns all triangles the same way round and drops empty ones; joining
 * them and sorting them into a grid over x and z both need the finished list. The grid holds
 * positions that count for nodes_ and corners_ alike, so these two have to keep the same order.
 */
#include "platform/navigation/TriangleGraph.h"

#include "platform/navigation/Closest.h"

#include <map>

namespace navigation {

using engine::Vector3;

TriangleGraph::TriangleGraph(std::span<const IntPoint> corners, std::uint32_t firstNumber) {
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        std::array<IntPoint, 3> triangle{corners[i], corners[i + 1], corners[i + 2]};
        const std::int64_t turn = area(triangle[0], triangle[1], triangle[2]);
        // Corners on one line make no triangle. Numbers come from nodes_.size(), so what is
        // dropped leaves no gap.
        if (turn == 0) continue;
        // One sense of rotation for all, as joinNeighbours expects neighbours to run along their
        // common edge in opposite directions.
        if (turn > 0) std::swap(triangle[1], triangle[2]);
        nodes_.push_back(std::make_unique<TriangleNode>(*this, firstNumber + std::uint32_t(nodes_.size()), triangle));
        corners_.push_back({Vector3(triangle[0]), Vector3(triangle[1]), Vector3(triangle[2])});
    }
    joinNeighbours();
    fillGrid();
}

void TriangleGraph::joinNeighbours() {
    const auto keyOf = [](IntPoint a, IntPoint b) { return std::array{a.x, a.y, a.z, b.x, b.y, b.z}; };
    std::map<std::array<std::int32_t, 6>, TriangleNode*> edges;
    for (const auto& node : nodes_) {
        // The key has a direction, and corners have to agree exactly. try_emplace keeps the first
        // triangle at an edge.
        for (int i = 0; i < 3; i++) edges.try_emplace(keyOf(node->vertex(i), node->vertex(node->after(i))), node.get());
    }
    for (const auto& node : nodes_) {
        for (int i = 0; i < 3; i++) {
            const IntPoint a = node->vertex(i), b = node->vertex(node->after(i));
            if (edges.at(keyOf(a, b)) != node.get()) continue; // a third one at the same edge joins nobody
            const auto across = edges.find(keyOf(b, a));
            if (across != edges.end()) node->join(i, *across->second);
        }
    }
}

void TriangleGraph::GetNodes(QuenCore::FunctionRef<bool(NavNode&)> visit) const {
    for (const auto& node : nodes_) {
        if (!visit(*node)) return;
    }
}

// --- The nearest triangle

void TriangleGraph::fillGrid() {
    if (nodes_.empty()) return;
    Vector3 low = corners_.front().a, high = low;
    for (const Corners& triangle : corners_) {
        for (const Vector3& p : {triangle.a, triangle.b, triangle.c}) {
            low = {std::min(low.x, p.x), 0, std::min(low.z, p.z)};
            high = {std::max(high.x, p.x), 0, std::max(high.z, p.z)};
        }
    }
    left_ = low.x, near_ = low.z;
    constexpr float kMostCells = 1 << 16; // what lies far apart gets larger ones
    const float width = high.x - low.x, depth = high.z - low.z;
    while ((width / cell_ + 1) * (depth / cell_ + 1) > kMostCells) cell_ *= 2;
    // One more, so that the far border has a cell: width 10 and cells of 4 give 3 columns, 0 to 2.
    columns_ = int(width / cell_) + 1;
    rows_ = int(depth / cell_) + 1;

    // Goes by the triangle's bounding rectangle, so a cell may list a triangle that doesn't touch
    // it; that costs time but doesn't change the result.
    const auto visitCells = [&](const Corners& t, auto&& visit) {
        const auto [x0, x1] = std::minmax({t.a.x, t.b.x, t.c.x});
        const auto [z0, z1] = std::minmax({t.a.z, t.b.z, t.c.z});
        for (int row = int((z0 - near_) / cell_); row <= int((z1 - near_) / cell_); row++) {
            for (int column = int((x0 - left_) / cell_); column <= int((x1 - left_) / cell_); column++) {
                visit(size_t(row * columns_ + column));
            }
        }
    };
    // The entries of cell i in inCells_ will begin at cells_[i] and end before cells_[i + 1].
    // Counts go one place further on and are then summed: 2, 0 and 3 triangles give 0, 2, 2, 5, so
    // cell 2 has entries 2 to 4.
    cells_.assign(size_t(columns_ * rows_ + 1), 0);
    for (const Corners& triangle : corners_) visitCells(triangle, [&](size_t cell) { cells_[cell + 1]++; });
    for (size_t i = 1; i < cells_.size(); i++) cells_[i] += cells_[i - 1];
    inCells_.resize(cells_.back());
    // The moving write position of each cell; cells_ itself has to keep the beginnings.
    std::vector<std::uint32_t> next(cells_.begin(), cells_.end() - 1);
    for (size_t i = 0; i < corners_.size(); i++) {
        visitCells(corners_[i], [&](size_t cell) { inCells_[next[cell]++] = std::uint32_t(i); });
    }
}

// Looks at the cell below the point, then at square rings around it, until what lies further out can't be nearer.
NearestNode TriangleGraph::GetNearest(const Vector3& point, const NavConstraint& constraint) const {
    if (nodes_.empty()) return {};
    const auto cellOf = [this](float from, int count) {
        return engine::clamp(QuenCore::Round::down<int>(from / cell_), 0, count - 1);
    };
    const int column = cellOf(point.x - left_, columns_), row = cellOf(point.z - near_, rows_);

    std::uint32_t best = 0;
    Vector3 place;
    float least = std::numeric_limits<float>::infinity();
    const auto lookAt = [&](int x, int z) {
        const auto cell = size_t(z * columns_ + x);
        for (std::uint32_t i = cells_[cell]; i < cells_[cell + 1]; i++) {
            const std::uint32_t number = inCells_[i];
            const Corners& t = corners_[number];
            const Vector3 closest = closestOnTriangle(point, t.a, t.b, t.c);
            const float distance = (closest - point).lengthSquared();
            // Equals go to the lower number, whatever the order of the cells; the best triangle,
            // met again in another cell, is passed over too.
            if (distance > least || (distance == least && number >= best)) continue;
            if (!constraint.accepts(*nodes_[number])) continue;
            least = distance, best = number, place = closest;
        }
    };
    // Square of the distance to what lies beyond a line in one direction, as far as the grid goes.
    const auto beyond = [](float toLine, bool isThere) {
        if (!isThere) return std::numeric_limits<float>::infinity();
        return toLine > 0 ? toLine * toLine : 0;
    };

    for (int ring = 0;; ring++) {
        const int left = column - ring, right = column + ring, near = row - ring, far = row + ring;
        for (int z = std::max(near, 0); z <= std::min(far, rows_ - 1); z++) {
            const bool isWhole = z == near || z == far;
            // The rows between touch the ring at two columns: in ring 2 the step is 4. Ring 0
            // needs 1, or the loop would stand still.
            const int step = isWhole || ring == 0 ? 1 : 2 * ring;
            for (int x = left; x <= right; x += step) {
                if (x >= 0 && x < columns_) lookAt(x, z);
            }
        }
        // Measured over x or z alone, this can't exceed the real distance to a triangle out there.
        const float further = std::min({beyond(point.x - (left_ + float(left) * cell_), left > 0),
                                        beyond(left_ + float(right + 1) * cell_ - point.x, right < columns_ - 1),
                                        beyond(point.z - (near_ + float(near) * cell_), near > 0),
                                        beyond(near_ + float(far + 1) * cell_ - point.z, far < rows_ - 1)});
        // An equal distance goes on, as a lower number may lie there: with least at 9, 6.25 and 9
        // continue and 16 stops. Infinity means that the whole grid was seen.
        if (further > least || further == std::numeric_limits<float>::infinity()) break;
    }
    if (least == std::numeric_limits<float>::infinity()) return {};
    return {nodes_[best].get(), place};
}

} // namespace navigation
