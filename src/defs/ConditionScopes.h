// The words that requirements in the game data begin with: {"type": "flat", "scope": "teamLevel", ...}.
#pragma once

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

} // namespace ZOL::ConditionChecks
