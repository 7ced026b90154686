/*
 * Carries out what a fired trigger asks for: clearing deploy areas, spawning or despawning units,
 * changing their patrols or whether they can be targeted, and showing a clock before a unit
 * appears. Each kind is registered under a name with a factory, takes its settings from the data
 * in setFromJSONObject() and acts on the battle state in execTrigger(). Units are looked up by
 * name and patrols by index at the time of execution, so a target holds no pointers to either and
 * has to cope with their absence.
 */
#include "battle/units/TriggerTarget.h"

#include "battle/ai/AICommand.h"
#include "battle/ai/AIModule.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UIState.h"
#include "battle/units/BattleWaveDef.h"
#include "battle/units/DeployZone.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/UnitEffectDef.h"

#include <set>

namespace ZOLBattle {

// ---- what several kinds need

static std::shared_ptr<const PatrolDef> patrolOf(const BattleState& bstate, std::int32_t setID) {
    // The id is an index into the patrols of the current wave, so the same number can mean another
    // patrol in another wave. Callers must expect null: there may be no wave, −1 stands for no
    // patrol, and an index may lie past the end.
    if (!bstate._curWaveDef || setID < 0) return nullptr;
    const PatrolDef::List& patrols = bstate._curWaveDef->_patrols;
    return static_cast<std::size_t>(setID) < patrols.size() ? patrols[static_cast<std::size_t>(setID)] : nullptr;
}

// A number or a list of them.
static std::vector<std::int32_t> readNumbers(const ASObject& o, const char* key) {
    const Value& value = o.get(key);
    // Null gives an empty list, which callers can tell from a list that holds 0.
    if (value.isNull()) return {};
    return value.isArray() ? value.array()->toList<std::int32_t>() : std::vector{Convert::toInt32(value)};
}

namespace {

// ---- kinds that only the data make

class TrigTgtDeployClear final : public TriggerTarget {
public:
    TrigTgtDeployClear() : TriggerTarget(DeployClear) {}

    void setFromJSONObject(const ASObject& o) override {
        _atk = Convert::toBool(o.get("atk"));
        _areaID = Convert::toInt32(o.get("areaID"));
    }
    void execTrigger(BattleState& bstate) const override { bstate.clearDeployArea(_atk, _areaID); }

private:
    bool _atk = false;
    std::int32_t _areaID = 0;
};

class TrigTgtPatrolEnd final : public TriggerTarget {
public:
    TrigTgtPatrolEnd() : TriggerTarget(PatrolEnd) {}

    void setFromJSONObject(const ASObject& o) override {
        for (const std::int32_t id : readNumbers(o, "patrolID")) _patrolIDs.insert(id);
        // Three states: −1 leaves the units alone, 0 makes them targetable, and a number above 0
        // makes them non-targetable.
        _nonTargetable = o.getInteger("nonTarget", -1);
    }
    // Units know themselves whether the command concerns them, but all change whether they can be targeted.
    void execTrigger(BattleState& bstate) const override {
        // Boxed once, before the loop, as every unit gets the same set.
        const Value ids = Value::box(_patrolIDs);
        for (const auto& unit : bstate._unitFactory->getUnits()) {
            unit->setCommand(bstate, AICommand::Types::PatrolEnd, ids);
            if (_nonTargetable >= 0) unit->setNonTargetable(bstate, _nonTargetable > 0);
        }
    }

private:
    std::set<std::int32_t> _patrolIDs;
    std::int32_t _nonTargetable = -1; // −1: stays as it is
};

class TrigTgtDespawnUnit final : public TriggerTarget {
public:
    TrigTgtDespawnUnit() : TriggerTarget(DespawnUnit) {}

    void setFromJSONObject(const ASObject& o) override {
        _unitName = o.get("unitname").as<Text>();
        _deathCause = BattleUnit::getDeathCauseID(o.get("cause").as<Text>());
        if (o.hasOwnProperty("fx")) _fx = UnitEffectDef::parseObj(o.get("fx"));
        _allEscort = Convert::toBool(o.get("allescort"));
    }
    void execTrigger(BattleState& bstate) const override {
        // The victims are collected before the first one dies, so the walk over the factory's
        // units is over by the time _setDead() runs.
        std::vector<BattleUnit*> victims;
        if (_allEscort) {
            for (const auto& unit : bstate._unitFactory->getUnits()) {
                if (unit->_ai && unit->_ai->isEscortUnit()) victims.push_back(&*unit);
            }
        }
        BattleUnit* named = _unitName.isNull() ? nullptr : bstate._unitFactory->getUnitByName(_unitName);
        // The named unit may be an escort that is already in the list. With escorts A and B and
        // the name B, B must still get one effect and one death.
        if (named && std::ranges::find(victims, named) == victims.end()) victims.push_back(named);
        for (BattleUnit* victim : victims) {
            if (_fx) bstate.addParticleElem(_fx, *victim, 0);
            victim->_setDead(bstate, 0, _deathCause);
        }
    }

private:
    Text _unitName;
    BattleUnit::DeathCause _deathCause = BattleUnit::DeathCause::Default;
    EffectRef _fx;
    bool _allEscort = false;
};

class TrigTgtSwitchPatrol final : public TriggerTarget {
public:
    TrigTgtSwitchPatrol() : TriggerTarget(SwitchPatrol) {}

    void setFromJSONObject(const ASObject& o) override {
        _unitName = o.get("unitname").as<Text>();
        if (const ASArray* conditions = o.get("killedCond").array()) {
            for (const Value& value : *conditions) {
                const std::string_view name = value.text();
                // A leading "!" asks for a living unit: "!tank" becomes the name "tank" with
                // killed = false, and "tank" alone becomes killed = true. substr() takes the bool
                // as the number of characters to skip, 0 or 1.
                const bool alive = name.starts_with('!');
                _conditions.push_back({name.substr(alive), !alive});
            }
        }
        _patrolSetIDs = readNumbers(o, "patrolID");
        // With the −1, a target without patrols gets as far as the warning in execTrigger() when
        // it has no conditions; an empty list would make it return silently.
        if (_patrolSetIDs.empty()) _patrolSetIDs = {-1};
        _startNodeIDs = readNumbers(o, "nodeID");
        _nonTargetable = o.getInteger("nonTarget", -1);
    }
    void execTrigger(BattleState& bstate) const override {
        // One index picks the condition, the patrol and the start node together. With the
        // conditions "a" and "!b", the patrols 3 and 5, and both units alive, the second condition
        // is the first to hold, so the choice is 1 and the patrol 5.
        const std::size_t choice = firstThatHolds(bstate);
        // Reached when no condition holds, and also when the one that holds has no patrol at its
        // position.
        if (choice >= _patrolSetIDs.size()) return;
        const std::int32_t setID = _patrolSetIDs[choice];
        const auto patrol = patrolOf(bstate, setID);
        if (!patrol) {
            Log::Warn("Missing PatrolSet: " + std::to_string(setID) + " for TrigTgtSwitchPatrol");
            return;
        }
        BattleUnit* unit = bstate._unitFactory->getUnitByName(_unitName);
        if (!unit) return;
        // The list of start nodes may be shorter than that of the patrols; the rest start at node
        // 0.
        const std::int32_t startNode = choice < _startNodeIDs.size() ? _startNodeIDs[choice] : 0;
        unit->setCommand(bstate, AICommand::Types::PatrolSwitch,
                         ASObject::make({{"def", Value::box(patrol)}, {"snode", startNode}}));
        // Comes after the early returns, so targeting changes only if the unit was found and sent
        // on the new patrol.
        if (_nonTargetable >= 0) unit->setNonTargetable(bstate, _nonTargetable > 0);
    }

private:
    struct Condition {
        Text unitName;
        bool killed; // or else alive
    };
    // Without conditions the first patrol is taken, without one that holds none.
    std::size_t firstThatHolds(const BattleState& bstate) const {
        if (_conditions.empty()) return 0;
        const auto holds = [&](const Condition& condition) {
            const BattleUnit* unit = bstate._unitFactory->getUnitByName(condition.unitName);
            // A name that finds no unit counts as killed, so this is also true of a unit that
            // hasn't been spawned yet. A dead unit that the factory still finds is recognized by
            // its flag.
            return condition.killed == (!unit || unit->checkFlags(BattleUnit::Flag_Dead));
        };
        const auto found = std::ranges::find_if(_conditions, holds);
        // The size of the patrol list means "none", which execTrigger() rejects as out of range.
        return found == _conditions.end() ? _patrolSetIDs.size()
                                          : static_cast<std::size_t>(found - _conditions.begin());
    }

    Text _unitName;
    std::vector<Condition> _conditions; // one per patrol
    std::vector<std::int32_t> _patrolSetIDs, _startNodeIDs;
    std::int32_t _nonTargetable = -1; // −1: stays as it is
};

class TrigTgtSetNonTarget final : public TriggerTarget {
public:
    TrigTgtSetNonTarget() : TriggerTarget(SetNonTarget) {}

    void setFromJSONObject(const ASObject& o) override {
        _unitName = o.get("unitname").as<Text>();
        // Unlike the number of the same key in the other kinds, this is a plain yes or no: false
        // makes the unit targetable again.
        _nonTargetable = Convert::toBool(o.get("nonTarget"));
    }
    void execTrigger(BattleState& bstate) const override {
        if (BattleUnit* unit = bstate._unitFactory->getUnitByName(_unitName))
            unit->setNonTargetable(bstate, _nonTargetable);
    }

private:
    Text _unitName;
    bool _nonTargetable = false;
};

// Returns the base pointer, so that the factories of all kinds have one function type and can be
// registered alike.
template<class Target>
std::unique_ptr<TriggerTargetBase> makeTarget() {
    return std::make_unique<Target>();
}

} // namespace

void TriggerTarget::registerTriggers(BattleDefs& bdefs) {
    bdefs.registerTgtTriggerClass("deployclear", makeTarget<TrigTgtDeployClear>);
    bdefs.registerTgtTriggerClass("patrolend", makeTarget<TrigTgtPatrolEnd>);
    bdefs.registerTgtTriggerClass("spawnunit", makeTarget<TrigTgtSpawnUnit>);
    bdefs.registerTgtTriggerClass("despawnunit", makeTarget<TrigTgtDespawnUnit>);
    bdefs.registerTgtTriggerClass("switchpatrol", makeTarget<TrigTgtSwitchPatrol>);
    bdefs.registerTgtTriggerClass("setnontarget", makeTarget<TrigTgtSetNonTarget>);
    bdefs.registerTgtTriggerClass("showdeployui", makeTarget<TrigTgtShowDeployUI>);
}

// ---- spawning a unit

void TrigTgtSpawnUnit::setFromJSONObject(const ASObject& o) {
    _unitTypeID = o.get("unittype").as<Text>();
    _atk = Convert::toInt32(o.get("atk"));
    _unitName = o.get("unitname").as<Text>();
    _placeAreaID = o.getInteger("areaID", -1);
    _patrolSetID = o.getInteger("patrolID", -1);
    _startNodeID = o.getInteger("nodeID", 0);
    _isEscort = Convert::toBool(o.get("escort"));
    // An escort follows a flare unless the data say otherwise; an explicit "flare" wins in both
    // directions.
    _isFlare = o.hasOwnProperty("flare") ? Convert::toBool(o.get("flare")) : _isEscort;
}

std::int32_t TrigTgtSpawnUnit::getEscortCount(const std::unordered_set<std::string>* existingEscorts) const {
    // Counts 1 for an escort whose name isn't in the set yet, otherwise 0. Without a set, every
    // escort counts. The set is only read, so the caller has to add the name to keep a second
    // spawn of it from counting.
    return _isEscort && !(existingEscorts && existingEscorts->contains(_unitName.str()));
}

void TrigTgtSpawnUnit::execTrigger(BattleState& bstate) const {
    const auto patrol = patrolOf(bstate, _patrolSetID);
    FPVec3 pos;
    // An area takes precedence over the patrol. If no zone has the hint, the patrol's first node
    // isn't used instead, and `pos` keeps its initial value.
    if (_placeAreaID >= 0) {
        for (const auto& zone : bstate._areaHintZones) { // the last one wins: earlier waves' zones come first
            if (zone->_areaHint == _placeAreaID) pos = FPVec3(zone->_boundsCenter);
        }
    } else if (patrol && !patrol->isEmpty()) {
        pos = patrol->_nodes.front()._pos;
    }

    // Sides are bits: 0, 1 and 2 become 1, 2 and 4. The mask keeps the shift below 32, beyond
    // which it would be undefined.
    const std::uint32_t side = 1u << (_atk & 31);
    const auto id = UnitClassIdentifier::buildFromLegacyId(_unitTypeID);
    const auto uc = bstate.getRBandModUnitDef_DontCallOutsideSim(id, side, _isEscort);
    if (!uc) {
        Log::Error("TrigTgtSpawnUnit: Can't find unit type:" + id.ToString());
        return;
    }
    const auto units = bstate.createUnits(-1, -1, side, pos, 0, 0, uc, 1, _unitName, true, {});
    // The unit exists by now; without a patrol or a scenario it just gets no command.
    if (!patrol || units.empty() || !bstate._curScenario || !units.front()) return;

    const ObjectRef command = ASObject::make({{"def", Value::box(patrol)}, {"snode", _startNodeID}});
    // An escort without a name gets the plain patrol command, without the escort entries.
    if (_isEscort && !_unitName.isNull()) {
        command->put("escort", true);
        command->put("flare", _isFlare);
        command->put("escortMass", Value::box(bstate._curScenario->escortMass));
    }
    units.front()->setCommand(bstate, AICommand::Types::Patrol, command);
}

// ---- announcing one

void TrigTgtShowDeployUI::execTrigger(BattleState& bstate) const {
    const auto patrol = patrolOf(bstate, _patrolSetID);
    if (!patrol || patrol->isEmpty()) return;
    // The id of a node is taken for its index, as the unit that follows does. Ids that are no index stay ids.
    const auto named = std::ranges::find(patrol->_nodes, _startNodeID, &PatrolDef::Node::_nodeID);
    // The first node is the fallback when no node has the start id.
    const PatrolDef::Node* node = &patrol->_nodes.front();
    if (named != patrol->_nodes.end()) {
        node = patrol->getNode(_startNodeID);
        if (!node) node = &*named;
    }
    FPVec3 pos = node->_pos;
    // The node's own height is replaced by that of the terrain, so the clock sits on the ground at
    // its x and z.
    pos.y = bstate.getTerrainHeightWorldInterp(pos.x, pos.z, static_cast<std::int32_t>(pos.x),
                                               static_cast<std::int32_t>(pos.z));
    showDeployUI(bstate, _atkSide, pos, _dispFrames);
}

void TrigTgtShowDeployUI::showDeployUI(BattleState& bstate, std::int32_t atkSide, const FPVec3& pos,
                                       std::int64_t dispFrames) {
    // There are two symbols but three sides: neutral units share the red clock with the opponent
    // and differ only in the text.
    const char* symbol = atkSide == 0 ? "HUDItem_Clock" : "HUDItem_ClockRed";
    const char* side = atkSide == 0 ? "Friendly" : atkSide == 1 ? "Opponent" : "Neutral";
    // The timer runs from the current frame, so one shown in frame 250 for 150 frames ends in
    // frame 400.
    bstate._uiState->_addUIElem(UIElem::Type::Default, UIElem::kFlag_Timer, symbol, "Attacker", side, {}, {}, -1, pos,
                                Fix64::One, bstate._curFrame, bstate._curFrame + dispFrames);
}

} // namespace ZOLBattle
