// How computer players read the battlefield, choose cards and find places for them. Nothing here changes the battle.
#pragma once

#include "battle/ai/BotRecords.h"
#include "battle/ai/BotType.h"
#include "battle/ai/BuildingDeployLocation.h"
#include "battle/ai/TargetGroup.h"
#include "core/FPVec2.h"
#include "defs/BattleScenario.h"

#include <functional>
#include <optional>
#include <span>

namespace ZOLBattle {

class BattleBotStrat;
class BattleRandom;
class CardDeck;

class BattleBotUtils {
public:
    using Groups = std::vector<TargetGroup>;
    using Cards = std::vector<CardGroupStat>;
    using MissionType = BattleScenario::MissionType;

    static std::unique_ptr<BattleBotStrat> createBotStrat(BotType aiType); // null when there is no such strategy

    // ---- the battlefield (BotAnalysis.cpp)
    // Units that aren't of the side given, where they stand together in one group. Structures stay alone.
    static Groups findTargetGroups(const BattleState& bstate, bool isAttacker, bool noStructures,
                                   bool& hasDynamicUnits);
    // The hand, then so many cards of the queue.
    static Cards calcCardGroupStats(BattleState& bstate, const CardDeck& cardDeck, std::int32_t maxPendingCards);
    // How far the foremost group has come towards this side's edge, 0 to 1. Also tells which; −1: none.
    static Fix64 calcDefScore(const BattleState& bstate, bool isAttacker, const Groups& tgtGroups,
                              std::int32_t& bestDefTargetIdx);
    // How useful the unit is against the group against which it does best, of those that `counts` lets through.
    static Fix64 calcUnitDefScore(const BattleState& bstate, const BattleUnit& battleUnit, const Groups& tgtGroups,
                                  std::int32_t& bestDefTargetIdx,
                                  const std::function<bool(const TargetGroup&)>& counts = {});
    static Fix64 calculateAttackUtility(const BattleState& bstate, Fix64 my_dps, Fix64 my_atk, Fix64 other_hp,
                                        std::int32_t my_class, std::int32_t other_category);
    static Fix64 calculateDefenseUtility(const BattleState& bstate, Fix64 my_dps, Fix64 my_atk, Fix64 other_hp,
                                         std::int32_t my_class, std::int32_t other_class);
    // One card for each step, and the energy of all. Nothing when a step finds none.
    static std::optional<Cards> buildStratCardList(const Cards& cardGroups, std::span<const StrategyNode> stratNodes,
                                                   BattleStrategy::StrategyType stratType, Fix64& reqEnergy);
    // The best card for each step against one group. Fails for a card without any weight.
    static std::optional<Cards> buildStratCardList2(const BattleState& bstate, const Cards& cardGroups,
                                                    const Groups& tgtGroups, std::span<const StrategyNode> stratNodes,
                                                    BattleStrategy::StrategyType stratType);
    // The slot, when it is given; else the one that holds the card by now. −1: none.
    static std::int32_t _getValidCardSlotIdx(std::int32_t sIdx, const UnitClassIdentifier& cardID,
                                             const CardDeck& cardDeck);

    struct Assisted {
        const TargetGroup* group = nullptr;
        const TargetGroup* structure = nullptr; // that the group attacks
    };
    // The own group that more cards should follow: the first with these classification flags, else the greatest.
    static Assisted findAssisted(const Groups& own, const Groups& targets, std::int32_t leaders);

    // ---- places (BotPlacement.cpp); x is the column, y the row
    static FPVec2 calcPlacePos(BattleState& bstate, BattleRandom& random, bool isAttacker, const FPVec3& tgtPos,
                               std::int32_t pathZone, PlaceZone placeZone, std::int32_t slotClassifyFlags,
                               const CardDef* placeCard, const Groups& myUnitGroups, const Groups& opUnitGroups,
                               MissionType mission);
    // Outside missions; an area hint stands for a place near the target.
    static FPVec2 strategyPlacePos(BattleState& bstate, bool isAttacker, const FPVec3& tgtPos, std::int32_t pathZone,
                                   PlaceZone placeZone, std::int32_t slotClassifyFlags, const CardDef* placeCard,
                                   const Groups& myUnitGroups, const Groups& opUnitGroups);
    static FPVec2 strategyAttackPos(BattleState& bstate, bool isAttacker, const FPVec3& tgtPos,
                                    std::span<const BuildingDeployLocation> attackZones, PlaceZone placeZone);
    static FPVec2 strategyDefensePos(const BattleState& bstate, bool isAttacker, const FPVec3& tgtPos,
                                     std::int32_t slotClassifyFlags);
};

} // namespace ZOLBattle
