// Sorting units by distance, as the simulation does in every frame, and a long list once.
#include "bench/Bench.h"
#include "core/Chance.h"
#include "core/Sort.h"

#include <algorithm>
#include <vector>

using namespace bench;
using namespace QuenCore;

namespace {

struct Unit {
    std::int64_t distance;
    // The extra numbers make an element 64 bytes, so that moving it costs something, unlike a bare
    // key.
    int id, more[12];
};

std::vector<Unit> units(int count) {
    // The fixed seed gives both sorts the same list.
    Chance chance(1);
    std::vector<Unit> all;
    for (int i = 0; i < count; i++) all.push_back({chance.integer(0, 1 << 30), i, {}});
    return all;
}

void compareSorts(std::string_view name, int count, double aim) {
    // A run leaves its list sorted, which would make the next one easier, so each run gets a list
    // newly made here.
    const auto prepare = [=] { return units(count); };
    const auto ours = [](std::vector<Unit>& list) {
        // This comparison goes by the order of two values, while the standard one below asks only
        // whether a is less.
        stableSort(list, [](const Unit& a, const Unit& b) { return compareValues(a.distance, b.distance); });
    };
    const auto standard = [](std::vector<Unit>& list) {
        std::stable_sort(list.begin(), list.end(),
                         [](const Unit& a, const Unit& b) { return a.distance < b.distance; });
    };
    const auto [stable, peer] = seconds(Prepared{prepare, ours}, Prepared{prepare, standard});
    // The aim is in microseconds, like the figure: 2 for the short list, 2000 for the long one.
    figure(name, stable * 1e6, "us", atMost(aim), peer * 1e6);
}

} // namespace

BENCH(sorting) {
    compareSorts("sort 50 units", 50, 2);
    compareSorts("sort 10,000 units", 10'000, 2000);
}
