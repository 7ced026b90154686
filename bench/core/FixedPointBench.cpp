// The arithmetic that each unit of a battle does in every frame, against the same in doubles; and the random draws.
#include "bench/Bench.h"
#include "core/FPVec3.h"
#include "core/MersenneTwister.h"

#include <cmath>
#include <random>
#include <vector>

using namespace bench;
using namespace QuenCore;

namespace {

constexpr int kNumbers = 1000;

// The same two numbers in both forms, converted beforehand, so that the conversion isn't part of
// any measured time.
struct Pair {
    Fix64 x, y;
    double realX, realY;
};

// Distances on a battle ground.
std::vector<Pair> pairs() {
    // A fixed seed gives the same numbers to each comparison and each run.
    MersenneTwister random(std::int64_t{1});
    std::vector<Pair> all(kNumbers);
    for (Pair& pair : all) {
        // The smallest step is added so that neither number is zero: the quotient divides by y,
        // and normalizing divides by the length.
        pair.x = random.nextFPFloat() * Fix64(30) + Fix64::Epsilon;
        pair.y = random.nextFPFloat() * Fix64(30) + Fix64::Epsilon;
        pair.realX = static_cast<double>(pair.x);
        pair.realY = static_cast<double>(pair.y);
    }
    return all;
}

// Both work on all pairs and give a sum, so that nothing is left out.
template<class Ours, class Theirs>
void compare(std::string_view name, double aim, const Ours& ours, const Theirs& theirs) {
    const std::vector<Pair> numbers = pairs();
    const auto sumOurs = [&] {
        Fix64 sum;
        for (const Pair& pair : numbers) sum += ours(pair.x, pair.y);
        return sum;
    };
    const auto sumTheirs = [&] {
        double sum = 0;
        for (const Pair& pair : numbers) sum += theirs(pair.realX, pair.realY);
        return sum;
    };
    // Both sums are returned to seconds(), and both sides pay for the same loop and one addition
    // per pair.
    const auto [fixed, real] = seconds(sumOurs, sumTheirs);
    // A pass covers 1,000 pairs, so 2 us for a pass are shown as 2 ns. The time in doubles goes
    // along for comparison and isn't part of the aim.
    figure(name, fixed / kNumbers * 1e9, "ns", atMost(aim), real / kNumbers * 1e9);
}

// The ground is the plane of x and z, so y goes into the third component. Returning the sum of
// both makes each of them count.
Fix64 normalized(Fix64 x, Fix64 y) {
    FPVec3 v(x, Fix64::Zero, y);
    v.Normalize2D();
    return v.x + v.z;
}

double normalized(double x, double y) {
    // One division and two products take the place of two divisions. The length can't be zero for
    // the pairs made above.
    const double reciprocal = 1 / std::sqrt(x * x + y * y);
    return x * reciprocal + y * reciprocal;
}

} // namespace

BENCH(fixedPoint) {
    using F = Fix64;
    compare(
        "fixed-point product", 1, [](F x, F y) { return x * y; }, [](double x, double y) { return x * y; });
    compare(
        "fixed-point quotient", 4, [](F x, F y) { return x / y; }, [](double x, double y) { return x / y; });
    compare(
        "fixed-point root", 4, [](F x, F) { return F::Sqrt(x); }, [](double x, double) { return std::sqrt(x); });
    // The numbers go up to about 30, which is more than four full turns, so bringing the angle
    // back into one turn is measured too.
    compare(
        "fixed-point sine", 8, [](F x, F) { return F::Sin(x); }, [](double x, double) { return std::sin(x); });
    compare(
        "normalize on the ground", 10, [](F x, F y) { return normalized(x, y); },
        [](double x, double y) { return normalized(x, y); });
}

BENCH(random) {
    MersenneTwister ours(std::int64_t{1});
    std::mt19937 theirs(1);
    const auto [draw, standard] = seconds(
        [&] {
            Fix64 sum;
            for (int i = 0; i < kNumbers; i++) sum += ours.nextFPFloat();
            return sum;
        },
        [&] {
            std::uint64_t sum = 0;
            // Dropping 8 of the 32 bits leaves a draw of 24 bits, as one would take for a
            // fraction. A thousand of them fit easily into the 64 bits of the sum.
            for (int i = 0; i < kNumbers; i++) sum += theirs() >> 8;
            return sum;
        });
    figure("random fraction", draw / kNumbers * 1e9, "ns", atMost(3), standard / kNumbers * 1e9);
}
