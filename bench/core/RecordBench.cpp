// Filling typed records from parsed JSON, against nlohmann's generated readers. Ours matches names in any case.
#include "bench/Bench.h"
#include "bench/core/GameData.h"
#include "core/Json.h"
#include "core/Reflect.h"

#include <nlohmann/json.hpp>
#include <string>
#include <vector>

using namespace bench;
using namespace QuenCore;

namespace {

// The member names here and in the records below are the keys of the text, since both readers take
// their names from them.
struct Buff {
    std::string stat;
    float value = 0;
    REFLECTED(Buff);
};
struct Level {
    std::int32_t hp = 0;
    float damage = 0, speed = 0, range = 0;
    std::vector<std::string> tags;
    Buff buff;
    REFLECTED(Level);
};
struct Unit {
    std::string id, type, name, prefab;
    std::int32_t cost = 0;
    bool unlocked = false;
    // Needs 64 bits: the text has values from 1500000000000 on.
    std::int64_t created = 0;
    std::vector<Level> levels;
    // The text has a whole 0 between two broken numbers here, and all three must become floats.
    std::vector<float> position;
    REFLECTED(Unit);
};
struct Units {
    std::vector<Unit> units;
    REFLECTED(Units);
};

DESCRIBE(Buff, FIELD(stat), FIELD(value));
DESCRIBE(Level, FIELD(hp), FIELD(damage), FIELD(speed), FIELD(range), FIELD(tags), FIELD(buff));
DESCRIBE(Unit, FIELD(id), FIELD(type), FIELD(name), FIELD(prefab), FIELD(cost), FIELD(unlocked), FIELD(created),
         FIELD(levels), FIELD(position));
DESCRIBE(Units, FIELD(units));

// These readers throw when a listed key is missing, so each name must be in the text. Keys that
// are not listed, such as upgrade, are passed over.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Buff, stat, value)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Level, hp, damage, speed, range, tags, buff)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Unit, id, type, name, prefab, cost, unlocked, created, levels, position)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Units, units)

} // namespace

BENCH(records) {
    const std::string text = gameData();
    // Both sides parse before the timing, so that only the step from tree to records is compared.
    const ObjectRef ours = Json::decode(text).object();
    const nlohmann::json theirs = nlohmann::json::parse(text);
    const auto filled = seconds(
        [&] {
            // Each run fills new records, so the growth of their lists and strings counts, as it
            // does for the other side.
            Units units;
            Json::reflectJson(*ours, units);
            return units;
        },
        [&] { return theirs.get<Units>(); });
    // The aim moves with the other reader: if that takes 10 ms, ours may take 15.
    figure("records: fill from 2 MB of JSON", filled[0] * 1e3, "ms", atMost(1.5 * filled[1] * 1e3), filled[1] * 1e3);
}
