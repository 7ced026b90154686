#include "datacheck/Records.h"

#include "datacheck/Tests.h"
#include "defs/ConditionScopes.h"
#include "defs/CurrencySet.h"

namespace datacheck {

namespace {

using RecordRules = std::map<std::string, std::vector<Rule>, std::less<>>;

// The city's advice has conditions of the same form, but about other things: City.cpp looks at them.
Test ofPlayer(const Test& test) {
    return {[test](const Place& place, DataCheck& data) {
                return place.path.starts_with("nextActionDefs.") ? std::string() : test(place, data);
            },
            true};
}

RecordRules makeRules() {
    using namespace ZOL::ConditionChecks;
    const std::vector<std::string_view> currencies(ZOLCore::CurrencySet::cursName.begin(),
                                                   ZOLCore::CurrencySet::cursName.end());
    return {
        {"CurrencySet", {{"*", {keyOneOf(currencies), atLeast(0)}}}},
        {"CostSet", {{"items.*", {keyIn("item"), above(0)}}}},
        {"RewardSet",
         {{"items.*", {keyIn("item"), above(0)}},
          {"cards.*", {keyIn("unit"), atLeast(0)}}, // the evolution
          {"tables.*", {keyIn("reward table")}},
          {"cardXP|weaponXP|armorXP|caVP", {atLeast(0)}}}},
        {"TimeUnit", {{"*", {keyOneOf({"s", "m", "h", "d", "w"}), atLeast(0)}}}},
        {"TimeWindow",
         {{"availableDays", {needed(), above(0)}}, // never open without
          {"duration", {needed()}},
          {"startDay", {between(0, 7)}},
          {"startHour", {between(0, 23)}}}},
        {"ConditionChecksTest",
         {{"*", {keyOneOf({"type", "scope", "cond", "val"})}},
          {"type", {needed(), ofPlayer(oneOf({kDefaultTest, kValueCompareTest, kFlatCompareTest}))}},
          {"scope",
           {ofPlayer(needed()),
            ofPlayer(oneOf({kScopeUser, kScopeShooter, kScopeShooterWeapons, kScopeShooterArmour, kScopeShooterMissions,
                            kScopeCombatMissions, kScopeCards, kScopeInventory, kScopeVillagers, kScopeTeamLevel,
                            kScopeCookies, kScopeQuests, kScopeLastSHMission, kScopeInstalledTime, kStoreItem}))}},
          {"cond",
           {needed(), oneOf({"eq", "'==", "==", "ne", "!=", "in", "ni", "ge", ">=", "le", "<=", "gt", ">", "lt", "<",
                             "containsKey", "notContainsKey"})}}}},
    };
}

} // namespace

const std::vector<Rule>& rulesOfRecord(std::string_view className) {
    static const RecordRules rules = makeRules();
    static const std::vector<Rule> none;
    const auto found = rules.find(className);
    return found == rules.end() ? none : found->second;
}

} // namespace datacheck
