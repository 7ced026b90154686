/*
 * Lists for reflection the fields of action icons and their sequences, and works out how long a
 * target reacts to a hit on one.
 */
#include "shooter/defs/ActionIconDef.h"

#include "core/EnumTable.h"
#include "core/Reflect.h"

namespace ZOL {

DESCRIBE_ENUM(ActionIconType, NAME(Weakspot), NAME(Interrupt));
DESCRIBE(ActionIconDef, FIELD(name), FIELD(type), FIELD(graphic), FIELD(iconScale), FIELD(attachedBone),
         FIELD(groupName), FIELD(spawnDelayCycles), FIELD(cycleCompleteSpawnDelay), FIELD(spawnDuration), FIELD(anims),
         FIELD(enableHitReact), FIELD(onHitReactDuration), FIELD(enableScaledAnim));
DESCRIBE(ActionIconSequenceDef, FIELD(maxCycleCounts), FIELD(enableAutoCycle));

SFix ActionIconDef::getHitReactDuration(const AnimatedTarget& target) const {
    // Zero or less counts as not given. Then the length of the first animation in the "default"
    // pool stands in, and a missing or empty pool gives zero.
    if (onHitReactDuration > SFix::Zero) return onHitReactDuration;
    target.logErrorTarget("No duration specified for " + name.str() + ". Using default anim duration...");
    if (!anims.find("default")) target.logErrorTarget("No anim in default pool");
    return hasAnimPool("default") ? SFix(target.getAnimDuration(anims["default"].front())) : SFix::Zero;
}

} // namespace ZOL
