// How a computer player decides, frame by frame, which card to play and where. Its choices are part of the simulation.
#pragma once

#include "battle/ai/BotType.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "defs/DataDefs.h"

#include <memory>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleDef;
class BattlePlayer;
class BattleSim;
class BattleState;

class BattleBotStrat {
public:
    using BotType = ZOLBattle::BotType;

    virtual ~BattleBotStrat() = default;

    virtual BotType getTypeID() const = 0;
    virtual std::unique_ptr<BattleBotStrat> clone() const = 0;
    virtual void init(const BattlePlayer&) {}
    virtual void reset(BattleSim&, const BattleDef&, DataSet&, std::int32_t /*setupWave*/) {} // for each wave
    virtual void update(BattleSim&, BattleState&) {}
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotStrat* v, bool write); // `v` may be null
};

// Plays any card near its own edge of the field every few seconds.
class BattleBotStratRandom final : public BattleBotStrat {
public:
    BotType getTypeID() const override { return BotType::Random; }
    std::unique_ptr<BattleBotStrat> clone() const override { return std::make_unique<BattleBotStratRandom>(*this); }
    void init(const BattlePlayer& playerInfo) override;
    void update(BattleSim& sim, BattleState& bstate) override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotStratRandom* v, bool write);

    bool _isAttacker = false;
    Fix64 _testCardPlaceTime{2};        // seconds until the next attempt
    std::int32_t _testCardSlotIdx = -1; // among the cards in the hand, to be tried again; −1: any

private:
    bool place(BattleState& bstate, std::int32_t slotIdx) const;
};

} // namespace ZOLBattle
