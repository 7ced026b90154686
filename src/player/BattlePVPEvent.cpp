/*
 * Keeps the running event, the milestone period and the list of opponents in step with the
 * server's replies. Periods are judged by the server's clock, while the wait between two polls is
 * measured on the device's. Both ways of changing the matches end in arrange, which restores their
 * order and their common map.
 */
#include "player/BattlePVPEvent.h"

#include "core/Date.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/DataDefs.h"
#include "net/ServerClock.h"

#include <algorithm>
#include <tuple>

namespace ZOL {

// ---- periods

void PVPEventInfo::setFromObject(const ASObject* o) {
    if (!o) return;
    id = o->get("id").isText() ? Text(o->get("id").text()) : Text();
    // A missing time becomes 0, so such a period counts as ended.
    startTime = o->getLong("startTime", 0);
    endTime = o->getLong("endTime", 0);
}

bool PVPEventInfo::hasEnded() const { return endTime <= ServerClock::getOffsetNowMS(); }

bool PVPEventInfo::isEnding() const {
    // With an end at 100000 and a margin of 30000, this holds from 70001 on.
    return endTime - DataDefs::data()->battleDefs->pvpEventEndNoBattleStartMS < ServerClock::getOffsetNowMS();
}

void BattlePVPEvent::updateCurEvents(const ASObject& o) {
    for (const auto& [key, info] : {std::pair("curEvent", &_curEventInfo), {"curMilestone", &_curMilestoneInfo}}) {
        // A key that is absent keeps the period known so far; one that is there without an object
        // clears it. A new object is made each time, so whoever still holds the former one sees no
        // change in it.
        if (!o.hasOwnProperty(key)) continue;
        *info = o.get(key).isObject() ? std::make_shared<PVPEventInfo>() : nullptr;
        if (*info) (*info)->setFromObject(o.get(key).object());
    }
    _lastEventsRefresh = Date::currentTimeMillis();
}

bool BattlePVPEvent::shouldTryRefreshCurEvents() const {
    // A known event is asked about again as soon as it has ended, without waiting for the poll
    // time.
    if (_curEventInfo) return _curEventInfo->hasEnded();
    return _lastEventsRefresh < Date::currentTimeMillis() - DataDefs::data()->battleDefs->pvpNewEventPollTimeMS;
}

// ---- opponents

void BattlePVPEvent::initFromServer(const ASObject& eventObj) {
    updateCurEvents(eventObj);
    const Value& matches = eventObj.get("matches");
    updateMatchUsers(EventMatchInfo::decodeList(matches.isArray() ? matches.array() : nullptr));
}

void BattlePVPEvent::updateMatchUsers(Matches list) {
    _matches = std::make_unique<Matches>(std::move(list));
    arrange();
}

void BattlePVPEvent::updateMatchEventInfo(const ASObject& o) {
    // Until a whole list has come there is nothing to update, and a single match doesn't start
    // one.
    if (!_matches) return;
    const auto match = std::make_shared<EventMatchInfo>();
    match->decode(o);
    const auto former = std::ranges::find_if(
        *_matches, [&](const auto& other) { return other->_atkID == match->_atkID && other->_opID == match->_opID; });
    if (former == _matches->end())
        _matches->push_back(match);
    else
        *former = match;
    // Needed after a replacement too: the decoded match may have another slot, and its map isn't
    // set yet.
    arrange();
}

bool BattlePVPEvent::checkAllMatchesComplete() const {
    return !_matches || std::ranges::all_of(*_matches, [](const auto& match) { return match->_completed; });
}

// Needs _matches to be there. Slots are negated to put the highest first, and equal slots go by
// opponent ID: c in slot 2, b and a in slot 5 become a, b, c.
void BattlePVPEvent::arrange() {
    std::ranges::stable_sort(*_matches, [](const auto& a, const auto& b) {
        return std::tuple(-a->_slotIdx, a->_opID.view()) < std::tuple(-b->_slotIdx, b->_opID.view());
    });
    // All of them are fought on the same map, whatever the server says.
    const ZOLCore::DataSetRef data = DataDefs::data();
    const auto scenario = data && data->battleDefs ? data->battleDefs->pvpScenario : nullptr;
    if (!scenario) return;
    for (const auto& match : *_matches) {
        match->_scenario = scenario->id;
        match->_preset = scenario->map;
    }
}

} // namespace ZOL
