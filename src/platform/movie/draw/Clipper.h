// Cuts meshes along the straight edges of windows and masks.
#pragma once

#include "platform/movie/draw/Mesh.h"

#include <span>

namespace movie {

class Clipper {
public:
    // What of `mesh` lies inside all borders.
    void clip(const Mesh& mesh, std::span<const Border> borders, Mesh& result);

private:
    struct Corner {
        Point at;
        float u, v, r, g, b, a;
    };
    struct Face { // a stretch of `corners_`: a convex piece of a triangle
        std::size_t first, count;
    };
    struct Spot {           // of a vertex
        int border;         // the first one behind which it lies, or one of the below
        std::uint32_t copy; // its number in the result, once it is there
    };
    static constexpr int kInside = -1, kOnEdge = -2;

    int borderBehind(Point p) const;
    void clipTriangle(const Mesh& mesh, std::span<const std::uint32_t> triangle);
    void cut(Face face, std::size_t border);
    Face side(Face face, const Border& line, float at, float sign);
    void write(Face face);

    std::span<const Border> borders_;
    Mesh* result_ = nullptr;
    std::vector<Spot> spots_;     // of the mesh's vertices
    std::vector<Corner> corners_; // of the triangle being cut and of its pieces
};

} // namespace movie
