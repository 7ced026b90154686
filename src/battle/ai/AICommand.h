// What a unit can be told to do. The data that goes with a command:
//
//   None, Idle, Attack, Victory   nothing
//   Deploy                        Value::box(AICommand::DeployParams{...})
//   AttackDir                     {"dx", "dz", "time"}: numbers, of which time is in seconds
//   ReactivateParentAttack        {"placePos": boxed FPVec2, "childID": int}
//   Rally                         {"ru": boxed BattleUnit*, the rally unit}
//   Patrol                        {"def": boxed std::shared_ptr<const PatrolDef>, "snode": int, "escort", "flare",
//                                  "escortMass": boxed Fix64, for escorts}
//   PatrolEnd                     boxed std::set<std::int32_t> of patrol ids
//   PatrolSwitch                  {"def", "snode"} as for Patrol
//
// Whoever receives an object reads it during the call only: the sender may change it for the next unit.
#pragma once

#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <array>
#include <string_view>

namespace ZOLBattle {

struct AICommand {
    enum class Types : std::int32_t {
        None = 0,
        Idle = 1,
        Deploy = 2,
        Attack = 3,
        AttackDir = 4,
        ReactivateParentAttack = 5,
        Victory = 6,
        Rally = 7,
        Patrol = 8,
        PatrolEnd = 9,
        PatrolSwitch = 10,
    };
    // As battle scripts write them.
    static constexpr std::array<std::string_view, 11> kAICommandNames = {
        "none", "idle", "deploy", "atk", "atkdir", "rpatk", "victory", "rally", "patrol", "patrolend", "patrolswitch"};

    struct DeployParams {
        bool skipDeploy = false; // deployed at once: no animation, no stun
        Fix64 addDeployDelay;    // seconds in which nothing can aim at the unit yet
    };

    // None for unknown names.
    static constexpr Types findAICommandType(std::string_view n) {
        for (std::size_t i = 0; i < kAICommandNames.size(); ++i) {
            if (kAICommandNames[i] == n) return static_cast<Types>(i);
        }
        return Types::None;
    }
};

} // namespace ZOLBattle
