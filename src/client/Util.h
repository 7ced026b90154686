// Small things that the whole client uses: engine values from JSON, searches in the scene, angles, paths.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "platform/engine/Maths.h"
#include "platform/engine/SceneObject.h"

#include <cstdint>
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
