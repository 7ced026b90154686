/*
 * Computes sines and cosines, the roots that Sqrt passes on, and the text and shortened doubles of
 * a fixed-point number. Cos shifts its angle and calls Sin, which reduces it with ClampSinValue,
 * reads two neighbouring entries of SinLut and interpolates. The table is built in doubles at
 * compile time, so at run time both use integers only.
 */
#include "core/Fix64.h"

#include "core/Errors.h"
#include "core/NumberText.h"

#include <algorithm>
#include <numbers>
#include <numeric>

namespace QuenCore {

void Fix64::failDivision() { throw DivideByZeroError("Fix64 divided by zero"); }

// Negative values raise. From 2^62 on the last place of the result is not always that of the nearest root: it comes
// from these very steps, which find the root of x and then 32 more places.
std::int64_t Fix64::rareRoot(std::int64_t x) {
    if (x < 0) throw RangeError("Negative value passed to Sqrt");
    std::uint64_t rest = bits(x);
    std::uint64_t root = 0;
    const auto findPlaces = [&](std::uint64_t first) {
        for (std::uint64_t place = first; place != 0; place >>= 2) {
            const bool fits = rest >= root + place;
            if (fits) rest -= root + place;
            root = (root >> 1) + (fits ? place : 0);
        }
    };
    findPlaces(std::uint64_t{1} << 62);
    // The rest is at most twice the root, so only a root of 2^31 or more gets here. Such a rest is
    // also larger than the root, which makes the next binary digit a 1.
    if (rest > 0xFFFFFFFF) { // too large to be shifted: the next place is set by hand
        rest = ((rest - root) << 32) - 0x80000000;
        root = (root << 32) + 0x80000000;
    } else {
        rest <<= 32;
        root <<= 32;
    }
    findPlaces(std::uint64_t{1} << 30);
    // A rest above root puts the exact root past the halfway point to the next integer.
    return wrap(root + (rest > root));
}

namespace {

// The power series: exact to a double's last places up to a quarter turn.
constexpr double sine(double angle) {
    double sum = 0;
    for (int power = 23; power > 1; power -= 2) sum = (1 + sum) * -(angle * angle) / (power * (power - 1));
    return angle * (1 + sum);
}

constexpr auto makeSinLut() {
    std::array<std::int64_t, Fix64::kSinSteps + 1> table{};
    for (std::size_t i = 0; i < Fix64::kSinSteps; i++) {
        const double angle = static_cast<double>(i) * (std::numbers::pi / 2) / Fix64::kSinSteps;
        table[i] = static_cast<std::int64_t>(sine(angle) * 0x1p32);
    }
    // Set directly: a computed sine a hair below 1 would be cut to one step less than One.
    table.back() = Fix64::One.RawValue();
    return table;
}

constexpr Fix64 kStepsPerRadian = Fix64(Fix64::kSinSteps) / Fix64::PiOver2;
static_assert(kStepsPerRadian.RawValue() == 17586767410711);

} // namespace

constexpr std::array<std::int64_t, Fix64::kSinSteps + 1> Fix64::SinLut = makeSinLut();
static_assert(std::accumulate(Fix64::SinLut.begin(), Fix64::SinLut.end(), std::int64_t{0}) == 17588914803048);

std::int64_t Fix64::ClampSinValue(std::int64_t angle, bool& flipHorizontal, bool& flipVertical) {
    constexpr std::int64_t kFullTurn = PiTimes2.RawValue();
    constexpr std::int64_t kHalfTurn = Pi.RawValue();
    constexpr std::int64_t kQuarterTurn = PiOver2.RawValue();
    std::int64_t reduced = angle % kFullTurn;
    // A negative multiple of the full turn has remainder 0 and becomes exactly kFullTurn here.
    if (angle < 0) reduced += kFullTurn;
    flipVertical = reduced >= kHalfTurn;
    while (reduced >= kHalfTurn) reduced -= kHalfTurn; // a full turn takes two steps
    flipHorizontal = reduced >= kQuarterTurn;
    // In the falling quarter this is the distance past the peak, and Sin reads the table from its
    // end. For 3 radians it is 1.4292: step 5852, entry 6432 - 5852 = 580, sine about 0.1411.
    return flipHorizontal ? reduced - kQuarterTurn : reduced;
}

Fix64 Fix64::Sin(Fix64 x) {
    bool flipHorizontal = false;
    bool flipVertical = false;
    const Fix64 angle = FromRaw(ClampSinValue(x.m_rawValue, flipHorizontal, flipVertical));
    const Fix64 position = angle * kStepsPerRadian;
    const Fix64 rounded = Round(position);
    const Fix64 error = position - rounded;

    const auto entry = [&](std::int32_t step) {
        return FromRaw(SinLut[static_cast<std::size_t>(flipHorizontal ? kSinSteps - step : step)]);
    };
    const auto step = static_cast<std::int32_t>(rounded);
    const Fix64 nearest = entry(step);
    // The sign of error picks the neighbour, and a negative error makes delta negative. Both
    // indexes stay within the table, since position is at least 0 and below kSinSteps.
    const Fix64 delta = error * FastAbs(nearest - entry(step + Sign(error)));
    const Fix64 value = flipHorizontal ? nearest - delta : nearest + delta;
    return flipVertical ? -value : value;
}

// Going back three quarter turns equals going forward one, and keeps a large positive x from
// wrapping.
Fix64 Fix64::Cos(Fix64 x) { return Sin(x > Zero ? x - (Pi + PiOver2) : x + PiOver2); }

double Fix64::toDoublePrec(int prec) const {
    static constexpr std::array kPow10{1.0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9};
    if (prec < 0 || prec >= static_cast<int>(kPow10.size())) throw RangeError("decimals: " + std::to_string(prec));
    const double power = kPow10[static_cast<std::size_t>(prec)];
    // Even 2^31 with 9 decimals, about 2.1e18, fits 64 bits. -1.25 with one decimal gives -1.2.
    return static_cast<double>(Round::towardZero<std::int64_t>(static_cast<double>(*this) * power)) / power;
}

std::string Fix64::ToString() const {
    using Wide = unsigned __int128;
    constexpr auto power = [](Wide base, std::size_t exponent) {
        Wide result = 1;
        while (exponent-- > 0) result *= base;
        return result;
    };
    // FastAbs leaves the smallest value negative, but its unsigned bits are 2^63, the true
    // magnitude.
    const std::uint64_t magnitude = bits(FastAbs(*this).m_rawValue);
    std::string text = std::to_string(magnitude >> 32);

    // f / 2^32 = f * 5^32 / 10^32, rounded to what is left of 28 digits. That never reaches the next whole number.
    const std::size_t decimals = 28 - text.size();
    const Wide dropped = power(10, 32 - decimals);
    // For 3.5, 2^31 * 5^32 is 5 * 10^31; with 27 decimals 10^5 is dropped, leaving a 5 and 26
    // zeros that are trimmed below.
    Wide fraction = ((magnitude & kFraction) * power(5, 32) + dropped / 2) / dropped;
    if (fraction != 0) {
        std::string digits(decimals, '0');
        for (std::size_t at = decimals; at-- > 0; fraction /= 10) digits[at] += static_cast<char>(fraction % 10);
        text.append(".").append(digits, 0, digits.find_last_not_of('0') + 1);
    }
    return m_rawValue < 0 ? "-" + text : text;
}

std::string Fix64::ToString(std::string_view format) const { return NumberText::pattern(ToString(), format); }

} // namespace QuenCore
