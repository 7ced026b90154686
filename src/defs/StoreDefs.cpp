/*
 * Decides when store windows are open, looks up items and builds the variants of items that
 * conditional tests ask for. The time functions build on each other: the weekday gives the start
 * of an opening, this and the duration give its close, and the remaining time follows after the
 * limits, weekdays and week cycles have been checked. Variants are made from an item's raw data,
 * so the shared definitions stay as they were loaded.
 */
#include "defs/StoreDefs.h"

#include "core/EnumTable.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/TestActions.h"

#include <algorithm>

namespace ZOL {

namespace {

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour, kWeek = 7 * kDay;

// From Monday, 1, to Sunday, 7. The first day of 1970 was a Thursday.
std::int64_t weekday(std::int64_t timeSecs) { return (timeSecs / kDay + 3) % 7 + 1; }

bool opensOn(const TimeWindow& window, std::int64_t day) {
    // With 135 the window opens on Monday, Wednesday and Friday; the day is looked up as a
    // character in the number's text.
    return std::to_string(window.availableDays).find(static_cast<char>('0' + day)) != std::string::npos;
}

bool opensInWeekOf(const TimeWindow& window, std::int64_t timeSecs) {
    const std::int64_t weeks = (timeSecs - window.startTime) / kWeek;
    // At least 1, as it is a divisor. With both week counts 0, each week is a cycle of its own and
    // counts as open.
    const std::int64_t period = std::max<std::int64_t>(1, window.openWeeks + window.closedWeeks);
    const std::int64_t cycle = weeks / period;
    // Cycles count from 0: with a period of 3 weeks and 2 occurrences, it stays closed from week 6
    // on.
    if (window.occurrences > 0 && cycle >= window.occurrences) return false;
    return weeks - period * cycle <= window.openWeeks; // one week more than the number says
}

} // namespace

std::int64_t StoreDefs::getDayOpenTime(const TimeWindow& timeWindow, std::int64_t timeSecs) {
    std::int64_t daysBack = timeWindow.startDay == 0 ? 0 : weekday(timeSecs) - timeWindow.startDay;
    // The start day lies in the week before: on a Tuesday, 2, with start day 5, −3 becomes 4 days
    // back to Friday.
    if (daysBack < 0) daysBack += 7;
    return (timeSecs / kDay - daysBack) * kDay + timeWindow.startHour * kHour;
}

std::int64_t StoreDefs::getCloseTime(const TimeWindow& timeWindow, std::int64_t timeSecs) {
    const std::int64_t close = getDayOpenTime(timeWindow, timeSecs) + timeWindow.duration.seconds;
    // Unlike getTimeRemainingSec, this cuts the opening off at the window's end.
    return timeWindow.endTime != 0 ? std::min(timeWindow.endTime, close) : close;
}

std::int64_t StoreDefs::getTimeRemainingSec(const TimeWindow& timeWindow, std::int64_t timeSecs) {
    // Both limits are exclusive: at the very second of the start or end the window is closed.
    if (timeWindow.startTime > 0 && timeSecs <= timeWindow.startTime) return -1;
    if (timeWindow.endTime > 0 && timeSecs >= timeWindow.endTime) return -1;
    if (!opensOn(timeWindow, weekday(timeSecs)) || !opensInWeekOf(timeWindow, timeSecs)) return -1;
    const std::int64_t open = getDayOpenTime(timeWindow, timeSecs);
    const std::int64_t close = open + timeWindow.duration.seconds;
    // At the second of closing the result is 0, which timeWindowActive still counts as open.
    return timeSecs < open || close < timeSecs ? -1 : close - timeSecs;
}

void StoreDefs::setFromJSONObject(const ASObject& jsonObj) {
    Json::reflectJson(jsonObj, *this);
    // The buyer gets what he has read. The team level's bonus is for what is earned.
    for (const auto& [id, sold] : content) sold->reward.expandTeam = false;
}

std::vector<StoreDefs::ItemRef> StoreDefs::getStoreItems(std::string_view groupID) const {
    std::vector<ItemRef> ofGroup;
    for (const auto& [id, item] : items) {
        if (item->group == groupID) ofGroup.push_back(item);
    }
    return ofGroup;
}

StoreDefs::ItemRef StoreDefs::getStoreItem(std::string_view storeItemId) const {
    // An empty id gives null without the warning, unlike one that isn't found.
    if (storeItemId.empty()) return nullptr;
    const ItemRef* item = items.find(storeItemId);
    if (!item) Log::Warn("no store item with that name (" + std::string(storeItemId) + ")");
    return item ? *item : nullptr;
}

StoreDefs::ItemRef
StoreDefs::processStoreTests(const ItemRef& storeItem,
                             FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements) const {
    TestActions changes;
    // Passing tests are all added up before anything is applied, so their percentages don't
    // compound. Unknown ids and tests without an action are skipped.
    for (const std::string& id : storeItem->tests)
        if (const std::shared_ptr<StoreItemTest> test = tests[id];
            test && test->action && meetsRequirements(test->tests))
            changes.add([&](const char* kind) { return test->action->get(kind).object(); });
    if (changes.isEmpty()) return storeItem;

    // Changes a deep copy, since the raw data belongs to the shared item and serves later calls as
    // well.
    const ObjectRef data = storeItem->jsonObject ? storeItem->jsonObject->copyDeep() : ASObject::make();
    changes.applyTo(*data);
    auto changed = std::make_shared<StoreItem>();
    Json::reflectJson(*data, *changed);
    changed->id = storeItem->id;
    // What the platform said of the product is carried over from the given item, so that the
    // rebuilt one doesn't lose it.
    if (changed->iap && storeItem->iap) changed->iap->storeInfo = storeItem->iap->storeInfo;
    return changed;
}

DESCRIBE_ENUM(HubLoop, NAME(Invalid), NAME(City), NAME(CombatArmy), NAME(Shooter), NAME(Meta), NAME(Global));
DESCRIBE(TimeWindow, FIELD(startTime), FIELD(endTime), FIELD(availableDays), FIELD(startDay), FIELD(startHour),
         FIELD(duration), FIELD(openWeeks), FIELD(closedWeeks), FIELD(occurrences));
DESCRIBE(StoreGroup, FIELD(id, Key("#id")), FIELD(groups), FIELD(time), FIELD(isFixed), FIELD(itemsPerRotation),
         FIELD(rotationInterval), FIELD(enabled), FIELD(specialOrder), FIELD(loop));
DESCRIBE(StoreIAP, FIELD(google), FIELD(apple), FIELD(price), FIELD(storeInfo));
DESCRIBE(StoreItem, FIELD(id, Key("#id")), FIELD(locID), FIELD(descLocID), FIELD(icon), FIELD(itemOverride),
         FIELD(isFeatured), FIELD(isNew), FIELD(group), FIELD(category), FIELD(order), FIELD(rotationID),
         FIELD(cycleGenMax), FIELD(content), FIELD(weight), FIELD(enabled), FIELD(cost), FIELD(specialMult), FIELD(iap),
         FIELD(tests), FIELD(jsonObject, Key("#orig")), FIELD(time));
DESCRIBE(StoreContent, FIELD(reward));
DESCRIBE(StoreCategory, FIELD(id), FIELD(order));
DESCRIBE(StoreItemTest, FIELD(tests), FIELD(action));
DESCRIBE(StoreDefs, FIELD(groups), FIELD(items), FIELD(content), FIELD(categories), FIELD(tests));

} // namespace ZOL
