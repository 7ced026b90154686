// Whether the player meets what the game data ask of him:
//
//     if (ConditionChecks::meetsRequirements(popup.clientTests)) ...
//
// Each test looks at one part of the player's state, its scope.
#pragma once

#include "core/ASMap.h"
#include "core/Joint.h"
#include "defs/ConditionChecksTest.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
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

// One check by its name, as tutorials and the city's advice write them. An unknown one isn't met. `stateData` belongs
// to the caller and may keep what was costly to find out.
bool checkCondition(ASObject& stateData, std::string_view target, std::string_view c, std::int32_t count,
                    std::string_view op);
bool checkUserCookie(std::string_view t);
// Each layer adds those that look at what it owns, at start-up:
//     ConditionChecks::addChecks({{"screenExists", [](ASObject&, auto target, auto count, auto op) { ... }}});
using NamedCheck =
    std::function<bool(ASObject& stateData, std::string_view target, std::int32_t count, std::string_view op)>;
void addChecks(std::initializer_list<std::pair<std::string_view, NamedCheck>> checks);

// The parts of the state that higher layers own. Null when there is nothing: then every test of the scope fails.
inline Joint<Value()> villagers{"ConditionChecks.villagers"}, quests{"ConditionChecks.quests"},
    storeItem{"ConditionChecks.storeItem"};

} // namespace ZOL::ConditionChecks
