// One wave of a battle as its author made it: field, map, squads and patrols.
#pragma once

#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleSquadDef.h"
#include "battle/units/PatrolDef.h"

namespace ZOLCore {
class BattleDefs;
class BattleMode;
class CardDeckDef;
class CardDefs;
} // namespace ZOLCore

namespace ZOLBattle {

class BattleWaveDef {
public:
    BattleWaveDef(); // a field of one cell

    void decodeObj(const ASObject& o);
    // Tidies the wave up first: empty patrols at the end go, and squads find their places on their patrols anew.
    ObjectRef encodeObj();
    std::shared_ptr<BattleWaveDef> clone() const;

    // Null when there is no such mode. A null override takes the wave's own.
    std::shared_ptr<const BattleMode> getBattleMode(const BattleDefs& battleDataDefs, const Text& modeOverride) const;
    const CardDeckDef* getAIDeckDef(const CardDefs& cardDefs) const; // null when there is none

    // ---- ids; null for none
    const Text& getScript() const { return _battleScript; }
    const Text& getBattleModeID() const { return _battleModeID; }
    const Text& getAIDeckID() const { return _aiDeckID; }
    const Text& getBTree() const { return _btreeID; }       // of the computer player
    const Text& getAtkBTree() const { return _atkBTreeID; } // of one that attacks
    void setScript(Text id) { _battleScript = std::move(id); }
    void setBattleModeID(Text id) { _battleModeID = std::move(id); }
    void setAIDeck(Text id) { _aiDeckID = std::move(id); }
    void setBTree(Text id) { _btreeID = std::move(id); }
    void setAtkBTree(Text id) { _atkBTreeID = std::move(id); }

    // ---- the editor's operations
    void setGridSize(std::int32_t w, std::int32_t h); // squads outside go
    BattleSquadDef* getSquadDef(std::int32_t squadDefID) const;
    BattleSquadDef& addSquadDef(std::int32_t posX, std::int32_t posY, std::uint32_t unitFlags);
    void removeSquadDef(std::int32_t squadDefID);
    PatrolDef& addNewPatrolDef();
    PatrolDef& addPatrolDef(std::int32_t defIdx); // and those before it, when missing
    void delPatrolDef(std::int32_t defIdx);       // with the squads that walk it
    void refreshUnitPatrolNodes();
    void updateDeployArea(std::int32_t x, std::int32_t y, std::int32_t deployAtkAreaID, std::int32_t deployOpAreaID,
                          bool set);
    bool updateAreaHint(std::int32_t x, std::int32_t y, std::int32_t areaHintID, bool set) {
        return _mapDef->_updateAreaHint(set, x, y, areaHintID);
    }
    // Height, path zone or flags, whichever is given first (not below 0).
    void setGridFlag(std::int32_t x, std::int32_t y, std::int32_t flag, std::int32_t pathZone, std::int32_t terHeight);
    void clearGridFlag(std::int32_t x, std::int32_t y, std::int32_t flag, std::int32_t pathZone,
                       std::int32_t terHeight);
    void clearPathZone(std::int32_t zone) { _mapDef->clearPathZone(zone); }

    std::int32_t _gridX = 0, _gridY = 0;
    std::vector<std::unique_ptr<BattleSquadDef>> _squads;
    std::int32_t _nextSquadDefID = 0;
    PatrolDef::List _patrols;
    std::unique_ptr<BattleMapDef> _mapDef;

private:
    std::int32_t cellOf(std::int32_t x, std::int32_t y) const;

    Text _battleScript, _battleModeID, _aiDeckID, _btreeID, _atkBTreeID;
};

} // namespace ZOLBattle
