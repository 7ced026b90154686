/*
 * Turns the player's state into plain objects, called scopes, and has lists of tests evaluated
 * against them. A test names its scope; the scope is taken from the caller's context or built by
 * the function that a table holds for that name, then kept in the context for later tests.
 * Requirements combines the results, as "all" or as "any". Apart from that, checkConditionScoped
 * compares a value directly with what the server sent or with a marketing campaign, without a
 * context. Without a user, scopes come out null.
 */
#include "player/ConditionChecks.h"

#include "core/ASArray.h"
#include "core/Util.h"
#include "defs/CommonDefs.h"
#include "defs/ConditionScopes.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "rules/BattleStars.h"
#include "rules/Requirements.h"

#include <algorithm>
#include <map>

namespace ZOL::ConditionChecks {

namespace {

// ---- the player's state

template<class Mission>
ObjectRef progress(const Mission& mission, const Value& stars) {
    // The stars are passed in because the two kinds of mission differ: combat missions box theirs
    // as BattleStars, shooter missions hand over the stored value.
    return ASObject::make({{"attempts", mission.attemptCount},
                           {"wins", mission.winCount},
                           {"stars", stars},
                           {"time", mission.dailyTime},
                           {"count", mission.dailyCount},
                           {"refresh", mission.dailyRefresh}});
}

Value retrieveCombatMissionsScope() {
    const ObjectRef missions = ASObject::make();
    for (const auto& [id, data] : UserManager::user->battleMissionData) {
        const ObjectRef mission = progress(*data, Value::box(static_cast<BattleStars>(data->stars)));
        // Scaled by kDPScale, so tests see a different number from the one in the record.
        mission->put("rband", Value::box(data->rband * ZOLCore::RBandStore::kDPScale));
        mission->put("rbandut", data->rbandUTime);
        missions->put(id, mission);
    }
    return missions;
}

Value retrieveShooterMissionsScope() {
    const ObjectRef missions = ASObject::make();
    for (const auto& [id, data] : UserManager::user->shUser->missionsData)
        missions->put(id, progress(*data, data->stars));
    return missions;
}

Value retrieveCardScope() {
    const ObjectRef cards = ASObject::make();
    // Null rather than an empty object: with no cards loaded there is nothing to test, which
    // differs from a player who owns none.
    if (!UserManager::user->battleCards) return Value();
    for (const auto& [type, card] : UserManager::user->battleCards->userCards) {
        const ObjectRef components = ASObject::make();
        for (const auto& [id, component] : card->components)
            components->put(id, ASObject::make({{"level", component.level}}));
        cards->put(type, ASObject::make({{"evo", card->evo()},
                                         {"rarity", card->rarity},
                                         {"xp", card->xp()},
                                         {"type", card->type},
                                         {"components", components}}));
    }
    return cards;
}

Value retrieveInventoryScope() {
    const ObjectRef items = ASObject::make();
    // Null when the inventory isn't there, as with the cards.
    if (!UserManager::user->inventory) return Value();
    for (const auto& [name, item] : UserManager::user->inventory->items) {
        const ArrayRef times = ASArray::make();
        for (const std::int64_t time : item.creationTimes) times->push(time);
        items->put(name, ASObject::make({{"count", item.count},
                                         {"creationTimes", times},
                                         {"lifeCount", item.lifeCount},
                                         {"purchaseCount", item.purchaseCount}}));
    }
    return items;
}

template<class Piece>
Value gear(const ASMap<std::string, std::shared_ptr<Piece>>& pieces) {
    // Keyed by the definition and not by the key of the player's map, since tests name kinds of
    // gear. If two pieces share a definition, the later one takes the place of the earlier.
    const ObjectRef owned = ASObject::make();
    for (const auto& [id, piece] : pieces)
        owned->put(piece->defID.view(), ASObject::make({{Piece::kKind, piece->defID},
                                                        {"xp", piece->xp},
                                                        {"evolution", piece->evoLvl},
                                                        {"rarity", piece->rarity}}));
    return owned;
}

const std::map<std::string, std::function<Value()>, std::less<>>& scopes() {
    // Built once and kept, so the functions look up UserManager::user when they run and capture
    // nothing; after another login they read the new user. The joints go in by reference, so the
    // table refers to the joints themselves and not to copies made when it was built.
    static const std::map<std::string, std::function<Value()>, std::less<>> scopes = {
        {kScopeUser, [] { return Value::box(UserManager::user); }},
        {kScopeShooter, [] { return Value(UserManager::user->lastBattleData); }},
        {kScopeShooterWeapons, [] { return gear(UserManager::user->shUser->weapons); }},
        {kScopeShooterArmour, [] { return gear(UserManager::user->shUser->armor); }},
        {kScopeCombatMissions, retrieveCombatMissionsScope},
        {kScopeCards, retrieveCardScope},
        {kScopeInventory, retrieveInventoryScope},
        {kScopeTeamLevel, [] { return Value(std::int64_t{UserManager::user->getTeamLevelAsInt()}); }},
        {kScopeCookies, [] { return Value(UserManager::user->cookies); }},
        {kScopeInstalledTime, [] { return Value(ServerClock::getOffsetNowSecs() - UserManager::user->installTime); }},
        {kScopeVillagers, std::ref(villagers)},
        {kScopeQuests, std::ref(quests)},
        {kScopeShooterMissions, retrieveShooterMissionsScope},
        {kScopeLastCAMission, [] { return Value(); }}, // nobody keeps it: its tests fail
        {kScopeLastSHMission, [] { return Value(UserManager::user->shUser->lastMissionResults); }},
        {kStoreItem, std::ref(storeItem)},
    };
    return scopes;
}

// Null for an unknown scope, and for one that holds nothing.
Value retrieveScope(const ConditionChecksTest& test, bool readAnew, UserContext& userContext) {
    const std::string name = test.scope.str();
    // A null in the context doesn't count as known: a scope that held nothing before is tried
    // again at the next test.
    if (const Value* known = userContext.find(name); known && !known->isNull() && !readAnew) return *known;
    const auto scope = scopes().find(name);
    // The user is checked before the function runs, since the functions reach through him. What is
    // read replaces the context's entry; for an unknown scope nothing is stored.
    return scope == scopes().end() || !UserManager::user ? Value() : userContext.put(name, scope->second());
}

// Null when there is none.
ObjectRef getScope(std::string_view scopeID) {
    const auto common = CommonDefs::instance();
    // Must come before the attribution is read, which belongs to the user.
    if (!UserManager::user) return nullptr;
    if (scopeID == kScopeUser) return UserManager::user->serverObj;
    const Value& campaign = UserManager::user->attribution->get("campaign_name");
    // A campaign needs the scope's name, the loaded definitions and a campaign name that is text;
    // failing one of them, there is no scope.
    if (scopeID != "campaign" || !common || !campaign.isText()) return nullptr;
    return common->getMarketCampaignFromID(campaign.text());
}

auto scopesIn(UserContext& userContext) {
    // Holds the context by reference, so the result mustn't outlive it. The callers below use it
    // up within one call.
    return [&userContext](const ConditionChecksTest& test) {
        // A test of another type than kDefaultTest that has no value gets its scope built afresh,
        // even if the context holds it already.
        const bool readAnew = test.type != kDefaultTest && test.val.isNull();
        return retrieveScope(test, readAnew, userContext);
    };
}

} // namespace

bool meetsRequirements(const Tests& tests, UserContext& userContext) {
    return Requirements::meetsAll(tests, scopesIn(userContext));
}

bool meetsRequirementsOr(const Tests& tests, UserContext& userContext) {
    return Requirements::meetsAny(tests, scopesIn(userContext));
}

// The context lasts for this one call: the tests of the list share their scopes, and the next call
// sees the current state. To share scopes between several lists, pass a context.
bool meetsRequirements(const Tests& tests) {
    UserContext userContext;
    return meetsRequirements(tests, userContext);
}

bool meetsRequirementsOr(const Tests& tests) {
    UserContext userContext;
    return meetsRequirementsOr(tests, userContext);
}

bool checkConditionScoped(std::string_view condition, std::string_view scopeID, const Value& compare) {
    const ObjectRef scope = getScope(scopeID);
    // An unknown scope or a missing campaign fails, whatever the condition is.
    if (!scope) return false;
    // With a plain value, the scope as a whole is compared, not one of its fields.
    if (!compare.isObject()) return QuenCore::Util::compareVals(condition, scope, compare);
    // With {"a": 1, "b": 2}, the scope's "a" is compared with 1 and its "b" with 2, both by the
    // same condition, and the first mismatch ends it. An object without keys is met by any scope
    // that exists.
    return std::ranges::all_of(compare.object()->keys(), [&](std::string_view key) {
        return QuenCore::Util::compareVals(condition, scope->get(key), compare.object()->get(key));
    });
}

} // namespace ZOL::ConditionChecks
