// Units near a point: those that move, traps and what can be destroyed. Structures are on the cells of the grid.
#pragma once

#include "battle/sim/BlockHash.h"
#include "battle/sim/IdSet.h"

#include <memory>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleUnit;
class BattleUnitFactory;

class UnitHash : public BlockHash<BattleUnit> {
public:
    using Units = FoundList<BattleUnit>;

    UnitHash() = default;
    UnitHash(std::int32_t gridX, std::int32_t gridY) { init(gridX, gridY); }

    void addUnit(BattleUnit& u);
    void removeUnit(BattleUnit& u); // in no block: fine
    void updateUnit(BattleUnit& u);

    // A unit in several blocks comes several times.
    Units findUnits(const FPVec3& p, Fix64 radius);
    Units findUnitsUnique(const FPVec3& p, Fix64 radius);
    Units newList() { return Units(_freeLists); } // empty, for what a caller finds elsewhere
    // As findUnits, flyers or the others only. Holds until the next call.
    const std::vector<BattleUnit*>& findUnitsByMoveType(const FPVec3& p, Fix64 radius, bool flyer);

    // `newUnitFactory` must have the copies of all units already.
    std::unique_ptr<UnitHash> clone(const BattleUnitFactory& newUnitFactory) const;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const UnitHash* v, bool write);

private:
    IdSet _tmpUnits;
    std::vector<BattleUnit*> _resultsList;
};

} // namespace ZOLBattle
