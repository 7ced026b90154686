/*
 * Decides whether a target may use a level object, by listed ids or by category bits. A filter
 * that isn't enabled lets everyone through, and reading stops there; an Error from a faulty record
 * is logged and goes no further.
 */
#include "shooter/level/SObjFilters.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

void SObjFilters::Deserialize(const Value& data) {
    if (!data.isObject()) return;
    try {
        const ASObject& record = *data.object();
        enabled = Convert::toBool(record.get("enabled"));
        if (!enabled) return;
        enableUniqueTargets = Convert::toBool(record.get("enableUTargets"));
        _isIncludingTargets = Convert::toBool(record.get("incTargets"));
        if (enableUniqueTargets)
            validTargetIds = ShooterID::Factory::DeserializeAll(record.get("uTargetIds"));
        else
            categoryMask = record.getInteger("catM", 0);
    } catch (const Error& error) {
        Log::Error("Faulty object filter: " + std::string(error.what()));
    }
}

bool SObjFilters::canUse(const Target& target) const {
    if (!enabled) return true;
    if (!enableUniqueTargets) return canUseCategories(target.getCatFlags());
    const bool isListed = std::ranges::find(validTargetIds, target.logicId) != validTargetIds.end();
    // A list that includes passes the listed, true == true; one that excludes passes the rest,
    // false == false.
    return isListed == _isIncludingTargets;
}

} // namespace ZOL
