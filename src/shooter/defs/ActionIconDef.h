// Signs on a target that the player can shoot for more effect. They come in sequences.
#pragma once

#include "core/ASMap.h"
#include "shooter/defs/TargetAttackDef.h"

namespace ZOL {

enum class ActionIconType : std::int32_t { Weakspot, Interrupt };
const QuenCore::EnumTable& enumOf(ActionIconType);

class ActionIconDef {
public:
    bool hasAnimPool(std::string_view poolName) const {
        const auto* pool = anims.find(poolName);
        return pool && !pool->empty();
    }
    SFix getHitReactDuration(const AnimatedTarget& target) const;

    Text id; // of its sequence
    Text name;
    ActionIconType type = ActionIconType::Weakspot;
    std::int32_t graphic = 0;
    float iconScale = 0;
    Text attachedBone, groupName;
    std::vector<float> spawnDelayCycles;
    float cycleCompleteSpawnDelay = 0, spawnDuration = 0;
    ASMap<std::string, std::vector<std::string>> anims; // how the target reacts
    bool enableHitReact = false, enableScaledAnim = false;
    SFix onHitReactDuration;

    REFLECTED(ActionIconDef);
};
using ActionIconRef = std::shared_ptr<const ActionIconDef>;

class ActionIconSequenceDef {
public:
    Text id;
    std::vector<ActionIconRef> defs;
    ASMap<std::string, std::vector<ActionIconRef>> groups;
    std::int32_t maxCycleCounts = -1; // how often it may begin again; −1: always
    bool enableAutoCycle = false;     // the next sign comes at once

    REFLECTED(ActionIconSequenceDef);
};

} // namespace ZOL
