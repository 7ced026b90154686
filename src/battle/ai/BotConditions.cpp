// What a behaviour tree waits for and asks: delays, timers, loops over the mission's phases, energy and units.
#include "battle/ai/BattleB3Agent.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "core/Log.h"

#include <algorithm>

namespace ZOLBattle {

// Answers a behaviour tree's questions with success or failure: has enough time passed, is there
// enough energy, are units of some kind left. Delays and loops live in the agent under their ID,
// made by the first node that names them and found again later, so an answer depends on earlier
// ticks. Block delays succeed while they hold the tree back and fail once the way is free. A phase
// loop needs two nodes in turn: scenarioLoop opens a phase and cont counts its cards.
static Status when(bool truth) { return truth ? BH_SUCCESS : BH_FAILURE; }

// ---- since the last card

Status BattleB3Agent::timeESLD(Parameters& p) {
    return when(static_cast<std::int32_t>(kTenths * _timeSinceLastDeploy) >= p.number("DELAY"));
}

Status BattleB3Agent::randomTimeESLD(Parameters& p) {
    // Zero means that no delay has been drawn yet. The drawn value is kept, so later calls compare
    // with the same limit instead of a new one on each tick.
    if (_randomDelay == Fix64::Zero) {
        const std::int32_t min = p.number("MIN_DELAY"), max = p.number("MAX_DELAY");
        // With 20, 50 and a draw of 0.5 the delay is 20 + 0.5 * 30 = 35.
        _randomDelay = Fix64(min) + bstate->_random.nextFPFloat() * Fix64(max - min);
    }
    return when(kTenths * _timeSinceLastDeploy >= _randomDelay);
}

// ---- delays: they succeed while there is something to wait for

template<class Make>
DelayInfo& BattleB3Agent::delayFor(const Parameters& p, const Make& make) {
    const std::string id = p.text("ID");
    DelayInfo* known = delays.find(id);
    // The parameters inside make() are read only when the ID is new. A known delay keeps its
    // length and energy until it is deleted.
    return known ? *known : delays.put(id, make());
}

// Strict: at exactly its length a delay is still running.
bool BattleB3Agent::isOver(const DelayInfo& delay) { return kTenths * delay._timer > delay._delay; }

// The block ends only when the time is over and the energy is above the limit. With a limit of 6,
// an energy of 6 still blocks after the time has run out, and 7 does not.
Status BattleB3Agent::waitFor(const DelayInfo& delay) const {
    return when(!isOver(delay) || energy() <= delay._energy);
}

Status BattleB3Agent::blockDelay(Parameters& p) {
    return waitFor(delayFor(p, [&] {
        // Its own statement fixes that ENERGY is read before DELAY; as arguments of one call the
        // two could be read in either order.
        const std::int32_t energy = p.number("ENERGY");
        return DelayInfo(energy, p.number("DELAY"), false);
    }));
}

Status BattleB3Agent::timeBlockDelay(Parameters& p) {
    // The energy of 0 is a filler, as isOver() looks at the time alone.
    return when(!isOver(delayFor(p, [&] { return DelayInfo(0, p.number("DELAY"), false); })));
}

Status BattleB3Agent::energyBlockDelay(Parameters& p) {
    DelayInfo& delay = delayFor(p, [&] { return DelayInfo(p.number("ENERGY"), 0, false); });
    // A latch: once the energy has passed the limit, the delay stays off even if the energy drops
    // again. With a limit of 5, energies of 4, 6 and 3 give success, failure, failure.
    delay._is_on = delay._is_on && energy() <= delay._energy;
    return when(delay._is_on);
}

Status BattleB3Agent::randBlockDelay(Parameters& p) {
    return waitFor(delayFor(p, [&] {
        const std::int32_t min = p.number("MIN_DELAY"), max = p.number("MAX_DELAY");
        // Drawn when the delay is made, so the length holds until the delay is deleted and made
        // again.
        const Fix64 length = Fix64(min) + bstate->_random.nextFPFloat() * Fix64(max - min);
        return DelayInfo(p.number("ENERGY"), length, false);
    }));
}

template<Status (BattleB3Agent::*block)(BattleB3Agent::Parameters&)>
Status BattleB3Agent::once(Parameters& p) {
    const Status status = (this->*block)(p);
    // A block that has ended is deleted, so the next call with this ID starts a new one with a
    // full wait.
    if (status == BH_FAILURE) resetDelay(p);
    return status;
}
// The template is defined in this file, so the forms that other files link to must be instantiated
// here.
template Status BattleB3Agent::once<&BattleB3Agent::blockDelay>(Parameters&);
template Status BattleB3Agent::once<&BattleB3Agent::timeBlockDelay>(Parameters&);
template Status BattleB3Agent::once<&BattleB3Agent::energyBlockDelay>(Parameters&);
template Status BattleB3Agent::once<&BattleB3Agent::randBlockDelay>(Parameters&);

// Succeeds once, when its time has come.
Status BattleB3Agent::switchDelay(Parameters& p) {
    DelayInfo& delay = delayFor(p, [&] { return DelayInfo(0, p.number("DELAY"), true); });
    if (!delay._is_on || !isOver(delay)) return BH_FAILURE;
    // The entry stays in the map, switched off. That is what makes later calls fail until a reset
    // deletes it.
    delay._is_on = false;
    return BH_SUCCESS;
}

// As "delay", of a length that the mission sets, with a count-down.
Status BattleB3Agent::scenarioDelay(Parameters& p) {
    // Made before blockDelay runs under the same ID. That node then finds this entry and does not
    // build one from a DELAY parameter.
    const DelayInfo& delay = delayFor(p, [&] {
        const std::int32_t length = bstate->_missionState._phaseTime->at(p.text("TAG"));
        return DelayInfo(p.number("ENERGY"), length, false);
    });
    // Worked out before the call below, which deletes the entry when the block ends and would
    // leave the reference dangling. The division brings the length back to the unit of the timer.
    const Fix64 remaining = delay._delay / kTenths - delay._timer;
    const Status status = once<&BattleB3Agent::blockDelay>(p);
    // The block also holds while just energy is missing, so the remaining time shown can be zero
    // or less.
    if (status == BH_SUCCESS && static_cast<std::int32_t>(remaining) <= 2 && shouldShowWaveUI())
        showCountDown("SuddenDeath", remaining);
    return status;
}

Status BattleB3Agent::resetDelay(Parameters& p) {
    const std::string id = p.text("ID", "all");
    if (id == "all")
        delays.clear();
    else
        delays.delete_(id);
    return BH_SUCCESS;
}

Status BattleB3Agent::resetSwitchDelay(Parameters& p) {
    const std::string id = p.text("ID", "all");
    // A named delay is deleted whatever its kind; the test for switches applies to "all" alone.
    if (id != "all") return resetDelay(p);
    for (const std::string& key : delays.keys()) {
        if (delays[key]._is_switch) delays.delete_(key);
    }
    return BH_SUCCESS;
}

// ---- loops over the phases and the cards of each

Status BattleB3Agent::scenarioLoop(Parameters& p) {
    const std::string id = p.text("ID");
    MissionState& mission = bstate->_missionState;
    const auto phases = [&]() -> const std::vector<std::int32_t>& {
        return mission._phaseCardsDeploy->at(p.text("TAG")); // a finished loop needs no tag any more
    };
    LoopInfo* known = loops.find(id);
    // An empty list of phases throws at at(0), so it does not count as a finished loop.
    LoopInfo& loop = known ? *known : loops.put(id, {static_cast<std::int32_t>(phases().size()), phases().at(0)});
    if (loop._i < loop._i_count) {
        // cont() moves _i on but leaves _j_count alone, so the card count of the new phase is
        // fetched here. With phases of 3 and 2 cards, cont() runs twice and succeeds at the third
        // call, then this sets 2.
        loop._j_count = phases().at(static_cast<std::size_t>(loop._i));
        return BH_SUCCESS;
    }
    mission._loopFinished = true;
    return BH_FAILURE;
}

Status BattleB3Agent::cont(Parameters& p) {
    LoopInfo* loop = loops.find(p.text("ID"));
    QueueStrategyInfo* cards = queueBestInfo.find(p.text("QUEUE"));
    // Checked before any counter moves, so a wrong ID leaves the loop as it was.
    if (!loop || !cards) throw KeyNotFoundError("no such loop or queue");
    if (++loop->_j < loop->_j_count) return BH_RUNNING;
    loop->_i++;
    loop->_j = 0;
    // Forgets the target of the phase that ended: getAttackInfo() follows a unit only for an index
    // above 0.
    cards->targetIdx = -1;
    return BH_SUCCESS;
}

// ---- energy

Status BattleB3Agent::minResources(Parameters& p) { return when(energy() > Fix64(p.number("VALUE"))); }

Status BattleB3Agent::startCondition(Parameters& p) {
    // Once set, _proceed stays set, so a later drop in energy does not stop the start, and VALUE
    // is no longer read.
    _proceed = _proceed || minResources(p) == BH_SUCCESS;
    return when(_proceed);
}

Status BattleB3Agent::startWithRandomLine(Parameters& p) {
    // Shares _proceed with startCondition. The line is drawn only in the call that sets the flag;
    // if it was set before, this succeeds without a draw.
    if (_proceed || startCondition(p) == BH_FAILURE) return when(_proceed);
    _deployPathZone = drawLine();
    _forceZone = true;
    return BH_SUCCESS;
}

// ---- units

Status BattleB3Agent::dynUnitsAlive(Parameters& p) {
    const std::string tag = p.text("TAG");
    return when(tag == "mine"    ? _ourHasDynUnits
                : tag == "other" ? _hasDynUnits
                                 : tag == "any" && _hasDynUnits && _ourHasDynUnits);
}

Status BattleB3Agent::unitsAlive(Parameters& p) {
    const std::string tag = p.text("TAG");
    const auto alive = [](const Groups& groups) {
        return when(std::ranges::any_of(groups, [](const auto& group) { return group.totalHealth > Fix64::Zero; }));
    };
    if (tag == "other") return alive(_tgtGroups);
    // Any tag but "other" and "mine" is judged by the flags in dynUnitsAlive, not by the health of
    // groups.
    if (tag != "mine") return dynUnitsAlive(p);
    bool moving = false;
    // Own units are found by asking for the targets of the other side, hence the negated flag. The
    // call needs a place for "moving", which is not used here.
    return alive(BattleBotUtils::findTargetGroups(*bstate, !_isAttacker, false, moving));
}

Status BattleB3Agent::unitExists(Parameters& p) {
    const BattleUnit* unit = bstate->_unitFactory->getUnitByName(p.text("TAG"));
    // Percent without a division: with HPP 50 and a full health of 800, a health of 401 gives
    // 40100 > 40000, while 400 fails. Without HPP any health above zero will do.
    return when(unit && Fix64(100) * unit->_health > Fix64(p.number("HPP", 0)) * unit->_unitClass->fpHealth);
}

Status BattleB3Agent::categoryExists(Parameters& p) {
    const std::int32_t category = parseUnitCategory(p.text("CAT"));
    return when(category >= 0 && std::ranges::any_of(bstate->_unitFactory->getUnits(), [&](const auto& unit) {
                    // Every bit of the category must be set in the unit, not just one of them.
                    return (static_cast<std::int32_t>(unit->_unitClass->catFlags) & category) == category;
                }));
}

Status BattleB3Agent::classExists(Parameters& p) {
    const std::int32_t type = parseUnitType(p.text("CLASS"));
    const auto& units = bstate->_unitFactory->getUnits();
    // -1 stands for any class, so one unit of whatever kind is enough. Other negative values fail.
    if (type < 0) return when(type == -1 && !units.empty());
    return when(
        std::ranges::any_of(units, [&](const auto& unit) { return (unit->_unitClass->classifyFlags & type) == type; }));
}

Status BattleB3Agent::idle(Parameters& p) {
    const std::string message = p.text("LOG", "");
    if (!message.empty()) Log::Warn(message);
    return BH_SUCCESS;
}

} // namespace ZOLBattle
