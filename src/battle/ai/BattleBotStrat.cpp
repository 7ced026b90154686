/*
 * Makes the strategy object for a bot type, routes state records to the class behind that type,
 * and runs the random strategy. BattleBotStratRandom counts a timer down each frame, picks a card
 * from its side's deck and asks the battle to place it near its own edge. When the placement
 * fails, the timer stays run out and the card is remembered, so the same one is tried again in the
 * next frame.
 */
#include "battle/ai/BattleBotStrat.h"

#include "battle/ai/BattleBotBTree.h"
#include "battle/ai/BattleBotStratGeneric.h"
#include "battle/ai/BattleBotUtils.h"
#include "battle/sim/BattleRunParams.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/BattleDefs.h"

namespace ZOLBattle {

std::unique_ptr<BattleBotStrat> BattleBotUtils::createBotStrat(BotType aiType) {
    switch (aiType) {
    case BotType::BTree: return std::make_unique<BattleBotBTree>();
    case BotType::Generic: return std::make_unique<BattleBotStratGeneric>();
    case BotType::Random: return std::make_unique<BattleBotStratRandom>();
    default: return nullptr;
    }
}

void BattleBotStrat::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotStrat* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    // The type goes into the record ahead of the fields, and the value that comes back picks the
    // branch. A new BotType therefore needs a case here as well as in createBotStrat. When
    // writing, a null strategy counts as None and no fields follow.
    switch (verify.value(write && v ? v->getTypeID() : BotType::None)) {
    case BotType::BTree: BattleBotBTree::WriteVerifyBytes(b1, b2, static_cast<const BattleBotBTree*>(v), write); break;
    case BotType::Generic:
        BattleBotStratGeneric::WriteVerifyBytes(b1, b2, static_cast<const BattleBotStratGeneric*>(v), write);
        break;
    case BotType::Random:
        BattleBotStratRandom::WriteVerifyBytes(b1, b2, static_cast<const BattleBotStratRandom*>(v), write);
        break;
    default: break;
    }
}

void BattleBotStratRandom::init(const BattlePlayer& playerInfo) { _isAttacker = playerInfo._isAttacker; }

void BattleBotStratRandom::update(BattleSim&, BattleState& bstate) {
    static constexpr std::size_t kMaxUnits = 200;
    _testCardPlaceTime -= BattleDefs::kFrameTime;
    if (_testCardPlaceTime >= Fix64::Zero || bstate._unitFactory->getUnits().size() >= kMaxUnits) return;
    const CardDeck& deck = _isAttacker ? *bstate._atkDeck : *bstate._opDeck;
    const std::int32_t cards = deck.getNumSetCards();
    if (cards < 1) return;
    const std::int32_t chosen = _testCardSlotIdx >= 0 ? _testCardSlotIdx : bstate._random.nextInt(cards);

    std::int32_t filled = 0;
    for (std::size_t slot = 0; slot < deck._curCards.size(); ++slot) {
        // `chosen` counts filled slots only. With the slots empty, A, B and `chosen` 1, the empty
        // slot isn't counted, A is 0 and B is 1, so slot 2 is played.
        if (deck._curCards[slot].empty() || filled++ != chosen) continue;
        if (place(bstate, static_cast<std::int32_t>(slot))) {
            // A random fraction of 0.5 gives 4.5 seconds until the next card.
            _testCardPlaceTime = Fix64::Three * bstate._random.nextFPFloat() + Fix64::Three;
            _testCardSlotIdx = -1;
        } else {
            _testCardSlotIdx = chosen;
        }
        return;
    }
}

// Into a band of two cells, one cell from the side's edge.
bool BattleBotStratRandom::place(BattleState& bstate, std::int32_t slotIdx) const {
    const Fix64 x = bstate._random.nextFPFloat() * (bstate._fpGridSizeX - Fix64::One);
    const Fix64 depth = bstate._random.nextFPFloat() * Fix64::Two;
    // On a field 32 rows high, a depth of 0.5 gives row 1.5 for the attacker and 30.5 for the
    // other side.
    const Fix64 y = _isAttacker ? Fix64::One + depth : bstate._fpGridSizeY - Fix64::One - depth;
    return bstate.placeSquad(slotIdx, x, y, _isAttacker, _isAttacker ? 0 : 1, true, Fix64::Zero);
}

void BattleBotStratRandom::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotStratRandom* v, bool write) {
    using R = BattleBotStratRandom;
    VerifyRecord(b1, b2, v, write).fields<&R::_isAttacker, &R::_testCardPlaceTime, &R::_testCardSlotIdx>();
}

} // namespace ZOLBattle
