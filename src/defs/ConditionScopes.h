// The words that requirements in the game data begin with: {"type": "flat", "scope": "teamLevel", ...}.
#pragma once

#include <string_view>

namespace ZOL::ConditionChecks {

// What is compared: values at paths below the scope, or the scope's own value.
inline constexpr const char *kDefaultTest = "def", *kValueCompareTest = "valueCompare", *kFlatCompareTest = "flat";

// Parts of the player's state.
inline constexpr const char *kScopeUser = "userInfo", *kScopeShooter = "shooter",
                            *kScopeShooterWeapons = "shooterWeapons", *kScopeShooterArmour = "shooterArmour",
                            *kScopeShooterMissions = "shooterMission", *kScopeCombatMissions = "combatMission",
                            *kScopeCards = "cards", *kScopeInventory = "inventory", *kScopeVillagers = "villagers",
                            *kScopeTeamLevel = "teamLevel", *kScopeCookies = "cookies", *kScopeQuests = "quests",
                            *kScopeLastCAMission = "lastCAMission", *kScopeLastSHMission = "lastSHMission",
                            *kScopeInstalledTime = "installTime", *kStoreItem = "storeItem";

// What the server can judge: quests, prices and rewards ask for nothing else.
inline constexpr std::string_view kScopesOfServer[] = {kScopeTeamLevel,      kScopeCookies, kScopeCards,
                                                       kScopeInventory,      kScopeQuests,  kScopeCombatMissions,
                                                       kScopeShooterMissions};

} // namespace ZOL::ConditionChecks
