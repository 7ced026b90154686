// Laying out a wave: grid, map layers, zones, squads, and what the attacker
// keeps of the wave before.
#include "battle/ai/AICommand.h"
#include "battle/ai/BattleBotPlayer.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/DebugVisAOEHit.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/UIState.h"
#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleWaveDef.h"
#include "battle/units/DeployZone.h"
#include "battle/units/PathFinder.h"
#include "battle/units/ProjectileFactory.h"
#include "battle/units/TriggerSource.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/CardDefs.h"
#include "defs/UnitClass.h"

#include <algorithm>

namespace ZOLBattle {

// A structure of the attacker that outlives the wave, as far as the next wave
// needs it. The unit itself is gone by then.
struct BattleState::Survivor {
    std::shared_ptr<const UnitClass> unitClass;
    // Taken over unchanged when the survivor is placed again, while the new squads of a following
    // wave are created with -1.
    std::int32_t squadID;
    std::uint32_t unitFlags; // the side on which it began
    Text name;
    ObjectRef initParams;
    Fix64 health;
};

// A negative setupWave goes on to the wave _curWave now points at; otherwise that wave is laid out
// afresh, without survivors. Past the last wave it returns early and leaves _winner as it was,
// which updateBattleCompletion relies on.
void BattleState::_nextWave(BattleSim& sim, const BattleDef& bdef, std::int32_t setupWave, bool pauseOnWaveChange) {
    // onUnitCreated writes this flag into a unit's record, which marks those placed with the wave.
    _initializingWave = true;
    _waveFrames.push_back(_curFrame);
    _curWave++;
    if (_curWave >= bdef.numWaves()) return; // that was the last one
    _initMainStructureCountOp = _initMainStructureCountAtk = 0;
    _pendingTriggers.clear();
    _prevTriggerList.clear();
    const std::int32_t waveIndex = setupWave >= 0 ? setupWave : _curWave;
    const auto wave = bdef.getWave(waveIndex);
    if (!wave) return;

    const BattleDefs& defs = *_dataSet->battleDefs;
    _curWaveDef = wave;
    _curScenario = defs.getBattleScenario(sim._runParams._scenarioID);
    // Needs the scenario from the line above, since that names the mode.
    _curBattleMode = wave->getBattleMode(defs, _curScenario ? _curScenario->btlMode : Text());
    _escortUnits.clear();
    _escortUnitsMap.clear();
    _winner = kWinResultNone;
    // Must be copied before clearField sets up the unit factory anew.
    const std::vector<Survivor> survivors = findSurvivors();
    _events.reset();
    _randVisMapIdx = 0;
    // The test for an empty list keeps nextInt from being asked for a number out of none.
    if (_curScenario && _curScenario->randVisMap && !_curScenario->visualMap.empty())
        _randVisMapIdx = _visRandom.nextInt(static_cast<std::int32_t>(_curScenario->visualMap.size()));

    // The order matters: clearField sets the grid size, layOutGrid sizes the layers by it,
    // applyMapLayers fills them, and buildAreaHintZones needs the highest path zone found there.
    clearField(*wave);
    layOutGrid(wave->_mapDef.get());
    _pathFinder->init(*this);
    if (wave->_mapDef) {
        applyMapLayers(*wave->_mapDef);
        buildAreaHintZones();
    }

    // Held back while units are placed, then both zones are refreshed once for the whole field
    // instead of for each unit.
    _disableDeployZoneUpdate = true;
    if (setupWave >= 0) _nextSquadID = 0;
    // The first wave, with _curWave at 0, isn't a following one; moving from 0 to 1 with setupWave
    // -1 is.
    const bool following = setupWave < 0 && _curWave >= 1;
    placeWaveSquads(*wave, following);
    if (following) placeSurvivors(*wave, survivors);
    _disableDeployZoneUpdate = false;
    _refreshEntireDeployZone();
    _refreshEntireAvoidZone();
    // Taken after squads and survivors are both placed, so survivors belong to the starting count.
    _initMainStructureCountAtk = _unitFactory->_mainStructureCountAtk;
    _initMainStructureCountOp = _unitFactory->_mainStructureCountOp;

    // The wave's own deck goes before the cards of the run for the opponent.
    const CardDeckDef* aiDeck = wave->getAIDeckDef(*_dataSet->cardDefs);
    _atkDeck->init(sim, this, true, sim._runParams.cardsOf(0), waveIndex, _curFrame, nullptr);
    _opDeck->init(sim, this, false, aiDeck ? aiDeck->cardsList : sim._runParams.cardsOf(1), waveIndex, _curFrame,
                  nullptr);
    for (const auto& bot : _botPlayers) bot->reset(sim, bdef, *_dataSet, setupWave);
    _wavePaused = pauseOnWaveChange;
    _initializingWave = false;
}

std::vector<BattleState::Survivor> BattleState::findSurvivors() const {
    std::vector<Survivor> survivors;
    for (const BattleUnit* unit : _unitFactory->getWaveTransferUnits()) {
        // Moves the bits of the original side down to where the unit flags hold the present side,
        // so they can be passed to spawnUnit.
        const std::uint32_t side =
            (unit->_flags & BattleUnit::Flag_OrigAttackSideMask) >> BattleUnit::Flag_OrigAttackSideShift;
        survivors.push_back({unit->_unitClass, unit->_squadID, side, unit->_name, unit->_initParams, unit->_health});
    }
    return survivors;
}

// ---- the field

void BattleState::clearField(const BattleWaveDef& wave) {
    // Checked before the sizes are taken over, as all the layers are sized by them.
    BattleMapDef::checkGridSize(wave._gridX, wave._gridY);
    _terHeightScale = Fix64::One;
    _visTerHeightScale = 1;
    _gridSizeX = wave._gridX;
    _gridSizeY = wave._gridY;
    _fpGridSizeX = Fix64(_gridSizeX);
    _fpGridSizeY = Fix64(_gridSizeY);
    _unitFactory->init(*this);
    _projFactory->init(*this);
    _itemFactory->init(*this);
    _clearDebugVisAOEHits();
    _uiState->clear();
    _particleState->clear();
    for (std::size_t level = 0; level < _terrainHeightDist.size(); ++level) {
        _terrainHeightDist[level] = Fix64(level) * _terHeightScale;
        _visTerrainHeightDist[level] = _visTerHeightScale * static_cast<float>(level);
    }
    // applyMapLayers only ever raises this, so the last map's value has to go first.
    _maxPathZoneID = 0;
}

void BattleState::layOutGrid(const BattleMapDef* map) {
    _areaHintExtX = map ? map->_areaHintExtX : 0;
    _areaHintExtY = map ? map->_areaHintExtY : 0;
    _squadGrid.reset(_gridSizeX, _gridSizeY);
    for (auto* layer : {&_pathZones, &_terHeight, &_deployAtkAreas, &_deployOpAreas})
        layer->reset(_gridSizeX, _gridSizeY);
    // The hints have a margin on both sides: a grid 40 wide with an extension of 5 needs 50
    // columns.
    _areaHints.reset(_gridSizeX + 2 * _areaHintExtX, _gridSizeY + 2 * _areaHintExtY);
}

void BattleState::applyMapLayers(const BattleMapDef& map) {
    // A layer that is missing or too short reads as 0 beyond its end.
    const auto cell = [](const BattleMapDef::Layer& layer, std::int32_t i) {
        return static_cast<std::size_t>(i) < layer.size() ? layer[static_cast<std::size_t>(i)] : std::uint8_t{0};
    };
    // Only the part that map and grid share is filled. With a map 30 wide on a grid of 40, columns
    // 30 to 39 keep their reset values.
    const std::int32_t sizeX = std::min(map._mapW, _gridSizeX);
    const std::int32_t sizeY = std::min(map._mapH, _gridSizeY);
    for (std::int32_t y = 0; y < sizeY; ++y) {
        for (std::int32_t x = 0; x < sizeX; ++x) {
            // Rows are as long as the map, not as the shared part: with a width of 30, x 5 and y 2
            // give 65.
            const std::int32_t i = y * map._mapW + x;
            const std::uint32_t saved = cell(map._gridFlags, i) | cell(map._gridFlags2, i)
                                                                      << BattleMapDef::kGridFlags2Shift;
            // Added to the flags, not assigned, because a ramp visited earlier may already have
            // marked this cell as a blocker.
            _squadGrid(x, y).flags |= static_cast<std::int32_t>(saved << GridNode::kSaveFlagBitShift);
            if (saved != 0) markRampBlockers(x, y);
            _pathZones(x, y) = cell(map._pathZones, i);
            _maxPathZoneID = std::max<std::int32_t>(_maxPathZoneID, _pathZones(x, y));
            _terHeight(x, y) = cell(map._terHeight, i);
            _deployAtkAreas(x, y) = cell(map._deployAreasAtk, i);
            _deployOpAreas(x, y) = cell(map._deployAreasOp, i);
        }
    }
    // Rows of the hint layer include both margins: a map 30 wide with an extension of 5 has rows
    // of 40.
    const std::int32_t hintsW = map._mapW + 2 * _areaHintExtX;
    for (std::int32_t y = 0; y < sizeY + 2 * _areaHintExtY; ++y) {
        for (std::int32_t x = 0; x < sizeX + 2 * _areaHintExtX; ++x)
            _areaHints(x, y) = cell(map._areaHints, y * hintsW + x);
    }
}

// The cells beside a ramp, across its slope, can't be walked into.
void BattleState::markRampBlockers(std::int32_t x, std::int32_t y) {
    struct Offsets {
        std::int32_t x1, y1, x2, y2;
    };
    // Indexed by ramp direction. The first two rows name the neighbours along y, the last two
    // those along x.
    static constexpr Offsets kAutoRampBlockerDir[] = {{0, 1, 0, -1}, {0, -1, 0, 1}, {-1, 0, 1, 0}, {1, 0, -1, 0}};
    GridNode& ramp = _squadGrid(x, y);
    const std::int32_t direction = GridNode::getRampType(ramp.flags & GridNode::kGridFlagMask_Ramp);
    if (direction < 0) return;
    const auto block = [&](std::int32_t besideX, std::int32_t besideY) {
        // A ramp at the edge of the grid has just one neighbour to block, or none.
        if (!_squadGrid.contains(besideX, besideY)) return;
        GridNode& beside = _squadGrid(besideX, besideY);
        // Sees only ramps loaded so far; cells later in the scan still lack their map flags and
        // may be marked by mistake for now.
        if (!(beside.flags & GridNode::kGridFlagMask_Ramp)) beside.flags |= GridNode::kGridFlag_RampBlocker;
    };
    if (direction <= GridNode::kMaxRampDir) {
        const Offsets& offsets = kAutoRampBlockerDir[direction];
        block(x + offsets.x1, y + offsets.y1);
        block(x + offsets.x2, y + offsets.y2);
    }
    // Takes back a mark set by an earlier ramp before this cell's own flags were loaded. So ramps
    // side by side don't block each other, whichever comes first.
    ramp.flags &= ~GridNode::kGridFlag_RampBlocker;
}

void BattleState::buildAreaHintZones() {
    // The highest ID is itself in use, so the loop includes it: 3 means zones 0 to 3.
    for (std::int32_t pathZone = 0; pathZone <= _maxPathZoneID; ++pathZone) {
        for (std::int32_t area = 0; area < BattleMapDef::kMaxAreaHints; ++area) {
            auto zone = std::make_unique<DeployZone>();
            zone->init(*this, area, pathZone);
            // Tried for each pair of path zone and area; pairs the map doesn't define are dropped.
            if (zone->_areaDefined) _areaHintZones.push_back(std::move(zone));
        }
    }
}

// ---- squads

// The attacker's squads of a following wave are no new units but places for
// survivors.
static bool isForSurvivors(const BattleSquadDef& squad, bool following) {
    return following && (squad._unitFlags & BattleUnit::Flag_Attacker);
}

void BattleState::placeWaveSquads(const BattleWaveDef& wave, bool following) {
    // Static so that the reference below stays valid when there is no scenario.
    static const std::vector<std::string> none;
    const std::vector<std::string>& escorts = _curScenario ? _curScenario->escortUnits : none;
    const auto isEscort = [&](const Text& name) {
        return !name.isNull() && std::ranges::find(escorts, std::string_view(name)) != escorts.end();
    };
    for (const auto& squad : wave._squads) {
        if (isForSurvivors(*squad, following)) continue;
        const auto patrolSet = static_cast<std::size_t>(squad->_patrolSetID);
        // A negative ID turns into a huge index in the cast above, so the sign is tested on the
        // original value.
        const std::shared_ptr<const PatrolDef> patrol =
            squad->_patrolSetID >= 0 && patrolSet < wave._patrols.size() ? wave._patrols[patrolSet] : nullptr;
        // The squad is judged by its first unit type alone, and only if it has a patrol; the loop
        // below looks at each unit's own name.
        const bool escortSquad =
            patrol && !squad->_unitTypeCounts.empty() && isEscort(squad->_unitTypeCounts.front().unitName);
        const std::vector<BattleUnit*> units = _createSquadGroup(
            following ? -1 : squad->_squadID, -1, squad->_unitFlags, false, squad->_posX, squad->_posY, true,
            Fix64::Zero, squad->_unitTypeCounts, nullptr, escortSquad, true, true);
        // Keeps later IDs clear of those in the wave: squad 7 makes the next one at least 8.
        _nextSquadID = std::max(_nextSquadID, squad->_squadID + 1);
        if (!patrol) continue;

        // One object for the whole squad: what an escort puts into it stays for
        // those after it.
        const ObjectRef command = ASObject::make({{"def", Value::box(patrol)}, {"snode", squad->_patrolNodeID}});
        for (BattleUnit* unit : units) {
            const bool escort = isEscort(unit->_name);
            command->put("escort", escort);
            if (escort) {
                command->put("flare", true);
                // A unit can be an escort only if a scenario lists it, so the scenario is set
                // here.
                command->put("escortMass", Value::box(_curScenario->escortMass));
            }
            unit->setCommand(*this, AICommand::Types::Patrol, command);
        }
    }
}

void BattleState::placeSurvivors(const BattleWaveDef& wave, const std::vector<Survivor>& survivors) {
    std::vector<const BattleSquadDef*> places;
    for (const auto& squad : wave._squads) {
        if (isForSurvivors(*squad, true) && !squad->_unitTypeCounts.empty()) places.push_back(squad.get());
    }
    for (const Survivor& survivor : survivors) {
        // Looks from the back, so of several places with the same base type the last is taken
        // first.
        const auto place = std::find_if(places.rbegin(), places.rend(), [&](const BattleSquadDef* squad) {
            return squad->_unitTypeCounts.front().id.baseType == survivor.unitClass->id.baseType;
        });
        // A survivor for whom no fitting place is left doesn't come along.
        if (place == places.rend()) continue;
        const BattleSquadDef& squad = **place;
        const UnitTypeCount& entry = squad._unitTypeCounts.front();
        // Class, squad, side and name come from the survivor; position and rotation from the
        // place.
        BattleUnit& unit = _unitFactory->spawnUnit(*this, survivor.unitClass, survivor.squadID, -1, entry.rot,
                                                   entry.visRot, survivor.unitFlags, squad._posX, squad._posY, false,
                                                   survivor.name, true, Fix64::Zero, false, survivor.initParams);
        // Damage is carried over: a structure that ended the last wave with 40 health starts this
        // one with 40.
        unit._setupSetHealth(survivor.health);
        // A place serves one survivor. base() points one past the element of a reverse iterator,
        // hence the step: with the second of three places found, place.base() would erase the
        // third.
        places.erase(std::next(place).base());
    }
}

} // namespace ZOLBattle
