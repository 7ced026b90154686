// Sorting the text keys of definitions and of the verify stream; the peer compares bytes, which is another order.
#include "bench/Bench.h"
#include "core/Chance.h"
#include "core/Collate.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace bench;
using namespace QuenCore;

BENCH(collation) {
    Chance chance(1);
    std::vector<std::string> keys;
    for (int i = 0; i < 1000; i++) {
        keys.push_back("soldier_" + std::to_string(chance.integer(0, 500)) +
                       (chance.integer(0, 2) ? "_Melee" : "_ranged"));
    }
    const auto copy = [&] { return keys; };
    const auto collated = [](std::vector<std::string>& list) { std::sort(list.begin(), list.end(), CollateLess()); };
    const auto bytes = [](std::vector<std::string>& list) { std::sort(list.begin(), list.end()); };
    const auto [ours, peer] = seconds(Prepared{copy, collated}, Prepared{copy, bytes});
    figure("sort 1,000 text keys", ours * 1e6, "us", atMost(400), peer * 1e6);
}
