#include "render/fx/DebugLines.h"

#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/resources/Resources.h"
#include "render/camera/GameCamera.h"

#include <vector>

namespace ZOL::DebugLines {

using engine::StreamVertex;

namespace {

struct Line {
    Vector3 v1, v2;
    Color c, c2;
};

// Of this frame. They keep their memory for the next one.
std::vector<Line> lines;
std::vector<StreamVertex> circles, polys; // corners of triangles
std::vector<StreamVertex> corners;        // of everything, while it is drawn
float lineWidth = 1;
bool showsDebugOnly = false;

bool isHidden(bool dbgOnly) { return dbgOnly && !showsDebugOnly; }

Vector3 onCircle(const Vector3& center, float radius, float angle) {
    return center + Vector3{std::cos(angle) * radius, 0, std::sin(angle) * radius};
}

template<class Take>
void walkArc(const Vector3& center, float radius, int segments, float startAngle, float arcScale, const Take& take) {
    constexpr float kFullTurn = 6.2831855f;
    Vector3 last = onCircle(center, radius, startAngle);
    for (int i = 1; i <= segments; i++) {
        const float angle = startAngle + float(i) * arcScale * kFullTurn / float(segments);
        const Vector3 next = onCircle(center, radius, angle);
        take(last, next);
        last = next;
    }
}

void add(std::vector<StreamVertex>& to, const Vector3& place, const Color& color) {
    to.push_back({place, {}, engine::Color32(color)});
}

// A band that is equally wide on the screen everywhere.
void draw(const Line& line, const engine::Camera& camera) {
    const Vector3 s1 = camera.worldToScreen(line.v1), s2 = camera.worldToScreen(line.v2);
    const Vector3 side = Vector3{s2.y - s1.y, s1.x - s2.x, 0}.normalized() * lineWidth;
    const Vector3 a = camera.screenToWorld(s2 - side), b = camera.screenToWorld(s2 + side);
    const Vector3 c = camera.screenToWorld(s1 - side), d = camera.screenToWorld(s1 + side);
    add(corners, a, line.c2), add(corners, b, line.c2), add(corners, c, line.c);
    add(corners, b, line.c2), add(corners, d, line.c), add(corners, c, line.c);
}

void onPostRender(engine::Camera& camera) {
    if (lines.empty() && circles.empty() && polys.empty()) return;
    static const auto material = engine::Resources::load<engine::Material>("Debug/DebugHealthBar");
    corners.clear();
    for (const Line& line : lines) draw(line, camera);
    corners.insert(corners.end(), circles.begin(), circles.end());
    corners.insert(corners.end(), polys.begin(), polys.end());
    if (material) engine::Graphics::drawNow(*material, corners);
    lines.clear(), circles.clear(), polys.clear();
}

QuenCore::Listeners<engine::Camera&>::Key subscription;

} // namespace

void init() {
    if (GameCamera* camera = GameCamera::instance()) subscription = camera->onPostRender.add(onPostRender);
}

void deinit() {
    if (GameCamera* camera = GameCamera::instance()) camera->onPostRender.remove(subscription);
}

void showDebugOnly(bool show) { showsDebugOnly = show; }

void setLineWidth(float width) { lineWidth = width; }
void reset() { lineWidth = 1; }

void addLine(const Vector3& v1, const Vector3& v2, const Color& c, const Color& c2, bool dbgOnly) {
    if (!isHidden(dbgOnly)) lines.push_back({v1, v2, c, c2});
}

void addCircle(const Vector3& center, float radius, const Color& c, int segments, float startAngle, float arcScale,
               bool dbgOnly) {
    if (isHidden(dbgOnly)) return;
    walkArc(center, radius, segments, startAngle, arcScale,
            [&](const Vector3& from, const Vector3& to) { addLine(from, to, c, c, false); });
}

void addFilledCircle(const Vector3& center, float r, const Color& c, int segments, float startAngle, float arcScale,
                     bool dbgOnly) {
    if (isHidden(dbgOnly)) return;
    walkArc(center, r, segments, startAngle, arcScale, [&](const Vector3& from, const Vector3& to) {
        for (const Vector3& corner : {center, to, from}) add(circles, corner, c);
    });
}

void addFilledPoly(std::span<const Vector3> verts, std::span<const Color> colors,
                   std::span<const std::uint32_t> indices, bool dbgOnly) {
    if (isHidden(dbgOnly)) return;
    for (const std::uint32_t index : indices) add(polys, verts[index], colors[index]);
}

void addFilledCapsule(const Vector3& s, const Vector3& e, float capsRadius, const Color& c, const Color& outlineCol,
                      bool drawCap, bool dbgOnly) {
    if (isHidden(dbgOnly)) return;
    const auto flat = [](const Vector3& v) { return Vector3{v.x, 0, v.z}; };
    const Vector3 way = e - s, side = cross(way, Vector3::up).normalized() * capsRadius;
    const Vector3 body[] = {flat(s - side), flat(s + side), flat(e + side), flat(e - side)};
    const Color colors[] = {c, c, c, c};
    addFilledPoly(body, colors, kTwoTriangles, false);
    // Three edges; the end has its cap.
    addLine(body[0], body[1], c, c, false);
    addLine(body[0], body[3], c, c, false);
    addLine(body[1], body[2], c, c, false);
    if (!drawCap) return;
    const float start = std::atan2(way.z, way.x) - engine::kPi / 2, radius = std::abs(capsRadius);
    addFilledCircle(flat(e), radius, c, 20, start, 0.5f, false);
    addCircle(flat(e), radius, outlineCol, 20, start, 0.5f, false);
}

void addArrow(const Vector3& s, const Vector3& e, float headSizeRatio, const Color& c) {
    const Vector3 head = (s - e) * headSizeRatio, side = cross(head, Vector3::up) * 0.5f;
    addLine(s, e, c, c, true);
    addLine(e, e + head + side, c, c, true);
    addLine(e, e + head - side, c, c, true);
}

} // namespace ZOL::DebugLines
