// The rectangle around the cells of one area hint within one path zone, in cells.
#pragma once

#include "core/FPVec2.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleRandom;
class BattleState;

class DeployZone {
public:
    void init(const BattleState& bstate, std::int32_t areaID, std::int32_t pathZone);
    FPVec2 genRandomPosInArea(BattleRandom& rand) const; // draws two numbers
    std::unique_ptr<DeployZone> clone() const { return std::make_unique<DeployZone>(*this); }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DeployZone* v, bool write); // `v` may be null

    // Of the last cells inside; they may lie in the margin around the grid.
    std::int32_t min_x = 0, max_x = 0, min_y = 0, max_y = 0;
    bool _areaDefined = false; // whether there is any such cell; all else means nothing without
    std::int32_t _areaHint = -1;
    std::int32_t _pathZone = -1;
    FPVec2 _boundsCenter;
    Fix64 _boundsRadius; // the longer half side and half a cell more
    Fix64 _boundsHalfX, _boundsHalfY;
};

} // namespace ZOLBattle
