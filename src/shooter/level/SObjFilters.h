// Which targets may use an object of the level: those of some categories, some by name, or all but these.
#pragma once

#include "shooter/defs/ShooterID.h"

namespace ZOL {

class Target;

class SObjFilters {
public:
    void Deserialize(const Value& data); // what is no record changes nothing
    bool canUse(const Target& target) const;
    bool canUseCategories(std::int32_t categories) const { return !enabled || (categories & categoryMask) != 0; }

    bool enabled = false; // else all may
    std::int32_t categoryMask = 0;
    bool enableUniqueTargets = false; // the list counts, not the categories
    std::vector<ShooterID> validTargetIds;

private:
    bool _isIncludingTargets = true;
};

} // namespace ZOL
