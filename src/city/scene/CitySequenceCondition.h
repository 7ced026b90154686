// What must hold before a scene, or one step of it, begins. Data write it as a name: "LowHealth", or "!LowHealth" for
// the opposite.
#pragma once

#include "core/Reflected.h"

#include <string>

namespace ZOL {

class CitySequenceOwner;
class DynamicUnit;

class CitySequenceCondition {
public:
    // The unit is null for scenes without people. A name that nobody knows stands in nobody's way.
    bool check(const CitySequenceOwner& owner, const DynamicUnit* unit) const {
        return !_check || _check(owner, unit) != _isNegated;
    }
    void deserialised();

    std::string name;

    REFLECTED(CitySequenceCondition);

private:
    bool (*_check)(const CitySequenceOwner& owner, const DynamicUnit* unit) = nullptr;
    bool _isNegated = false;
};

} // namespace ZOL
