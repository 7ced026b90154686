/*
 * Turns an attack's data into timed effects with switches that tell which of them count, and
 * writes or verifies modifiers as bytes. Parsing settles the time first, since the switches depend
 * on it, and sums them up in one flag last.
 */
#include "defs/StatBuf.h"

#include "core/ByteArray.h"
#include "defs/BattleTiming.h"
#include "defs/Reader.h"

namespace ZOLCore {

void StatBuf::setModTime(Fix64 time) {
    statModTime = time;
    // A time of 0.2 becomes 0.5 seconds plus two frames; zero or less stays as it is and leaves
    // the modifiers switched off.
    if (time > Fix64::Zero) statModTime = Fix64::Max(Fix64::Half, time) + Fix64::Two * BattleTiming::kFrameTime;
}

void StatBuf::updateSwitches() {
    const bool active = statModTime > Fix64::Zero;
    hasAtkSpdStatMult = active && atkSpdMult != Fix64::Zero;
    hasMoveSpdStatMult = active && moveSpdMult != Fix64::Zero;
    hasCritChanceBonus = active && critChanceBonus != Fix64::Zero;
}

void StatBuf::parseObj(std::string_view postFix, const ASObject& o, Fix64 defaultModTime) {
    const Reader read(o, postFix);
    const Fix64 modTime = read.fixed("modTime");
    setModTime(modTime == Fix64::Zero ? defaultModTime : modTime);
    atkSpdMult = read.fixed("atkSpdMult");
    moveSpdMult = read.fixed("moveSpdMult");
    critChanceBonus = read.fixed("critBonus");
    updateSwitches();

    statMultFlags = read.flag("stun") || read.has("stunChance") ? StatMult::Flag_Stun : 0;
    // A bare "stun" is certain, with chance 1; a given "stunChance" takes precedence over that.
    stunChance = read.has("stunChance") ? read.fixed("stunChance") : statMultFlags ? Fix64::One : Fix64::Zero;
    // Must follow updateSwitches, which would clear both switches again where the multipliers are
    // 0.
    if (statMultFlags) hasAtkSpdStatMult = hasMoveSpdStatMult = true;

    autoAffectTime = read.fixed("autoAffectTime");
    autoAffectAttack = read.fixed("autoAffectAttack");
    autoAffectAttackSpd = read.fixed("autoAffectAttackSpd");
    autoAffectFX = read.effect("autoAffectFX");
    hasAutoAffectAttack = autoAffectTime > Fix64::Zero && autoAffectAttack > Fix64::Zero;
    hasAttackEffects = hasAtkSpdStatMult || hasMoveSpdStatMult || hasAutoAffectAttack || hasCritChanceBonus;
}

void StatMult::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const StatMult* u, bool write) {
    // Both modes make the same calls in the same order, so the byte layout can't differ between
    // them.
    const StatMult source = write ? *u : StatMult();
    b1.WriteVerifyUInt(b2, source._flags, write);
    b1.WriteVerifyInt(b2, source._attackerUnitID, write);
    b1.WriteVerifyFix64(b2, source._abs, write);
    b1.WriteVerifyFix64(b2, source._mult, write);
    b1.WriteVerifyLong(b2, source._endFrame, write);
}

} // namespace ZOLCore
