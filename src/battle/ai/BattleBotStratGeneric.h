// An opponent that needs no behaviour tree. Twice a second it defends against who has come too close, helps its own
// troops, or goes on with an attack of several cards.
#pragma once

#include "battle/ai/BattleBotStrat.h"
#include "battle/ai/BattleBotUtils.h"

#include <string>

namespace ZOLBattle {

class BattleBotStratGeneric final : public BattleBotStrat {
public:
    enum class PlanType : std::int32_t { Init = 0, Default = 1, WaitOp = 2 };

    BotType getTypeID() const override { return BotType::Generic; }
    std::unique_ptr<BattleBotStrat> clone() const override { return std::make_unique<BattleBotStratGeneric>(*this); }
    void init(const BattlePlayer& playerInfo) override;
    void update(BattleSim& sim, BattleState& bstate) override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotStratGeneric* v, bool write);

    bool _isAttacker = false;
    Fix64 _updateFreq; // seconds to the next decision
    PlanType _curPlan = PlanType::WaitOp;
    Fix64 _planTime; // left to wait for the other side's first move
    // The running attack; empty: none.
    std::vector<CardGroupStat> _curStratCardList;
    Fix64 _curStratTime; // since its last card
    std::int32_t _curStratIdx = 0;
    std::int32_t _curStratTgtUnitId = 0;
    Fix64 _atkStratEnergyThresh{0.9f}; // the share of its cost that must be there before an attack starts

private:
    using Groups = BattleBotUtils::Groups;
    using Cards = BattleBotUtils::Cards;
    // One look at the battlefield and what comes of it.
    struct Decision {
        BattleState& bstate;
        CardDeck& deck;
        Groups targets; // of the others
        Groups own;     // that move
        BestTargetInfo best;
        std::string message; // for the debug log
    };

    void _setPlanType(BattleState& bstate, PlanType t);
    void _updatePlanType_WaitOp(const BattleState& bstate);
    void _updatePlanType_Default(BattleSim& sim, BattleState& bstate);
    void _clearCurAtkStrat();
    bool isStratRunning() const { return !_curStratCardList.empty(); }

    void defend(Decision& decision) const;
    void attack(Decision& decision);
    Fix64 startStrat(Decision& decision, const Cards& cards); // gives the energy to wait for
    static void assist(Decision& decision, const Cards& cards, const TargetGroup& structure);
    void continueStrat(Decision& decision, Fix64 energy);
    void aimStrat(Decision& decision, const CardGroupStat& card);
    void play(BattleSim& sim, Decision& decision);
};

} // namespace ZOLBattle
