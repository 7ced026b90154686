/*
 * Reads bands of opponent levels from the data and writes them to the verify stream. A definition
 * without a list of types leaves the pointer null, which stands for all types, while an empty list
 * gives a set with nothing in it.
 */
#include "battle/sim/BattleOPLevels.h"

#include "battle/sim/VerifyRecord.h"
#include "core/ASArray.h"
#include "core/Collate.h"

#include <algorithm>

namespace ZOLBattle {

BattleOPLevels::BattleOPLevels(const ASObject& opLevelDef)
    : min(opLevelDef.getInteger("min", 1)), max(opLevelDef.getInteger("max", 1)),
      count(opLevelDef.getInteger("count", -1)) {
    const Value& list = opLevelDef.get("types");
    if (!list.isArray()) return;
    std::set<std::string> names;
    for (const Value& name : *list.array()) names.insert(name.as<std::string>());
    types = std::make_shared<const std::set<std::string>>(std::move(names));
}

std::vector<BattleOPLevels> BattleOPLevels::buildOpLevels(const ASArray* opLevelDefs) {
    std::vector<BattleOPLevels> levels;
    if (!opLevelDefs) return levels;
    // Entries that are not objects are skipped, so a band's place in the result can differ from
    // its place in the data.
    for (const Value& def : *opLevelDefs) {
        if (def.isObject()) levels.emplace_back(*def.object());
    }
    return levels;
}

void BattleOPLevels::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleOPLevels* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&BattleOPLevels::min, &BattleOPLevels::max, &BattleOPLevels::count>();
    std::vector<std::string> names;
    if (v && v->types) names.assign(v->types->begin(), v->types->end());
    // The set has its own order. The stream needs the order of CollateLess, so the names are
    // copied and sorted again.
    std::ranges::sort(names, CollateLess());
    verify.list(names.size(), [&](std::size_t i) { verify.value(write ? names[i] : std::string()); });
}

} // namespace ZOLBattle
