/*
 * Finds the smallest rectangle around the cells that carry one area's hint bit within one path
 * zone, and derives centre, half sides and radius from it. Random positions are drawn from the
 * whole rectangle, so they may fall on cells between that do not belong to the area. init has to
 * come first.
 */
#include "battle/units/DeployZone.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/VerifyRecord.h"

#include <algorithm>

namespace ZOLBattle {

void DeployZone::init(const BattleState& bstate, std::int32_t areaID, std::int32_t pathZone) {
    const std::int32_t extX = bstate._areaHintExtX, extY = bstate._areaHintExtY;
    const std::int32_t endX = bstate._gridSizeX + extX, endY = bstate._gridSizeY + extY;
    _areaHint = areaID;
    _pathZone = pathZone;
    // The bounds start crossed, so the first matching cell sets all four.
    min_x = endX - 1;
    max_x = -extX;
    min_y = endY - 1;
    max_y = -extY;
    for (std::int32_t y = -extY; y < endY; ++y) {
        for (std::int32_t x = -extX; x < endX; ++x) {
            if (!(bstate.getAreaHint(x, y) >> areaID & 1) || bstate.getPathZone(x, y) != pathZone) continue;
            min_x = std::min(min_x, x);
            max_x = std::max(max_x, x);
            min_y = std::min(min_y, y);
            max_y = std::max(max_y, y);
            _areaDefined = true;
        }
    }
    // A cell spans from its number to the next. For cells 2 to 5 halfX is 1.5, the centre 4 and
    // _boundsHalfX 2.
    const Fix64 halfX = (Fix64(max_x) - Fix64(min_x)) * Fix64::Half;
    const Fix64 halfY = (Fix64(max_y) - Fix64(min_y)) * Fix64::Half;
    _boundsCenter = {Fix64(min_x) + halfX + Fix64::Half, Fix64(min_y) + halfY + Fix64::Half};
    _boundsRadius = Fix64::Max(halfX, halfY) + Fix64::One;
    _boundsHalfX = halfX + Fix64::Half;
    _boundsHalfY = halfY + Fix64::Half;
}

FPVec2 DeployZone::genRandomPosInArea(BattleRandom& rand) const {
    // Starts from the low corner. x is drawn before y; swapping them would change the result for
    // the same random sequence.
    FPVec2 pos{_boundsCenter.x - _boundsHalfX, _boundsCenter.y - _boundsHalfY};
    pos.x += rand.nextFPFloat() * Fix64::Two * _boundsHalfX;
    pos.y += rand.nextFPFloat() * Fix64::Two * _boundsHalfY;
    return pos;
}

void DeployZone::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DeployZone* v, bool write) {
    using Z = DeployZone;
    const VerifyRecord verify(b1, b2, v, write);
    if (!verify.value(v != nullptr)) return;
    verify.fields<&Z::min_x, &Z::max_x, &Z::min_y, &Z::max_y, &Z::_areaDefined, &Z::_areaHint, &Z::_pathZone,
                  &Z::_boundsCenter, &Z::_boundsRadius, &Z::_boundsHalfX, &Z::_boundsHalfY>();
}

} // namespace ZOLBattle
