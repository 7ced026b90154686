/*
 * Keeps one record per defined leaderboard, with the player's own entry and the last fetched top
 * list, and passes prizes on to the screen. Entries come from the login, from extras on other
 * replies and from direct calls, and they all end in updateUserEntry, which stamps the record and
 * tells its listeners. Milestones are credited first, then sent through onLeaderboardMilestone to
 * two handlers that divide them by group. Init only hooks up the reward message; init needs the
 * definitions loaded, since the records are made from them.
 */
#include "player/LeaderboardManager.h"

#include "defs/LeaderboardDefs.h"
#include "net/Gateway.h"
#include "platform/engine/WhileAlive.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

// A "reward" that is missing or no object goes on as null, so callers hand over the entry without
// looking into it.
RewardSummary rewardOf(const ASObject& data) {
    return RewardSummary(data.get("reward").isObject() ? data.get("reward").object() : nullptr);
}

// An id without a definition gives an empty text instead of failing, so callers can compare at
// once.
std::string groupOf(std::string_view id) {
    const auto* board = LeaderboardDefs::instance()->leaderboards.find(id);
    return board ? (*board)->group.str() : "";
}

} // namespace

void LeaderboardManager::Init() {
    Gateway::instance()->addMessageDelegate(
        Gateway::kMessage_LeaderRewards,
        engine::whileAlive(this, [this](const ASObject* data) { _onLeaderRewards(data); }));
}

// The records must exist before the entries are applied, because updateUserEntry drops an entry
// whose board has no record.
void LeaderboardManager::init(const ArrayRef& userEntries) {
    for (const auto& [id, board] : LeaderboardDefs::instance()->leaderboards) {
        const auto data = std::make_shared<LeaderboardData>();
        data->id = id;
        _leaderboardData.put(id, data);
    }
    // Null leaves all records without a userEntry, which the getters take as "the player has
    // none".
    if (userEntries) updateUserEntries(*userEntries);
    // From here on _onLeaderRewards credits what it gets; until then it only shows it.
    _userInited = true;
    Gateway& gateway = *Gateway::instance();
    gateway.addExtraCallDelegate(Gateway::kExtraCall_LeaderData,
                                 engine::whileAlive(this, [this](const ASObject* data) { _extraLeaderData(data); }));
    gateway.addExtraCallDelegate(Gateway::kExtraCall_Milesones,
                                 engine::whileAlive(this, [this](const ASObject* data) { _extraMilestoneData(data); }));
    // Both handlers hear of each milestone and test the board's group themselves, so at most one
    // of them acts on it.
    onLeaderboardMilestone.add(this, &LeaderboardManager::onTieredSpenderMilestone);
    onLeaderboardMilestone.add(this, &LeaderboardManager::onPVPTieredSpenderMilestone);
}

// ---- what is known

LeaderboardManager::LeaderboardData* LeaderboardManager::getLeaderboardData(std::string_view id) const {
    // The map keeps ownership; the pointer is only borrowed.
    return _leaderboardData[id].get();
}

// A record does not hold its group, so it is looked up in the definitions, and only for boards
// where the player has an entry.
LeaderboardManager::LeaderboardData* LeaderboardManager::getLeaderboardDataByGroup(std::string_view group) const {
    for (const auto& [id, data] : _leaderboardData)
        if (data->userEntry && groupOf(id) == group) return data.get();
    return nullptr;
}

// Counts from 1 by position in the fetched list, not by the entry's "rank": a match at index 0
// gives 1, at index 4 gives 5. An unknown board, a list not fetched yet and a player outside the
// list all give −1. The loop's condition holds the null checks, so it simply does not run without
// a list.
std::int32_t LeaderboardManager::getLeaderboardPlace(std::string_view userID, std::string_view id) const {
    const LeaderboardData* data = getLeaderboardData(id);
    for (std::int32_t i = 0; data && data->topResults && i < data->topResults->length(); i++) {
        const Value& entry = data->topResults->get(i);
        if (entry.isObject() && entry.object()->get("id") == Value(userID)) return i + 1;
    }
    return -1;
}

float LeaderboardManager::getLeaderboardRange(std::string_view id) const {
    const LeaderboardData* data = getLeaderboardData(id);
    // An entry that lacks "range" gives 0, while −1 means that there is no entry at all.
    return data && data->userEntry ? data->userEntry->getFloat("range", 0) : -1;
}

// ---- entries

std::string LeaderboardManager::extractLeaderboardID(std::string_view fullKey) {
    // Cuts at the last underscore, so ids may contain some themselves: "arena_gold_12" gives
    // "arena_gold", and "arena" gives an empty text.
    const std::size_t end = fullKey.rfind('_');
    return end == fullKey.npos ? "" : std::string(fullKey.substr(0, end));
}

void LeaderboardManager::updateUserEntries(const ASArray& entries) {
    for (const Value& entry : entries)
        if (entry.isObject()) updateUserEntry(entry.as<ObjectRef>());
}

// The entry's "group" is the full key, id and suffix, not the group that groupOf returns. The new
// entry replaces the old one whole; nothing is merged.
void LeaderboardManager::updateUserEntry(const ObjectRef& entry) {
    if (!entry || !entry->get("group").isText()) return;
    LeaderboardData* data = getLeaderboardData(extractLeaderboardID(entry->get("group").text()));
    if (!data) return;
    data->userEntry = entry;
    // Stamped before the listeners run, so that they see the time of this entry.
    data->selfUpdated = ServerClock::getOffsetNowMS();
    data->onLeaderboardUpdated(*data);
}

void LeaderboardManager::_extraLeaderData(const ASObject* data) {
    if (!data) return;
    // The keys are not used; the "group" inside each entry decides which record it belongs to.
    for (const auto& [key, entry] : *data)
        if (entry.isObject()) updateUserEntry(entry.as<ObjectRef>());
}

// ---- questions

void LeaderboardManager::getLeaderboardEntries() {
    // There is no promise here: callers learn of the result through onLeaderboardUpdated of each
    // record. A reply that is no array changes nothing.
    Gateway::instance()->callAsUser("leaderboard/getLeaderboardEntries", {},
                                    engine::whileAlive(this, [this](GatewayCall&, const Value& reply) {
                                        if (reply.isArray()) updateUserEntries(*reply.array());
                                    }));
}

void LeaderboardManager::getLeaderboardEntry(const std::string& leaderboard) {
    Gateway::instance()->callAsUser("leaderboard/getLeaderboardEntry", {{"leaderboard", leaderboard}},
                                    engine::whileAlive(this, [this](GatewayCall&, const Value& reply) {
                                        if (reply.isObject()) updateUserEntry(reply.as<ObjectRef>());
                                    }));
}

// A null reply rejects and keeps the former list. The promise resolves with the list even when the
// board has no record to store it in.
PromisePtr LeaderboardManager::getLeaderboardTopEntries(const std::string& leaderboard, std::int32_t entries) {
    const DeferredPtr done = Deferred::create();
    const auto onReply = [=, this](GatewayCall&, const Value& reply) {
        if (reply.isNull()) {
            done->reject();
            return;
        }
        // A reply that is neither null nor an array becomes a null list, which replaces the stored
        // one and is what the promise resolves with.
        const ArrayRef top = reply.isArray() ? reply.as<ArrayRef>() : nullptr;
        // Looked up when the reply comes, not when the question is sent, so no borrowed pointer is
        // kept in between.
        if (LeaderboardData* data = getLeaderboardData(leaderboard)) {
            data->topResults = top;
            data->topUpdated = ServerClock::getOffsetNowMS();
            // Listeners run before the promise resolves, so whoever waits for it finds the record
            // up to date.
            data->onLeaderboardUpdated(*data);
        }
        done->resolve(top);
    };
    Gateway::instance()->callAsUser("leaderboard/getLeaderboardTopEntries",
                                    {{"leaderboard", leaderboard}, {"entries", entries}},
                                    engine::whileAlive(this, onReply));
    return done;
}

// Uses the same server command as the top list, with bounds instead of a number of entries. The
// result goes only to the caller; topResults stays as it was, so getLeaderboardPlace does not see
// it. The overload with one argument asks nothing and reads the stored entry.
PromisePtr LeaderboardManager::getLeaderboardRange(const std::string& leaderboard, double minVal, double maxVal) {
    const DeferredPtr done = Deferred::create();
    Gateway::instance()->callAsUser("leaderboard/getLeaderboardTopEntries",
                                    {{"leaderboard", leaderboard}, {"minVal", minVal}, {"maxVal", maxVal}},
                                    [done](GatewayCall&, const Value& reply) {
                                        if (reply.isNull())
                                            done->reject();
                                        else
                                            done->resolve(reply.isArray() ? reply.as<ArrayRef>() : ArrayRef());
                                    });
    return done;
}

PromisePtr LeaderboardManager::getLeaderboardRanges(const std::vector<std::string>& users,
                                                    const std::string& leaderboard) {
    const DeferredPtr done = Deferred::create();
    const ArrayRef ids = ASArray::make();
    for (const std::string& user : users) ids->push(user);
    Gateway::instance()->callAsUser("leaderboard/getLeaderboardRanges", {{"users", ids}, {"leaderboard", leaderboard}},
                                    [done](GatewayCall&, const Value& reply) {
                                        // A reply that is no object resolves with null instead of
                                        // rejecting, so callers must check for it.
                                        done->resolve(reply.isObject() ? reply.as<ObjectRef>() : ObjectRef());
                                    });
    return done;
}

// ---- prizes

void LeaderboardManager::_extraMilestoneData(const ASObject* data) {
    if (!data || !data->get("entries").isArray()) return;
    for (const Value& value : *data->get("entries").array()) {
        if (!value.isObject()) continue;
        const ASObject& entry = *value.object();
        const Value& guids = entry.get("guids");
        // Credited before the handlers hear of it, so they only need to show it. _userInited needs
        // no test here, as init sets it before adding this delegate.
        UserManager::instance()->applyRewardSummaryGuidObj(rewardOf(entry), guids.isObject() ? guids.object() : nullptr,
                                                           nullptr);
        onLeaderboardMilestone(entry.get("lb").ToString(), entry);
    }
}

void LeaderboardManager::onTieredSpenderMilestone(const std::string& id, const ASObject& entry) {
    // Without an "ids" array nothing is announced, though the reward has been credited.
    if (groupOf(id) == LeaderboardDefs::kGroup_TieredSpender && entry.get("ids").isArray())
        onSpendingMilestones(id, entry.get("ids").as<ArrayRef>());
}

void LeaderboardManager::onPVPTieredSpenderMilestone(const std::string& id, const ASObject& entry) {
    if (groupOf(id) == LeaderboardDefs::kGroup_TieredSpender) return;
    // The reward is read again for display only. The rank keeps its default of −1, as this prize
    // is about milestones.
    LeaderboardPrize prize{
        .leaderboardID = id, .heading = "pvp_milestone_achieved", .reward = rewardOf(entry).allRewards()};
    if (entry.get("ids").isArray()) prize.milestones = entry.get("ids").array()->toList<std::string>();
    showPrize(prize);
}

void LeaderboardManager::_onLeaderRewards(const ASObject* data) {
    if (!data) return;
    const RewardSummary reward = rewardOf(*data);
    // Before that the login's record has it already.
    if (_userInited) UserManager::instance()->applyRewardSummary(reward, nullptr);
    const std::string board = data->get("lb").ToString();
    // With "lb" as "arena" the heading's key is "lb_arena_reward". A missing rank becomes 0,
    // unlike the −1 of milestone prizes.
    showPrize({.leaderboardID = board,
               .heading = "lb_" + board + "_reward",
               .reward = reward.allRewards(),
               .rank = data->getInteger("rank", 0)});
}

} // namespace ZOL
