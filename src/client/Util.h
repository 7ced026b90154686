// Small things that the whole client uses: engine values from JSON and from the simulation's numbers, searches in the
// scene, angles, geometry on the ground, paths.
#pragma once

#include "core/ASArray.h"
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
#include <string>
#include <string_view>
#include <vector>

namespace ClientCore::Util {

// From JSON: {"x": 1, "z": 2.5} or [1, 0, 2.5]. What is absent keeps its default: 0, and for colours an alpha of 1.
// Numbers of any kind and number texts will do.
engine::Vector2 toVector2(const QuenCore::ASObject* o);
engine::Vector2 toVector2(const QuenCore::ASArray* a);
engine::Vector3 toVector3(const QuenCore::ASObject* o);
engine::Vector3 toVector3(const QuenCore::ASArray* a);
engine::Vector4 toVector4(const QuenCore::ASObject* o);
engine::Vector4 toVector4(const QuenCore::ASArray* a);
engine::Quaternion toQuaternion(const QuenCore::ASArray* a); // x, y, z, w; all 0 at first, which is no rotation
engine::Rect toRect(const QuenCore::ASArray* a);             // x, y, width, height
engine::Rect toRect(const QuenCore::ASObject* o);            // "x", "y", "w", "h"
engine::RectOffset toRectOffset(const QuenCore::ASObject* o);
engine::Color toColour(const QuenCore::ASObject* o);
engine::Color toColour(const QuenCore::ASArray* a);
engine::Color32 toColour32(const QuenCore::ASArray* a); // 0 to 255 each, else an OverflowError

// Without leading zeros: opaque red is "ff0000ff", black without alpha "0".
std::string colToHexString(const engine::Color& colour);
std::string colToHexStringNoAlpha(const engine::Color& colour);

// Below the object, parents before children. Null when there is none.
engine::SceneObject* findChildByName(engine::SceneObject* node, std::string_view name);
engine::SceneObject* findChildByNameOrSelf(engine::SceneObject* node, std::string_view name);
engine::SceneObject* findChildByNameContains(engine::SceneObject* node, std::string_view text);
// Only the first child of each name is looked into.
engine::SceneObject* findChildByPath(engine::SceneObject* node, std::string_view path);
// The object itself too.
void findAllChildrenByNameStartsWith(engine::SceneObject* node, std::string_view prefix,
                                     std::vector<engine::SceneObject*>& list);
void setActiveRecursive(engine::SceneObject* node);

// From a to b around the vertical axis, in degrees: above -180 up to 180.
float deltaAngleSignedY(const engine::Vector3& a, const engine::Vector3& b);
float deltaAngleSignedY(const engine::Quaternion& a, const engine::Quaternion& b);
float deltaAngleSignedY(const engine::Quaternion& a, const engine::Vector3& b);
float distanceSquared(const engine::Vector3& a, const engine::Vector3& b);
float distanceSquaredXZ(const engine::Vector3& a, const engine::Vector3& b);

float quilletRound(float v);      // halves up: -2.5 gives -2
float roundAwayFromZero(float v); // -2.5 gives -3

// Of the game's clock, in whole seconds.
std::int32_t getTimeMS();

std::string pathForBundleResource(std::string_view file);    // that came with the game
std::string pathForDocumentsResource(std::string_view file); // of the player's own

// What an object has under the key, or a described record as member. Null for anything else.
QuenCore::Value getValueOnObject(std::string_view key, const QuenCore::Value& obj);

} // namespace ClientCore::Util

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
