#include "shooter/defs/TargetAttackDef.h"

#include "core/EnumTable.h"
#include "core/Errors.h"
#include "core/Reflect.h"
#include "defs/Reader.h"

namespace ZOL {

DESCRIBE_ENUM(TargetCategories, NAME(None), NAME(Friendly), NAME(Neutral), NAME(Enemy), NAME(Player), NAME(Soldier),
              NAME(Zombie), NAME(Scarecrow), NAME(FixTarget), NAME(Misc), NAME(Count), NAME(All));

std::int32_t categoryFlags(const ZOLCore::Reader& read, const std::string& key) {
    std::int32_t flags = 0;
    for (int i = 0; i < static_cast<int>(TargetCategories::Count); ++i)
        if (read.flag(key + std::to_string(i))) flags |= 1 << i;
    return flags;
}

DESCRIBE(TargetAttackDef, FIELD(name), FIELD(damageMult), FIELD(cycleDamageMods), FIELD(damageType), FIELD(hitChance),
         FIELD(duration), FIELD(attackTimes), FIELD(onStartSoundPool, Key("soundPool")), FIELD(onAttackSoundPool),
         FIELD(onStartFocusAttackSoundPool), FIELD(onExitFocusAttackSoundPool), FIELD(customSoundPool), FIELD(bulletID),
         FIELD(bulletBoneSpawnID), FIELD(animSyncID), FIELD(anim), FIELD(maxCycleLoops), FIELD(maxUseCount),
         FIELD(slotPendingTimeRange), FIELD(isBuff), FIELD(isMeleeAttack), FIELD(isFocusAttack), FIELD(isPinningAttack),
         FIELD(isPinnedAttack), FIELD(isLowAttack), FIELD(isRetreatAttack), FIELD(isGroupSpawnAttack),
         FIELD(isAbilityPrepareAttack), FIELD(focusActivationTime), FIELD(focusTimescale), FIELD(focusPlayerTimescale),
         FIELD(priority));

void TargetAttackDef::readMore(const ZOLCore::Reader& read) {
    if (name.isNull()) throw KeyNotFoundError("an attack has no name");
    // Half a range is none.
    if (const Value& span = read.get("range"); span.isArray() && span.array()->length() == 2)
        range = SRange::Parse(span);
    if (const Value& steps = read.get("cycle"); steps.isArray())
        for (const Value& step : *steps.array())
            if (!step.isNull()) cycle.emplace_back(step.text());
    exclCatFlags = categoryFlags(read, "exclCat");
}

const std::string* TargetAttackDef::getCycleAt(std::int32_t idx) const {
    return idx >= 0 && idx < std::ssize(cycle) ? &cycle[static_cast<std::size_t>(idx)] : nullptr;
}

SFix TargetAttackDef::getTargetDuration(const AnimatedTarget& target) const {
    if (duration > SFix::Zero) return duration;
    target.logErrorTarget("No duration specified for " + name.str() + ". Using anim duration...");
    return anim.empty() ? SFix::Zero : SFix(target.getAnimDuration(anim.front()));
}

} // namespace ZOL
