// What the computer players note while they plan: cards, queues of cards, targets, delays and loops.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/BattleStrategy.h"
#include "defs/UnitClassIdentifier.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace QuenCore {
class ByteArray;
}
namespace ZOLCore {
class CardDef;
class UnitClass;
} // namespace ZOLCore

namespace ZOLBattle {

class BattleState;
class DeployZone;

// What a card's units are worth together.
class CardGroupStat {
public:
    void init(BattleState& bstate, std::int32_t sIdx, const CardDef& card, bool pending);
    void addUnits(const std::shared_ptr<const UnitClass>& uc, std::int32_t cnt);
    CardGroupStat clone() const { return *this; }
    static std::vector<CardGroupStat> cloneList(const std::vector<CardGroupStat>& statsList) { return statsList; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const CardGroupStat* v, bool write);

    std::int32_t slotIdx = -1; // −1: not in the hand yet
    UnitClassIdentifier cardID;
    bool pendingCard = false; // still in the queue
    std::vector<std::shared_ptr<const UnitClass>> unitClasses;
    std::int32_t classifyFlags = 0; // of all units together
    std::int32_t unitCount = 0;
    std::int32_t abilityType = 0; // this and the next two: of the last kind of unit
    bool isStructure = false, isTrap = false;
    Fix64 totalDPS, totalAttack, totalHealth;
    bool noAirAttack = true;
    bool hideCard = false;
    Fix64 energyCost;
    Fix64 deployWait; // seconds after the card before
    PlaceZone placeZone = PlaceZone::Attack;
    BattleStrategy::StrategyType strategyType = BattleStrategy::StrategyType::None;
};

// Cards that are played one after the other against one target.
class QueueStrategyInfo {
public:
    void initStrategy(const std::vector<CardGroupStat>& newCards);
    void initTaget(std::int32_t bestTargetIdx, const FPVec3& bestTargetPos, Fix64 bestScore);
    void initDeployInfo(std::int32_t pz, std::int32_t ah, bool pickRndPath);
    const CardGroupStat* getCurrentCard() const; // null when there is none; ask hasNext() first
    bool hasNext() const { return currentCardIndx >= 0 && currentCardIndx < static_cast<std::int32_t>(cards.size()); }
    void nextCard(); // after the last one the queue is empty
    void reset();
    QueueStrategyInfo clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const QueueStrategyInfo* v, bool write);

    std::int32_t currentCardIndx = -1;
    std::vector<CardGroupStat> cards;
    std::int32_t slotIndx = -1;
    Fix64 elapsedTime; // on the current card
    Fix64 energy;      // that it needs
    std::int32_t targetIdx = -1;
    FPVec3 targetPos, nextDeployPos;
    Fix64 score;
    std::int32_t pathZone = -1;
    std::int32_t persistentPathZone = -1; // for the whole queue
    std::int32_t areaHint = -1;
    bool pickRandomPath = false;
};

// The best choice so far.
class BestTargetInfo {
public:
    BestTargetInfo();
    ~BestTargetInfo();
    BestTargetInfo(const BestTargetInfo& other);
    BestTargetInfo& operator=(const BestTargetInfo& other);

    void init(std::int32_t bestSlotIdx, std::int32_t bestSlotClassifyFlags, std::int32_t bestTargetIdx,
              const FPVec3& bestTargetPos, Fix64 bestScore, std::int32_t bestPath, PlaceZone bestZone);
    BestTargetInfo clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BestTargetInfo* v, bool write);

    std::int32_t slotIdx = -1; // of the hand; −1: none
    std::int32_t slotClassifyFlags = 0;
    std::int32_t targetIdx = -1;
    FPVec3 targetPos;
    Fix64 score;
    PlaceZone placeZone = PlaceZone::Attack;
    std::int32_t pathZone = -1;
    std::unique_ptr<DeployZone> deployZone; // may be null
};

class DelayInfo {
public:
    DelayInfo() = default;
    DelayInfo(std::int32_t energy, Fix64 delay, bool isSwitch)
        : _energy(Fix64(energy)), _delay(delay), _is_switch(isSwitch) {}
    DelayInfo(std::int32_t energy, std::int32_t delay, bool isSwitch) : DelayInfo(energy, Fix64(delay), isSwitch) {}
    DelayInfo clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DelayInfo* v, bool write);

    Fix64 _energy, _delay;
    Fix64 _timer;
    bool _is_switch = false;
    bool _is_on = true; // until it has been used
};

// Two loops, one within the other.
class LoopInfo {
public:
    LoopInfo() = default;
    LoopInfo(std::int32_t i_count, std::int32_t j_count) : _i_count(i_count), _j_count(j_count) {}
    LoopInfo clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const LoopInfo* v, bool write);

    std::int32_t _i = 0, _j = 0;
    std::int32_t _i_count = 0, _j_count = 0;
};

} // namespace ZOLBattle
