// The whole state of a card battle at one frame. The driver (BattleSim) moves it forward; everything in it is computed
// alike on every device and on the server, in a fixed order.
//
// Its operations are spread over files by what they do: BattleState.cpp has the frame loop, the others are named for
// their section below. Queries of grid, terrain and deploy zones are for everyone; what ends in _DontCallOutsideSim
// draws random numbers or uses something up.
#pragma once

#include "battle/sim/BattleEvents.h"
#include "battle/sim/BattleOPLevels.h"
#include "battle/sim/BattleRandom.h"
#include "battle/sim/BattleSimPlayers.h"
#include "battle/sim/BattleStats.h"
#include "battle/sim/Grid.h"
#include "battle/sim/IdSet.h"
#include "battle/sim/MissionState.h"
#include "battle/units/GridNode.h"
#include "core/ASMap.h"
#include "core/BitFlags.h"
#include "core/FPVec3.h"
#include "core/FunctionRef.h"
#include "core/Namespaces.h"
#include "defs/DataDefs.h"
#include "defs/UnitEffectDef.h"
#include "rules/BattleStars.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace ZOLCore {
class BattleCampaignDef;
class BattleMode;
class ConeParam;
class KnockBackDef;
class RBandDef;
} // namespace ZOLCore

namespace ZOLBattle {

class BattleAction;
class BattleActionFrame;
class BattleBotPlayer;
class BattleDef;
class BattleItemFactory;
class BattleMapDef;
class BattleResult;
class BattleSim;
class BattleUnit;
class BattleUnitFactory;
class BattleWaveDef;
class CardDeck;
class DebugVisAOEHit;
class DeployZone;
class KnockBack;
class MonitorEvents;
class ParticleState;
class PathFinder;
class ProjectileFactory;
struct ReplayFrameEvent;
class TriggerSource;
class UIState;
class UnitTypeCount;
template<class Record>
class VerifyRecord;

class BattleState {
public:
    using BattleOPLevels = ZOLBattle::BattleOPLevels;
    using RBandMods = std::map<std::int32_t, std::shared_ptr<const RBandDef>>; // by match flags
    using ActionTest = FunctionRef<bool(const BattleAction& action)>;

    static constexpr std::int32_t kWinResultNone = -1;
    static constexpr std::int32_t kWinResultDraw = 0;
    static constexpr std::int32_t kWinResultAttacker = 1;
    static constexpr std::int32_t kWinResultOp = 2;
    using Stars = ZOL::BattleStars;

    explicit BattleState(DataSetRef dataSet);
    ~BattleState();
    BattleState(const BattleState&) = delete;
    BattleState& operator=(const BattleState&) = delete;

    // ---- frames
    // Before frame 0 of a battle, or, for the editor, with one wave laid out.
    void _initState(BattleSim& sim, std::int32_t setupWave);
    void seekSetupState(BattleSim& sim, std::int32_t setupWave) { _initState(sim, setupWave); }
    // Forward only. Stops early when the battle ends or a wave pauses it.
    void seekFrame(BattleSim& sim, std::int64_t frame, bool pauseOnWaveChange);
    void resumeWave() { _wavePaused = false; }
    void setShareClientEventMonitor(std::shared_ptr<MonitorEvents> m) { _sharedClientEventMonitor = std::move(m); }
    void _nextWave(BattleSim& sim, const BattleDef& bdef, std::int32_t setupWave, bool pauseOnWaveChange);

    // ---- actions
    // Refused when there are later ones already.
    bool _addAction(std::int64_t addFrame, std::shared_ptr<BattleAction> action);
    // Frames above the first number and, unless it is below 0, up to the second.
    bool hasPendingAction(std::int64_t curCheckFrameExcl, std::int64_t maxCheckFrameIncl, std::int32_t actionType,
                          ActionTest actionCmp) const;

    // ---- scripted triggers
    // An event of this frame, to be filled by the caller.
    TriggerSource& addSrcTrigger(std::int32_t triggerType);
    void freeSrcTrigger(std::unique_ptr<TriggerSource> srcTrigger);
    void _processTriggerEvents();
    void onTriggerEvent(const TriggerSource& ts);

    // ---- results
    void updateBattleCompletion(BattleSim& sim, const BattleDef& bdef, bool pauseOnWaveChange);
    bool _calcResults(bool timeOver); // whether there is one; sets the winner
    void _setBattleComplete();
    std::int64_t getMaxTimeFrames(bool& countDown) const;
    std::int64_t getBattleDisplayTimeFrames(bool& countDown) const;
    Fix64 getBattleDisplayTimeSecs(bool& countDown) const;
    Stars getStarValueUser(bool isUserAttacker) const;
    Stars calculateStarsDestroy(bool won, Fix64 timeRemaining) const;
    Stars calculateStarsWaves(bool won, Fix64 timeRemaining) const;
    Stars calculateStarsEscort(bool won, const MissionState::Stats& battleStats, std::int32_t escortsAliveReq) const;
    Stars calculateStarsPVPUser(bool isUserAttacker) const;
    static std::int32_t getNumStars(Stars stars);
    BattleResult buildUserResult(bool isUserAttacker) const;
    ObjectRef buildQuestStats(bool isUserAttacker) const;
    ObjectRef serializeAnalytics(const BattleSim& sim) const;

    // ---- placement
    bool placeSquad(std::int32_t slotIdx, Fix64 x, Fix64 y, bool isAttacker, std::int32_t playerIdx, bool doConsumeCard,
                    Fix64 addDeployDelay);
    bool placeCard(std::int32_t scInstanceID, const std::shared_ptr<const CardDef>& scCard,
                   std::int32_t scParentInstanceID, std::int32_t playerIdx, bool attacker, const FPVec2& placePos,
                   Fix64 addDeployDelay, bool doConsumeCard);
    bool pvpClientConsumeCard(std::int32_t slotCardInstanceID, std::int32_t playerIdx, bool attacker,
                              const FPVec2& placePos);
    std::vector<BattleUnit*> _createSquadGroup(std::int32_t newSquadID, std::int32_t cardInstanceID,
                                               std::uint32_t unitFlags, bool relPos, std::int32_t x, std::int32_t y,
                                               bool skipDeploy, Fix64 addDeployDelay,
                                               const std::vector<UnitTypeCount>& unitTypeCounts,
                                               const ObjectRef& commonUnitInitParams, bool isEscort, bool tryRandDir,
                                               bool isPrePlacedUnit);
    std::vector<BattleUnit*> createUnits(std::int32_t newSquadID, std::int32_t cardInstanceID, std::uint32_t unitFlags,
                                         const FPVec3& pos, std::int32_t deployRot, std::int32_t visRot,
                                         const std::shared_ptr<const UnitClass>& uc, std::int32_t count,
                                         std::string_view name, bool skipDeploy, const ObjectRef& initParams);
    bool _placeUnitDirect(std::string_view unitTypeID, std::int32_t count, std::int32_t playerIdx,
                          std::uint32_t unitFlags, const FPVec2& placePos, bool skipDeploy);
    bool canPlaceSquadGrid(std::int32_t footprintW, std::int32_t footprintH, std::int32_t x, std::int32_t y,
                           std::int32_t visRot, std::int32_t ignoreSquadID) const;
    bool tryFindSquadPlacement(std::int32_t footprintW, std::int32_t footprintH, std::int32_t& x, std::int32_t& y,
                               std::int32_t visRot, std::int32_t ignoreSquadID) const;

    // ---- deploy and avoid zones
    bool canDeploy(std::int32_t x, std::int32_t y, bool isAttacker) const;
    // May move the cell to the nearest one that is allowed. `clipped` is only ever set to true: also for a cell outside
    // the grid when none is allowed, which then gives the one at the edge.
    bool canDeploy(std::int32_t x, std::int32_t y, bool isAttacker, bool autoExtend, std::int32_t& clippedX,
                   std::int32_t& clippedY, bool& clipped) const;
    void addUnitDeployZone(const BattleUnit& u, const FPVec3& pos);
    void removeUnitDeployZone(const BattleUnit& u, const FPVec3& pos);
    void _updateDeployZone(bool clear, std::int32_t unitID, std::int32_t deployRot, const FPVec3& pos,
                           std::uint32_t attackerFlags, const UnitClass& uc, bool refreshNeighbors);
    void clearDeployArea(bool atkArea, std::int32_t areaID);
    void _refreshEntireDeployZone();
    void updateAvoidZone(bool clear, const BattleUnit& u);
    void _refreshEntireAvoidZone();

    // ---- unit variants of this battle
    std::shared_ptr<const UnitClass> getRBandModUnitDef_DontCallOutsideSim(const UnitClassIdentifier& id,
                                                                           std::uint32_t unitFlags, bool isEscort);
    UnitClassIdentifier _buildRBandUnitClassID_DontCallOutsideSim(const UnitClassIdentifier& id,
                                                                  std::uint32_t unitFlags, bool isEscort);
    std::shared_ptr<const RBandDef> _getActiveRBandMod(const RBandMods* rbandModsList, std::string_view baseType,
                                                       bool enemy, bool friendly, bool escort) const;
    static std::int32_t getOpponentLevel(std::string_view baseType, BattleRandom& random,
                                         std::vector<BattleOPLevels>& battleOpLevels, const UnitDefs& unitDefs);
    // Main structures of players get their level from the player's vehicles.
    std::shared_ptr<const UnitClass> _getTowerXPModUnitDef(const std::shared_ptr<const UnitClass>& uc,
                                                           std::uint32_t unitFlags) const;

    // ---- units
    void onUnitCreated(BattleUnit& u);
    void onUnitDied(BattleUnit& u, std::uint32_t attackerFlags);
    void trackEscortUnit(BattleUnit& u, std::int32_t wayPoints, bool addToEscortUnits);

    // ---- knock-back records, pooled: give each back after the hit
    std::unique_ptr<KnockBack> createKnockBack(Fix64 atkDmg, const FPVec3& pos, const KnockBackDef& kbDef);
    // Null when the hit isn't charged enough.
    std::unique_ptr<KnockBack> createKnockBackCheckCharge(Fix64 atkDmg, const FPVec3& pos, const UnitClass& uc,
                                                          const KnockBackDef& kbDef);
    void freeKnockBackParam(std::unique_ptr<KnockBack> p); // null is fine

    // ---- grid and terrain
    void addUnitToGrid(BattleUnit& u, const FPVec3& pos);
    void removeUnitFromGrid(BattleUnit& u, const FPVec3& pos);
    void _updateSquadGridUnit(const FPVec3& pos, std::int32_t footprintW, std::int32_t footprintH, std::int32_t visRot,
                              std::int32_t id, BattleUnit& u);
    void _clipCoordsInclusive(std::int32_t& sx, std::int32_t& sy, std::int32_t& ex, std::int32_t& ey) const;
    void _clipCoordsExclusive(std::int32_t& sx, std::int32_t& sy, std::int32_t& ex, std::int32_t& ey) const;
    bool gridNodeHasUnit(std::int32_t x, std::int32_t y) const;
    bool isGridUnitOccupied(const FPVec3& pos, std::int32_t footprintW, std::int32_t ignoreUnitID) const;
    bool isGridSquadOccupied(const FPVec3& pos, std::int32_t footprintW, std::int32_t footprintH,
                             std::int32_t ignoreSquadID) const;
    std::int32_t findGridUnit(const FPVec2& pos, std::int32_t radiusBlocks) const; // its id, 0 for none
    std::int32_t getPathZone(std::int32_t x, std::int32_t y) const {
        return _pathZones.contains(x, y) ? _pathZones(x, y) : 0;
    }
    bool clearPathZone(std::int32_t pathZone);
    const Grid<std::uint8_t>& getAreaHints() const { return _areaHints; }
    std::uint8_t getAreaHint(std::int32_t x, std::int32_t y) const {
        return _areaHints(x + _areaHintExtX, y + _areaHintExtY);
    }
    std::int32_t getAreaHintExtX() const { return _areaHintExtX; }
    std::int32_t getAreaHintExtY() const { return _areaHintExtY; }
    Fix64 getTerrainHeightWorld(std::int32_t x, std::int32_t z) const;
    std::int32_t getTerrainRampType(std::int32_t x, std::int32_t z) const;
    // (x, z) is the cell that holds (fpX, fpZ).
    Fix64 getTerrainHeightWorldInterp(Fix64 fpX, Fix64 fpZ, std::int32_t x, std::int32_t z) const;
    bool editorUpdateDeployArea(std::int32_t x, std::int32_t y, std::int32_t deployAtkAreaID,
                                std::int32_t deployOpAreaID, bool set);
    bool editorTrySetGridFlag(std::int32_t x, std::int32_t y, std::int32_t gridFlag, std::int32_t pathZone,
                              std::int32_t terHeight, bool ignoreUnit);
    bool editorTryClearGridFlag(std::int32_t x, std::int32_t y, std::int32_t gridFlag, std::int32_t pathZone,
                                std::int32_t terHeight, bool ignoreUnit);
    Text getVisualMapEnvID() const;

    // ---- effects, for the view
    std::int32_t addParticleElem(const EffectRef& effect, const BattleUnit& owner, std::int32_t flags);
    std::int32_t addParticleElem(const EffectRef& effect, const FPVec3& pos, std::int32_t flags);
    DebugVisAOEHit& NewDebugAOEHit(); // already in the list of visible ones
    void _debugAddAOEHit(const FPVec3& pos, Fix64 radius);
    void _debugAddCapsuleAOEHit(bool roundEnd, const FPVec3& capsP1, const FPVec3& capsP2, Fix64 capsRadius);
    void _debugAddConeAOEHit(const FPVec3& coneP1, const FPVec3& coneDir, std::shared_ptr<const ConeParam> coneParams);
    void _updateDebugVisAOEHits();
    void _clearDebugVisAOEHits();

    // ---- copies
    std::unique_ptr<BattleState> clone() const;
    // Everything that decides the rest of the battle.
    ByteArray serializeBytes() const;
    // Raises a CompareBufferException at the first difference.
    static void VerifyBytes(ByteArray& b1, ByteArray& b2);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleState* v, bool write);
    ObjectRef serialize() const;
    void onDbgReplayRecordFrame(ReplayFrameEvent& e);

    // ---- core and frame
    std::unique_ptr<BattleUnitFactory> _unitFactory;
    std::unique_ptr<ProjectileFactory> _projFactory;
    std::unique_ptr<BattleItemFactory> _itemFactory;
    std::int64_t _curFrame = -1; // the last completed one
    std::int32_t _curWave = -1;
    std::vector<std::int64_t> _waveFrames; // _curFrame at each wave's start
    std::shared_ptr<const BattleWaveDef> _curWaveDef;
    std::shared_ptr<const BattleMode> _curBattleMode;      // may be null
    std::shared_ptr<const BattleScenario> _curScenario;    // may be null
    std::shared_ptr<const BattleCampaignDef> _curCampaign; // may be null
    bool _wavePaused = false;
    std::int64_t _battleTimeExtFrames = 0; // of sudden death
    std::shared_ptr<const RBandMods> _rbandMods;
    Fix64 _rbandVal;
    std::int64_t _atkVehicleXP = 0, _opVehicleXP = 0;
    bool _battleComplete = false;
    bool _battleTimeOver = false;
    std::int32_t _winner = kWinResultNone;
    std::int32_t _initMainStructureCountOp = 0, _initMainStructureCountAtk = 0;

    // ---- grid and terrain
    std::int32_t _gridSizeX = 0, _gridSizeY = 0;
    Fix64 _fpGridSizeX, _fpGridSizeY;
    Grid<GridNode> _squadGrid;
    Grid<std::uint8_t> _pathZones;
    Grid<std::uint8_t> _terHeight;                      // levels; above 3 counts as 3
    Grid<std::uint8_t> _deployAtkAreas, _deployOpAreas; // a bit per area
    Grid<std::uint8_t> _areaHints;                      // with the margins on every side
    std::int32_t _areaHintExtX = 0, _areaHintExtY = 0;
    std::int32_t _randVisMapIdx = 0;
    Fix64 _terHeightScale{1};
    float _visTerHeightScale = 1;
    std::array<Fix64, 4> _terrainHeightDist; // the world height of each level
    std::array<float, 4> _visTerrainHeightDist{};
    std::int32_t _maxPathZoneID = 0;
    std::int64_t _deployZoneAtkDirtyFrame = 0, _deployZoneOpDirtyFrame = 0;
    ASMap<std::string, std::int32_t> _questKills;
    std::vector<std::unique_ptr<DeployZone>> _areaHintZones; // those of earlier waves stay, in front
    std::unique_ptr<PathFinder> _pathFinder;
    std::int32_t _nextSquadID = 0;

    // ---- actions and players
    std::vector<std::shared_ptr<BattleActionFrame>> _actionFrames; // ascending, one per frame
    std::int32_t _nextActionID = 1;
    std::vector<std::shared_ptr<BattleAction>> _activeActions;
    std::int32_t _actionStartSearchIdx = 0; // below 0: nothing is applied any more
    std::int64_t _lastActionFrame = -1;
    BattleSimPlayers _battleSimPlayers;
    std::vector<std::unique_ptr<BattleBotPlayer>> _botPlayers;
    bool _syncPVP = false;  // live, against a player
    bool _asyncPVP = false; // against a player's recorded deck
    std::unique_ptr<CardDeck> _opDeck, _atkDeck;
    BattleEvents _events;
    MissionState _missionState;
    BattleRandom _random;
    BattleRandom _visRandom; // for what is only shown
    bool _debugNextWave = false;
    bool _disableDeployZoneUpdate = false;
    bool _avoidZoneDirty = false;
    Fix64 _elevationBonusAtkMult{1};
    std::int32_t _maxAttackHeight = 0;

    // ---- triggers, statistics, bookkeeping
    std::map<std::int32_t, std::vector<std::shared_ptr<const Trigger>>> _triggerListeners; // by kind of source
    std::vector<std::unique_ptr<TriggerSource>> _pendingTriggers, _prevTriggerList;
    BattleStats _stats;
    Fix64 _totalDamageAtk, _totalDamageOp;
    std::int32_t _deathCount = 0;
    Fix64 _fpDeathCount;
    std::int32_t _opStructCount = 0, _atkStructCount = 0; // of the last result calculation
    std::vector<std::string> _escortUnits;                // names of those in play
    std::unordered_set<std::string> _escortUnitsMap;
    std::int32_t _opRarity = 0;
    std::vector<BattleOPLevels> _battleOpLevels;
    bool _verify = false;
    std::int64_t _useCardVerifyFailFrame = -1;
    std::shared_ptr<MonitorEvents> _sharedClientEventMonitor; // may be null
    UnitClassCache _rbandUnitClassCache;
    CardDefCache _rbandCardDefCache;
    std::vector<std::unique_ptr<DebugVisAOEHit>> _debugVisAOEHits, _freeVisAOEHits;
    std::unique_ptr<UIState> _uiState;
    std::unique_ptr<ParticleState> _particleState;
    DataSetRef _dataSet;
    IdSet _tmpHashIntSet;
    BitFlags _tmpPathZoneFlags{32};
    std::map<std::int32_t, std::vector<std::unique_ptr<TriggerSource>>> _tmpTriggers; // free events by kind
    std::vector<std::unique_ptr<KnockBack>> _tmpKnockBackParams;                      // free ones
    bool _initializingWave = false;
    bool _dbgReplayRecord = false;

private:
    struct Survivor;
    struct Standing;

    template<class Visit>
    bool anyFootprintCell(const FPVec3& pos, std::int32_t w, std::int32_t h, const Visit& visit) const;
    Fix64 heightOf(std::int32_t x, std::int32_t z) const;
    void applyUnitDeployZones(bool attacker, std::int32_t exceptID);

    void initRules(const BattleSim& sim, std::int32_t setupWave);
    void initDecks(BattleSim& sim, std::int32_t setupWave);
    void initBots(BattleSim& sim, std::int32_t setupWave);
    void runFrame(BattleSim& sim, bool pauseOnWaveChange);
    void simulateFrame(BattleSim& sim, std::int64_t frame);
    void checkTimeLimit();
    void recordReplay(BattleSim& sim);

    void _updateActionFrames(BattleSim& sim, std::int64_t curFrame);
    std::int32_t _findNextActionFramesIdx(std::int64_t minFrameExcl, std::int64_t maxFrameIncl,
                                          std::int32_t startIdx) const;
    void _applyActionFrames(BattleSim& sim, const BattleActionFrame& f, std::int64_t curFrame);
    void applyPendingActions(BattleSim& sim, std::int64_t frame);
    std::unique_ptr<TriggerSource> _allocSrcTrigger(std::int32_t triggerType);

    void countDeath(const BattleUnit& u);
    void payForDeath(const BattleUnit& u, std::uint32_t attackerFlags, CardDeck* killerDeck);

    std::vector<Survivor> findSurvivors() const;
    void clearField(const BattleWaveDef& wave);
    void layOutGrid(const BattleMapDef* map);
    void applyMapLayers(const BattleMapDef& map);
    void markRampBlockers(std::int32_t x, std::int32_t y);
    void buildAreaHintZones();
    void placeWaveSquads(const BattleWaveDef& wave, bool following);
    void placeSurvivors(const BattleWaveDef& wave, const std::vector<Survivor>& survivors);

    Standing countStanding() const;
    bool calcWavesResult(const Standing& standing, bool timeOver);
    bool calcFirstKillResult();
    bool calcEscortResult(const Standing& standing, bool timeOver);
    bool calcStructuresResult(const Standing& standing, bool timeOver);
    void _setUnitsBattleComplete();
    void _setBattleCompleteStats();
    static void verifyGrid(const VerifyRecord<BattleState>& verify);
};

} // namespace ZOLBattle
