/*
 * Helpers without state of their own, for reading loosely typed data into engine types and for
 * work on scene trees, angles and shapes. The converters from objects and arrays share the two
 * read functions, which overwrite just the parts that are present; those from text go through
 * readNumbers in the same way. The tree searches come in two kinds, recursive ones by name and one
 * with a stack of its own that takes any test. Angles between directions are in degrees, while the
 * rotations take radians.
 */
#include "client/Util.h"

#include "client/FileCache.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Round.h"
#include "core/Strings.h"
#include "platform/engine/Clock.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <filesystem>

namespace ClientCore::Util {

using namespace engine;
using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::Value;

namespace {

// An object names the parts by a letter each, an array has them in this order. What is missing stays as it is.
void read(const ASObject* o, std::string_view letters, std::initializer_list<float*> parts) {
    // Letter i belongs to part i, whatever the field is called: in "xywh" the "w" fills the width.
    // A null object ends the loop at once and leaves all parts alone.
    for (std::size_t i = 0; o && i < parts.size(); i++)
        if (const Value* value = o->find(letters.substr(i, 1))) *parts.begin()[i] = QuenCore::Convert::toFloat(*value);
}
// [1, 2] read into three parts leaves the third as it was; surplus elements are ignored, and so is
// a null array.
void read(const ASArray* a, std::initializer_list<float*> parts) {
    for (std::int32_t i = 0; a && i < std::min(a->length(), std::int32_t(parts.size())); i++)
        *parts.begin()[i] = QuenCore::Convert::toFloat(a->get(i));
}

// Cuts off rather than rounds: 0.5 gives 127. The value must lie within 0 to 1, since nothing is
// clamped and a larger one would reach into the bits of the neighbouring channel.
std::uint32_t channel(float value) { return std::uint32_t(QuenCore::Round::towardZero<std::int64_t>(value * 255)); }

// Eight digits hold any 32-bit number. They are lower-case and without leading zeros: 255 gives
// "ff".
std::string hex(std::uint32_t number) {
    char digits[8];
    return std::string(digits, std::to_chars(digits, digits + 8, number, 16).ptr);
}

// Degrees from +z towards +x: (0, 0, 1) has 0 and (1, 0, 0) has 90.
float yaw(const Vector3& v) { return std::atan2(v.x, v.z) * 57.29578f; }

// Without its height, a rotation that looks up or down compares by its heading alone.
Vector3 flatForward(const Quaternion& rotation) {
    Vector3 forward = rotation * Vector3::forward;
    forward.y = 0;
    return forward.normalized();
}

template<class Test>
SceneObject* findBelow(SceneObject* node, const Test& test) {
    // Depth first: everything below the first child is searched before the second child is tested.
    // The node itself is not tested.
    for (SceneObject* child : node->children()) {
        if (test(child->name)) return child;
        if (SceneObject* found = findBelow(child, test)) return found;
    }
    return nullptr;
}

} // namespace

Vector2 toVector2(const ASObject* o) {
    Vector2 v;
    read(o, "xy", {&v.x, &v.y});
    return v;
}
Vector2 toVector2(const ASArray* a) {
    Vector2 v;
    read(a, {&v.x, &v.y});
    return v;
}
Vector3 toVector3(const ASObject* o) {
    Vector3 v;
    read(o, "xyz", {&v.x, &v.y, &v.z});
    return v;
}
Vector3 toVector3(const ASArray* a) {
    Vector3 v;
    read(a, {&v.x, &v.y, &v.z});
    return v;
}
Vector4 toVector4(const ASObject* o) {
    Vector4 v;
    read(o, "xyzw", {&v.x, &v.y, &v.z, &v.w});
    return v;
}
Vector4 toVector4(const ASArray* a) {
    Vector4 v;
    read(a, {&v.x, &v.y, &v.z, &v.w});
    return v;
}
Quaternion toQuaternion(const ASArray* a) {
    const Vector4 v = toVector4(a);
    return {v.x, v.y, v.z, v.w};
}
// The array holds x, y, width and height, in this order.
Rect toRect(const ASArray* a) {
    const Vector4 v = toVector4(a);
    return {v.x, v.y, v.z, v.w};
}
Rect toRect(const ASObject* o) {
    Rect rect;
    read(o, "xywh", {&rect.x, &rect.y, &rect.width, &rect.height});
    return rect;
}
RectOffset toRectOffset(const ASObject* o) {
    if (!o) return {};
    return {o->getInteger("left", 0), o->getInteger("right", 0), o->getInteger("top", 0), o->getInteger("bottom", 0)};
}
Color toColour(const ASObject* o) {
    Color colour;
    read(o, "rgba", {&colour.r, &colour.g, &colour.b, &colour.a});
    return colour;
}
Color toColour(const ASArray* a) {
    Color colour;
    read(a, {&colour.r, &colour.g, &colour.b, &colour.a});
    return colour;
}
Color32 toColour32(const ASArray* a) {
    Color32 colour;
    std::uint8_t* const channels[] = {&colour.r, &colour.g, &colour.b, &colour.a};
    for (std::int32_t i = 0; a && i < std::min(a->length(), 4); i++) {
        const std::int32_t value = QuenCore::Convert::toInt32(a->get(i));
        // Checked before the cast, which would turn 256 into 0 without a word.
        if (value < 0 || value > 255) throw QuenCore::OverflowError(std::to_string(value) + " is no part of a colour");
        *channels[i] = std::uint8_t(value);
    }
    return colour;
}

// Red takes the highest byte and alpha the lowest: opaque red is "ff0000ff".
std::string colToHexString(const Color& colour) {
    return hex(channel(colour.r) << 24 | channel(colour.g) << 16 | channel(colour.b) << 8 | channel(colour.a));
}
std::string colToHexStringNoAlpha(const Color& colour) {
    return hex(channel(colour.r) << 16 | channel(colour.g) << 8 | channel(colour.b));
}

SceneObject* findChildByName(SceneObject* node, std::string_view name) {
    return findBelow(node, [name](std::string_view other) { return other == name; });
}
// Falls back to the node, so the result doesn't tell whether the name was found.
SceneObject* findChildByNameOrSelf(SceneObject* node, std::string_view name) {
    SceneObject* found = findChildByName(node, name);
    return found ? found : node;
}
SceneObject* findChildByNameContains(SceneObject* node, std::string_view text) {
    return findBelow(node, [text](std::string_view name) { return name.find(text) != name.npos; });
}
SceneObject* findChildByPath(SceneObject* node, std::string_view path) { return node->find(path); }

// Tests the node itself too, unlike the searches for one child, and goes on below a match. Matches
// are added to what the list already holds.
void findAllChildrenByNameStartsWith(SceneObject* node, std::string_view prefix, std::vector<SceneObject*>& list) {
    if (node->name.starts_with(prefix)) list.push_back(node);
    for (SceneObject* child : node->children()) findAllChildrenByNameStartsWith(child, prefix, list);
}

void setActiveRecursive(SceneObject* node) {
    node->setActive(true);
    // Walks a copy, so that the loop stays valid if switching a child on changes the node's
    // children.
    for (SceneObject* child : std::vector(node->children())) setActiveRecursive(child);
}

// The result lies above -180 and goes up to 180. From 170 to -170 the turn is -340; adding a full
// circle makes it 20, the short way round.
float deltaAngleSignedY(const Vector3& a, const Vector3& b) {
    const float turn = yaw(b) - yaw(a);
    const float delta = turn - std::floor(turn / 360) * 360;
    return delta > 180 ? delta - 360 : delta;
}
float deltaAngleSignedY(const Quaternion& a, const Quaternion& b) {
    return deltaAngleSignedY(flatForward(a), flatForward(b));
}
float deltaAngleSignedY(const Quaternion& a, const Vector3& b) { return deltaAngleSignedY(flatForward(a), b); }

float distanceSquared(const Vector3& a, const Vector3& b) {
    const float dy = a.y - b.y;
    return distanceSquaredXZ(a, b) + dy * dy;
}
float distanceSquaredXZ(const Vector3& a, const Vector3& b) {
    const float dx = a.x - b.x, dz = a.z - b.z;
    return dx * dx + dz * dz;
}

// Halves go up: -2.5 becomes -2 here and -3 in roundAwayFromZero, while 2.5 becomes 3 in both.
float quilletRound(float v) { return std::floor(v + 0.5f); }
float roundAwayFromZero(float v) { return std::round(v); }

std::int32_t getTimeMS() { return QuenCore::Round::towardZero<std::int32_t>(Clock::gameTime()) * 1000; }

std::string pathForBundleResource(std::string_view file) {
    return QuenCore::Strings::replaceAll(FileCache::kDataPath, "Data", "") + '/' + std::string(file);
}
std::string pathForDocumentsResource(std::string_view file) {
    // Without HOME the path starts at the working directory.
    const char* home = std::getenv("HOME");
    return (std::filesystem::path(home ? home : ".") / "Documents" / file).string();
}

// Looks in a plain object first, then among the members of a boxed one; anything else gives a null
// value.
Value getValueOnObject(std::string_view key, const Value& obj) {
    if (obj.isObject()) return obj.object()->get(key);
    return obj.boxed() ? obj.boxed()->member(key) : Value();
}

} // namespace ClientCore::Util

namespace ZOL {

using namespace QuenCore;
using engine::SceneObject;

namespace VexoUtil {

namespace {

// Only the numbers present are written, so the caller presets the defaults. "1, 2" fills two
// places, spaces around a piece don't matter, and surplus pieces are ignored.
void readNumbers(std::string_view text, std::span<float> numbers) {
    if (text.empty()) return;
    const std::vector<std::string_view> pieces = Strings::split(text, ',');
    for (std::size_t i = 0; i < std::min(pieces.size(), numbers.size()); i++)
        numbers[i] = Convert::toFloat(Value(Strings::trim(pieces[i])));
}

} // namespace

Vector3 ToVector3(const ASObject* o) { return ClientCore::Util::toVector3(o); }
// The second coordinate becomes the depth on the ground: x 3 and y 5 give (3, 0, 5).
Vector3 ToVector3_XY_XZ(const ASObject* o) {
    const Vector3 v = ToVector3(o);
    return {v.x, 0, v.y};
}
Vector3 ToVector3_XZ_XZ(const ASObject* o) {
    const Vector3 v = ToVector3(o);
    return {v.x, 0, v.z};
}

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
    // Alpha is preset to 1, so "1,0,0" is an opaque red.
    float n[4] = {0, 0, 0, 1};
    readNumbers(text, n);
    return {n[0], n[1], n[2], n[3]};
}

// The default stands in for null only; any other value is converted.
std::int64_t parseLong(const ASObject& o, std::string_view path, std::int64_t defaultValue) {
    const Value value = Json::getSubObject(o, path);
    return value.isNull() ? defaultValue : Convert::toInt64(value);
}

// Turns about the vertical axis from +x towards +z: (1, 0, 0) by a quarter turn gives (0, 0, 1).
// That is against the direction in which yaw counts.
Vector3 rotate(const Vector3& v, float radians) {
    const float c = std::cos(radians), s = std::sin(radians);
    return {v.x * c - v.z * s, v.y, v.z * c + v.x * s};
}

Vector2 rotate2D(Vector2 v, float radians) {
    const float c = std::cos(radians), s = std::sin(radians);
    return {v.x * c - v.y * s, v.y * c + v.x * s};
}

// True from shouldBreak ends the whole search, not just the branch. Nodes wait on a stack, so a
// parent comes before its children and the last child before the first.
void findObjectsRecursiveBreak(SceneObject* root, FunctionRef<bool(SceneObject&)> shouldBreak) {
    std::vector<SceneObject*> waiting;
    if (root) waiting.push_back(root);
    while (!waiting.empty()) {
        SceneObject& node = *waiting.back();
        waiting.pop_back();
        if (shouldBreak(node)) return;
        // The children are fetched after the test, so changes that it makes below the node are
        // seen.
        waiting.insert(waiting.end(), node.children().begin(), node.children().end());
    }
}

std::vector<SceneObject*> findObjectsRecursive(SceneObject* root, FunctionRef<bool(SceneObject&)> shouldAdd) {
    std::vector<SceneObject*> found;
    // Answering false each time makes the walk cover the whole tree, root included.
    findObjectsRecursiveBreak(root, [&](SceneObject& node) {
        if (shouldAdd(node)) found.push_back(&node);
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
    // Each edge crossed to the right flips the answer. In a square from (0, 0) to (4, 4), the
    // point (1, 2) has only the edge at x = 4 to its right and is inside; (5, 2) has none and is
    // outside.
    bool inside = false;
    for (std::size_t i = 0; i < count; i++) {
        // Each corner is joined to the one before it and the first to the last, so the polygon
        // needn't repeat its first point.
        const Vector2 a = at(i), b = at(i == 0 ? count - 1 : i - 1);
        // Only an edge with exactly one end above the point counts. This also leaves out level
        // edges, for which the division below would be by zero.
        if ((a.y > point.y) == (b.y > point.y)) continue;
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
    // Needed first, as minmax must not be given an empty range.
    if (polygon.empty()) return {};
    const auto [left, right] = std::ranges::minmax(polygon, {}, &Vector2::x);
    const auto [low, high] = std::ranges::minmax(polygon, {}, &Vector2::y);
    // The polygon's y becomes z: the box lies flat at height 0.
    return engine::Bounds::between({left.x, 0, low.y}, {right.x, 0, high.y});
}

// Solves a*t*t + b*t + c = 0 for the points at distance radius from the center, with t at 0 in
// from and 1 in to. From (0, 0, 0) to (10, 0, 0), with center (5, 0, 0) and radius 3, the hits are
// at t = 0.2 and 0.8, or x = 2 and 8. The line isn't cut off at its ends: t may be below 0 or
// above 1.
std::vector<LineHit> lineCircleIntersect(const Vector3& from, const Vector3& to, const Vector3& center, float radius) {
    const Vector3 d = to - from, f = from - center;
    const float a = dot(d, d), b = 2 * dot(d, f), c = dot(f, f) - radius * radius;
    // from and to nearly coincide, so there is no direction and the division by 2 * a would fail.
    if (a <= engine::kSmallest) return {};
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return {};
    const auto hit = [&](float root) {
        const float t = (-b + root) / (2 * a);
        return LineHit{t, from + d * t};
    };
    if (discriminant == 0) return {hit(0)};
    const float root = std::sqrt(discriminant);
    // As a is positive, the smaller t comes first.
    return {hit(-root), hit(root)};
}

} // namespace GameUtil

namespace GameObjectHelper {

namespace {

template<class Set>
void onAll(SceneObject* root, const Set& set) {
    // Lets the setters below take a null root, which then does nothing.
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
