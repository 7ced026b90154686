/*
 * Describes the fields of the smaller city records to the reflection code and works out when
 * repeating cycles last came round and come round next. Both searches go through a list of cycles,
 * use passed() to place the given time within each, and keep the best return found. They hold no
 * state and read no clock: the caller supplies the time in seconds.
 */
#include "city/defs/CityRecords.h"

#include "core/Reflect.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

DESCRIBE(ResourceDef, FIELD(id, Key("#id")), FIELD(name), FIELD(icon), FIELD(consumptionType), FIELD(consumptionOffset),
         FIELD(initial), FIELD(basemax), FIELD(penalty), FIELD(penaltyDelay), FIELD(penaltyPeriod),
         FIELD(penaltyAmount), FIELD(penaltyNotification), FIELD(lowNotification));
DESCRIBE(StatDef, FIELD(id, Key("#id")), FIELD(name), FIELD(icon), FIELD(colour));
// Key gives the name in the data where it differs from the member's: color is read from "colour".
// Renaming a member without a Key therefore changes the data format.
DESCRIBE(StatIconInfo, FIELD(icon), FIELD(color, Key("colour")));
DESCRIBE(CityIconDef, FIELD(id, Key("#id")), FIELD(matchTargetVisibility), FIELD(scaleWithWorld), FIELD(keepOnScreen),
         FIELD(clickOffscreen), FIELD(worldOffset), FIELD(screenOffset), FIELD(order), FIELD(minScale), FIELD(maxScale),
         FIELD(scaleOffscreen), FIELD(duration), FIELD(swfPath), FIELD(swfSymbol), FIELD(swfChild), FIELD(swfPlayChild),
         FIELD(swfPlayName));
DESCRIBE(CityNotificationDef, FIELD(id, Key("#id")), FIELD(type), FIELD(message), FIELD(poolingNotification),
         FIELD(icon), FIELD(tutorialID), FIELD(duration));
DESCRIBE(NextActionDef, FIELD(id, Key("#id")), FIELD(locale), FIELD(tutorial), FIELD(priority),
         FIELD(conditions, Key("cond")));
DESCRIBE(TempCityUnitDef, FIELD(id), FIELD(t), FIELD(x), FIELD(z), FIELD(r));
DESCRIBE(TimeCycleDef, FIELD(start), FIELD(duration));
DESCRIBE(EventCycle, FIELD(time), FIELD(duration));
DESCRIBE(VillagerGenTime, FIELD(time), FIELD(citizens));

// How many whole cycles have passed; none that can't be counted.
static std::int64_t passed(const TimeCycleDef& cycle, std::int64_t now) {
    // The duration must not be 0; both callers skip such cycles. floor also rounds down below
    // zero: with start 100, duration 60 and now 70 it gives -1, where an integer division would
    // give 0.
    return static_cast<std::int64_t>(std::floor(double(now - cycle.start) / double(cycle.duration)));
}

std::int64_t TimeCycleDef::getClosestResolveTime(const std::vector<TimeCycleDef>& cycles, std::int64_t lastResolveSecs,
                                                 std::int64_t curTimeSecs) {
    std::int64_t closest = 0;
    for (const TimeCycleDef& cycle : cycles) {
        if (cycle.duration == 0) continue;
        // With start 100, duration 60 and now 250, two cycles have passed and the time is 220. A
        // return exactly at now counts.
        const std::int64_t time = cycle.start + cycle.duration * passed(cycle, curTimeSecs);
        // Strictly later, so a return that was resolved at lastResolveSecs isn't reported again.
        if (time > lastResolveSecs) closest = std::max(closest, time);
    }
    return closest;
}

std::int64_t TimeCycleDef::getNextResolveTime(const std::vector<TimeCycleDef>& cycles, std::int64_t curTimeSecs) {
    std::int64_t next = 0;
    for (const TimeCycleDef& cycle : cycles) {
        if (cycle.duration == 0) continue;
        // One cycle further than the last return: 280 in the example above. At exactly 220 it is
        // 280 too, never now itself.
        const std::int64_t time = cycle.start + cycle.duration * (passed(cycle, curTimeSecs) + 1);
        // 0 stands for "none yet", so it has to be tested before the comparison, or no time would
        // ever be smaller.
        if (time > curTimeSecs && (next == 0 || time < next)) next = time;
    }
    return next;
}

} // namespace ZOL
