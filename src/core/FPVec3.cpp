/*
 * Rotates a vector in the ground plane and converts vectors between arrays, text, floats and fixed
 * point. The array readers take elements 0, 1 and 2 as x, y and z. Float arrays are read through
 * Vec3; the raw pair passes 64-bit integers and never touches a float.
 */
#include "core/FPVec3.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/NumberText.h"

namespace QuenCore {

void FPVec3::rotate2DSlow(Fix64 a) {
    const Fix64 cosine = Fix64::Cos(a);
    // The new vector is built from the old x and z before either is overwritten. A quarter turn
    // takes (1, 5, 0) to about (0, 5, 1).
    const Fix64 sine = Fix64::Sin(a);
    *this = {x * cosine - z * sine, y, x * sine + z * cosine};
}

std::string FPVec3::ToString() const {
    const auto text = [](Fix64 number) { return NumberText::general(static_cast<float>(number)); };
    return "(" + text(x) + ", " + text(y) + ", " + text(z) + ")";
}

FPVec3 FPVec3::newFromFloatASArray(const ASArray* o) {
    FPVec3 vector;
    vector.Set(Vec3::newFromFloatASArray(o));
    return vector;
}

FPVec3 FPVec3::newFromRawASArray(const ASArray* o) {
    if (!o) return Zero;
    const auto element = [o](std::int32_t index) { return Fix64::FromRaw(Convert::toInt64(o->get(index))); };
    return {element(0), element(1), element(2)};
}

ArrayRef FPVec3::toRawASArray() const { return ASArray::make({x.RawValue(), y.RawValue(), z.RawValue()}); }

Vec3 Vec3::newFromFloatASArray(const ASArray* o) {
    if (!o) return Zero;
    return {Convert::toFloat(o->get(0)), Convert::toFloat(o->get(1)), Convert::toFloat(o->get(2))};
}

void Vec3::set(const FPVec3& v) { *this = {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)}; }

} // namespace QuenCore
