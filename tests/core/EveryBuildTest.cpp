#include "core/ByteArray.h"
#include "core/FixedVector3.h"
#include "core/MersenneTwister.h"

#include <gtest/gtest.h>

using namespace QuenCore;

namespace {

class Digest {
public:
    void add(std::int64_t value) { value_ = (value_ ^ static_cast<std::uint64_t>(value)) * 1099511628211u; }
    void add(Fix64 value) { add(value.RawValue()); }
    std::uint64_t value() const { return value_; }

private:
    std::uint64_t value_ = 14695981039346656037u;
};

} // namespace

// The same bits with every compiler and every optimisation. When this fails and the others pass, look at the compiler's
// options: fused, reordered or widened floating-point operations, or integers that don't wrap.
TEST(EveryBuild, GivesTheSameNumbers) {
    MersenneTwister random(std::int64_t{2024});
    const auto any = [&] { // of every magnitude
        const std::int64_t high = random.nextInt();
        const std::int64_t low = random.nextInt();
        return ((high << 32) ^ low) >> random.next(6);
    };
    Digest digest;
    for (int i = 0; i < 100000; i++) {
        const Fix64 x = Fix64::FromRaw(any());
        const Fix64 y = Fix64::FromRaw(any() | 1);
        digest.add(x * y);
        digest.add(x / y);
        digest.add(Fix64::Sin(x));
        digest.add(Fix64::Round(x));

        const auto single = static_cast<float>(x);
        digest.add(Fix64(single * 0.1f));
        digest.add(Fix64(static_cast<double>(y) * 0.1));
        digest.add((ZOL::SFix(single) * ZOL::SFix(0.3f)).GetRawValue());
        ByteArray bytes;
        bytes.WriteFloat8(single, static_cast<float>(y));
        bytes.WriteFloat16(single, static_cast<float>(y));
        for (const std::uint8_t byte : bytes.toArray()) digest.add(byte);

        FPVec3 direction(x * Fix64(0.001f), Fix64::One, y * Fix64(0.001f));
        digest.add(direction.Normalize());
        digest.add(direction.GetHashCode());
    }
    EXPECT_EQ(digest.value(), 7682355455026130928u);
}
