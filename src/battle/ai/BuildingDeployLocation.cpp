/*
 * Turns a building's position, facing and half footprint into three rectangles around it, for
 * placing cards. They hold the values from the moment init ran, so a building that moves or turns
 * needs init again. WriteVerifyBytes passes the same members to the verification record.
 */
#include "battle/ai/BuildingDeployLocation.h"

#include "battle/sim/BattleUnit.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

void BuildingDeployLocation::init(const BattleUnit& building, Fix64 half_fpGridSizeX) {
    static constexpr Fix64 kHalfLength{4};
    const FPVec3 facing = building._facing, side{-facing.z, Fix64::Zero, facing.x};
    const Fix64 w = building._rotFootprintHalfW, h = building._rotFootprintHalfH;
    pos = building._pos;
    _idkey = building._idkey;

    const auto corner = [&](Fix64 aheadX, Fix64 aheadZ, Fix64 across) {
        return FPVec2{pos.x + aheadX + across * side.x, pos.z + aheadZ + across * side.z};
    };
    // Opposite corners arrive in either order, because side flips with the facing; taking the
    // minimum and maximum keeps the smallest-first layout of Square.
    const auto between = [](const FPVec2& a, const FPVec2& b) {
        return Square{Fix64::Min(a.x, b.x), Fix64::Min(a.y, b.y), Fix64::Max(a.x, b.x), Fix64::Max(a.y, b.y)};
    };
    // With pos x 10 and z 10, h 1.5 and facing (0, 0, 1), near is 2.5 and far 4.5, so
    // offenceSquare becomes {6, 12.5, 14, 14.5}.
    const Fix64 near = Fix64::One + h, far = Fix64::Three + h;
    offenceSquare = between(corner(near * facing.x, near * facing.z, kHalfLength),
                            corner(far * facing.x, far * facing.z, -kHalfLength));
    const Fix64 inward = pos.x < half_fpGridSizeX ? Fix64::One : Fix64::NegOne;
    const Fix64 ahead = Fix64(6) - h;
    defenceSquare = between(corner(-(h * facing.x), -(h * facing.x), inward * (Fix64::One + w)), // x for both: a rule
                            corner(ahead * facing.x, ahead * facing.z, inward * (Fix64::Three + w)));
    const Fix64 behind = Fix64::Half + h;
    // Both corners lie equally far behind, so this is a line without depth: the same building
    // gives {6, 8, 14, 8}.
    buildUpSquare = between(corner(-(behind * facing.x), -(behind * facing.z), kHalfLength),
                            corner(-(behind * facing.x), -(behind * facing.z), -kHalfLength));
}

void BuildingDeployLocation::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BuildingDeployLocation* v,
                                              bool write) {
    using B = BuildingDeployLocation;
    const VerifyRecord verify(b1, b2, v, write);
    if (!verify.value(write && v)) return;
    verify.fields<&B::pos, &B::_idkey>();
    verify.values<&B::buildUpSquare>();
    verify.values<&B::defenceSquare>();
    verify.values<&B::offenceSquare>();
}

} // namespace ZOLBattle
