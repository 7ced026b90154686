// Real numbers to integers. The language leaves a value outside the integer's range undefined; here it gives the
// nearest limit, and not-a-number gives 0. Conversions of dynamic values, which raise errors instead, are in Convert.h.
#pragma once

#include <cmath>
#include <concepts>
#include <limits>

namespace QuenCore::Round {

template<std::signed_integral Integer, std::floating_point Real>
constexpr Integer towardZero(Real number) {
    using Limits = std::numeric_limits<Integer>;
    constexpr Real kBeyond = -static_cast<Real>(Limits::min()); // a power of two, thus exact
    if (number >= kBeyond) return Limits::max();
    if (number >= -kBeyond) return static_cast<Integer>(number);
    return number != number ? 0 : Limits::min();
}

template<std::signed_integral Integer, std::floating_point Real>
Integer down(Real number) {
    return towardZero<Integer>(std::floor(number));
}

template<std::signed_integral Integer, std::floating_point Real>
Integer up(Real number) {
    return towardZero<Integer>(std::ceil(number));
}

template<std::signed_integral Integer, std::floating_point Real>
Integer halvesToEven(Real number) {
    return towardZero<Integer>(std::nearbyint(number));
}

template<std::signed_integral Integer, std::floating_point Real>
Integer halvesAway(Real number) {
    return towardZero<Integer>(std::round(number));
}

} // namespace QuenCore::Round
