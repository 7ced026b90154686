// The kinds of missions as the data write them. The icons on the campaign's map have the same names.
#pragma once

#include "defs/BattleScenario.h"

#include <string_view>
#include <utility>

namespace ZOLCore {

inline constexpr std::pair<std::string_view, BattleScenario::MissionType> kMissionTypeMap[] = {
    {"destroy", BattleScenario::MissionType::Destroy}, {"waves", BattleScenario::MissionType::Waves},
    {"escort", BattleScenario::MissionType::Escort},   {"first_kill", BattleScenario::MissionType::FirstKill},
    {"pvp", BattleScenario::MissionType::PVP},
};

} // namespace ZOLCore
