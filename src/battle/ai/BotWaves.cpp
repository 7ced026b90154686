// How a behaviour tree places a mission's units: waves of them, single ones, and the messages that announce them.
#include "battle/ai/BattleB3Agent.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UIState.h"
#include "battle/units/DeployZone.h"
#include "battle/units/TriggerTarget.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "defs/BattleDefs.h"

namespace ZOLBattle {

// ---- phases

Status BattleB3Agent::nextWave(Parameters&) {
    const MissionState& mission = bstate->_missionState;
    // The first phase need not wait. A negative phasesLeft() would pass here too, but gets no
    // countdown below.
    if ((_timeSinceLastDeploy >= mission._waveDelay || mission.isFirst()) && mission.phasesLeft() != 0)
        return BH_SUCCESS;
    // Above zero whenever phases are left, or the test before would have succeeded. With a delay
    // of 10 and 8 gone by, 2 remain and the countdown shows.
    const Fix64 remaining = mission._waveDelay - _timeSinceLastDeploy;
    if (static_cast<std::int32_t>(remaining) <= 2 && mission.phasesLeft() > 0 && shouldShowWaveUI())
        showCountDown("Wave", remaining);
    return BH_FAILURE;
}

Status BattleB3Agent::continueWave(Parameters&) {
    MissionState& mission = bstate->_missionState;
    if (mission.phasesLeft() == 0) return BH_FAILURE;
    // The tree stays on this leaf until the phase has all its cards. The count is cleared before
    // next(), so the new phase starts from 0.
    if (_deployedCards < mission.currentPhaseSize()) return BH_RUNNING;
    _deployedCards = 0;
    mission.next(*bstate);
    return BH_SUCCESS;
}

// ---- waves

std::int32_t BattleB3Agent::drawBetween(std::int32_t min, std::int32_t max) const {
    // Equal bounds return without a draw, so they don't move the battle's random sequence on.
    return min == max ? min : min + bstate->_random.nextInt(max - min);
}

// Nobody is warned of the very first set.
void BattleB3Agent::_setupNextWaveUnits(WaveInfo& wave) const {
    // The number of sets is a divisor below, hence the throw for a wave that has none.
    const auto sets = static_cast<std::int32_t>(wave.myWaveDef->waveUnits.size());
    if (sets == 0) throw DivideByZeroError("a wave without units");
    wave.nextWaveUnitsWarningShown = wave.currentWave == 0 && wave.setsDeployed == 0;
    // In turn unless random: with 3 sets and 4 deployed, 4 % 3 picks set 1. A single set takes
    // this way too and costs no draw.
    wave.nextWaveUnitsIdx =
        wave.myWaveDef->selectRandom && sets > 1 ? bstate->_random.nextInt(sets) : wave.setsDeployed % sets;
    wave.nextWaveUnitsSetup = true;
    wave.subWaveDelayStarted = false;
}

// Chooses the set and how long it waits. While units of the wave before still live, a new wave waits its full time.
void BattleB3Agent::prepareSet(WaveInfo& wave) const {
    const WaveInfo::Def& def = *wave.myWaveDef;
    // The full wait, drawn afresh, is for a new wave only. If it isn't new, nothing is set up and
    // deployWave() stops there for this call.
    if (wave.setsDeployed != 0 || (_ourHasDynUnits && wave.currentWave != 0)) {
        if (!wave.isNewWave) return;
        wave.countDown = drawBetween(def.delayMin, def.delayMax);
        wave.delay = Fix64(wave.countDown);
    } else {
        // The field is clear, so the wait is cut short: a delay of 40 with a safeDelay of 15
        // becomes 15. The very first wave doesn't wait at all.
        wave.delay = wave.currentWave != 0 ? Fix64::Min(wave.delay, Fix64(def.safeDelay)) : Fix64::Zero;
        wave.countDown = static_cast<std::int32_t>(wave.delay);
    }
    wave.isNewWave = false;
    _setupNextWaveUnits(wave);
}

// With none of its units left, the next set comes soon after its warning.
void BattleB3Agent::hurrySet(WaveInfo& wave) const {
    const Fix64 safe = wave.myWaveDef->safeSubDelay;
    // A safeSubDelay of zero or less turns this off. It happens at most once per set, and not
    // after the warning, which has already promised a time.
    if (safe <= Fix64::Zero || wave.subWaveDelayStarted || _ourHasDynUnits || wave.nextWaveUnitsWarningShown ||
        wave.unitsDeployed <= 0)
        return;
    // The point on the clock that leaves the safe delay plus the warning time. In units of delay,
    // with 300 to wait, 50 of warning and 30 safe, it is 220: a clock at 100 jumps there, the
    // warning follows after 30 more and the units 50 later.
    const Fix64 start = wave.delay - kTenths * battleDefs().deployWaveNotifyTime - safe;
    // Already past that point, so the clock is left alone; it must not be turned back.
    if (kTenths * wave.timer >= start) return;
    wave.timer = Fix64::Max(wave.timer, start / kTenths);
    wave.subWaveDelayStarted = true;
}

// One for each set, unless there was one for the same place a moment ago.
void BattleB3Agent::warnOfSet(const Parameters& p, WaveInfo& wave, Fix64 remaining) const {
    const BattleDefs& defs = battleDefs();
    const Fix64 notifyTime = defs.deployWaveNotifyTime;
    if (wave.nextWaveUnitsWarningShown || (notifyTime > Fix64::Zero && remaining > kTenths * notifyTime)) return;
    // Marked before the zone is looked up, so a set without a zone isn't tried again on every
    // call. Without a notify time the set counts as warned and nothing is shown.
    wave.nextWaveUnitsWarningShown = true;
    if (notifyTime <= Fix64::Zero) return;

    const std::string& set = wave.myWaveDef->waveUnits[static_cast<std::size_t>(wave.nextWaveUnitsIdx)];
    // Reads the set as placeUnit() will, with its replacements over the leaf's own values, so the
    // warning and the units agree on the place.
    const Parameters unit{p.texts, p.numbers, _getReplacePars("placeUnit", set)};
    const std::int32_t areaHint = unit.number("AREAHINT", -1);
    const std::uint32_t side = parseAtkType(unit.text("ATTACKER", ""));
    const DeployZone* zone = areaHint < 0 ? nullptr : findZone(*bstate, areaHint, unit.number("PATHZONE", -1));
    if (!zone) return;
    const FPVec2 pos = zone->_boundsCenter;
    // Both a different area and enough distance are needed to warn at once. Otherwise enough
    // frames must have passed since placeUnit() last noted one, which is when a set was placed,
    // not when it was announced.
    const bool elsewhere = areaHint != wave.lastWaveUnitsWarnAreaHintID &&
                           FPVec2::DistanceSq(pos, wave.lastWaveUnitsWarnPos) > defs.deployWaveSameNotifyMinDistSq;
    if (!elsewhere && bstate->_curFrame - wave.lastWaveUnitsWarnFrame < defs.deployWaveSameNotifyMinFrames) return;
    const Fix64 height = bstate->getTerrainHeightWorldInterp(pos.x, pos.y, static_cast<std::int32_t>(pos.x),
                                                             static_cast<std::int32_t>(pos.y));
    // The delay counts in finer steps than the timer, so it is divided back. A warning that starts
    // late is shown only for the time that is left.
    const Fix64 seconds = Fix64::Min(notifyTime, remaining / kTenths);
    TrigTgtShowDeployUI::showDeployUI(*bstate,
                                      BattleUnit::isAttacker(side)   ? 0
                                      : BattleUnit::isOpponent(side) ? 1
                                                                     : 2,
                                      {pos.x, height, pos.y},
                                      static_cast<std::int64_t>(seconds * BattleTiming::kRFrameTime));
    wave.lastWaveUnitsWarnPos = pos;
}

Status BattleB3Agent::deployWave(Parameters& p) {
    static constexpr Fix64 kCountDownFrom{30};
    const std::string name = p.text("TYPE");
    MissionState& mission = bstate->_missionState;
    // The first call for a name makes its record; later calls go on with the same one, so its
    // clock and counts last between visits.
    if (!waveInfo.find(name)) {
        const WaveInfo::Def* def = mission._waveMap->find(name);
        if (!def) {
            Log::Error("Missing json data property: " + name + " in deployWave");
            return BH_FAILURE;
        }
        waveInfo.put(name, {}).init({mission._waveMap, def});
    }
    WaveInfo& wave = *waveInfo.find(name);
    // The wave has no more to give. Only a leaf marked TERMINAL also ends the mission's loop.
    if (!wave.next()) {
        if (Strings::toUpper(p.text("TERMINAL", "NO")) == "YES") mission._loopFinished = true;
        return BH_FAILURE;
    }
    if (!wave.nextWaveUnitsSetup) prepareSet(wave);
    if (!wave.nextWaveUnitsSetup) return BH_SUCCESS;

    hurrySet(wave);
    const Fix64 remaining = wave.delay - kTenths * wave.timer;
    // Strictly below zero: with no delay and a timer still at 0, the units come only once the
    // timer has moved.
    if (remaining < Fix64::Zero) {
        // placeUnit() finds the set under NAME and the wave under ID_WAVE, so both must be in the
        // leaf before the call. If it fails, delay and timer stay as they are, and the next call
        // tries again.
        p.texts.put("NAME", wave.myWaveDef->waveUnits[static_cast<std::size_t>(wave.nextWaveUnitsIdx)]);
        p.texts.put("ID_WAVE", name);
        placeUnit(p);
        // Counted anew over all waves: one at 2 and another at 3 make 5.
        mission._phaseIndex = 0;
        for (const auto& [id, info] : waveInfo) mission._phaseIndex += info.getCurrentWave();
        // Has to follow placeUnit(), which raises setsDeployed and clears the setup flags;
        // earlier, the choice would be lost.
        _setupNextWaveUnits(wave);
        return BH_SUCCESS;
    }
    warnOfSet(p, wave, remaining);
    // Each call uses up one count. placeUnit() sets countDown to 0, so nothing more is shown until
    // prepareSet() fills it again.
    if (remaining < kCountDownFrom && wave.countDown >= 1) {
        wave.countDown--;
        if (shouldShowWaveUI()) showCountDown("Wave", remaining / kTenths);
    }
    return BH_SUCCESS;
}

Status BattleB3Agent::deployRandomWave(Parameters& p) {
    const auto type = drawText(p, "TYPE", "deployRandomWave");
    if (!type) return BH_FAILURE;
    // Written into the leaf itself, where deployWave() looks for the name.
    p.texts.put("TYPE", *type);
    return deployWave(p);
}

// ---- single units

// In an area, or where a queue's target stands.
std::optional<FPVec2> BattleB3Agent::unitPlace(const std::string& id, std::int32_t areaHint,
                                               std::int32_t pathZone) const {
    // A given area is binding: if its zone isn't found there is no place, and the queues are not
    // asked.
    if (areaHint >= 0) {
        const DeployZone* zone = findZone(*bstate, areaHint, pathZone);
        if (!zone) return std::nullopt;
        return zone->genRandomPosInArea(bstate->_random);
    }
    // Sorted, so that the queue found first doesn't depend on the map's own order. Queues without
    // a target, or whose unit is gone, are passed over.
    const std::vector<std::string> queues = id == "any" ? sortedKeys(queueBestInfo) : std::vector{id};
    for (const std::string& key : queues) {
        const QueueStrategyInfo* q = queueBestInfo.find(key);
        const BattleUnit* unit = q && q->targetIdx >= 1 ? bstate->_unitFactory->getUnit(q->targetIdx) : nullptr;
        if (unit) return FPVec2{unit->_pos.x, unit->_pos.z};
    }
    return std::nullopt;
}

static std::vector<std::string> splitList(const std::string& list) {
    // Starts with one empty part, so the result is never empty: "" gives one part and "a,,b"
    // three. Spaces are kept.
    std::vector<std::string> parts(1);
    for (const char c : list) {
        if (c == ',')
            parts.emplace_back();
        else
            parts.back() += c;
    }
    return parts;
}

Status BattleB3Agent::placeUnit(Parameters& leaf) {
    const Parameters p = withReplaced(leaf, "placeUnit");
    const std::uint32_t sides = parseAtkType(p.text("ATTACKER", ""));
    const std::int32_t areaHint = p.number("AREAHINT", -1);
    const std::string typeIDs = p.text("UNITTYPEID", "");
    if (typeIDs.empty()) return BH_FAILURE;
    const std::vector<std::string> types = splitList(typeIDs);
    std::vector<std::int32_t> counts;
    // One type takes COUNT as a number; several take it as a list of the same length, so "A,B"
    // needs something like "2,3". A mismatch fails before anything is placed.
    if (types.size() == 1) {
        counts.push_back(p.number("COUNT", 0));
    } else {
        const std::vector<std::string> texts = splitList(p.text("COUNT", ""));
        if (texts.size() != types.size()) return BH_FAILURE;
        for (const std::string& count : texts) counts.push_back(Convert::toInt32(count));
    }
    // Drawn once, so all types of the set share the same spot.
    const auto place = unitPlace(p.text("ID", ""), areaHint, p.number("PATHZONE", -1));
    if (!place) return BH_FAILURE;

    // Null for units placed outside a wave, which then skip the limits and the bookkeeping below.
    WaveInfo* wave = waveInfo.find(leaf.texts["ID_WAVE"]);
    const bool skipDeploy = p.number("DROPIN", 0) == 0;
    for (std::size_t i = 0; i < types.size(); ++i) {
        // A wave never gets more than it has left: 5 asked with 3 left places 3. When
        // increaseCount() returns false, the remaining types are dropped.
        const std::int32_t count = wave ? std::min(counts[i], wave->unitsDeployLeft()) : counts[i];
        if (count > 0)
            bstate->_placeUnitDirect(types[i], count, BattleUnit::isAttacker(sides) ? 0 : 1, sides, *place, skipDeploy);
        if (wave && !wave->increaseCount(count)) break;
    }
    if (!wave) return BH_SUCCESS;
    // The pause before the next set comes from deployMin and deployMax; the one before a new wave,
    // in prepareSet(), has its own range.
    wave->delay = Fix64(drawBetween(wave->myWaveDef->deployMin, wave->myWaveDef->deployMax));
    wave->timer = Fix64::Zero;
    wave->countDown = 0;
    // Clears the choice just used. deployWave() picks the next set right after this.
    wave->isNewWave = wave->nextWaveUnitsSetup = wave->nextWaveUnitsWarningShown = wave->subWaveDelayStarted = false;
    // Remembered for warnOfSet(), which compares the next set's area and frame with these.
    wave->lastWaveUnitsWarnAreaHintID = areaHint;
    wave->lastWaveUnitsWarnFrame = bstate->_curFrame;
    wave->setsDeployed++;
    return BH_SUCCESS;
}

Status BattleB3Agent::placeRandomUnit(Parameters& p) {
    const auto name = drawText(p, "NAME", "placeRandomUnit");
    if (!name) return BH_FAILURE;
    // placeUnit() takes its replacements from the leaf, so the drawn name goes there.
    p.texts.put("NAME", *name);
    return placeUnit(p);
}

// The first whose time has come. When the selector's own time is over, all begin anew.
Status BattleB3Agent::placeUnitSelector(Parameters& p) {
    const std::int32_t size = p.number("SIZE");
    for (std::int32_t i = 0; i < size; ++i) {
        // Entries are told apart by a number at the end of the key: NAME0, DELAY0, then NAME1,
        // DELAY1.
        const std::string index = std::to_string(i);
        const auto text = [&](const char* key) { return p.texts[key + index]; };
        const auto number = [&](const char* key, std::int32_t otherwise) { return p.number(key + index, otherwise); };
        // The name also serves as ID, so an entry without an area looks for a queue of that name
        // in unitPlace().
        LeafStrings texts{{"NAME", text("NAME")}, {"ID", text("NAME")}};
        LeafIntegers numbers{{"DELAY", number("DELAY", 0)}};
        Parameters unit{texts, numbers, {}};
        if (switchDelay(unit) != BH_SUCCESS) continue;
        // unit refers to these maps, so what is added now reaches placeUnit() as well.
        texts.put("UNITTYPEID", text("UNITTYPEID"));
        texts.put("ATTACKER", text("ATTACKER"));
        numbers.put("COUNT", number("COUNT", 0));
        numbers.put("AREAHINT", number("AREAHINT", -1));
        numbers.put("PATHZONE", number("PATHZONE", -1));
        // Missing means 1 here, whereas placeUnit() alone takes a missing DROPIN as 0 and skips
        // the deploy.
        numbers.put("DROPIN", number("DROPIN", 1));
        // An entry that can't be placed doesn't end the search; the next one gets its turn.
        if (placeUnit(unit) == BH_SUCCESS) return BH_SUCCESS;
    }
    LeafIntegers numbers{{"DELAY", p.number("DELAYSELECTOR", 0)}};
    Parameters own{p.texts, numbers, {}};
    // While the selector's own time still runs, the leaf fails and the entries keep their state.
    if (once<&BattleB3Agent::timeBlockDelay>(own) == BH_SUCCESS) return BH_FAILURE;
    // No names are passed on, so the reset isn't tied to one entry.
    LeafStrings all;
    Parameters none{all, numbers, {}};
    return resetSwitchDelay(none);
}

// ---- messages

Status BattleB3Agent::showMsg(Parameters& leaf) {
    const Parameters p = withReplaced(leaf, "showMsg");
    const std::int32_t x = p.number("POSX", -1), y = p.number("POSY", -1);
    // Both coordinates are needed; if either is missing or negative, the message goes to the
    // default place, halfway across.
    const FPVec3 pos = x < 0 || y < 0 ? FPVec3{Fix64::Half, Fix64::FromRaw(0x26666666), Fix64::Zero}
                                      : FPVec3{Fix64(x), Fix64(y), Fix64::Zero};
    // Counted from the current frame; without a DURATION it lasts for a time of 1.
    const std::int64_t end = bstate->_curFrame + BattleTiming::timeToFrames(Fix64(p.number("DURATION", 1)));
    bstate->_uiState->_addUIElem(UIElem::Type::NormalizedUISpace, 0, p.text("UI", ""),
                                 {p.text("CLIPID", "MsgHead"), p.text("ALERTCLIPID", "MsgAlertRed")},
                                 {"head_anchor", "alert_anchor"},
                                 {"UI/KestroComponents_shared.swf", "UI/BattleScreen.swf"}, p.text("LABELID", "label"),
                                 p.text("STRINGID", ""), nullptr, Text(), 0, pos, Fix64::One, bstate->_curFrame, end);
    return BH_SUCCESS;
}

} // namespace ZOLBattle
