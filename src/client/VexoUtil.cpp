/*
 * Turns JSON objects and comma-separated texts into vectors, colours and numbers, answers
 * geometric questions, and walks scene trees. The text readers fill an array of defaults through
 * readNumbers, the object readers go through numberAt. Both polygon tests run on isInside, the
 * collecting walk is built on the breaking one, and the three setters share onAll. Nothing is kept
 * between calls.
 */
#include "client/VexoUtil.h"

#include "core/Convert.h"
#include "core/Json.h"
#include "core/Strings.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace QuenCore;
using engine::SceneObject;

namespace VexoUtil {

namespace {

// A null object reads like an empty one, so callers need no check of their own and get 0 for each
// key.
float numberAt(const ASObject* o, std::string_view key) {
    const Value& value = o ? o->get(key) : Value();
    return value.isNull() ? 0 : Convert::toFloat(value);
}

void readNumbers(std::string_view text, std::span<float> numbers) {
    if (text.empty()) return;
    const std::vector<std::string_view> pieces = Strings::split(text, ',');
    // The shorter of the two lengths ends the loop. "1, 2.5" read into three numbers gives 1, 2.5
    // and the 0 that was there before; a fourth piece would be ignored.
    for (std::size_t i = 0; i < std::min(pieces.size(), numbers.size()); i++)
        numbers[i] = Convert::toFloat(Value(Strings::trim(pieces[i])));
}

} // namespace

Vector3 ToVector3(const ASObject* o) { return {numberAt(o, "x"), numberAt(o, "y"), numberAt(o, "z")}; }
Vector3 ToVector3_XY_XZ(const ASObject* o) { return {numberAt(o, "x"), 0, numberAt(o, "y")}; }
Vector3 ToVector3_XZ_XZ(const ASObject* o) { return {numberAt(o, "x"), 0, numberAt(o, "z")}; }

Vector3 ToVector3(std::string_view text) {
    float n[3] = {};
    readNumbers(text, n);
    return {n[0], n[1], n[2]};
}

Vector2 ToVector2(std::string_view text) {
    float n[2] = {};
    readNumbers(text, n);
    return {n[0], n[1]};
}

engine::Color ToColor(std::string_view text) {
    float n[4] = {0, 0, 0, 1};
    readNumbers(text, n);
    return {n[0], n[1], n[2], n[3]};
}

std::int64_t parseLong(const ASObject& o, std::string_view path, std::int64_t defaultValue) {
    const Value value = Json::getSubObject(o, path);
    return value.isNull() ? defaultValue : Convert::toInt64(value);
}

Vector3 rotate(const Vector3& v, float radians) {
    const float c = std::cos(radians), s = std::sin(radians);
    // The height stays. A quarter turn takes (1, 0, 0) to (0, 0, 1), so x turns towards z.
    return {v.x * c - v.z * s, v.y, v.z * c + v.x * s};
}

Vector2 rotate2D(Vector2 v, float radians) {
    const float c = std::cos(radians), s = std::sin(radians);
    return {v.x * c - v.y * s, v.y * c + v.x * s};
}

void findObjectsRecursiveBreak(SceneObject* root, FunctionRef<bool(SceneObject&)> shouldBreak) {
    std::vector<SceneObject*> waiting;
    if (root) waiting.push_back(root);
    while (!waiting.empty()) {
        SceneObject& node = *waiting.back();
        waiting.pop_back();
        if (shouldBreak(node)) return;
        // Children go on the end and the next node is taken from the end, so the last child comes
        // first. With B and C below A, and D below C, the order is A, C, D, B. The children are
        // read after the callback, which therefore must not destroy the node it is given.
        waiting.insert(waiting.end(), node.children().begin(), node.children().end());
    }
}

std::vector<SceneObject*> findObjectsRecursive(SceneObject* root, FunctionRef<bool(SceneObject&)> shouldAdd) {
    std::vector<SceneObject*> found;
    findObjectsRecursiveBreak(root, [&](SceneObject& node) {
        if (shouldAdd(node)) found.push_back(&node);
        // Never breaks, so the whole tree is seen.
        return false;
    });
    return found;
}

} // namespace VexoUtil

namespace GameUtil {

namespace {

// Counts the edges to the right of the point.
template<class At>
bool isInside(std::size_t count, const At& at, Vector2 point) {
    bool inside = false;
    for (std::size_t i = 0; i < count; i++) {
        // The first corner is paired with the last, which closes the polygon.
        const Vector2 a = at(i), b = at(i == 0 ? count - 1 : i - 1);
        // Only edges with one end above the point's height and the other not above it count. That
        // skips level edges, so the division below is never by zero, and a corner at exactly that
        // height is not counted twice.
        if ((a.y > point.y) == (b.y > point.y)) continue;
        // For the square from (0, 0) to (2, 2) and the point (1, 1), the left edge is met at x 0
        // and does not count, the right one at x 2 does: one flip, inside. A point on the left
        // edge is inside, one on the right edge is not.
        if (point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

} // namespace

bool isPointInPolygon(std::span<const Vector2> polygon, Vector2 point) {
    return isInside(
        polygon.size(), [&](std::size_t i) { return polygon[i]; }, point);
}

bool isPointInPolygonXZ(std::span<const Vector3> polygon, const Vector3& point) {
    const auto onGround = [](const Vector3& v) { return Vector2{v.x, v.z}; };
    return isInside(
        polygon.size(), [&](std::size_t i) { return onGround(polygon[i]); }, onGround(point));
}

engine::Bounds calcBounds(std::span<const Vector2> polygon) {
    // minmax needs at least one element.
    if (polygon.empty()) return {};
    const auto [left, right] = std::ranges::minmax(polygon, {}, &Vector2::x);
    const auto [low, high] = std::ranges::minmax(polygon, {}, &Vector2::y);
    return engine::Bounds::between({left.x, 0, low.y}, {right.x, 0, high.y});
}

std::vector<LineHit> lineCircleIntersect(const Vector3& from, const Vector3& to, const Vector3& center, float radius) {
    const Vector3 d = to - from, f = from - center;
    // Putting from + d * t into the sphere's equation gives a * t² + b * t + c = 0. From x 0 to x
    // 10 with a radius of 3 around x 5: a = 100, b = -100, c = 16, the discriminant is 3600, and t
    // is 0.2 and 0.8, at x 2 and x 8.
    const float a = dot(d, d), b = 2 * dot(d, f), c = dot(f, f) - radius * radius;
    // With both ends in one place there is no direction, and the division by 2 * a would fail.
    if (a <= engine::kSmallest) return {};
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return {};
    const auto hit = [&](float root) {
        const float t = (-b + root) / (2 * a);
        return LineHit{t, from + d * t};
    };
    if (discriminant == 0) return {hit(0)};
    const float root = std::sqrt(discriminant);
    // a is positive here, so the negative root gives the smaller t. Neither t is limited to 0 to
    // 1.
    return {hit(-root), hit(root)};
}

} // namespace GameUtil

namespace GameObjectHelper {

namespace {

template<class Set>
void onAll(SceneObject* root, const Set& set) {
    // Ends the walk for a null root; the object is set before its children.
    if (!root) return;
    set(*root);
    for (SceneObject* child : root->children()) onAll(child, set);
}

} // namespace

void SetFlags(SceneObject* root, int hideFlags) {
    onAll(root, [hideFlags](SceneObject& object) { object.hideFlags = hideFlags; });
}
void SetTags(SceneObject* root, std::string_view tag) {
    onAll(root, [tag](SceneObject& object) { object.tag = tag; });
}
void SetLayers(SceneObject* root, int layer) {
    onAll(root, [layer](SceneObject& object) { object.layer = layer; });
}

} // namespace GameObjectHelper

} // namespace ZOL
