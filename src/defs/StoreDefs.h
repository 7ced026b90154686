// What the store sells: groups, the items in them, what an item gives, and conditional changes of items. Also the time
// windows in which groups, items and events are open.
#pragma once

#include "core/ASMap.h"
#include "core/FunctionRef.h"
#include "core/Reflected.h"
#include "defs/ConditionChecksTest.h"
#include "defs/CostSet.h"
#include "defs/RewardSet.h"
#include "defs/SharedDefs.h"
#include "defs/TimeUnit.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

// The parts of the game between which the hub switches.
enum class HubLoop : std::int32_t { Invalid = 0, City = 1, CombatArmy = 2, Shooter = 3, Meta = 4, Global = 5 };
const EnumTable& enumOf(HubLoop);

// Opens on some days of some weeks for a while. Times are whole seconds since 1970, days and hours those of UTC.
class TimeWindow {
public:
    std::int64_t startTime = 0, endTime = 0; // 0: no such limit. Weeks are counted from the start
    std::int64_t availableDays = 0;          // the weekdays as digits: 1234567 is every day from Monday on
    std::int64_t startDay = 0;               // the weekday on which each opening starts; 0: every day
    std::int64_t startHour = 0;
    TimeUnit duration;
    std::int64_t openWeeks = 0, closedWeeks = 0;
    std::int64_t occurrences = 0; // after so many cycles of weeks it stays closed; 0: never

    REFLECTED(TimeWindow);
};

class StoreGroup {
public:
    Text id;
    std::vector<std::string> groups;
    TimeWindow time;
    bool isFixed = false; // lists the items defined here; the others list those that the server picked
    std::int64_t itemsPerRotation = 0, rotationInterval = 0;
    std::int64_t enabled = 0;
    std::int64_t specialOrder = -1; // above 0: a special offer
    HubLoop loop = HubLoop::Invalid;

    REFLECTED(StoreGroup);
};

// For items sold for real money.
class StoreIAP {
public:
    Text google, apple;  // product ids
    ObjectRef price;     // currency code → reference price
    ObjectRef storeInfo; // what the platform says of the product, once it does

    REFLECTED(StoreIAP);
};

class StoreItem {
public:
    Text id, locID, descLocID, icon;
    Text itemOverride; // another item; the item counts as on sale when that exists
    bool isFeatured = false, isNew = false;
    Text group, category;
    std::int32_t order = 0, rotationID = 0, cycleGenMax = 0;
    Text content;      // what it gives
    double weight = 0; // listed above 0 only
    std::int32_t enabled = 1;
    CostSet cost;
    float specialMult = 0;
    std::shared_ptr<StoreIAP> iap;
    std::vector<std::string> tests;
    ObjectRef jsonObject; // as it was read: what the tests change
    TimeWindow time;

    REFLECTED(StoreItem);
};

class StoreContent {
public:
    RewardSet reward;

    REFLECTED(StoreContent);
};

class StoreCategory {
public:
    Text id;
    std::int32_t order = 0;

    REFLECTED(StoreCategory);
};

class StoreItemTest {
public:
    std::vector<ConditionChecksTest> tests;
    ObjectRef action; // "percentage", "relative", "absolute": parts of an item's data

    REFLECTED(StoreItemTest);
};

class StoreDefs : public SharedDefs<StoreDefs> {
public:
    using ItemRef = std::shared_ptr<StoreItem>;

    void setFromJSONObject(const ASObject& jsonObj);

    std::vector<ItemRef> getStoreItems(std::string_view groupID) const;
    // Null, with a word in the log, for an unknown id.
    ItemRef getStoreItem(std::string_view storeItemId) const;
    // The item as its passing tests change it; the item itself when they change nothing.
    ItemRef processStoreTests(const ItemRef& storeItem,
                              FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements) const;

    // Seconds until the current opening closes, without regard to the window's end; −1 when it isn't open.
    static std::int64_t getTimeRemainingSec(const TimeWindow& timeWindow, std::int64_t timeSecs);
    static bool timeWindowActive(const TimeWindow& timeWindow, std::int64_t timeSecs) {
        return getTimeRemainingSec(timeWindow, timeSecs) >= 0;
    }
    static bool storeGroupAvailable(const StoreGroup& storeGroup, std::int64_t timeSecs) {
        return storeGroup.enabled > 0 && timeWindowActive(storeGroup.time, timeSecs);
    }
    // Start and end of the opening that the time falls into, or would.
    static std::int64_t getDayOpenTime(const TimeWindow& timeWindow, std::int64_t timeSecs);
    static std::int64_t getCloseTime(const TimeWindow& timeWindow, std::int64_t timeSecs);

    ASMap<std::string, std::shared_ptr<StoreGroup>> groups;
    ASMap<std::string, ItemRef> items;
    ASMap<std::string, std::shared_ptr<StoreContent>> content;
    ASMap<std::string, std::shared_ptr<StoreCategory>> categories;
    ASMap<std::string, std::shared_ptr<StoreItemTest>> tests;

    REFLECTED(StoreDefs);
};

} // namespace ZOL
