// What a unit's class does some time after the unit has died: a blast, another unit, an effect or several of these.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/UnitClass.h"

#include <memory>

namespace ZOLBattle {

class BattleState;

class DeathAction {
public:
    bool update(BattleState& bstate); // whether it has run and can go
    DeathAction clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DeathAction* v, bool write);

    const DeathActionDef* _deathDef = nullptr; // of the dead unit's class
    std::int64_t _startFrame = 0;
    std::int32_t _parentUnitID = 0;
    std::uint32_t _parentAttackerFlags = 0;
    std::shared_ptr<const UnitClass> _parentUnitClass;
    FPVec3 _pos;
    std::int32_t _visRot = 0; // BattleUnitFactory::kVisRotType
    Fix64 _dmg;               // worked out when the unit died

private:
    void blast(BattleState& bstate) const;
    void spawn(BattleState& bstate) const;
};

} // namespace ZOLBattle
