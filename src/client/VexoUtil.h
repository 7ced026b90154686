// Between the engine's types and the game's own records, and a little geometry on the ground. What the engine has
// itself (cross products, rotations of matrices) is in platform/engine/Maths.h, JSON in client/Util.h.
#pragma once

#include "core/ASObject.h"
#include "core/ColorRGBA.h"
#include "core/FPVec3.h"
#include "core/FunctionRef.h"
#include "core/Vec2.h"
#include "platform/engine/Maths.h"
#include "platform/engine/SceneObject.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace ZOL::VexoUtil {

using engine::Vector2;
using engine::Vector3;

// ---- from and to records
inline Vector3 ToVector3(const QuenCore::FPVec3& v) { return {float(v.x), float(v.y), float(v.z)}; }
inline Vector3 ToVector3(const QuenCore::Vec3& v) { return {v.x, v.y, v.z}; }
inline Vector2 ToVector2(const QuenCore::FPVec2& v) { return {float(v.x), float(v.y)}; }
inline engine::Color ToColor(const QuenCore::ColorRGBA& c) { return {c.r, c.g, c.b, c.a}; }
inline QuenCore::Vec2 toVec2(Vector2 v) { return {v.x, v.y}; }
inline QuenCore::Vec3 toVec3(const Vector3& v) { return {v.x, v.y, v.z}; }
inline QuenCore::FPVec2 toFPVec2(Vector2 v) { return {QuenCore::Fix64(v.x), QuenCore::Fix64(v.y)}; }
inline QuenCore::FPVec3 toFPVec3(const Vector3& v) { return {v.x, v.y, v.z}; }

// {"x", "y", "z"}; what is missing is 0.
Vector3 ToVector3(const QuenCore::ASObject* o);
// {"x", "y"} or {"x", "z"} as a place on the ground.
Vector3 ToVector3_XY_XZ(const QuenCore::ASObject* o);
Vector3 ToVector3_XZ_XZ(const QuenCore::ASObject* o);

// "1, 2.5": numbers that are missing are 0, an alpha 1; further ones are passed over.
Vector3 ToVector3(std::string_view text);
Vector2 ToVector2(std::string_view text);
engine::Color ToColor(std::string_view text);

// The number at a path like "a/b".
std::int64_t parseLong(const QuenCore::ASObject& o, std::string_view path, std::int64_t defaultValue);

// ---- on the ground
constexpr float MagSqXZ(const Vector3& v) { return v.x * v.x + v.z * v.z; }
constexpr float DistSqXZ(const Vector3& a, const Vector3& b) { return MagSqXZ(a - b); }
constexpr Vector3 SubXZ(const Vector3& a, const Vector3& b) { return {a.x - b.x, 0, a.z - b.z}; }
// By radians, from x towards z or y.
Vector3 rotate(const Vector3& v, float radians);
Vector2 rotate2D(Vector2 v, float radians);

// ---- trees: parents first, then the last child with all below it
std::vector<engine::SceneObject*> findObjectsRecursive(engine::SceneObject* root,
                                                       QuenCore::FunctionRef<bool(engine::SceneObject&)> shouldAdd);
void findObjectsRecursiveBreak(engine::SceneObject* root,
                               QuenCore::FunctionRef<bool(engine::SceneObject&)> shouldBreak);

} // namespace ZOL::VexoUtil

namespace ZOL::GameUtil {

using engine::Vector2;
using engine::Vector3;

// The polygon is closed by itself.
bool isPointInPolygon(std::span<const Vector2> polygon, Vector2 point);
bool isPointInPolygonXZ(std::span<const Vector3> polygon, const Vector3& point);
engine::Bounds calcBounds(std::span<const Vector2> polygon); // lying on the ground

// Where an endless line meets a sphere: none, one or two places, the nearer to `from` backwards first.
struct LineHit {
    float t = 0; // 0 at `from`, 1 at `to`
    Vector3 position;
};
std::vector<LineHit> lineCircleIntersect(const Vector3& from, const Vector3& to, const Vector3& center, float radius);

} // namespace ZOL::GameUtil

// For an object and all below it.
namespace ZOL::GameObjectHelper {

void SetFlags(engine::SceneObject* root, int hideFlags);
void SetTags(engine::SceneObject* root, std::string_view tag);
void SetLayers(engine::SceneObject* root, int layer);

} // namespace ZOL::GameObjectHelper
