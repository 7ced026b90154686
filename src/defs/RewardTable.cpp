/*
 * Reads reward tables and works out what may come out of them. The constructor brings both
 * notations of the rows into lists, parses them into cont and keeps the prepared JSON. contentFor
 * needs that JSON to apply the changes of passed tests and parse the rows anew for one player.
 * expandPossibleRewards uses these rows to replace a reward's tables, nested ones included, by
 * their possible outcomes.
 */
#include "defs/RewardTable.h"

#include "core/Reflect.h"
#include "defs/TestActions.h"

#include <set>

namespace ZOL {

// Rows of nested tables are not reported here; RewardSet::walkTable opens them afterwards.
bool RewardTableContent::walkTableContent(const RewardSet::OnWalkF& callback) const {
    using enum RewardSet::RewardType;
    const std::pair<const Rows*, RewardSet::RewardType> categories[] = {
        {&items, ITEM}, {&weapons, WEAPON},     {&armor, ARMOR},
        {&cards, CARD}, {&villagers, VILLAGER}, {&resources, RESOURCE},
    };
    for (const auto& [rows, type] : categories) {
        for (const RewardContent& row : *rows) {
            RewardSet::ContentItem item;
            item.id = row.id;
            // Items show the least amount of their row, whereas currencies below show the
            // greatest.
            item.count = row.min;
            item.order = row.order;
            item.type = type;
            if (!callback(item)) return false;
        }
    }
    for (const RewardContent& row : cur) {
        const CurrencySet::CurrencyType type = CurrencySet::typeOfName(row.id);
        // Skips names for which typeOfName gives Count, which is no currency, and rows that can
        // pay nothing.
        if (type == CurrencySet::CurrencyType::Count || row.max == 0) continue;
        RewardSet::ContentItem item;
        item.type = CURRENCY;
        item.currency = {row.max, type};
        if (!callback(item)) return false;
    }
    return true;
}

RewardSet RewardTableContent::expandPossibleRewardSet() const {
    RewardSet set;
    const std::pair<const Rows*, ObjectRef RewardSet::*> categories[] = {
        {&items, &RewardSet::items},         {&cards, &RewardSet::cards},   {&weapons, &RewardSet::weapons},
        {&armor, &RewardSet::armor},         {&tables, &RewardSet::tables}, {&villagers, &RewardSet::villagers},
        {&resources, &RewardSet::resources},
    };
    for (const auto& [rows, map] : categories) {
        for (const RewardContent& row : *rows) {
            // A row needs both an amount and a weight to be drawn: max 3 with weight 0.5 is
            // entered, max 3 with weight 0 is not. Nested tables pass the same check, and for them
            // just the id matters.
            if (row.max > 0 && row.weight > 0) (set.*map)->put(row.id, -1);
        }
    }
    return set;
}

RewardTable::RewardTable(const ASObject* jsonSource) {
    if (!jsonSource) return;
    // Cloned because "cont" is replaced below, which must not show in the caller's object.
    ObjectRef source = jsonSource->shallowClone();
    ObjectRef lists = source->get("cont").isObject() ? source->get("cont").as<ObjectRef>() : nullptr;
    if (source->get("content").isObject()) {
        lists = lists ? lists->shallowClone() : ASObject::make();
        // Turns {"items": {"can": {"max": 3}}} into {"items": [{"max": 3, "id": "can"}]}. A
        // category given here replaces the one of the same name in "cont"; the others stay.
        for (const auto& [category, rows] : *source->get("content").object()) {
            ArrayRef list = ASArray::make();
            const ASObject* byId = rows.object();
            if (!byId) continue;
            for (const auto& [id, row] : *byId) {
                // The id is written into a clone, not into the caller's row. A row that is no
                // object ends up with nothing but its id.
                ObjectRef withId = row.isObject() ? row.object()->shallowClone() : ASObject::make();
                withId->put("id", id);
                list->push(std::move(withId));
            }
            lists->put(category, std::move(list));
        }
    }
    if (lists) source->put("cont", lists);
    Json::reflectJson(*source, *this);
    // Not among the described fields, so it is set by hand. It stays null when the source has
    // neither notation.
    _jsonContent = lists;
}

RewardTableContent
RewardTable::contentFor(FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements) const {
    TestActions changes;
    // Collects the actions of all passed tests before any is applied. The lambda refers to the
    // element in tests, which outlives changes.
    for (const RewardTest& test : tests)
        if (meetsRequirements(test.tests)) changes.add([&test](const char* kind) { return test.action[kind].get(); });
    // Without a passed test the rows parsed at the start serve as they are.
    if (changes.isEmpty()) return cont;
    // Actions change the rows in place, so they get a deep copy. Otherwise one player's changes
    // would carry over to the next call.
    const ObjectRef rows = _jsonContent ? _jsonContent->copyDeep() : ASObject::make();
    changes.applyTo(*rows);
    RewardTableContent changed;
    Json::reflectJson(*rows, changed);
    return changed;
}

RewardSet expandPossibleRewards(const RewardSet& rewardSet, const RewardTables& tables,
                                FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements) {
    if (rewardSet.tables->size() == 0) return rewardSet;
    // Adding an empty set gives maps of their own, to which outcomes can be added, and drops the
    // tables.
    RewardSet all = RewardSet::add(rewardSet, {});
    std::set<std::string, std::less<>> opened; // tables may name each other in a circle
    const auto open = [&](const auto& openNested, const ASObject& ids) -> void {
        for (const std::string_view id : ids.keys()) {
            const std::shared_ptr<const RewardTable> table = tables[id];
            // Each table is opened once: if A and B name each other, A opens B, and B finds A
            // already in the set.
            if (!table || table->tableChance <= 0 || !opened.emplace(id).second) continue;
            const RewardSet possible = table->contentFor(meetsRequirements).expandPossibleRewardSet();
            for (const auto kind : {&RewardSet::items, &RewardSet::cards, &RewardSet::weapons, &RewardSet::armor,
                                    &RewardSet::villagers, &RewardSet::resources})
                for (const auto& [reward, amount] : *(possible.*kind))
                    if (!(all.*kind)->hasOwnProperty(reward)) (all.*kind)->put(reward, amount);
            openNested(openNested, *possible.tables);
        }
    };
    open(open, *rewardSet.tables);
    return all;
}

DESCRIBE(RewardTableContent::RewardContent, FIELD(id), FIELD(min), FIELD(max), FIELD(weight), FIELD(order));
DESCRIBE(RewardTableContent, FIELD(cur), FIELD(items), FIELD(cards), FIELD(weapons), FIELD(armor), FIELD(tables),
         FIELD(villagers), FIELD(resources));
DESCRIBE(RewardTable::RewardTest, FIELD(tests), FIELD(action));
DESCRIBE(RewardTable, FIELD(cont), FIELD(tests), FIELD(tableChance));

} // namespace ZOL
