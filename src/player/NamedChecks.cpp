/*
 * Answers conditions that are given by name, with a target, a number and an operator.
 * checkCondition finds the name in one table and runs its check; an unknown name, or no player
 * yet, gives false. missionCount and ofCampaign build checks for whole families of names, the
 * others are written out in the table. addChecks puts more into the same table. Not every check
 * looks at the number or the operator, so data that sets them may see no effect.
 */
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "core/Util.h"
#include "net/ServerClock.h"
#include "platform/engine/Preferences.h"
#include "player/BattleCards.h"
#include "player/ConditionChecks.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"

#include <map>

namespace ZOL::ConditionChecks {

using QuenCore::Util::compareVals;

namespace {

// "key/value" or "key/string/value". "*" is any value, "!" that there is none.
bool checkPlayerPref(std::string_view t) {
    // "lang/string/en" and "lang/en" both ask whether the preference "lang" is "en". A middle part
    // other than "string" gives false without a message; a wrong number of parts is logged.
    if (t.empty()) return false;
    const std::vector<std::string_view> parts = Strings::split(t, '/');
    if (parts.size() != 2 && parts.size() != 3) {
        Log::Error("Invalid data for playerPref check: " + std::string(t));
        return false;
    }
    if (parts.size() == 3 && parts[1] != "string") return false;
    const std::string_view key = parts.front(), value = parts.back();
    // "!" holds only while the key is missing. Once the key exists, "!" is compared like any other
    // text.
    if (!engine::Preferences::has(key)) return value == "!";
    return value == "*" || engine::Preferences::getText(key) == value;
}

// The argument has no name because only its type counts: the class of the member pointer picks the
// map of records. A further kind of record needs its own overload here, or missionCount will not
// compile for it.
const auto& missionsWith(std::int32_t BattleMissionData::*) { return UserManager::user->battleMissionData; }
const auto& missionsWith(std::int32_t UserMissionData::*) { return UserManager::shUser()->missionsData; }

// Of a mission's record; 0 without one.
template<class Record>
NamedCheck missionCount(std::int32_t Record::*count) {
    // The member pointer is fixed when the table is built, but the record is looked up at each
    // check, so the answer follows the player's progress. A mission without a record counts as 0,
    // so asking for fewer than 1 win holds for one never played.
    return [count](ASObject&, std::string_view target, std::int32_t wanted, std::string_view op) {
        const auto record = missionsWith(count)[target];
        return compareVals(op, record ? (*record).*count : 0, wanted);
    };
}

// A player without a card collection has no card, so "missingCard" then holds for every type.
bool checkHasCard(std::string_view type) {
    return UserManager::user->battleCards && UserManager::user->battleCards->userCards.hasOwnProperty(type);
}

// Of a mission of the shooter that exists.
template<class Find>
NamedCheck ofCampaign(Find find) {
    // A target without a definition gives false whatever the operator, even one that asks for the
    // opposite. For the rest the finding is compared with true, so the operator can turn the
    // question round.
    return [find](ASObject&, std::string_view target, std::int32_t, std::string_view op) {
        const auto* campaign = ShooterDefs::instance()->campaignMissions.find(target);
        return campaign && *campaign && compareVals(op, find(*UserManager::shUser(), **campaign), true);
    };
}

std::map<std::string_view, NamedCheck>& checks() {
    using Op = std::string_view;
    // Made on the first call, so addChecks may be used from another file's static setup without
    // regard to order. "battleMission" and "battleMissionWins" read the same counter.
    static std::map<std::string_view, NamedCheck> checks = {
        {"cookie", [](ASObject&, Op target, std::int32_t, Op) { return checkUserCookie(target); }},
        {"noCookie", [](ASObject&, Op target, std::int32_t, Op) { return !checkUserCookie(target); }},
        {"context",
         [](ASObject& stateData, Op target, std::int32_t, Op op) {
             // A "context" that is missing or no object counts as one without the key.
             const Value& context = stateData.get("context");
             return compareVals(op, true, context.isObject() && context.object()->hasOwnProperty(target));
         }},
        {"installTime",
         [](ASObject&, Op target, std::int32_t, Op) {
             // With the clock at 100, a target of 102 holds (100 < 101) and 101 does not (100 <
             // 100). A target that is no number counts as 0. Number and operator are ignored.
             return ServerClock::getOffsetNowFrame() < NumberText::tryParse<std::int64_t>(target).value_or(0) - 1;
         }},
        {"playerPref", [](ASObject&, Op target, std::int32_t, Op) { return checkPlayerPref(target); }},
        {"itemCount",
         [](ASObject&, Op target, std::int32_t count, Op op) {
             // An item without a definition gives false at once and is not treated as a count of
             // 0, unlike a mission without a record.
             const auto& inventory = UserManager::user->inventory;
             return inventory && Inventory::definitionOf(target) &&
                    compareVals(op, inventory->getItemCount(target), count);
         }},
        {"battleMission", missionCount(&BattleMissionData::winCount)},
        {"battleMissionWins", missionCount(&BattleMissionData::winCount)},
        {"battleMissionAttempts", missionCount(&BattleMissionData::attemptCount)},
        {"hasCard", [](ASObject&, Op target, std::int32_t, Op) { return checkHasCard(target); }},
        {"missingCard", [](ASObject&, Op target, std::int32_t, Op) { return !checkHasCard(target); }},
        {"shootMission", missionCount(&UserMissionData::winCount)},
        {"shootMissionAttempts", missionCount(&UserMissionData::attemptCount)},
        {"shootCampaignMissionUnlocked", ofCampaign([](const ShooterUser& user, const ShooterCampaignDef& campaign) {
             return campaign.isUnlocked(user.missionsData);
         })},
        {"shootCampaignMissionPassPowergateAnyWeapon",
         ofCampaign([](const ShooterUser& user, const ShooterCampaignDef& campaign) {
             return user.getAnyWeaponPassPowergate(&campaign);
         })},
        {"shootCanEvolve",
         [](ASObject&, Op, std::int32_t, Op op) {
             // One weapon or one piece of armor is enough; target and number play no part.
             const ShooterUser& user = *UserManager::shUser();
             return compareVals(op, user.canEvolveAnyWeapon() || user.canEvolveAnyArmor(), true);
         }},
        {"canResearch", [](ASObject&, Op, std::int32_t, Op) { return false; }}, // data may name it, nothing can do it
    };
    return checks;
}

} // namespace

void addChecks(std::initializer_list<std::pair<std::string_view, NamedCheck>> added) {
    // A name that is already there gets the new check in place of the old one. The table keeps
    // only a view of the name, so its text must outlive the table, as a literal does.
    for (const auto& [name, check] : added) checks()[name] = check;
}

// Needs a player: only checkCondition tests for one, so a direct caller must do so itself.
bool checkUserCookie(std::string_view t) { return UserManager::user->hasCookie(t); }

bool checkCondition(ASObject& stateData, std::string_view target, std::string_view c, std::int32_t count,
                    std::string_view op) {
    // The checks use the user without testing it, so this has to come first.
    if (!UserManager::user) return false;
    const auto check = checks().find(c);
    return check != checks().end() && check->second(stateData, target, count, op);
}

} // namespace ZOL::ConditionChecks
