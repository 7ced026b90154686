// Effects that last a while on a battle unit.
#pragma once

#include "core/BitFlags.h"
#include "defs/UnitEffectDef.h"

#include <string_view>

namespace QuenCore {
class ByteArray;
}

namespace ZOLCore {

// What an attack does for a time besides its damage.
class StatBuf {
public:
    void parseObj(std::string_view postFix, const ASObject& o, Fix64 defaultModTime);
    // Every timed modifier lasts at least half a second and two more frames.
    void setModTime(Fix64 time);
    // Sets the three switches of the multipliers from their values and the time.
    void updateSwitches();

    Fix64 statModTime; // seconds
    bool hasAttackEffects = false;
    bool hasAtkSpdStatMult = false;
    Fix64 atkSpdMult;
    bool hasMoveSpdStatMult = false;
    Fix64 moveSpdMult;
    bool hasCritChanceBonus = false;
    Fix64 critChanceBonus;
    std::uint32_t statMultFlags = 0;
    Fix64 stunChance;
    bool hasAutoAffectAttack = false;
    Fix64 autoAffectTime, autoAffectAttack, autoAffectAttackSpd;
    EffectRef autoAffectFX;
};

// One modifier as it sits on a battle unit.
class StatMult {
public:
    static constexpr std::uint32_t Flag_Stun = 1;

    void init(std::int32_t attackerUnitID, Fix64 abs, Fix64 mult, std::int64_t endFrame, std::uint32_t flags) {
        *this = {attackerUnitID, flags, abs, mult, endFrame};
    }
    StatMult clone() const { return *this; }
    void set(const StatMult& o) { *this = o; }
    // `u` is not read in verify mode.
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const StatMult* u, bool write);

    std::int32_t _attackerUnitID = 0;
    std::uint32_t _flags = 0;
    Fix64 _abs, _mult;
    std::int64_t _endFrame = 0;
};

// The cells around a unit where its side may deploy, for one of four orientations.
class UnitDeployZone {
public:
    BitFlags deployZone; // row by row
    std::int32_t deployZoneW = 0, deployZoneH = 0;
    std::int32_t deployZoneOffX = 0, deployZoneOffZ = 0;
};

} // namespace ZOLCore
