#include "localserver/LiveMatches.h"

#include "core/Digest.h"
#include "defs/BattleScenario.h"
#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::int64_t kForgotten = 600'000; // ms without a word from either player
constexpr std::int64_t kStale = 60'000;      // ms; who waits longer has gone
constexpr std::int64_t kFramesPerSecond = 60;

} // namespace

LiveMatches::MatchPtr LiveMatches::find(ZOLBattle::MatchUserInfo player, const ZOLCore::BattleScenario& scenario,
                                        std::int64_t now) {
    std::erase_if(matches_, [now](const MatchPtr& match) { return match->heard + kForgotten < now; });
    std::erase_if(waiting_, [now](const auto& entry) { return entry.second.since + kStale < now; });
    const std::string id = player._userID.str();
    const auto own = waiting_.find(id);
    if (own != waiting_.end() && own->second.isFound) {
        waiting_.erase(own);
        if (const MatchPtr match = lastOf(id)) return match;
    }

    const auto other =
        std::ranges::find_if(waiting_, [&](const auto& entry) { return entry.first != id && !entry.second.isFound; });
    if (other == waiting_.end()) {
        waiting_.try_emplace(id, Waiting{std::move(player), scenario.map, scenario.id, now});
        return nullptr;
    }
    const auto match = std::make_shared<Match>();
    ZOLBattle::MatchInfo& info = match->info;
    info._battleID = Util::newGuid();
    info._preset = other->second.map;
    info._scenario = other->second.scenario;
    info._randSeed = now;
    info._addTime = match->heard = now;
    info._atkUserInfo = other->second.user;
    info._atkUserInfo._isAttacker = true;
    info._opUserInfo = std::move(player);
    info._opUserInfo._isAttacker = false;
    info._opUserInfo._playerIdx = 1;
    info._atkID = info._atkUserInfo._userID;
    info._opID = info._opUserInfo._userID;
    other->second.isFound = true;
    waiting_.erase(id);
    leave(id);
    leave(other->first);
    matches_.push_back(match);
    return match;
}

LiveMatches::MatchPtr LiveMatches::of(const std::string& player, const std::string& battleID) const {
    const MatchPtr match = lastOf(player);
    return match && match->info._battleID == battleID ? match : nullptr;
}

LiveMatches::MatchPtr LiveMatches::lastOf(const std::string& player) const {
    const auto found = std::ranges::find_if(
        matches_, [&](const MatchPtr& match) { return match->isOf(player) && !match->left[match->side(player)]; });
    return found == matches_.end() ? nullptr : *found;
}

void LiveMatches::leave(const std::string& player) {
    const MatchPtr match = lastOf(player);
    if (!match) return;
    match->left[match->side(player)] = true;
    if (match->left[0] && match->left[1]) end(match);
}

bool LiveMatches::getReady(Match& match, const std::string& player, std::int64_t now) {
    match.heard = now;
    match.ready[match.side(player)] = true;
    if (!match.ready[0] || !match.ready[1]) return false;
    if (!match.info._live) {
        match.info._live = true;
        match.info._activeInfo = {._startTime = now, ._curFrame = 0, ._userActions = ASArray::make()};
    }
    return true;
}

std::int64_t LiveMatches::framesAt(const Match& match, std::int64_t now) {
    return (now - match.info._activeInfo->_startTime) * kFramesPerSecond / 1000;
}

void LiveMatches::update(Match& match, const std::string& player, const ASArray* actions, std::int64_t now) {
    match.heard = now;
    ZOLBattle::MatchActiveInfo& active = *match.info._activeInfo;
    const auto index = static_cast<std::int32_t>(match.side(player));
    const ArrayRef played = ASArray::make();
    for (std::int32_t i = 0; actions && i < actions->length(); i++) {
        const Value& frame = actions->get(i);
        if (!frame.isObject() || !frame.object()->get("actions").isArray()) throw BadRequest{"these are no actions"};
        for (const Value& action : *frame.object()->get("actions").array()) {
            if (!action.isObject() || action.object()->getInteger("pID", -1) != index ||
                action.object()->getInteger("atk", -1) != 1 - index)
                throw BadRequest{"nobody plays for another"};
            played->push(action);
        }
    }
    // The first frame that nobody can have simulated yet.
    const std::int64_t next = active._curFrame + 1;
    if (played->length() > 0) active._userActions->push(ASObject::make({{"frame", next}, {"actions", played}}));
    active._curFrame = std::max(framesAt(match, now), played->length() > 0 ? next : active._curFrame);
}

} // namespace localserver
