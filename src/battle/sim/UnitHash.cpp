/*
 * Finds units near a point through the blocks of its base class and writes the units' ids to the
 * verify stream block by block. A unit is filed by its position and the radius of its class, both
 * read at the time of the call, so a moved one needs updateUnit.
 */
#include "battle/sim/UnitHash.h"

#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "core/ByteArray.h"

namespace ZOLBattle {

void UnitHash::addUnit(BattleUnit& u) { add(u, u._pos, u._unitClass->radius); }

void UnitHash::removeUnit(BattleUnit& u) { remove(u); }

void UnitHash::updateUnit(BattleUnit& u) { update(u, u._pos, u._unitClass->radius); }

UnitHash::Units UnitHash::findUnits(const FPVec3& p, Fix64 radius) {
    Units found(_freeLists);
    visitObjects(p, radius, [&](BattleUnit* u) { found.add(u); });
    return found;
}

UnitHash::Units UnitHash::findUnitsUnique(const FPVec3& p, Fix64 radius) {
    Units found(_freeLists);
    // The set is shared by all calls, so ids of the last search must go first. A unit met in three
    // blocks is then added at the first and skipped at the other two.
    _tmpUnits.clear();
    visitObjects(p, radius, [&](BattleUnit* u) {
        if (_tmpUnits.add(u->_idkey)) found.add(u);
    });
    return found;
}

const std::vector<BattleUnit*>& UnitHash::findUnitsByMoveType(const FPVec3& p, Fix64 radius, bool flyer) {
    _resultsList.clear();
    visitObjects(p, radius, [&](BattleUnit* u) {
        if (u->checkAnyFlag(BattleUnit::Flag_Flyer) == flyer) _resultsList.push_back(u);
    });
    return _resultsList;
}

std::unique_ptr<UnitHash> UnitHash::clone(const BattleUnitFactory& newUnitFactory) const {
    auto copy = std::make_unique<UnitHash>();
    // Each unit is replaced by the one with the same id in the new factory, so the copy doesn't
    // point into the old battle.
    copy->copyObjects(*this, [&](const BattleUnit& u) { return newUnitFactory.getUnit(u._idkey); });
    return copy;
}

void UnitHash::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const UnitHash* v, bool write) {
    const auto number = [&](std::int32_t given) { return b1.WriteVerifyInt(b2, given, write); };
    // Nothing of `v` is used when comparing: the count that is read says how many ids follow. The
    // order of the numbers must be the same as in the writing part below.
    if (!write) {
        for (int dimension = 0; dimension < 4; ++dimension) number(0);
        for (std::int32_t left = number(0); left > 0; --left) number(0);
        return;
    }
    for (const std::int32_t dimension : {v->_dimX, v->_dimY, v->_dimXe, v->_dimYe}) number(dimension);
    // Counts places, not units: blocks with 2, 0 and 3 units give 5, and a unit in two of them has
    // its id written twice.
    std::size_t all = 0;
    for (const Bucket& bucket : v->_hash) all += bucket.size();
    number(static_cast<std::int32_t>(all));
    for (const Bucket& bucket : v->_hash) {
        for (const BattleUnit* u : bucket) number(u->_idkey);
    }
}

} // namespace ZOLBattle
