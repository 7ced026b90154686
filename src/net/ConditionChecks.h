// Whether the player meets what the game data ask of him:
//
//     if (ConditionChecks::meetsRequirements(popup.clientTests)) ...
//
// Each test looks at one part of the player's state, its scope.
#pragma once

#include "core/ASMap.h"
#include "core/Joint.h"
#include "defs/ConditionChecksTest.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL::ConditionChecks {

using Tests = std::vector<ConditionChecksTest>;
// The scopes read so far. Evaluations that get the same context read each of them at most once.
using UserContext = ASMap<std::string, Value>;

// All of them. Tests of an unknown type are passed over.
bool meetsRequirements(const Tests& tests, UserContext& userContext);
bool meetsRequirements(const Tests& tests);
// One of them, or there is none.
bool meetsRequirementsOr(const Tests& tests, UserContext& userContext);
bool meetsRequirementsOr(const Tests& tests);

// Compares what the server sent of the player at login ("userInfo"), or the marketing campaign that brought him
// ("campaign"), with a value; with an object, key by key.
bool checkConditionScoped(std::string_view condition, std::string_view scopeID, const Value& compare);

// The parts of the state that higher layers own. Null when there is nothing: then every test of the scope fails.
inline Joint<Value()> villagers{"ConditionChecks.villagers"}, quests{"ConditionChecks.quests"},
    shooterMissions{"ConditionChecks.shooterMissions"}, lastCombatMission{"ConditionChecks.lastCombatMission"},
    lastShooterMission{"ConditionChecks.lastShooterMission"}, storeItem{"ConditionChecks.storeItem"};

} // namespace ZOL::ConditionChecks
