// Where the computer player may put cards around one of its buildings.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <array>
#include <cstdint>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleUnit;

class BuildingDeployLocation {
public:
    using Square = std::array<Fix64, 4>; // smallest x and z, largest x and z

    void init(const BattleUnit& building, Fix64 half_fpGridSizeX);
    BuildingDeployLocation clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BuildingDeployLocation* v, bool write);

    Square buildUpSquare; // along its back
    Square defenceSquare; // beside it, toward the middle of the field
    Square offenceSquare; // in front
    FPVec3 pos;
    std::int32_t _idkey = -1; // the building
};

} // namespace ZOLBattle
