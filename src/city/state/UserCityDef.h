// Which units stand in the player's city, and where.
#pragma once

#include "city/defs/CityUnitDef.h"
#include "net/SGuid.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class CityTables;

class UserCityDef {
public:
    struct Unit {
        SGuid unitGUID;
        // Null for a kind that the data no longer have. The unit stays, for the server has it too, but takes no part.
        const CityUnitDef* unitType = nullptr;
        std::int32_t x = 0, z = 0; // its cell
        std::int32_t variation = 0, region = 0;
        bool powered = true;

        std::string ToString() const;
    };
    using UnitPtr = std::shared_ptr<Unit>;

    // From the server: an object with the units' ids as keys; or from the data: a list with ids in its entries. Both
    // replace all units.
    void setFromJSONObject(const ASObject& cityDef, const CityTables& defs);
    void setFromArray(const ASArray& unitsArr, const CityTables& defs);

    UnitPtr getUnit(const SGuid& unitGUID) const { return units[unitGUID]; } // null when there is none
    std::vector<UnitPtr> findUnits(std::string_view unitType) const;
    std::vector<UnitPtr> findUnits(const std::vector<std::string>& unitTypes) const;
    std::vector<std::int32_t> findUnitLevels(std::string_view unitType) const;
    std::int32_t countUnits(std::string_view unitType) const;

    // Those with a type, in the map's order.
    template<class Use>
    void eachUnit(const Use& use) const {
        for (const auto& [id, unit] : units)
            if (unit->unitType) use(*unit);
    }

    ASMap<SGuid, UnitPtr> units;

private:
    void _addUnit(const SGuid& unitGUID, const ASObject& unitObj, const CityTables& defs);
};
using CityUnitPtr = UserCityDef::UnitPtr;

} // namespace ZOL
