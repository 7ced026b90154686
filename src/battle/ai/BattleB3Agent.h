// The one that a battle's behaviour trees act for. The trees name its conditions and actions (BattleB3Agent.cpp has the
// table of names); all of them read a leaf's parameters by name.
//
// A step goes: update() takes a look at the battlefield; conditions and actions of the tree choose a card, a target and
// a place (bestInfo); "playCard" plays it. Other leaves play plans of several cards (queues) or place the mission's
// waves of units directly.
#pragma once

#include "ai/BaseAgent.h"
#include "battle/ai/BattleBotUtils.h"
#include "battle/ai/WaveInfo.h"
#include "defs/UnitClass.h"

#include <optional>
#include <set>

namespace ZOLBattle {

class BattlePlayer;
class DeployZone;

class BattleB3Agent final : public BaseAgent {
public:
    // Of a leaf. What actions write into the maps stays with the leaf. A required parameter that is missing is a
    // KeyNotFoundError, which ends the action as a failure. An empty text counts as none.
    struct Parameters {
        LeafStrings& texts;
        LeafIntegers& numbers;
        ObjectRef replaced; // values that the scenario has changed; may be null

        std::string text(std::string_view key) const;
        std::int32_t number(std::string_view key) const;
        // With a default; only these see what the scenario has changed.
        std::string text(std::string_view key, std::string_view otherwise) const;
        std::int32_t number(std::string_view key, std::int32_t otherwise) const;
        bool has(std::string_view key) const; // a text
    };

    std::unique_ptr<BaseAgent> newInstance() const override { return std::make_unique<BattleB3Agent>(); }
    std::unique_ptr<BaseAgent> clone() const override; // the battle that it looks at stays behind
    void init(const BattlePlayer& playerInfo);
    void onInitialize(BattleState& state); // once, in the bot's first frame
    void update(BattleState& state, BattleBotUtils::Groups tgtGroups, bool hasDynUnits, Fix64 timeDelta);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleB3Agent* v, bool write);

    // ---- the running attack: cards that are played one after the other
    Fix64 _atkStratEnergyThresh{0.9f};            // the share of its energy that must be there before the first card
    std::vector<CardGroupStat> _curStratCardList; // empty: none
    Fix64 _curStratTime;                          // since it began or its last card
    std::int32_t _curStratIdx = 0;                // the next card
    std::int32_t _curStratTgtUnitId = 0;          // below 1: not chosen yet
    Fix64 _minEnergy;                             // to wait for before the next card
    Fix64 _reqEnergy;                             // for all its cards
    std::optional<TargetGroup> _assistGroup, _assistGroupTarget; // own troops to follow, and what they attack

    // ---- by the names that the tree gives them
    ASMap<std::string, QueueStrategyInfo> queueBestInfo;
    ASMap<std::string, WaveInfo> waveInfo;
    ASMap<std::string, DelayInfo> delays;
    ASMap<std::string, LoopInfo> loops;

    // ---- what a step sees and chooses
    BattleState* bstate = nullptr; // holds from update() to the end of the step
    BestTargetInfo bestInfo;
    std::int32_t _bestDefTargetIdx = -1;  // the group that threatens most
    BattleBotUtils::Groups _tgtGroups;    // the others', and neutral ones
    BattleBotUtils::Groups _ourDynGroups; // own ones that move
    BattleBotUtils::Cards _cardGroups;    // the hand
    bool _hasDynUnits = false, _ourHasDynUnits = false;
    std::set<std::int32_t> _blockedLines; // path zones that this step leaves out

    std::vector<BuildingDeployLocation> _attackZones; // of the own buildings
    bool _isAttacker = false;
    bool _proceed = false;   // it has begun to play
    bool _forceZone = false; // cards go to this path zone only:
    std::int32_t _deployPathZone = 0;
    bool _deployedUnit = false;      // it has played a card
    std::int32_t _deployedCards = 0; // in this phase of the mission
    Fix64 _timeSinceLastDeploy;      // seconds
    Fix64 _randomDelay;              // tenths of a second after it; 0: not drawn yet
    Fix64 _fieldSizeSq;              // the diagonal's square

protected:
    const AgentCallbacks& callbacks() const override;

private:
    struct Vocabulary;
    using Groups = BattleBotUtils::Groups;
    static constexpr Fix64 kTenths{10}; // timers count seconds, the trees and their delays tenths of a second
    // In the classifyFlags of cards and groups.
    static constexpr std::int32_t kStrike = UnitClass::kClassifyFlag_IsStrike, kArea = UnitClass::kClassifyFlag_IsAOE,
                                  kTank = UnitClass::kClassifyFlag_IsTank;

    // ---- helpers
    CardDeck& deck() const;
    Fix64 energy() const;
    const BattleDefs& battleDefs() const;
    void _clearCurAtkStrat();
    std::int32_t slotOf(const CardGroupStat& card) const; // -1: not in the hand
    bool place(std::int32_t slotIdx, Fix64 x, Fix64 y);
    std::int32_t drawLine() const;
    // `pathZone` below 0: any.
    static const DeployZone* findZone(const BattleState& state, std::int32_t areaHint, std::int32_t pathZone);
    FPVec3 drawPlace(const DeployZone& zone) const;
    std::int32_t lineUnder(const BattleUnit& unit) const;
    static std::uint32_t parseAtkType(std::string_view s);         // "o" opponent, "n" neutral, else attacker
    static std::int32_t parseUnitType(std::string_view utype);     // "any": −1, unknown: −2
    static std::int32_t parseUnitCategory(std::string_view utype); // unknown: −2
    ObjectRef _getReplacePars(const std::string& nodeTypeName, const std::string& nameValue) const;
    Parameters withReplaced(const Parameters& p, const std::string& nodeTypeName) const;
    // One of the texts KEY0, KEY1, … at random; absent ones are logged.
    std::optional<std::string> drawText(const Parameters& p, const std::string& key, const char* leaf) const;
    bool shouldShowWaveUI() const;
    void showCountDown(const char* symbol, Fix64 seconds) const;
    template<class Value>
    static std::vector<std::string> sortedKeys(const ASMap<std::string, Value>& map);

    // ---- attacks and single cards (BotAttack.cpp)
    Status hasStrategy(Parameters&);
    Status setAtkStrategy(Parameters& p);
    Status newAssistStrategy(Parameters&);
    Status siegeStrategy(Parameters&) { return genericStrategy("siege"); }
    Status tankStrategy(Parameters&) { return genericStrategy("tank"); }
    Status build_upStrategy(Parameters&) { return genericStrategy("build_up"); }
    Status genericStrategy(const std::string& s_name);
    Status continueStrategy(Parameters&);
    void aimStrategy(const CardGroupStat& card);
    void assist();
    Status pickCard(Parameters& p);
    Status pickRandomCard(Parameters& p);
    Status playCard(Parameters&);
    Status useAbility(Parameters&);
    void aimCard(const CardGroupStat& card, std::int32_t slot, std::optional<std::int32_t> line);
    Status pickRandomLine(Parameters&);
    Status pickRandomAttackLine(Parameters&);
    Status ignorePathZone(Parameters& p);
    Fix64 pickCardUtility();
    Fix64 setStrategyUtility();

    // ---- defence (BotDefence.cpp)
    Status underAttack(Parameters& p);
    Status unitUnderAttack(Parameters& p);
    Status setDefStrategy(Parameters& p);
    Status squad_vs_Proj(Parameters&);
    Status squad_vs_AOE(Parameters&);
    Status siegeTank_vs_Squad(Parameters&);
    Status AOE_vs_Single(Parameters&);
    Status defend(Parameters& p);
    const TargetGroup* threat() const; // null when there is none
    template<class Suits>
    void answer(const TargetGroup& group, PlaceZone zone, const Suits& suits);
    Status answered(const char* message);

    // ---- queues of cards, and targets (BotQueues.cpp)
    Status setStrategy(Parameters& p);
    Status setRandomStrategy(Parameters& p);
    Status pickFromQueue(Parameters& p);
    Status playFromQueue(Parameters& p);
    Status isQueueEmpty(Parameters& p);
    Status pickTarget(Parameters& p);
    Status unitInArea(Parameters& p);
    QueueStrategyInfo& queue(const std::string& id); // a new one when there is none
    bool getAttackInfo(const CardGroupStat& cg, QueueStrategyInfo& q);
    bool getDefenseInfo(const CardGroupStat& cg, QueueStrategyInfo& q);
    bool getDeployInfo(const CardGroupStat& cg, QueueStrategyInfo& q);
    void setTarget(const std::string& queueID, const BattleUnit& unit);

    // ---- waves and other units placed directly (BotWaves.cpp)
    Status nextWave(Parameters&);
    Status continueWave(Parameters&);
    Status deployWave(Parameters& p);
    Status deployRandomWave(Parameters& p);
    Status placeUnit(Parameters& p);
    Status placeRandomUnit(Parameters& p);
    Status placeUnitSelector(Parameters& p);
    Status showMsg(Parameters& p);
    std::optional<FPVec2> unitPlace(const std::string& id, std::int32_t areaHint, std::int32_t pathZone) const;
    void _setupNextWaveUnits(WaveInfo& wave) const;
    void prepareSet(WaveInfo& wave) const;
    void hurrySet(WaveInfo& wave) const;
    void warnOfSet(const Parameters& p, WaveInfo& wave, Fix64 remaining) const;
    std::int32_t drawBetween(std::int32_t min, std::int32_t max) const;

    // ---- delays, timers and loops, and what the battle is like (BotConditions.cpp)
    Status timeESLD(Parameters& p);
    Status randomTimeESLD(Parameters& p);
    Status switchDelay(Parameters& p);
    Status blockDelay(Parameters& p);
    Status timeBlockDelay(Parameters& p);
    Status energyBlockDelay(Parameters& p);
    Status randBlockDelay(Parameters& p);
    template<Status (BattleB3Agent::*block)(Parameters&)>
    Status once(Parameters& p); // the delay starts anew after it is over
    Status scenarioDelay(Parameters& p);
    Status resetDelay(Parameters& p);
    Status resetSwitchDelay(Parameters& p);
    Status scenarioLoop(Parameters& p);
    Status cont(Parameters& p);
    template<class Make>
    DelayInfo& delayFor(const Parameters& p, const Make& make);
    static bool isOver(const DelayInfo& delay);
    Status waitFor(const DelayInfo& delay) const;
    Status startCondition(Parameters& p);
    Status startWithRandomLine(Parameters& p);
    Status minResources(Parameters& p);
    Status dynUnitsAlive(Parameters& p);
    Status unitsAlive(Parameters& p);
    Status unitExists(Parameters& p);
    Status categoryExists(Parameters& p);
    Status classExists(Parameters& p);
    Status idle(Parameters& p);
};

} // namespace ZOLBattle
