/*
 * Builds meshes by hand, takes the built-in ones and joins several, then checks their corners,
 * normals, colours and bounds. Triangles index the vertices, so the vertices are set first;
 * setting triangles is also what measures the bounds.
 */
#include "platform/engine/drawing/Mesh.h"

#include "core/Log.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

using Corners = std::vector<std::uint32_t>;

// Whether every triangle runs clockwise as seen from outside, and its normals point there too.
void expectFacesOutside(const Mesh& mesh) {
    const auto corners = mesh.triangles();
    ASSERT_FALSE(corners.empty());
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vector3 a = mesh.vertices()[corners[i]], b = mesh.vertices()[corners[i + 1]],
                      c = mesh.vertices()[corners[i + 2]], face = cross(b - a, c - a);
        if (face.length() < 1e-4f) continue; // at the poles
        // The sum is three times the triangle's centre, which is sure to point outwards only on a
        // convex mesh around the origin.
        EXPECT_GT(dot(face, a + b + c), 0) << mesh.name << " " << i;
        for (int k = 0; k < 3; k++) EXPECT_GT(dot(face, mesh.normals()[corners[i + k]]), 0) << mesh.name << " " << i;
    }
}

} // namespace

TEST(Mesh, RefusesTrianglesOfMissingVertices) {
    std::vector<std::string> errors;
    QuenCore::Log::setLogger({}, {}, [&errors](std::string_view line) { errors.emplace_back(line); });
    Mesh mesh;
    mesh.name = "zone";
    mesh.setVertices(std::vector<Vector3>{{0, 0, 0}, {4, 0, 0}, {0, 2, 0}});
    EXPECT_TRUE(mesh.setTriangles(Corners{0, 1, 2, 0, 0, 0}));
    // Index 3 is past the last vertex, and two corners make no triangle: each call is refused with
    // one line and leaves the six indices of the first in place.
    EXPECT_FALSE(mesh.setTriangles(Corners{0, 1, 3}));
    EXPECT_FALSE(mesh.setTriangles(Corners{0, 1}));
    EXPECT_THAT(errors, testing::SizeIs(2));
    EXPECT_EQ(mesh.triangles().size(), 6u);
    QuenCore::Log::setLogger({}, {}, {});
}

TEST(Mesh, MeasuresItselfWithItsTriangles) {
    Mesh mesh;
    mesh.setVertices(std::vector<Vector3>{{0, 0, 0}, {4, 0, 0}, {0, 2, 0}});
    EXPECT_EQ(mesh.bounds.size(), Vector3::zero);
    mesh.setTriangles(Corners{0, 1, 2});
    EXPECT_EQ(mesh.bounds.size(), Vector3(4, 2, 0));
    // The second part holds the extents, half the size.
    mesh.bounds = {{}, {9, 9, 9}};
    mesh.setVertices(std::vector<Vector3>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    EXPECT_EQ(mesh.bounds.extents.x, 9); // set by hand: kept until the next triangles
    mesh.setTriangles(Corners{0, 1, 2});
    EXPECT_EQ(mesh.bounds.size(), Vector3(1, 1, 0));
}

TEST(Mesh, BuiltInOnesHaveTheirSizes) {
    const std::pair<MeshPtr, Vector3> meshes[] = {{Mesh::cube(), {1, 1, 1}},
                                                  {Mesh::sphere(), {1, 1, 1}},
                                                  {Mesh::capsule(), {1, 2, 1}},
                                                  {Mesh::cylinder(), {1, 2, 1}}};
    for (const auto& [mesh, size] : meshes) {
        EXPECT_LT(distance(mesh->bounds.size(), size), 0.001f) << mesh->name;
        expectFacesOutside(*mesh);
    }
    // Each of the six faces has four corners of its own, as neighbours need different normals.
    EXPECT_EQ(Mesh::cube()->vertices().size(), 24u);
    EXPECT_EQ(Mesh::cube()->normals()[9], Vector3::up);
}

TEST(Mesh, CombinesInOrder) {
    // A copy takes the colours, so that the first piece has none and must be filled up with white.
    Mesh half(*Mesh::cube());
    half.setColors(std::vector<Color32>(24, {1, 2, 3, 4}));
    const Mesh::Piece pieces[] = {{Mesh::cube(), Matrix::translation({10, 0, 0})},
                                  {create<Mesh>(half), Matrix::pose({}, Quaternion::euler(0, 90, 0))}};
    const MeshPtr whole = Mesh::combine(pieces);
    ASSERT_EQ(whole->vertices().size(), 48u);
    // Corner 0 of the cube, (0.5, -0.5, 0.5), moved by 10.
    EXPECT_EQ(whole->vertices()[0], Vector3(10.5f, -0.5f, 0.5f));
    EXPECT_EQ(whole->normals()[24], Vector3::right); // the front, turned
    // The cube's 36 indices come first; those of the second piece are raised by its 24 vertices.
    EXPECT_EQ(whole->triangles()[36], 24u);
    EXPECT_EQ(whole->colors()[0], Color32(255, 255, 255));
    EXPECT_EQ(whole->colors()[24], Color32(1, 2, 3, 4));
    EXPECT_EQ(Mesh::combine({})->subMeshCount(), 0);

    // The front stays outside.
    const Mesh::Piece mirrored[] = {{Mesh::cube(), Matrix::pose({}, {}, {-1, 1, 1})}};
    // A mirrored triangle runs the other way round, so combine() has to swap its corners for the
    // computed front to agree with the normal.
    const MeshPtr turned = Mesh::combine(mirrored);
    const auto corner = [&](size_t i) { return turned->vertices()[turned->triangles()[i]]; };
    const Vector3 front = cross(corner(1) - corner(0), corner(2) - corner(0)).normalized();
    EXPECT_EQ(front, turned->normals()[turned->triangles()[0]]);
}
