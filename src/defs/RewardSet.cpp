/*
 * Adds, scales, writes out and walks sets of rewards. Plain maps hold a number per id, while armor
 * and weapons hold a record per id with the number under "count", so each kind has its own helpers
 * for sums and products. These build new maps and clone the records they change, which leaves the
 * operands as they were. A walk turns entries into ContentItems for a callback: first the set's
 * own maps, then currencies, random items and at last the reward tables, which lead on to nested
 * tables down to a fixed depth.
 */
#include "defs/RewardSet.h"

#include "core/Convert.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/RewardTable.h"

#include <algorithm>

namespace ZOL {

namespace {

// Every count of `source`, scaled.
ObjectRef multiplied(const ASObject& source, std::int64_t count) {
    // With a count of 3, {"can": 2} becomes {"can": 6} in a new map.
    ObjectRef result = ASObject::make();
    for (const auto& [id, value] : source) result->put(id, Convert::toInt64(value) * count);
    return result;
}

// Scales "count" and leaves the other fields alone: times 3, {"count": 2, "rarity": 4} becomes
// {"count": 6, "rarity": 4}. A value that is no object becomes an empty record.
ObjectRef multipliedRecords(const ASObject& source, std::int64_t count) {
    ObjectRef result = ASObject::make();
    for (const auto& [id, value] : source) {
        // Cloned because the put below would otherwise change the record that the source still
        // holds.
        ObjectRef record = value.isObject() ? value.object()->shallowClone() : ASObject::make();
        // A record without a count gets none, rather than a count of 0.
        if (record->hasOwnProperty(RewardSet::kKey_Count)) {
            record->put(RewardSet::kKey_Count, record->getLong(RewardSet::kKey_Count, 0) * count);
        }
        result->put(id, std::move(record));
    }
    return result;
}

// An id found on the right alone starts from 0: {"a": 2} and {"a": 3, "b": 1} give {"a": 5, "b":
// 1}.
ObjectRef added(const ASObject& lhs, const ASObject& rhs) {
    ObjectRef sum = lhs.shallowClone();
    for (const auto& [id, value] : rhs) sum->put(id, sum->getLong(id, 0) + Convert::toInt64(value));
    return sum;
}

// A shallow clone of the map still shares its records. Sums raise counts inside a record, so each
// record needs a clone too.
Value ownRecord(const Value& value) { return value.isObject() ? Value(value.object()->shallowClone()) : value; }

// Joins two maps of records. For an id on both sides the counts add up, while rarity, evolution
// and the rest stay as the left side has them.
ObjectRef addedRecords(const ASObject& lhs, const ASObject& rhs) {
    constexpr const char* kCount = RewardSet::kKey_Count;
    ObjectRef sum = ASObject::make();
    for (const auto& [id, value] : lhs) sum->put(id, ownRecord(value));
    for (const auto& [id, value] : rhs) {
        if (!sum->hasOwnProperty(id)) {
            sum->put(id, ownRecord(value));
            continue;
        }
        const Value present = sum->get(id);
        // Counts add up when both sides are records with a count. Otherwise the left entry stays
        // unchanged.
        if (!present.isObject() || !value.isObject()) continue;
        ASObject& record = *present.object();
        if (!record.hasOwnProperty(kCount) || !value.object()->hasOwnProperty(kCount)) continue;
        record.put(kCount, record.getLong(kCount, 0) + value.object()->getLong(kCount, 0));
    }
    return sum;
}

// Makes one item for the callback from a map entry, which is either a bare number or a record.
// Fields that are not set here keep the defaults of ContentItem, such as a rarity of −1 for a bare
// number.
RewardSet::ContentItem itemOf(std::string_view key, const Value& value, RewardSet::RewardType type) {
    RewardSet::ContentItem item;
    item.type = type;
    if (!value.isObject()) {
        item.id = Text(key);
        item.count = Convert::toInt32(value);
        // A card's number is its evolution: {"knight": 2} gives the name "knight", evolution 2,
        // and rarity and level 0. The count holds 2 as well.
        if (type == RewardSet::RewardType::CARD) {
            item.name = item.id;
            item.rarity = item.level = 0;
            item.evolution = static_cast<std::int32_t>(item.count);
        }
        return item;
    }
    const ASObject& record = *value.object();
    item.rarity = record.getInteger(RewardSet::kKey_Rarity, 0);
    if (type == RewardSet::RewardType::VILLAGER) {
        // The map key does not identify a villager that comes as a record. Its id is taken from
        // the record, where a preset goes before "id".
        const bool preset = record.hasOwnProperty(RewardSet::kKey_VillagerPreset);
        item.id = record.get(preset ? RewardSet::kKey_VillagerPreset : RewardSet::kKey_VillagerID).as<Text>();
        item.name = record.get(RewardSet::kKey_VillagerName).as<Text>();
        // Villager records carry no amount, so −1 marks it as open.
        item.count = -1;
    } else {
        item.id = Text(key);
        item.count = record.getInteger(RewardSet::kKey_Count, 0);
        item.evolution = record.getInteger(RewardSet::kKey_Evolution, 0);
    }
    return item;
}

// False when the callback ended the walk, so that the caller can stop too.
bool _walkMap(const ASObject& map, RewardSet::RewardType type, const RewardSet::OnWalkF& callback) {
    for (const auto& [key, value] : map) {
        if (!callback(itemOf(key, value, type))) return false;
    }
    return true;
}

// Copies the views that keys() gives into strings of their own, as the walk over tables takes a
// list of strings.
std::vector<std::string> keysOf(const ASObject& object) {
    const std::vector<std::string_view> keys = object.keys();
    return {keys.begin(), keys.end()};
}

} // namespace

// Without a source the set stays empty, with each map present but holding nothing.
RewardSet::RewardSet(const ASObject* jsonObj) {
    if (jsonObj) Json::reflectJson(*jsonObj, *this);
}

// Leaves out zero numbers and empty maps, which a new set has by default anyway. rewardID, tables,
// rand and expandTeam are not written.
ObjectRef RewardSet::serialise() const {
    ObjectRef object = ASObject::make();
    const auto number = [&](const char* key, std::int64_t value) {
        if (value != 0) object->put(key, value);
    };
    const auto map = [&](const char* key, const ObjectRef& entries) {
        if (entries->size() > 0) object->put(key, entries);
    };
    number("cardXP", cardXP);
    number("weaponXP", weaponXP);
    number("armorXP", armorXP);
    number("caVP", caVP);
    if (cur.isNotZero()) object->put("cur", cur.toASObject());
    map("items", items);
    map("armor", armor);
    map("weapons", weapons);
    map("cards", cards);
    map("villagers", villagers);
    map("villagerData", villagerData);
    map("resources", resources);
    return object;
}

// The largest of the three, not their sum: 50, 20 and 0 give 50.
std::int64_t RewardSet::getXP() const { return std::max({cardXP, weaponXP, armorXP}); }

// Starts from an empty set, so whatever is not assigned below, rewardID among it, keeps its
// default.
RewardSet RewardSet::multiply(const RewardSet& rewardSet, std::int64_t count) {
    RewardSet result;
    result.cardXP = rewardSet.cardXP * count;
    result.weaponXP = rewardSet.weaponXP * count;
    result.armorXP = rewardSet.armorXP * count;
    result.caVP = rewardSet.caVP * count;
    result.cur = CurrencySet::multiply(rewardSet.cur, std::int64_t{static_cast<std::int32_t>(count)});
    result.items = multiplied(*rewardSet.items, count);
    result.cards = rewardSet.cards->shallowClone(); // their numbers are evolutions
    result.resources = multiplied(*rewardSet.resources, count);
    result.villagers = multiplied(*rewardSet.villagers, count);
    result.armor = multipliedRecords(*rewardSet.armor, count);
    result.weapons = multipliedRecords(*rewardSet.weapons, count);
    result.expandTeam = rewardSet.expandTeam;
    return result;
}

// Both operands stay unchanged, because the helpers return new maps. Adding an empty set is
// therefore also a way to get a copy whose maps can be changed.
RewardSet RewardSet::add(const RewardSet& lhs, const RewardSet& rhs) {
    RewardSet sum;
    sum.cardXP = lhs.cardXP + rhs.cardXP;
    sum.weaponXP = lhs.weaponXP + rhs.weaponXP;
    sum.armorXP = lhs.armorXP + rhs.armorXP;
    sum.caVP = lhs.caVP + rhs.caVP;
    sum.cur = CurrencySet::add(lhs.cur, rhs.cur);
    sum.items = added(*lhs.items, *rhs.items);
    sum.cards = added(*lhs.cards, *rhs.cards);
    sum.villagers = added(*lhs.villagers, *rhs.villagers);
    sum.resources = added(*lhs.resources, *rhs.resources);
    sum.armor = addedRecords(*lhs.armor, *rhs.armor);
    sum.weapons = addedRecords(*lhs.weapons, *rhs.weapons);
    sum.villagerData = lhs.villagerData->shallowClone();
    // For a key on both sides the left record stays, as there is no count to add.
    for (const auto& [key, record] : *rhs.villagerData) {
        if (!sum.villagerData->hasOwnProperty(key)) sum.villagerData->put(key, record);
    }
    sum.rand = RandDef::add(lhs.rand, rhs.rand);
    return sum;
}

// Ids on one side alone are taken over as they are. For shared ids, 1 at 0.5 and 3 at 0.1 give 4
// at (0.5 + 0.3) / 4 = 0.2.
RewardSet::RandDef RewardSet::RandDef::add(const RandDef& lhs, const RandDef& rhs) {
    RandDef sum = lhs;
    for (const auto& [id, theirs] : rhs.items) {
        const RandContent* ours = lhs.items.find(id);
        if (!ours) {
            sum.items.put(id, theirs);
            continue;
        }
        const std::int64_t count = ours->count + theirs.count;
        // Avoids a division by zero. The left entry, already in the sum, stays.
        if (count == 0) continue;
        const double chance =
            (static_cast<double>(ours->count) * ours->chance + static_cast<double>(theirs.count) * theirs.chance) /
            static_cast<double>(count);
        sum.items.put(id, {count, chance});
    }
    return sum;
}

// Looks at the ids alone, so an item with the count 0 is found too. A null set contains nothing.
bool RewardSet::couldContainItem(const RewardSet* rewardSet, std::string_view itemID) {
    return rewardSet && (rewardSet->items->hasOwnProperty(itemID) || rewardSet->rand.items.find(itemID));
}

// With skipGacha the walk ends after the currencies, leaving out what depends on chance: random
// items and tables.
void RewardSet::walkContent(const RewardTables& rewardTableDefs, const OnWalkF& callback, bool skipGacha) const {
    const std::pair<const ObjectRef*, RewardType> maps[] = {
        {&items, RewardType::ITEM},         {&weapons, RewardType::WEAPON},     {&armor, RewardType::ARMOR},
        {&cards, RewardType::CARD},         {&villagers, RewardType::VILLAGER}, {&villagerData, RewardType::VILLAGER},
        {&resources, RewardType::RESOURCE},
    };
    // The order of this list is the order in which the callback sees the kinds. A false from it
    // here also skips currencies, random items and tables.
    for (const auto& [map, type] : maps) {
        if (!_walkMap(**map, type, callback)) return;
    }
    for (const CurrencySet::Currency& currency : cur.curs) {
        if (currency.val == 0) continue;
        ContentItem item;
        item.type = RewardType::CURRENCY;
        item.currency = currency;
        if (!callback(item)) return;
    }
    if (skipGacha) return;
    for (const auto& [id, content] : rand.items) {
        ContentItem item;
        item.id = Text(id);
        // Whether and how many come out is open, hence −1 instead of the stored count.
        item.count = -1;
        item.type = RewardType::ITEM;
        if (!callback(item)) return;
    }
    walkTables(rewardTableDefs, callback);
}

void RewardSet::walkTables(const RewardTables& rewardTableDefs, const OnWalkF& callback) const {
    walkTables(rewardTableDefs, keysOf(*tables), callback, 0);
}

void RewardSet::walkTables(const RewardTables& rewardTableDefs, const std::vector<std::string>& tableKeys,
                           const OnWalkF& callback, std::int32_t depth) {
    constexpr std::int32_t kMaxDepth = 10; // tables may name each other in a circle
    // Tables are not remembered between levels, so a table can be walked more than once. If A and
    // B name each other, a start at A walks each five times, at the depths 0 to 9, before this
    // stops it.
    if (depth >= kMaxDepth) {
        Log::Error("Reached Maximum Reward Table Depth");
        return;
    }
    for (const std::string& key : tableKeys) {
        if (!key.empty()) walkTable(rewardTableDefs, key, callback, depth);
    }
}

void RewardSet::walkTable(const RewardTables& rewardTableDefs, std::string_view tableKey, const OnWalkF& callback,
                          std::int32_t depth) {
    const std::shared_ptr<const RewardTable> table = rewardTableDefs[tableKey];
    // Nested tables are opened after the callback has accepted all rows of this one. An id without
    // a table is passed over.
    if (!table || !table->cont.walkTableContent(callback)) return;
    std::vector<std::string> nested;
    for (const RewardTableContent::RewardContent& row : table->cont.tables) nested.push_back(row.id.str());
    walkTables(rewardTableDefs, nested, callback, depth + 1);
}

RewardSummary::RewardSummary(const ASObject* jsonObj) {
    if (jsonObj) Json::reflectJson(*jsonObj, *this);
}

// Both parts are written even when they are empty.
ObjectRef RewardSummary::serialise() const {
    return ASObject::make(
        {{"baseRewardSet", baseRewardSet.serialise()}, {"bonusRewardSet", bonusRewardSet.serialise()}});
}

// Base and bonus are summed apart, so that the result still tells them from each other. allRewards
// is what merges them.
RewardSummary RewardSummary::add(const RewardSummary& a, const RewardSummary& b) {
    RewardSummary sum;
    sum.baseRewardSet = RewardSet::add(a.baseRewardSet, b.baseRewardSet);
    sum.bonusRewardSet = RewardSet::add(a.bonusRewardSet, b.bonusRewardSet);
    return sum;
}

DESCRIBE(RewardSet::RandContent, FIELD(count), FIELD(chance));
DESCRIBE(RewardSet::RandDef, FIELD(items));
// The fields that reflectJson can fill. One that is not listed keeps its default when a set is
// read.
DESCRIBE(RewardSet, FIELD(rewardID), FIELD(cardXP), FIELD(weaponXP), FIELD(armorXP), FIELD(caVP), FIELD(cur),
         FIELD(items), FIELD(armor), FIELD(weapons), FIELD(cards), FIELD(tables), FIELD(rand), FIELD(villagers),
         FIELD(villagerData), FIELD(resources), FIELD(expandTeam));
DESCRIBE(RewardSummary, FIELD(baseRewardSet), FIELD(bonusRewardSet));

} // namespace ZOL
