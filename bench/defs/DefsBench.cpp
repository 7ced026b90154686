// Loading the game's own data, and building the stats of card variants.
#include "bench/Bench.h"
#include "tests/defs/GameData.h"

#include "defs/UnitClass.h"

using namespace bench;
using namespace ZOLCore;

BENCH(gamedata) {
    const auto [load] = seconds([] { return gamedata::load([](DataSet&) {}); });
    figure("load units, cards and battles", load * 1e3, "ms", atMost(30));
}

BENCH(variants) {
    const auto fresh = [] { return gamedata::load([](DataSet&) {}); };
    const DataSetRef data = fresh();
    std::vector<UnitClassIdentifier> variants;
    // The list's length picks the last two numbers: at length 37 they are 7 and 3. The length is
    // checked only after a pass over all units, so there may be more than 1000 variants, and the
    // figures divide by the real count. Without any unit the loop would not end.
    while (variants.size() < 1000)
        for (const auto& [type, control] : data->unitDefs->controls)
            variants.emplace_back(QuenCore::Text(type), 0, int(variants.size()) % 10, int(variants.size()) / 10 % 5);
    const auto build = [&variants](const DataSetRef& set) {
        for (const UnitClassIdentifier& variant : variants) keep(set->unitDefs->getUnitDef(variant, *set));
    };
    // Each run gets a newly loaded set, which has not been asked for any variant yet.
    const auto [first] = seconds(Prepared{fresh, build});
    // One untimed pass, so that the timed ones ask this set only for variants it has met.
    build(data);
    const auto [cached] = seconds([&] { build(data); });
    figure("stats of a variant", first / double(variants.size()) * 1e6, "us");
    figure("stats of a known variant", cached / double(variants.size()) * 1e9, "ns", atMost(100));
}
