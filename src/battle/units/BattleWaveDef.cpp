/*
 * Reads, writes, copies and edits one wave. Two numberings hold it together: squads carry ids
 * drawn from a counter that is saved with the wave, while a patrol is known by its index, which
 * its _id and the _patrolSetID of the squads repeat. Adding and deleting patrols therefore has to
 * keep list, ids and squads in step. The grid size is kept both here and in the map, and
 * setGridSize changes the two together.
 */
#include "battle/units/BattleWaveDef.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/CardDefs.h"

#include <algorithm>

namespace ZOLBattle {

// The map has to exist before setGridSize runs, since the size is passed on to it.
BattleWaveDef::BattleWaveDef() : _mapDef(std::make_unique<BattleMapDef>()) { setGridSize(1, 1); }

void BattleWaveDef::decodeObj(const ASObject& o) {
    _gridX = Convert::toInt32(o.get("gX"));
    _gridY = Convert::toInt32(o.get("gY"));
    BattleMapDef::checkGridSize(_gridX, _gridY);
    const ASArray* squads = o.get("squads").array();
    if (!squads) throw KeyNotFoundError("a wave without \"squads\"");
    _squads.clear();
    for (const Value& squad : *squads) {
        // Checked before the squad is added, since decodeObj below needs an object to read from.
        if (!squad.object()) throw NullReferenceError("null among the squads of a wave");
        _squads.push_back(std::make_unique<BattleSquadDef>());
        _squads.back()->decodeObj(*squad.object());
    }
    // The counter is read rather than worked out from the squads, so ids of squads removed before
    // saving stay unused: after adding 0 and 1 and removing 1, the next one is still 2.
    _nextSquadDefID = Convert::toInt32(o.get("nsqID"));
    _patrols = PatrolDef::decodeList(o.get("patrols").array());
    const ASObject* map = o.get("map").object();
    if (!map) throw KeyNotFoundError("a wave without \"map\"");
    _mapDef = std::make_unique<BattleMapDef>();
    _mapDef->decodeObj(*map);
    _battleScript = o.get("bscript").as<Text>();
    _battleModeID = o.get("bmode").as<Text>();
    _aiDeckID = o.get("aideck").as<Text>();
    _btreeID = o.get("btree").as<Text>();
    _atkBTreeID = o.get("atkbtree").as<Text>();
}

// The order matters: the tail of the patrols is cut first, so that squads are placed only on
// patrols that will be written, and the squads are encoded after that, with their new places.
ObjectRef BattleWaveDef::encodeObj() {
    PatrolDef::clearUnusedTail(_patrols);
    refreshUnitPatrolNodes();
    const ArrayRef squads = ASArray::make();
    for (const auto& squad : _squads) squads->push(squad->encodeObj());
    return ASObject::make({{"gX", _gridX},
                           {"gY", _gridY},
                           {"patrols", PatrolDef::encodeList(_patrols)},
                           {"squads", squads},
                           {"nsqID", _nextSquadDefID},
                           {"map", _mapDef->encodeObj()},
                           {"bscript", _battleScript},
                           {"bmode", _battleModeID},
                           {"aideck", _aiDeckID},
                           {"btree", _btreeID},
                           {"atkbtree", _atkBTreeID}});
}

// Squads, patrols and map are cloned one by one, so editing the copy leaves this wave alone.
// Patrols are held by shared pointers; copying just the list would leave both waves with the same
// patrols.
std::shared_ptr<BattleWaveDef> BattleWaveDef::clone() const {
    auto copy = std::make_shared<BattleWaveDef>();
    copy->_gridX = _gridX;
    copy->_gridY = _gridY;
    for (const auto& squad : _squads) copy->_squads.push_back(squad->clone());
    copy->_nextSquadDefID = _nextSquadDefID;
    for (const auto& patrol : _patrols) copy->_patrols.push_back(patrol->clone());
    copy->_mapDef = _mapDef->clone();
    copy->_battleScript = _battleScript;
    copy->_battleModeID = _battleModeID;
    copy->_aiDeckID = _aiDeckID;
    copy->_btreeID = _btreeID;
    copy->_atkBTreeID = _atkBTreeID;
    return copy;
}

// The override comes first, then the wave's own mode, and the id "default" when both are null.
std::shared_ptr<const BattleMode> BattleWaveDef::getBattleMode(const BattleDefs& battleDataDefs,
                                                               const Text& modeOverride) const {
    const Text& id = modeOverride.isNull() ? _battleModeID : modeOverride;
    return battleDataDefs.battleModesMap[id.isNull() ? "default" : id.view()];
}

const CardDeckDef* BattleWaveDef::getAIDeckDef(const CardDefs& cardDefs) const {
    return cardDefs.getCardDeckDef(_aiDeckID);
}

// ---- the editor's operations

void BattleWaveDef::setGridSize(std::int32_t w, std::int32_t h) {
    // Width is settled first and height gets what the cell limit leaves: if 1000 cells were
    // allowed, a width of 300 would leave at most 3 rows. The lower bound of 1 keeps the division
    // valid. kMaxCells must not be less than kMaxSide, or the upper bound for the height could
    // fall to 0, below the lower one.
    w = std::clamp(w, 1, BattleMapDef::kMaxSide);
    h = std::clamp(h, 1, std::min(BattleMapDef::kMaxSide, BattleMapDef::kMaxCells / w));
    _mapDef->setGridSize(w, h);
    // Positions count from 0, so at width 5 a squad at x 4 stays and one at x 5 goes. Pointers to
    // the squads that go are no longer valid.
    std::erase_if(_squads, [&](const auto& squad) { return squad->_posX >= w || squad->_posY >= h; });
    _gridX = w;
    _gridY = h;
}

// Null for an unknown id. The list owns squads through pointers, so the result stays valid while
// other squads are added or removed, until this one goes.
BattleSquadDef* BattleWaveDef::getSquadDef(std::int32_t squadDefID) const {
    const auto squad = std::ranges::find(_squads, squadDefID, [](const auto& s) { return s->_squadID; });
    return squad == _squads.end() ? nullptr : squad->get();
}

// An unknown id changes nothing. The counter is not turned back, so the id is not handed out
// again.
void BattleWaveDef::removeSquadDef(std::int32_t squadDefID) {
    const auto squad = std::ranges::find(_squads, squadDefID, [](const auto& s) { return s->_squadID; });
    if (squad != _squads.end()) _squads.erase(squad);
}

// The position is taken as given, without a look at the grid. The new squad has no units yet and
// walks no patrol until the caller fills it in.
BattleSquadDef& BattleWaveDef::addSquadDef(std::int32_t posX, std::int32_t posY, std::uint32_t unitFlags) {
    BattleSquadDef& squad = *_squads.emplace_back(std::make_unique<BattleSquadDef>());
    squad._squadID = _nextSquadDefID++;
    squad._unitFlags = unitFlags;
    squad._posX = posX;
    squad._posY = posY;
    return squad;
}

PatrolDef& BattleWaveDef::addNewPatrolDef() {
    // Taken before the list grows, so that the id equals the index of the new patrol.
    const auto id = static_cast<std::int32_t>(_patrols.size());
    PatrolDef& patrol = *_patrols.emplace_back(std::make_shared<PatrolDef>());
    patrol._id = id;
    return patrol;
}

PatrolDef& BattleWaveDef::addPatrolDef(std::int32_t defIdx) {
    // A negative index counts as 0. With two patrols in the list, index 4 appends 2, 3 and 4 and
    // returns the last; an index already there adds nothing.
    const auto index = static_cast<std::size_t>(std::max(0, defIdx));
    while (_patrols.size() <= index) addNewPatrolDef();
    return *_patrols[index];
}

// Closes the gap in ids and squads. Deleting 1 out of 0 to 3 turns patrols 2 and 3 into 1 and 2,
// and a squad on 3 moves to 2. An index outside the list is ignored.
void BattleWaveDef::delPatrolDef(std::int32_t defIdx) {
    if (defIdx < 0 || static_cast<std::size_t>(defIdx) >= _patrols.size()) return;
    _patrols.erase(_patrols.begin() + defIdx);
    for (std::size_t i = static_cast<std::size_t>(defIdx); i < _patrols.size(); ++i) _patrols[i]->_id--;
    // Must come before the renumbering below, or squads moved from the next patrol down to defIdx
    // would be erased too.
    std::erase_if(_squads, [&](const auto& squad) { return squad->_patrolSetID == defIdx; });
    // The comparison counts as 1 or 0. A squad without a patrol keeps its −1, as that is never
    // above defIdx.
    for (const auto& squad : _squads) squad->_patrolSetID -= squad->_patrolSetID > defIdx;
}

void BattleWaveDef::refreshUnitPatrolNodes() {
    for (const auto& squad : _squads) {
        const std::int32_t set = squad->_patrolSetID;
        // Squads without a patrol are passed over, and so are those whose index lies past the end,
        // as it may after the tail has been cut.
        if (set >= 0 && static_cast<std::size_t>(set) < _patrols.size())
            _patrols[static_cast<std::size_t>(set)]->assignUnitNode(set, *squad);
    }
}

// Cells outside the map are a RangeError.
std::int32_t BattleWaveDef::cellOf(std::int32_t x, std::int32_t y) const {
    // Without this check, x 10 on a map 10 wide would silently mean the first cell of the next
    // row.
    if (x < 0 || y < 0 || x >= _mapDef->_mapW || y >= _mapDef->_mapH)
        throw RangeError("map cell " + std::to_string(x) + ", " + std::to_string(y));
    // Row by row: on a map 10 wide, cell 3, 2 has index 23.
    return x + y * _mapDef->_mapW;
}

void BattleWaveDef::updateDeployArea(std::int32_t x, std::int32_t y, std::int32_t deployAtkAreaID,
                                     std::int32_t deployOpAreaID, bool set) {
    // The attacker's area wins when both ids are given. With neither, the call returns before the
    // coordinates are checked.
    const std::int32_t areaID = deployAtkAreaID >= 0 ? deployAtkAreaID : deployOpAreaID;
    if (areaID < 0) return;
    auto& layer = deployAtkAreaID >= 0 ? _mapDef->_deployAreasAtk : _mapDef->_deployAreasOp;
    std::uint8_t& cell = layer[static_cast<std::size_t>(cellOf(x, y))];
    // One bit for each area: area 3 is bit value 8, so setting it turns a cell of 5 into 13 and
    // clearing it gives 5 again. A cell is one byte, which has room for areas 0 to 7.
    const std::int32_t bit = 1 << (areaID & 31);
    cell = static_cast<std::uint8_t>(set ? cell | bit : cell & ~bit);
}

void BattleWaveDef::setGridFlag(std::int32_t x, std::int32_t y, std::int32_t flag, std::int32_t pathZone,
                                std::int32_t terHeight) {
    // The cell is checked before anything is written, and one call changes just one of the three
    // layers. Heights and zones are stored as bytes, so they must stay within 0 to 255.
    const std::int32_t cell = cellOf(x, y);
    if (terHeight >= 0)
        _mapDef->_terHeight[static_cast<std::size_t>(cell)] = static_cast<std::uint8_t>(terHeight);
    else if (pathZone >= 0)
        _mapDef->_pathZones[static_cast<std::size_t>(cell)] = static_cast<std::uint8_t>(pathZone);
    else
        _mapDef->setGridFlag(cell, flag);
}

void BattleWaveDef::clearGridFlag(std::int32_t x, std::int32_t y, std::int32_t flag, std::int32_t pathZone,
                                  std::int32_t terHeight) {
    // A height or zone is cleared by writing 0 over it, whatever value was passed; the −1 for the
    // other makes setGridFlag choose the right layer. Height 3 with zone −1 becomes zone −1 with
    // height 0. When both are given, only the height is cleared.
    if (terHeight < 0 && pathZone < 0)
        _mapDef->clearGridFlag(cellOf(x, y), flag);
    else
        setGridFlag(x, y, 0, terHeight < 0 ? 0 : -1, terHeight < 0 ? -1 : 0);
}

} // namespace ZOLBattle
