/*
 * Builds the cube, sphere, capsule and cylinder in code and keeps one mesh of each for the whole
 * process. The cube is written out corner by corner; the round shapes are outlines of radius,
 * height and normal, swept about the y axis into a grid of vertices. Each shape is made at the
 * first call of its getter, and later calls return the same mesh. Outlines have to run from the
 * bottom up, or the triangles would face inwards.
 */
#include "platform/engine/drawing/Mesh.h"

namespace engine {

namespace {

MeshPtr makeCube() {
    // Four vertices for each face. Which face has which numbers is part of the game: it writes texture coordinates.
    constexpr Vector3 vertices[24] = {{1, -1, 1},  {-1, -1, 1},  {1, 1, 1},   {-1, 1, 1},   // front, from +z
                                      {1, 1, -1},  {-1, 1, -1},                             // top, and 8, 9
                                      {1, -1, -1}, {-1, -1, -1},                            // back, and 10, 11
                                      {1, 1, 1},   {-1, 1, 1},   {1, 1, -1},  {-1, 1, -1},  //
                                      {-1, -1, 1}, {-1, -1, -1}, {1, -1, -1}, {1, -1, 1},   // bottom
                                      {-1, -1, 1}, {-1, 1, 1},   {-1, 1, -1}, {-1, -1, -1}, // left
                                      {1, -1, -1}, {1, 1, -1},   {1, 1, 1},   {1, -1, 1}};  // right
    // Each from its lower left corner on, clockwise.
    constexpr std::uint32_t faces[6][4] = {{0, 2, 3, 1},     {5, 9, 8, 4},     {7, 11, 10, 6},
                                           {14, 15, 12, 13}, {16, 17, 18, 19}, {20, 21, 22, 23}};
    constexpr Vector3 sides[6] = {{0, 0, 1}, {0, 1, 0}, {0, 0, -1}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}};
    constexpr Vector2 corners[4] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};

    // Each of the 24 vertices belongs to just one face, so the loops below fill every normal and
    // texture coordinate.
    std::vector<Vector3> places, normals(24);
    std::vector<Vector2> uv(24);
    std::vector<std::uint32_t> triangles;
    for (const Vector3& v : vertices) places.push_back(v * 0.5f);
    for (int face = 0; face < 6; face++) {
        const auto& f = faces[face];
        for (int i = 0; i < 4; i++) {
            normals[f[i]] = sides[face];
            uv[f[i]] = corners[i];
        }
        triangles.insert(triangles.end(), {f[0], f[1], f[2], f[0], f[2], f[3]});
    }
    auto mesh = create<Mesh>();
    mesh->name = "Cube";
    mesh->setVertices(places);
    mesh->setNormals(normals);
    mesh->setUv(uv);
    mesh->setTriangles(triangles);
    return mesh;
}

// A point of an outline that turns about the y axis.
struct Turned {
    float radius, y;
    Vector2 normal; // outwards and up
};

// Needs at least two points, since v divides by their number less one. v counts points, not
// lengths: of the cylinder's six, the side lies between 2/5 and 3/5.
MeshPtr turn(const char* name, const std::vector<Turned>& outline) {
    constexpr std::uint32_t steps = 24;
    std::vector<Vector3> places, normals;
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> triangles;
    for (size_t row = 0; row < outline.size(); row++) {
        const auto& [radius, y, normal] = outline[row];
        // One vertex more than there are steps: the last lies where the first does but has u = 1
        // instead of 0, so the texture doesn't run backwards within the last step.
        for (std::uint32_t i = 0; i <= steps; i++) {
            const float turn = 2 * kPi * float(i) / steps;
            const Vector3 out{std::cos(turn), 0, std::sin(turn)};
            places.push_back(out * radius + Vector3::up * y);
            normals.push_back(out * normal.x + Vector3::up * normal.y);
            uv.push_back({float(i) / steps, float(row) / float(outline.size() - 1)});
            // Triangles reach down to the row below, so the first row starts none. Row 1 with i =
            // 0: above is 25, below is 0, which gives 0, 25, 26 and 0, 26, 1.
            if (row == 0 || i == steps) continue;
            const std::uint32_t above = std::uint32_t(row) * (steps + 1) + i, below = above - steps - 1;
            triangles.insert(triangles.end(), {below, above, above + 1, below, above + 1, below + 1});
        }
    }
    auto mesh = create<Mesh>();
    mesh->name = name;
    mesh->setVertices(places);
    mesh->setNormals(normals);
    mesh->setUv(uv);
    mesh->setTriangles(triangles);
    return mesh;
}

// Two half circles, moved apart by `height`.
MeshPtr makeRound(const char* name, float height) {
    constexpr int rows = 8; // of each half
    std::vector<Turned> outline;
    for (int half = -1; half <= 1; half += 2) {
        for (int i = 0; i <= rows; i++) {
            // The lower half rises from -90 degrees to 0, the upper one from 0 to 90. Both have a
            // row at the equator: for the capsule at y = -0.5 and 0.5, with the straight side
            // between them; for the sphere they coincide.
            const float rise = kPi / 2 * (float(i) / rows - (half < 0 ? 1 : 0));
            const Vector2 normal{std::cos(rise), std::sin(rise)};
            outline.push_back({normal.x / 2, normal.y / 2 + float(half) * height / 2, normal});
        }
    }
    return turn(name, outline);
}

} // namespace

// Never taken down: at the end of the process the graphics library may be gone before us.
const MeshPtr& Mesh::cube() {
    static const MeshPtr& mesh = *new MeshPtr(makeCube());
    return mesh;
}

const MeshPtr& Mesh::sphere() {
    static const MeshPtr& mesh = *new MeshPtr(makeRound("Sphere", 0));
    return mesh;
}

const MeshPtr& Mesh::capsule() {
    static const MeshPtr& mesh = *new MeshPtr(makeRound("Capsule", 1));
    return mesh;
}

const MeshPtr& Mesh::cylinder() {
    // Points at the rim come twice, with the cap's normal and with the side's, for a hard edge.
    // The strip between such a pair has no area.
    static const std::vector<Turned> outline = {{0, -1, {0, -1}},  {0.5f, -1, {0, -1}}, {0.5f, -1, {1, 0}},
                                                {0.5f, 1, {1, 0}}, {0.5f, 1, {0, 1}},   {0, 1, {0, 1}}};
    static const MeshPtr& mesh = *new MeshPtr(turn("Cylinder", outline));
    return mesh;
}

} // namespace engine
