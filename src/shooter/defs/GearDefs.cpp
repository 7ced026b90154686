/*
 * Reads the rows by which gear gets better, and answers from them which level a piece has, which
 * step is open to it and what its numbers are. `read` fills four tables from an id to a list,
 * where the place in the list is the evolution, rarity or level; it has to run before the
 * questions, which only look things up. A piece comes in as GearRows, the ids to look up, and
 * GearProgress, how far it is. Experience becomes a level in findLevel, the step checks build on
 * that, and buildStats lays the changes over the row of the evolution.
 */
#include "shooter/defs/GearDefs.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/DataError.h"
#include "defs/StatChanges.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(GearPrice, FIELD(cost), FIELD(costInstant));
DESCRIBE_DERIVED(GearBaseStatsDef, GearPrice, FIELD(maxLevel));
DESCRIBE(GearRarityDef, FIELD(stats));
DESCRIBE(GearLevelDef, FIELD(xp, Key("nextLevelXP")), FIELD(stats));
DESCRIBE_DERIVED(GearComponentDef, GearPrice, FIELD(unlockLevel), FIELD(unlockRarity), FIELD(icon), FIELD(rarity),
                 FIELD(nameLocale), FIELD(statLocale), FIELD(upgradeStatLocale), FIELD(statValueLocale),
                 FIELD(statIcon), FIELD(stats));

// Points into the row itself, so the result lives no longer than the row. A purchase type other
// than Normal and Instant has no price.
const CostSet* GearPrice::getCostSet(CostSet::PurchaseType purchaseType) const {
    const std::optional<CostSet>* price = purchaseType == CostSet::PurchaseType::Normal    ? &cost
                                          : purchaseType == CostSet::PurchaseType::Instant ? &costInstant
                                                                                           : nullptr;
    return price && *price ? &**price : nullptr;
}

// ---- progress

GearProgress GearProgress::read(const ASObject& record, std::span<const std::string> components) {
    GearProgress progress{
        record.getInteger("xp", 0), record.getInteger("evolution", 0), record.getInteger("rarity", 0), {}};
    // An entry that is no object still counts as a component, at level 0. Components that the
    // piece's own list lacks are kept too, so `write` gives them back.
    if (const Value& levels = record.get("comp"); levels.isObject())
        for (const auto& [id, level] : *levels.object())
            progress.comp.put(std::string(id),
                              {std::string(id), level.isObject() ? level.object()->getInteger("lvl", 0) : 0});
    // Fills the gaps only after the record is read, so a level from the record is never replaced.
    // Later checks walk `comp` and would miss a component that isn't in it.
    for (const std::string& id : components)
        if (!progress.comp.find(id)) progress.comp.put(id, {id});
    return progress;
}

// Uses the keys that `read` looks for. The id of a component is its key under "comp", so only the
// level is stored beside it.
void GearProgress::write(ASObject& record) const {
    record.put("xp", xp);
    record.put("evolution", evoLvl);
    record.put("rarity", rarity);
    const ObjectRef levels = ASObject::make();
    for (const auto& [id, component] : comp) levels->put(id, ASObject::make({{"lvl", component.lvl}}));
    record.put("comp", levels);
}

ObjectRef GearProgress::makeRecord(const char* kind, std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                   std::int32_t rarity, std::span<const std::string> components) {
    ObjectRef record = ASObject::make({{kind, defID}, {"xp", xp}, {"evolution", evolution}, {"rarity", rarity}});
    // At rarity 0 the components are at level 0, which `read` assumes without a "comp". At rarity
    // 2 each one is written with level 2, the least that promotions up to there ask for.
    if (rarity <= 0) return record;
    const ObjectRef levels = ASObject::make();
    for (const std::string& id : components) levels->put(id, ASObject::make({{"lvl", rarity}}));
    record->put("comp", levels);
    return record;
}

// ---- rows

namespace {

template<class Row>
const Row* rowAt(const GearDefs::Rows<Row>* rows, std::int32_t place) {
    // Null has three reasons here: no list for the id, a place outside the list, or a place that
    // was left empty. Callers needn't check the place first.
    return rows && place >= 0 && place < std::ssize(*rows) ? (*rows)[static_cast<std::size_t>(place)].get() : nullptr;
}

template<class Row>
std::int32_t count(const GearDefs::Rows<Row>* rows) {
    return rows ? static_cast<std::int32_t>(rows->size()) : 0;
}

// What is no record leaves its place empty.
template<class Row, class Finish>
void readRows(const ASObject& data, GearDefs::Section section, ASMap<std::string, GearDefs::Rows<Row>>& table,
              const Finish& finish) {
    // Cleared before the section is looked up: after a failed read the table is empty and holds no
    // rows of an earlier one.
    table.clear();
    const Value& lists = data.get(section.key);
    if (!lists.isObject()) return Log::Error(section.missing);
    for (const auto& [key, list] : *lists.object()) {
        if (!list.isArray()) continue;
        const std::string id(key);
        GearDefs::Rows<Row> rows;
        for (const Value& record : *list.array()) {
            const auto place = static_cast<std::int32_t>(rows.size());
            std::shared_ptr<Row> row;
            if (record.isObject()) {
                // The path has the form key.id[2] and names the record being read.
                ZOLCore::at(std::string(section.key) + '.' + id + '[' + std::to_string(place) + ']', [&] {
                    row = std::make_shared<Row>();
                    Json::reflectJson(*record.object(), *row);
                });
            }
            // Runs for empty places too, with a null row, so each `finish` has to check for it.
            finish(row.get(), id, place, record);
            // An empty place is pushed as null because the place is the meaning: in a list of row,
            // null, row the last one must stay at 2.
            rows.push_back(std::move(row));
        }
        table.put(id, std::move(rows));
    }
}

} // namespace

void GearDefs::read(const ASObject& data, Section baseStats, Section rarities, Section levels, Section components) {
    const auto nothing = [](const auto*, const std::string&, std::int32_t, const Value&) {};
    // `id` and `jsonObj` aren't among the reflected fields and are set here. `jsonObj` keeps the
    // whole record, from which buildStats starts.
    readRows(data, baseStats, baseStats_,
             [](GearBaseStatsDef* row, const std::string& id, std::int32_t, const Value& record) {
                 if (!row) return;
                 row->id = id;
                 row->jsonObj = record.as<ObjectRef>();
             });
    readRows(data, rarities, rarities_, nothing);
    readRows(data, levels, levels_, nothing);
    // The level of a component row is its place in the list, not something the record says. A hole
    // is logged, since an upgrade would stop in front of it.
    readRows(data, components, components_,
             [this](GearComponentDef* row, const std::string& id, std::int32_t level, const Value&) {
                 if (!row)
                     return Log::Error("Null " + std::string(kind_) + " component " + id +
                                       ". Did you forget an index in the array?");
                 row->id = id;
                 row->level = level;
             });
}

// An item that two evolutions cost is listed twice. The first evolution counts as well, so what
// the piece itself costs is among the parts.
std::vector<std::string> GearDefs::partsOf(const GearRows& piece) const {
    std::vector<std::string> parts;
    for (std::int32_t i = 0; i < getMaxEvolution(piece.baseStatsID); ++i)
        if (const GearBaseStatsDef* row = getBaseStatsDef(piece.baseStatsID, i); row && row->cost)
            for (const std::string_view item : row->cost->items->keys()) parts.emplace_back(item);
    return parts;
}

CostSet GearDefs::costUpTo(const GearRows& piece, std::int64_t evolution) const {
    CostSet sum;
    // Includes the evolution asked for: for 1 it adds the prices of rows 0 and 1. Beyond the last
    // row it adds no more, and a negative evolution gives an empty sum.
    for (std::int32_t i = 0; i <= evolution && i < getMaxEvolution(piece.baseStatsID); ++i)
        if (const GearBaseStatsDef* row = getBaseStatsDef(piece.baseStatsID, i); row && row->cost)
            sum.appendCostSet(*row->cost);
    return sum;
}

const GearBaseStatsDef* GearDefs::getBaseStatsDef(std::string_view id, std::int32_t evolution) const {
    return rowAt(baseStats_.find(id), evolution);
}
const GearRarityDef* GearDefs::getRarityDef(std::string_view id, std::int32_t rarity) const {
    return rowAt(rarities_.find(id), rarity);
}
const GearComponentDef* GearDefs::getComponentDef(std::string_view id, std::int32_t level) const {
    return rowAt(components_.find(id), level);
}
const GearDefs::Rows<GearLevelDef>* GearDefs::getLevelDefs(std::string_view id) const {
    const Rows<GearLevelDef>* rows = levels_.find(id);
    if (!rows) Log::Error("could not get level path from id: " + std::string(id));
    return rows;
}
const GearLevelDef* GearDefs::getCurLevelDef(std::string_view id, std::int32_t level) const {
    const Rows<GearLevelDef>* rows = getLevelDefs(id);
    // Levels outside the list are moved to its ends: with 10 rows, 12 gives row 9 and −1 gives row
    // 0. The check for an empty list comes first because clamp needs a lower bound that isn't
    // above the upper one.
    return rows && !rows->empty() ? rowAt(rows, std::clamp(level, 0, count(rows) - 1)) : nullptr;
}

// ---- levels

std::int32_t GearDefs::getMaxEvolution(std::string_view baseStatsID) const {
    // The number of rows, holes included, so the highest evolution is one less.
    return count(baseStats_.find(baseStatsID));
}

std::int32_t GearDefs::getMaxLevel(const GearRows& piece, std::int32_t evolution) const {
    const GearBaseStatsDef* row = getBaseStatsDef(piece.baseStatsID, evolution);
    const Rows<GearLevelDef>* rows = row ? getLevelDefs(piece.levelsID) : nullptr;
    if (!rows) return 0;
    // A row can't promise more levels than there are: a maxLevel of 30 with 20 rows gives 20. Only
    // −1 means all; other negative numbers give 0.
    return row->maxLevel == -1 ? count(rows) : std::clamp(row->maxLevel, 0, count(rows));
}

std::int32_t GearDefs::findLevel(const GearRows& piece, std::int32_t evolution, std::int32_t xp) const {
    const std::int32_t most = getMaxLevel(piece, evolution);
    const Rows<GearLevelDef>* rows = most > 0 ? getLevelDefs(piece.levelsID) : nullptr;
    // Say three levels end at 100, 250 and 400. 99 is level 0, and 100 is already level 1. If the
    // last level ends, 250 is level 2 and 400 gives 3, one past the last. If it doesn't, its 400
    // isn't looked at and 250 gives 3 at once. findClampedLevel turns that 3 into 2.
    for (std::int32_t i = 0; i < (lastLevelEnds_ ? most : most - 1); ++i)
        if (const GearLevelDef* row = rowAt(rows, i); row && xp < row->xp) return i;
    return most;
}

std::int32_t GearDefs::findClampedLevel(const GearRows& piece, std::int32_t evolution, std::int32_t xp) const {
    // The upper bound is applied last, so that a piece without levels comes out as −1 and not as
    // 0. std::clamp wouldn't do, as its bounds would be crossed then.
    return std::min(std::max(findLevel(piece, evolution, xp), 0), getMaxLevel(piece, evolution) - 1);
}

// ---- the next step

const GearComponentDef* GearDefs::nextComponent(const GearRows& piece, const GearProgress& progress,
                                                std::string_view id) const {
    const GearComponentData* owned = progress.comp.find(id);
    const GearComponentDef* next = owned ? getComponentDef(id, owned->lvl + 1) : nullptr;
    // The row counts rarity and level from 1, the progress from 0, hence the + 1 on the piece's
    // side: an unlockRarity of 2 is met at rarity 1.
    const bool isReady = next && next->unlockRarity <= progress.rarity + 1 &&
                         next->unlockLevel <= findClampedLevel(piece, progress.evoLvl, progress.xp) + 1;
    return isReady ? next : nullptr;
}

bool GearDefs::canPromote(const GearRows& piece, const GearProgress& progress) const {
    if (!getRarityDef(piece.rarityID, progress.rarity + 1)) return false;
    const std::int32_t level = findClampedLevel(piece, progress.evoLvl, progress.xp);
    bool isAnyReady = false;
    for (const auto& [id, owned] : progress.comp) {
        const GearComponentDef* row = getComponentDef(id, owned.lvl);
        if (!row) continue;
        // One component that lags behind blocks the promotion. From rarity 1 each needs level 2 or
        // more, and the piece must have reached the unlockLevel of the row the component is at
        // now.
        if (owned.lvl < progress.rarity + 1 || row->unlockLevel > level + 1) return false;
        isAnyReady = true;
    }
    // Components without a row are passed over above. If that leaves none, there is nothing to
    // promote by.
    return isAnyReady;
}

bool GearDefs::canShowComponentUpgradeIcon(const GearRows& piece, const GearProgress& progress,
                                           std::string_view component, CostSet::PurchaseType purchaseType,
                                           HasItems hasItems) const {
    const GearComponentDef* next = nextComponent(piece, progress, component);
    // No price of this type means no sign, unlike canShowEvolveIcon, where a step without a price
    // counts as affordable.
    const CostSet* price = next ? next->getCostSet(purchaseType) : nullptr;
    return price && hasItems(*price->items);
}

bool GearDefs::canShowUpgradeIcon(const GearRows& piece, const GearProgress& progress, HasItems hasItems) const {
    for (const auto& [id, owned] : progress.comp)
        if (canShowComponentUpgradeIcon(piece, progress, id, CostSet::PurchaseType::Normal, hasItems)) return true;
    return false;
}

bool GearDefs::canShowEvolveIcon(const GearRows& piece, const GearProgress& progress, HasItems hasItems) const {
    const GearBaseStatsDef* next = getBaseStatsDef(piece.baseStatsID, progress.evoLvl + 1);
    // Looks only at the next row and its items. Whether the piece has reached its last level isn't
    // asked here.
    return next && (!next->cost || hasItems(*next->cost->items));
}

bool GearDefs::canGainXP(const GearRows& piece, const GearProgress& progress) const {
    // Works with the unclamped level: of three levels, 0 and 1 can gain, while 2 and the 3 that
    // findLevel may give for the last one both fail. Without levels it is false.
    return findLevel(piece, progress.evoLvl, progress.xp) + 1 < getMaxLevel(piece, progress.evoLvl);
}

bool GearDefs::hasComponentReady(const GearRows& piece, const GearProgress& progress, HasItems hasItems) const {
    const std::int32_t level = findClampedLevel(piece, progress.evoLvl, progress.xp);
    for (const auto& [id, owned] : progress.comp) {
        // A component whose level equals the rarity is one short of what canPromote asks, so the
        // row looked up is the one that closes the gap. Only the normal price counts, and a row
        // without one is no offer.
        const GearComponentDef* row = getComponentDef(id, progress.rarity + 1);
        if (row && row->cost && owned.lvl == progress.rarity && row->unlockLevel <= level + 1 &&
            hasItems(*row->cost->items))
            return true;
    }
    return false;
}

void GearDefs::evolve(const GearRows& piece, GearProgress& progress) const {
    // The row before the last one holds the experience at which the last level begins. With ends
    // at 100, 250 and 400 in three levels, 390 is cut to 250. This must come before evoLvl goes
    // up, as the limit is that of the old evolution. Whether there is a next one is for the caller
    // to check.
    const GearLevelDef* last = getCurLevelDef(piece.levelsID, getMaxLevel(piece, progress.evoLvl) - 2);
    if (last) progress.xp = std::min(progress.xp, last->xp);
    progress.evoLvl++;
}

// ---- the numbers

namespace {

bool isWhole(const Value& value) { return value.kind() == Value::Kind::Int32 || value.kind() == Value::Kind::Int64; }

// Nobody has half a round: what the row has as a whole number stays one, for the hunt as for the pages.
void keepWhole(const ASObject& row, ASObject& stats) {
    for (const auto& [name, value] : row) {
        const Value& changed = stats.get(name);
        // Nested objects are followed as long as both sides have them. Names that only the changed
        // stats have are left as they are. The walk goes over the row, so it must be another
        // object than the stats written to.
        if (value.isObject() && changed.isObject())
            keepWhole(*value.object(), *changed.object());
        else if (isWhole(value) && changed.isNumber())
            stats.put(name, Convert::toInt64(changed));
    }
}

} // namespace

ObjectRef GearDefs::buildStats(const GearRows& piece, std::int32_t level, std::int32_t rarityLevel,
                               std::int32_t evolution, const GearComponents* components,
                               std::span<const ASObject* const> worn) const {
    const std::string kind(kind_);
    const auto fail = [](const std::string& reason) {
        Log::Error(reason);
        return ObjectRef();
    };
    const auto text = [](std::string_view id) { return std::string(id); };

    const GearBaseStatsDef* base = getBaseStatsDef(piece.baseStatsID, evolution);
    if (!base)
        return fail("could not find base stats for " + text(piece.baseStatsID) +
                    ", evo lvl: " + std::to_string(evolution));
    // Changes are only gathered from here on and applied together at the end, so a failure on the
    // way leaves nothing half changed.
    StatChanges changes(StatChanges::kSinglePrecision);
    const GearRarityDef* rarityRow = getRarityDef(piece.rarityID, rarityLevel);
    if (!rarityRow || !rarityRow->stats)
        return fail("null rarity " + kind + " def " + text(piece.rarityID) + " or stats with rarity " +
                    std::to_string(rarityLevel));
    changes.add(rarityRow->stats.get());
    // The level is clamped in the lookup, so a level too high doesn't fail. A missing or empty
    // list, a hole or a row without stats does.
    const GearLevelDef* levelRow = getCurLevelDef(piece.levelsID, level);
    if (!levelRow || !levelRow->stats)
        return fail("null level " + kind + " def " + text(piece.levelsID) + " or stats with level " +
                    std::to_string(level));
    changes.add(levelRow->stats.get());
    for (const std::string& id : piece.components) {
        // A component id without any rows is skipped, but a level outside existing rows fails the
        // whole build. Without progress for it, a component counts at level 0 and still adds its
        // first row.
        if (!components_.find(id)) continue;
        const GearComponentData* owned = components ? components->find(id) : nullptr;
        const std::int32_t componentLevel = owned ? owned->lvl : 0;
        if (componentLevel < 0 || componentLevel >= count(components_.find(id)))
            return fail("invalid component level for: " + id + " lvl: " + std::to_string(componentLevel));
        if (const GearComponentDef* row = getComponentDef(id, componentLevel)) changes.add(row->stats.get());
    }
    for (const ASObject* armorStats : worn) changes.add(armorStats);

    // The row is shared by all pieces of this kind, so the changes go to a deep copy. keepWhole
    // then needs the untouched row to see which numbers were whole.
    ObjectRef stats = base->jsonObj->copyDeep();
    changes.applyTo(*stats);
    keepWhole(*base->jsonObj, *stats);
    return stats;
}

} // namespace ZOL
