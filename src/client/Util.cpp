#include "client/Util.h"

#include "client/FileCache.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Round.h"
#include "core/Strings.h"
#include "platform/engine/Clock.h"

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
    for (std::size_t i = 0; o && i < parts.size(); i++)
        if (const Value* value = o->find(letters.substr(i, 1))) *parts.begin()[i] = QuenCore::Convert::toFloat(*value);
}
void read(const ASArray* a, std::initializer_list<float*> parts) {
    for (std::int32_t i = 0; a && i < std::min(a->length(), std::int32_t(parts.size())); i++)
        *parts.begin()[i] = QuenCore::Convert::toFloat(a->get(i));
}

std::uint32_t channel(float value) { return std::uint32_t(QuenCore::Round::towardZero<std::int64_t>(value * 255)); }

std::string hex(std::uint32_t number) {
    char digits[8];
    return std::string(digits, std::to_chars(digits, digits + 8, number, 16).ptr);
}

float yaw(const Vector3& v) { return std::atan2(v.x, v.z) * 57.29578f; }

Vector3 flatForward(const Quaternion& rotation) {
    Vector3 forward = rotation * Vector3::forward;
    forward.y = 0;
    return forward.normalized();
}

template<class Test>
SceneObject* findBelow(SceneObject* node, const Test& test) {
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
        if (value < 0 || value > 255) throw QuenCore::OverflowError(std::to_string(value) + " is no part of a colour");
        *channels[i] = std::uint8_t(value);
    }
    return colour;
}

std::string colToHexString(const Color& colour) {
    return hex(channel(colour.r) << 24 | channel(colour.g) << 16 | channel(colour.b) << 8 | channel(colour.a));
}
std::string colToHexStringNoAlpha(const Color& colour) {
    return hex(channel(colour.r) << 16 | channel(colour.g) << 8 | channel(colour.b));
}

SceneObject* findChildByName(SceneObject* node, std::string_view name) {
    return findBelow(node, [name](std::string_view other) { return other == name; });
}
SceneObject* findChildByNameOrSelf(SceneObject* node, std::string_view name) {
    SceneObject* found = findChildByName(node, name);
    return found ? found : node;
}
SceneObject* findChildByNameContains(SceneObject* node, std::string_view text) {
    return findBelow(node, [text](std::string_view name) { return name.find(text) != name.npos; });
}
SceneObject* findChildByPath(SceneObject* node, std::string_view path) { return node->find(path); }

void findAllChildrenByNameStartsWith(SceneObject* node, std::string_view prefix, std::vector<SceneObject*>& list) {
    if (node->name.starts_with(prefix)) list.push_back(node);
    for (SceneObject* child : node->children()) findAllChildrenByNameStartsWith(child, prefix, list);
}

void setActiveRecursive(SceneObject* node) {
    node->setActive(true);
    for (SceneObject* child : std::vector(node->children())) setActiveRecursive(child);
}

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

float quilletRound(float v) { return std::floor(v + 0.5f); }
float roundAwayFromZero(float v) { return std::round(v); }

std::int32_t getTimeMS() { return QuenCore::Round::towardZero<std::int32_t>(Clock::gameTime()) * 1000; }

std::string pathForBundleResource(std::string_view file) {
    return QuenCore::Strings::replaceAll(FileCache::kDataPath, "Data", "") + '/' + std::string(file);
}
std::string pathForDocumentsResource(std::string_view file) {
    const char* home = std::getenv("HOME");
    return (std::filesystem::path(home ? home : ".") / "Documents" / file).string();
}

Value getValueOnObject(std::string_view key, const Value& obj) {
    if (obj.isObject()) return obj.object()->get(key);
    return obj.boxed() ? obj.boxed()->member(key) : Value();
}

} // namespace ClientCore::Util
