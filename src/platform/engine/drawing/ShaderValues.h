// The named values that shaders read: numbers, colours, vectors, arrays of vectors and textures. Materials have a set
// of their own, shaders one with defaults, and one holds for everything that is drawn.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/engine/drawing/Texture.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// Numbers a name for the whole run.
int propertyId(std::string_view name);
// The number must come from propertyId or from the list below; any other throws std::out_of_range.
// The reference stays good when names are added, since they lie in a deque that grows only at its
// end.
const std::string& propertyName(int id);

// The names that our programs read; their numbers are those of this list.
namespace Property {

// Expanded twice: the enum below takes the first part of each entry, the name table in
// ShaderValues.cpp the second, both in this order. So a number and its name can't drift apart,
// wherever an entry is put in. Case matters: "_TintColor" is number 1 and "_tintColor" number 2.
// Each entry takes one bit of a 64-bit mask, so there can be no more than 64.
#define ENGINE_PROPERTIES(X)                                                                                           \
    X(Color, "_Color")                                                                                                 \
    X(TintColor, "_TintColor")                                                                                         \
    X(ZoneTint, "_tintColor")                                                                                          \
    X(TransMult, "_TransMult")                                                                                         \
    X(AddColor, "_AddColor")                                                                                           \
    X(FlashColor, "_flashColor")                                                                                       \
    X(RimColor, "_tintColour")                                                                                         \
    X(LineSize, "_lineSize")                                                                                           \
    X(Opacity, "_opacity")                                                                                             \
    X(Selection, "_Selection")                                                                                         \
    X(OutlineColor, "_outlineColor")                                                                                   \
    X(OutlineWidth, "_outlineWidth")                                                                                   \
    X(AmbientColor, "_ambientColor")                                                                                   \
    X(SunColor, "_dirColor")                                                                                           \
    X(SecondColor, "_dirColor2")                                                                                       \
    X(MetalTint, "_metalTint")                                                                                         \
    X(CitySun, "_dirLight")                                                                                            \
    X(CitySecond, "_dirLight2")                                                                                        \
    X(CitySecondStrength, "dirLight2I")                                                                                \
    X(CityHalfVector, "_lightH")                                                                                       \
    X(StaticSecond, "_staticDirLight2")                                                                                \
    X(StaticSecondColor, "_staticDirColor2")                                                                           \
    X(StaticSecondStrength, "_staticDirLight2I")                                                                       \
    X(AmbientBias, "_staticAmbientBias")                                                                               \
    X(CustomFogRange, "_staticFogComponents")                                                                          \
    X(CustomFogColor, "_staticFogColor")                                                                               \
    X(SourceBlend, "_SrcBlend")                                                                                        \
    X(TargetBlend, "_DstBlend")                                                                                        \
    X(Mode, "_Mode")                                                                                                   \
    X(ModelRotation, "_modelrot")                                                                                      \
    X(Shear, "_projShear")                                                                                             \
    X(Shrink, "_projShrink")                                                                                           \
    X(MainBias, "_MainTexBias")                                                                                        \
    X(Saturation, "_Saturation")                                                                                       \
    X(Multiplier, "_Mult")                                                                                             \
    X(MainTexture, "_MainTex")                                                                                         \
    X(MetalTexture, "_MetalTex")                                                                                       \
    X(OutlineTexture, "_OutlineTex")                                                                                   \
    X(BonePlaces, "bmp")                                                                                               \
    X(BoneRotations, "bmr")

// Unscoped and based on int, so that an Id can be passed wherever a plain number from propertyId
// is taken. Count follows the last entry and is 40 with this list, which is also the number of the
// first name added at run time.
enum Id : int {
#define ENGINE_PROPERTY(id, name) id,
    ENGINE_PROPERTIES(ENGINE_PROPERTY)
#undef ENGINE_PROPERTY
        Count
};

} // namespace Property

// Vectors, textures and arrays are stored apart, so what is set as one kind under a number isn't
// found as another. Nothing can be taken out again: a value once set can only be replaced.
class ShaderValues {
public:
    // Picture and placement share an entry but can be set one by one, so scale and offset may be
    // there while the texture is still empty.
    struct TextureValue {
        TexturePtr texture;
        Vector2 scale{1, 1};
        Vector2 offset;
    };

    // Single numbers are kept in x.
    void set(int id, const Vector4& value);
    // For a listed property the pointer leads into this object's own array and shows later
    // changes. For other numbers it leads into a vector, and setting a new number there may make
    // it invalid.
    const Vector4* find(int id) const; // null: never set

    // Raises the version even if the same texture is set again, unlike set, which skips equal
    // values.
    void setTexture(int id, TexturePtr texture) { entry(id).texture = std::move(texture); }
    // The version grows at the call, not at the write. Whoever keeps the reference and writes
    // later changes the value unnoticed, so ask anew for each change. A new texture number may
    // also move the entries and end the reference.
    TextureValue& entry(int id); // made if need be
    // Null if no entry was made. It makes none itself and leaves the version alone, so it is the
    // one to use for reading.
    const TextureValue* findTexture(int id) const;

    // Copies the vectors in place of the earlier ones and doesn't raise the version. An empty span
    // is kept as an empty array, which findArray gives back just like one never set.
    void setArray(int id, std::span<const Vector4> values);
    // Looks into the stored vector without copying, so setting that array again may end the span.
    std::span<const Vector4> findArray(int id) const;

    // Grows with every change that could be seen in what a material looks like, bones and poses left aside.
    unsigned version() const { return version_; }

private:
    // Indexed by property number; an element counts only if its bit in has_ is set.
    std::array<Vector4, Property::Count> known_;
    // With Color (0) and AddColor (4) set, it is 1 + 16 = 17.
    std::uint64_t has_ = 0; // bit n: known value n
    // Numbers from Property::Count up, in the order in which they were first set.
    std::vector<std::pair<int, Vector4>> others_;
    std::vector<std::pair<int, TextureValue>> textures_;
    std::vector<std::pair<int, std::vector<Vector4>>> arrays_;
    // Tells changes of one set only: two fresh sets both have 1, so equal versions of different
    // sets say nothing about equal values.
    unsigned version_ = 1;
};

} // namespace engine
