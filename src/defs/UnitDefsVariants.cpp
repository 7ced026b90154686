// Builds the stat record of a variant from the tables, once per variant.
#include "core/Collate.h"
#include "core/Log.h"
#include "defs/CardDef.h"
#include "defs/DataError.h"
#include "defs/RBandDef.h"
#include "defs/StatChanges.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOLCore {

namespace {

// Sorts the components by name, so that buildUnitDef adds their changes in the same order whatever
// order the container yields them in. A null container gives an empty list. The names are views,
// so the list mustn't outlive the identifier's components.
std::vector<std::pair<std::string_view, std::int32_t>> byName(const UnitClassIdentifier::Components* components) {
    std::vector<std::pair<std::string_view, std::int32_t>> sorted;
    if (!components) return sorted;
    for (const auto& [name, level] : *components) sorted.emplace_back(name, level);
    std::ranges::sort(sorted, CollateLess(), [](const auto& component) { return component.first; });
    return sorted;
}

} // namespace

// Gathers the changes of rarity, level, components and rubber-band modifier, then applies them
// together to a copy of the evolution's row. isCard is settled as soon as the control record is
// found, so it can be true although the result is null.
ObjectRef UnitDefs::buildUnitDef(const UnitClassIdentifier& id, bool& isCard) const {
    isCard = false;
    const std::string type = id.baseType.str();
    const auto fail = [&](const std::string& reason) {
        Log::Error(reason + type);
        return ObjectRef();
    };
    const UnitClassControlDef* control = getUnitControlDef(type);
    if (!control) return fail("couldn't find control object for unit ");
    isCard = control->isCard;
    if (control->baseStatID.empty()) return fail("no base stats defined for unit ");
    const auto bases = evolutions[control->baseStatID.view()];
    if (!bases) return fail("no base stats `" + control->baseStatID.str() + "` found for unit ");
    // The evolution is itself the index of the row: with three rows, 0 to 2 pass. The row is read
    // further down without another check.
    if (id.evolution < 0 || id.evolution >= std::ssize(*bases)) return nullptr;

    ZOL::StatChanges changes;
    // A type without a rarity table has only rarity 0. With a table, even rarity 0 needs its row,
    // whose changes count like any other. Levels follow the same rule below.
    if (getUnitRarities(type)) {
        const UnitClassRarityDef* row = getUnitRarityDef(type, id.rarity);
        if (!row) return fail("rarity `" + std::to_string(id.rarity) + "` not found for unit ");
        changes.add(row->stats.get());
    } else if (id.rarity != 0) {
        return fail("asking for non-zero rarity but there are no rarities defined for unit ");
    }
    if (getUnitLevels(type)) {
        const UnitClassLevelDef* row = getUnitLevelDef(type, id.level);
        if (!row) return fail("level `" + std::to_string(id.level) + "` not found for unit ");
        changes.add(row->stats.get());
    } else if (id.level != 0) {
        return fail("asking for non-zero level but there are no levels defined for unit ");
    }
    // Unlike a missing rarity or level, an unknown component or a level without a row doesn't stop
    // the build: the component just adds nothing.
    for (const auto& [name, level] : byName(id.components.get())) {
        const std::vector<UnitClassComponentDef>* rows = getUnitComponents(name);
        if (rows && level >= 0 && level < std::ssize(*rows)) {
            changes.add((*rows)[static_cast<std::size_t>(level)].stats.get());
        }
    }
    if (id.rbandMod) changes.add(id.rbandMod->statsMin.get());

    // The row is shared by all variants of this evolution, and both applyTo and the merge write
    // into the object they are given, hence the deep copy.
    ObjectRef stats = (*bases)[static_cast<std::size_t>(id.evolution)]->copyDeep();
    changes.applyTo(*stats);
    // Static stats come in after applyTo, so the changes gathered above are not applied to them.
    if (!control->staticStatID.isNull()) {
        const ObjectRef* statics = staticDefs.find(control->staticStatID.view());
        if (!statics) return fail("could not find static stats `" + control->staticStatID.str() + "` for unit ");
        ASObject::mergeStatsAbsolute(stats.get(), statics->get());
    }
    return stats;
}

// Answers from the cache when it can, otherwise builds the unit and, for a card type, the card as
// well. On a cache hit only the member asked for is filled, so callers must read just that one.
UnitDefs::Built UnitDefs::getDef(const UnitClassIdentifier& id, DefType defType, DataSet& dataSet,
                                 UnitClassCache* rbandClassCache, CardDefCache* rbandCardCache) const {
    // A variant with a rubber-band modifier stays out of the data set's caches, even when the
    // caller passes none of its own.
    UnitClassCache* units = id.rbandMod ? rbandClassCache : &dataSet.unitClassCache;
    CardDefCache* cards = id.rbandMod ? rbandCardCache : &dataSet.cardDefCache;
    if (defType == DefType::UnitDef && units) {
        // A hit may hold a null record, left by a failed build. It is returned as it is, without
        // building again.
        if (const auto unit = units->find(id)) return {*unit, nullptr};
    }
    if (defType == DefType::CardDef && cards) {
        if (const auto card = cards->find(id)) return {nullptr, *card};
    }

    Built built;
    bool isCard = false;
    if (const ObjectRef props = buildUnitDef(id, isCard)) {
        at(id.ToString(), [&] {
            auto unit = std::make_shared<UnitClass>();
            // The unit is parsed before the card, because the card's parseDef takes the finished
            // unit.
            unit->parseDef(*this, id, *props);
            if (isCard) {
                auto card = std::make_shared<CardDef>();
                card->parseDef(id, *props, *unit);
                built.card = std::move(card);
            }
            built.unit = std::move(unit);
        });
    }
    // Both are kept: whoever asks for the card asks for its unit next.
    if (units) built.unit = units->store(id, std::move(built.unit));
    // For a type that is no card a null is stored, so the next request for its card ends at the
    // cache. No lock is held while building: if two threads build one variant, both get the record
    // stored first.
    if (cards) built.card = cards->store(id, std::move(built.card));
    return built;
}

std::shared_ptr<const UnitClass> UnitDefs::getUnitDef(const UnitClassIdentifier& id, DataSet& dataSet,
                                                      UnitClassCache* rbandClassCache,
                                                      CardDefCache* rbandCardCache) const {
    return getDef(id, DefType::UnitDef, dataSet, rbandClassCache, rbandCardCache).unit;
}

std::shared_ptr<const CardDef> UnitDefs::getCardDef(const UnitClassIdentifier& id, DataSet& dataSet) const {
    return getDef(id, DefType::CardDef, dataSet, nullptr, nullptr).card;
}

std::vector<std::shared_ptr<const UnitClass>> UnitDefs::getUnitClasses(DataSet& dataSet) const {
    std::vector<std::shared_ptr<const UnitClass>> classes;
    for (const auto& [type, control] : controls) {
        // A type whose variant can't be built is left out, so the list can be shorter than the
        // control table.
        if (auto unit = getUnitDef(UnitClassIdentifier(Text(type)), dataSet)) classes.push_back(std::move(unit));
    }
    return classes;
}

// Row i holds the XP at which level i + 1 begins, so the index of the first row above xp is the
// level; the rows must ascend. With rows 100, 300, 600, XP 99 gives 0, 100 gives 1 and 300 gives
// 2.
std::int32_t UnitDefs::calcUnitLevel(std::string_view type, std::int64_t xp, std::int32_t evo) const {
    const std::vector<UnitClassLevelDef>* rows = getUnitLevels(type);
    if (!rows || rows->empty()) return 0;
    const auto above = std::ranges::find_if(*rows, [xp](const UnitClassLevelDef& row) { return row.xp > xp; });
    // From 600 XP on no row is above, and the index 3 is held to the last row, 2. The evolution's
    // maxLevel may then lower it further; without an evolution row it stays.
    const auto level = static_cast<std::int32_t>(std::min(above - rows->begin(), std::ssize(*rows) - 1));
    const UnitClassEvolutionDef* evolution = getUnitEvolutionDef(type, evo);
    return evolution ? std::min(evolution->maxLevel, level) : level;
}

std::int32_t UnitDefs::getVehicleLevelFromXP(std::string_view baseType, std::int64_t xp) const {
    const std::vector<UnitClassLevelDef>* rows = getUnitLevels(baseType);
    if (!rows || rows->empty()) return 0;
    const auto above = std::ranges::find_if(*rows, [xp](const UnitClassLevelDef& row) { return row.xp > xp; });
    // With rows 100, 300, 600, XP 300 finds index 2 and gives 1, while 600 finds the end, 3, and
    // gives 2. Below 100 the index is 0, and the maximum keeps the result from becoming -1.
    return static_cast<std::int32_t>(std::max<std::ptrdiff_t>(0, above - rows->begin() - 1));
}

std::int32_t UnitDefs::getOpponentEvolution(std::string_view baseType, std::int32_t opponentLevel) const {
    const std::vector<UnitClassEvolutionDef>* rows = getUnitEvolutions(baseType);
    if (!rows || rows->empty()) return 0;
    // Levels count from 0 here: 8 gives evolution 0, 9 gives 1 and 19 gives 2, as far as there are
    // rows. The first case also turns negative levels into 0.
    const std::int32_t evolution = opponentLevel + 1 < 10 ? 0 : (opponentLevel + 1) / 10;
    return std::min(evolution, static_cast<std::int32_t>(rows->size()) - 1);
}

std::int32_t UnitDefs::getOpponentRarity(std::string_view baseType, std::int32_t opRarity) const {
    const std::vector<UnitClassRarityDef>* rows = getUnitRarities(baseType);
    if (!rows || rows->empty()) return 0;
    // With three rows, 5 becomes 2 and -1 becomes 0. The check for empty rows must come first,
    // since clamp needs an upper bound that isn't below the lower one.
    return std::clamp(opRarity, 0, static_cast<std::int32_t>(rows->size()) - 1);
}

} // namespace ZOLCore
