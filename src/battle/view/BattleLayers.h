// What can be shown of a battle besides the battle itself, as bits of a set.
#pragma once

#include <cstdint>

namespace ZOL {

// Of a map in the editor. The units' layers count in play too.
struct EditLayers {
    enum Bit : std::int64_t {
        Path_Block = 1,
        Path_HintAtk = 2,
        Path_HintOp = 4,
        Path_Zone = 8,
        Path_DeployAtk = 16,
        Path_DeployOp = 32,
        Unit_AtkRadius = 64,
        Unit_Atk = 128,
        Unit_Op = 256,
        Unit_Neutral = 512,
        Terrain = 1024,
        Ramp = 2048,
        Patrol = 4096,
        AreaHint = 8192
    };
    static constexpr std::int64_t kAll = 0xFFFFFFFF;
};

// Of a battle that is played, for developers.
struct DebugLayers {
    enum Bit : int {
        OpCards = 1,
        BotLog = 2,
        OpTargetGroups = 4,
        AtkTargetGroups = 8,
        AtkDeploy = 16,
        AtkDelay = 32,
        PathHints = 64,
        EnemyEnergy = 128,
        DeathCounter = 256,
        AttackDamage = 512,
        OpDamage = 1024,
        MapGrid = 2048,
        ShowAnimName = 4096,
        ShowUnitName = 8192,
        ShowDebugAOE = 16384
    };
};

} // namespace ZOL
