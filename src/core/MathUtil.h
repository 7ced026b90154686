// Small helpers of the screens and the battle camera.
#pragma once

#include "core/Round.h"

#include <type_traits>

namespace QuenCore::MathUtil {

// The upper bound is tested first (Fix64::Clamp tests the lower one): it matters when max is below min.
template<class Number>
requires std::is_arithmetic_v<Number>
constexpr Number Clamp(Number v, std::type_identity_t<Number> min, std::type_identity_t<Number> max) {
    return v > max ? max : v < min ? min : v;
}

// One step toward the target. a_interpResult tells that there was no way left to go, or that the step was too long:
// a step that lands exactly on the target reports it with the next call.
constexpr float interpolateParam(float a_cur, float a_target, float a_delta, bool& a_interpResult) {
    a_interpResult = a_cur == a_target;
    if (a_cur < a_target) {
        const float next = a_cur + a_delta;
        a_interpResult = next > a_target;
        return a_interpResult ? a_target : next;
    }
    if (a_cur > a_target) {
        const float next = a_cur - a_delta;
        a_interpResult = next < a_target;
        return a_interpResult ? a_target : next;
    }
    return a_cur;
}

inline std::int32_t CeilToInt(float f) { return Round::up<std::int32_t>(f); }

} // namespace QuenCore::MathUtil
