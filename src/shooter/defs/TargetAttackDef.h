// One attack that a kind of target can make.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/FunctionRef.h"
#include "core/Reflected.h"
#include "core/SFix.h"
#include "shooter/defs/SRange.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOLCore {
class Reader;
}

namespace ZOL {

using namespace QuenCore;

// Bits by which targets and their rules tell each other apart.
enum class TargetCategories : std::int32_t {
    None = 0,
    Friendly = 1,
    Neutral = 2,
    Enemy = 4,
    Player = 8,
    Soldier = 16,
    Zombie = 32,
    Scarecrow = 64,
    FixTarget = 128,
    Misc = 256,
    Count = 9,
    All = 16777215,
};
const QuenCore::EnumTable& enumOf(TargetCategories);
constexpr std::int32_t bitOf(TargetCategories category) { return static_cast<std::int32_t>(category); }
// Of those places whose key is set: "excl0" to "excl8", for instance.
std::int32_t categoryFlags(const ZOLCore::Reader& read, const std::string& key);

// What a definition asks of the target that it is about.
class AnimatedTarget {
public:
    virtual ~AnimatedTarget() = default;
    virtual float getAnimDuration(std::string_view anim) const = 0; // s; 0 without a model
    virtual void logErrorTarget(const std::string& message) const = 0;
};

class TargetAttackDef {
public:
    void readMore(const ZOLCore::Reader& read);

    bool inRange(SFix dist) const { return range.contains(dist); }
    bool inRangeSq(SFix dist) const { return range.min * range.min <= dist && dist <= range.max * range.max; }
    bool DoAnimSync() const { return !animSyncID.empty(); }
    const std::string* getCycleAt(std::int32_t idx) const; // null beyond its steps
    SFix getTargetDuration(const AnimatedTarget& target) const;

    Text id, name;
    SFix damageMult;
    std::vector<SFix> cycleDamageMods; // of the rounds of a cycle, in turn
    Text damageType;
    SRange range;
    SFix hitChance, duration;
    std::vector<SFix> attackTimes; // shares of the duration
    std::vector<std::string> onStartSoundPool, onAttackSoundPool, onStartFocusAttackSoundPool,
        onExitFocusAttackSoundPool, customSoundPool;
    Text bulletID, bulletBoneSpawnID;
    Text animSyncID; // a motion shared with the victim
    std::vector<std::string> anim, cycle;
    std::int32_t maxCycleLoops = 0, maxUseCount = 0; // 0: as often as it likes
    SRange slotPendingTimeRange;
    bool isBuff = false, isMeleeAttack = false, isFocusAttack = false, isPinningAttack = false, isPinnedAttack = false,
         isLowAttack = false, isRetreatAttack = false, isGroupSpawnAttack = false, isAbilityPrepareAttack = false;
    SFix focusActivationTime, focusTimescale, focusPlayerTimescale;
    std::int32_t priority = 0;     // higher ones are tried first
    std::int32_t exclCatFlags = 0; // never against these

    REFLECTED(TargetAttackDef);
};
using TargetAttackRef = std::shared_ptr<const TargetAttackDef>;

} // namespace ZOL
