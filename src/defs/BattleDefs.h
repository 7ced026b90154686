// Everything that the battle data file defines: tuning values of the card battles and the tables of modes, maps,
// scenarios, campaign missions and computer players. One instance per definition set, read-only once filled.
#pragma once

#include "core/ASMap.h"
#include "core/ColorRGBA.h"
#include "defs/BattleTiming.h"
#include "defs/DataDefs.h"
#include "defs/Trigger.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

// Declarations are enough for the pointers below. Code that looks into one of these records has to
// include its header.
class BattleBTreeDef;
class BattleCampaignDef;
class BattleEnv;
class BattleMode;
class BattleScenario;
class BattleStrategy;
class MissionMapInfo;
class PVPMilestone;
class RBandDef;
class Reader;
class UtilityMatrix;

// The tables hold shared pointers to const records, so the same record can sit in a list, a map
// and a field such as pvpScenario, and can't be altered through them. The initial values below
// hold until setFromJSONObject has run and aren't always the fallback for a missing key:
// maxIntegrateFrames starts at 0 but becomes 15, and pvpEnabled starts false but becomes true.
class BattleDefs : public ICachedData, public BattleTiming {
public:
    // Fixed when the program is built, whereas battleVersion comes from the data.
    static constexpr std::int64_t kClientBattleVersion = 152;
    // The values must run from 0 without gaps, since readPresentation casts a position in its list
    // of names to this type.
    enum class ShadowType : std::int32_t { None = 0, DropShadow = 1, RealTime = 2, RealTimeSoft = 3 };
    template<class Record>
    using Map = ASMap<std::string, std::shared_ptr<const Record>>;
    // Used beside a Map where order matters: the map finds a record by id, the list keeps a
    // sequence.
    template<class Record>
    using List = std::vector<std::shared_ptr<const Record>>;

    BattleDefs();
    // Defined in the source file, because unique_ptr needs the complete UtilityMatrix to delete it
    // and this header only declares that class.
    ~BattleDefs();

    // The battle registers its trigger classes before the data is read. A name registered again gets the later class.
    void registerSrcTriggerClass(std::string_view trigName, TriggerSourceClass c);
    void registerTgtTriggerClass(std::string_view trigName, TriggerTargetClass c);
    TriggerSourceClass getSrcTriggerClass(std::string_view trigName) const;
    TriggerTargetClass getTgtTriggerClass(std::string_view trigName) const;

    // Meant for a fresh instance: the lists are appended to and not cleared, so a second call
    // would add their records again. If it throws, what was read before the error stays in place.
    void setFromJSONObject(const ASObject& jsonObj);

    std::shared_ptr<const BattleScenario> getBattleScenario(std::string_view scenarioID) const;
    std::shared_ptr<const BattleBTreeDef> getBTreeDef(std::string_view id) const;
    // One modifier per band, by match flags. Null for the value 0: nothing is adjusted.
    std::shared_ptr<const std::map<std::int32_t, std::shared_ptr<const RBandDef>>>
    buildRBandModList(Fix64 rbandVal) const;

    // ---- tables
    List<BattleMode> battleModes;
    Map<BattleMode> battleModesMap;
    List<BattleEnv> battleEnvs;
    Map<BattleEnv> battleEnvsMap;
    // Enabled or not; the list below holds only the enabled ones, in the data's order.
    Map<BattleScenario> battleScenarios;
    List<BattleScenario> enabledBattleScenarios;
    // There is no list beside it, but each mission's sortHint records its place in the data.
    Map<BattleCampaignDef> battleCampaignsMap;
    std::vector<MissionMapInfo> battleTracksMap; // in the data's order
    Map<BattleStrategy> battleStrategyMap;
    // By track. A track whose entry in the data wasn't an array has no key here.
    ASMap<std::string, std::vector<std::string>> mapLandmarks;
    List<BattleBTreeDef> battleBTreeDefsList;
    Map<BattleBTreeDef> battleBTreeDefsMap;
    // Created by the constructor, so it is there even when the data have no matrix.
    std::unique_ptr<UtilityMatrix> utilityMatrix;
    List<RBandDef> baseRBandDefs; // by id
    std::vector<PVPMilestone> pvpMilestones;

    // ---- the simulation's pace
    std::int64_t battleVersion = 0;
    std::int32_t maxIntegrateFrames = 0; // of one update
    std::int64_t dbgFastSpeedupFramesThresh = 0, dbgFastSpeedupFrames = 0;
    std::int64_t dbgSpeedupFramesThresh = 0;
    std::int64_t dbgSpeedupAccumFrames = 0; // updates until one frame more is simulated
    std::int32_t dbgPVPCampaignIdx = 0;
    std::int32_t cReplayLogThresh = 0;

    // ---- stars and notices; seconds
    Fix64 starConditionDestroyTimeThree, starConditionDestroyTimeTwo, starConditionDestroyTimeOne;
    Fix64 starConditionWavesTimeThree, starConditionEscortPercentTwo;
    Fix64 projLaunchAtkY, projLaunchOpY;
    Fix64 deployPatrolNotifyTime, deployWaveNotifyTime;
    // In frames, unlike the times above.
    std::int64_t deployWaveSameNotifyMinFrames = 0;
    // The square of the distance in the data, so compare it with a squared distance.
    Fix64 deployWaveSameNotifyMinDistSq;

    // ---- the battle on screen
    float dbgBlockHeightScale = 0;
    ArrayRef testBlockModel, testBlockRandRot, testTerrainModel;
    Text dbgTerrainRampModel;
    float dbgTerrainRampHeightScale = 0;
    ColorRGBA deployColAtk, deployColOp, deployAOEFillCol, deployAOEOutCol;
    // Stays at this value when the data name no shadow type.
    ShadowType shadowType = ShadowType::RealTime;
    std::int32_t shadowRes = 2;
    ColorRGBA damageFlashColAtk, damageFlashColOp;
    float damageFlashTime = 0;
    std::int32_t fxTracerMinTime = 0, fxTracerMaxCount = 0;
    float hudTimeRedThreshold = 0;
    float hubCameraFov = 0;
    ArrayRef hubCameraPos, hubCameraRot;
    std::vector<ArrayRef> hubUnitPos, hubUnitRot, hubSpellPos, hubSpellRot;
    float newCardCamFov = 0;
    ArrayRef newCardCamPos, newCardCamRot, newCardCamDefaultPos, newCardCamDefaultRot;

    // ---- campaign map and energy
    ArrayRef tutorialList, tutorialListDeckScreen, campaignTracks;
    Text mapVantorHead, mapVantorNameLoc;
    std::vector<std::int32_t> raidPerformCount;
    float powerGateRedThreshold = 0, powerGateYellowThreshold = 0;
    std::int64_t dailyMissionUTCOffsetSeconds = 0;
    std::vector<std::int64_t> dailyMissionRefreshHC;
    std::int64_t towerMaxXPCap = 0;
    std::int64_t energyHardBuyAmount = 0, energyPvpHardBuyAmount = 0;
    std::vector<std::string> energyItemList, energyPvpItemList;

    // ---- battles against other players
    std::vector<Text> pvpRulelistHeaders, pvpRulelistBodys, pvpRulelistIcons;
    bool pvpEnabled = false;
    // Null until readPvp has looked it up; shares its record with battleScenarios.
    std::shared_ptr<const BattleScenario> pvpScenario;
    // Milliseconds, converted from hours in the data.
    std::int64_t pvpFreeRefreshTimeMS = 0;
    // Holds a single 0 when the data lack the key.
    std::vector<std::int64_t> pvpRefreshHC;
    std::vector<float> pvpStarVPMult;
    std::vector<std::int64_t> pvpSlotCostCaPEnergy;
    Text pvpSlotMatchRewardBase;
    std::int32_t pvpMatchRewardSlots = 0;
    // Both in milliseconds, converted from seconds in the data.
    std::int64_t pvpNewEventPollTimeMS = 0, pvpEventEndNoBattleStartMS = 0;
    std::int64_t pvpVPMultCost = 0;
    std::int32_t pvpVPMult = 0;

private:
    void readPace(const Reader& values);
    void readStarsAndNotices(const Reader& values);
    void readPresentation(const Reader& values);
    void readCampaign(const Reader& values);
    void readPvp(const Reader& values);
    void _parseMapLandmarks(const ASObject* landmarks);
    void _parseMapTracksMap(const ASObject* tracks);
    void readStrategies(const ASArray* strategies);
    void readScenarios(const ASObject& jsonObj);
    void readRBands(const ASObject& jsonObj);

    // Filled through the register methods and not from a section of the data.
    ASMap<std::string, TriggerSourceClass> _srcTriggerClassMaps;
    ASMap<std::string, TriggerTargetClass> _tgtTriggerClassMaps;
};

} // namespace ZOLCore
