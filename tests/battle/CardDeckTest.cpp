// One side's cards and energy, from the opening hand to heroes and abilities.
#include "battle/sim/CardDeck.h"
#include "battle/sim/BattleSim.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"
#include "tests/battle/Field.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// A hand of four, a new card every 300 frames, energy from 2 to 10 and bonuses up to 14. A card named "a5" costs 5.
struct DeckField : Field {
    DeckField() {
        DataSet& data = *state._dataSet;
        data.cardDefs = std::make_shared<CardDefs>();
        data.cardDefs->maxCards = 4;
        data.cardDefs->maxDeckSize = 8;
        data.cardDefs->newCardGenFrames = 300;
        data.cardDefs->cardDropDebtCost = Fix64(3);
        mode->atkCardResParams.resStart = Fix64(2);
        mode->atkCardResParams.resInitMax = Fix64(10);
        mode->atkCardResParams.resMax = Fix64(14);
        mode->atkCardResParams.resRatePerFrame = Fix64::Half;
        state._curBattleMode = mode;
    }
    CardDef& card(const char* name) {
        auto& def = cards[name];
        if (!def) {
            def = std::make_shared<CardDef>();
            def->id = UnitClassIdentifier(name);
            def->cost = Fix64(name[1] - '0');
            def->units = {name};
            def->cnt = {1};
            state._dataSet->cardDefCache.store(def->id, def);
            state._dataSet->unitClassCache.store(def->id, soldier(name));
        }
        return *def;
    }
    void begin(const std::vector<const char*>& names, const std::vector<std::string>* hand = nullptr) {
        std::vector<UnitClassIdentifier> ids;
        for (const char* name : names) ids.push_back(card(name).id);
        BattleSim sim(state._dataSet);
        deck.init(sim, &state, true, ids, 0, 0, hand);
    }
    std::string hand() const {
        std::string text;
        for (const SlotCard& slot : deck._curCards) text += slot.card ? slot.card->id.baseType.str() + " " : "- ";
        return text;
    }
    int slotOf(std::string_view name) const {
        for (int i = 0; i < 4; ++i) {
            if (deck._curCards[static_cast<std::size_t>(i)].card &&
                deck._curCards[static_cast<std::size_t>(i)].card->id.baseType == name)
                return i;
        }
        return -1;
    }
    bool use(std::string_view name, int unit = 0) {
        const SlotCard* slot = deck.getSlotCard(slotOf(name));
        return slot && deck.useCard(state, {}, slot->instanceID, state._curFrame, unit, false);
    }
    void update(int frames) {
        for (; frames > 0; --frames) {
            deck.update(state);
            state._curFrame++;
        }
    }

    std::shared_ptr<BattleMode> mode = std::make_shared<BattleMode>();
    std::map<std::string, std::shared_ptr<CardDef>> cards;
    CardDeck& deck = *state._atkDeck;
};

const std::vector<const char*> kEight = {"a1", "b2", "c3", "d4", "e5", "f6", "g7", "h8"};

} // namespace

TEST(CardDeck, DealsTheSameHandInEveryWave) {
    DeckField field;
    field.begin(kEight);
    const std::string first = field.hand();
    EXPECT_EQ(first.find('-'), std::string::npos);
    EXPECT_EQ(field.deck.peekNextCards().size(), 4u);
    field.update(3);
    field.begin(kEight);
    EXPECT_EQ(field.hand(), first);
    EXPECT_EQ(field.deck._curCards[0].instanceID, 4); // ids go on

    const std::vector<std::string> wanted = {"h8", "nobody", "b2", "a1", "c3"}; // of which four names count
    field.begin(kEight, &wanted);
    EXPECT_EQ(field.hand().substr(0, 9), "h8 b2 a1 ");
    field.begin({"a1", "b2"});
    EXPECT_EQ(field.hand().substr(6), "- - ");
    EXPECT_EQ(field.deck.getNumSetCards(), 2);
}

TEST(CardDeck, EnergyGrowsAndIsSpentOnCredit) {
    DeckField field;
    field.mode->atkCardResParams.resRampFrame = {4, 6};
    field.mode->atkCardResParams.resRampRatePerFrame = {Fix64::Zero, Fix64::One};
    const std::vector<std::string> hand = {"e5", "f6", "c3", "a1"};
    field.begin(kEight, &hand);
    EXPECT_FALSE(field.use("f6")); // 2 and 3 on credit
    EXPECT_TRUE(field.use("e5"));
    EXPECT_EQ(field.deck._energy, Fix64(-3));
    EXPECT_EQ(field.deck._useEnergyEventMin, Fix64(2));
    EXPECT_EQ(field.deck._deployStats["e5"], 1);
    field.update(4);
    EXPECT_EQ(field.deck._energy, Fix64(-1));
    field.update(2);
    EXPECT_EQ(field.deck._energy, Fix64(-1)); // the rate is 0 for a while
    field.update(20);
    EXPECT_EQ(field.deck._energy, Fix64(10));
    field.deck.addBonus(Fix64::One, true, 9);
    EXPECT_EQ(field.deck._addEnergyEventFrame, -1);
    field.deck.addBonus(Fix64(9), false, 9);
    EXPECT_EQ(field.deck._energy, Fix64(14));
    EXPECT_EQ(field.deck.getCurMaxEnergy(), Fix64(14));
    field.update(1);
    EXPECT_EQ(field.deck._energy, Fix64(14));
}

TEST(CardDeck, DealsWhenThePeriodEnds) {
    DeckField field;
    const std::vector<std::string> hand = {"a1", "b2", "c3", "d4"};
    field.begin(kEight, &hand);
    const std::string next = field.deck.peekNextRandCard()->id.baseType.str();
    field.update(260); // the countdown runs with a full hand, too
    ASSERT_TRUE(field.use("b2"));
    field.update(39);
    EXPECT_EQ(field.hand(), "a1 - c3 d4 ");
    field.update(1);
    EXPECT_EQ(field.hand(), "a1 " + next + " c3 d4 ");
    EXPECT_EQ(field.deck.peekNextCards().back()->id.baseType, "b2");

    field.begin({"a1", "b2", "c3"});
    field.update(400); // all are in the hand: it stands still
    ASSERT_TRUE(field.use("a1"));
    field.update(299);
    EXPECT_EQ(field.slotOf("a1"), -1);
    field.update(1);
    EXPECT_GE(field.slotOf("a1"), 0);
}

TEST(CardDeck, HeroesWaitAsideUntilTheyAreDead) {
    DeckField field;
    field.card("h1").classifyFlags = UnitClass::kClassifyFlag_IsVantor;
    field.begin({"h1", "a1"});
    const int instance = field.deck.getSlotCard(field.slotOf("h1"))->instanceID;
    ASSERT_TRUE(field.use("h1"));
    field.update(400);
    EXPECT_EQ(field.slotOf("h1"), -1);
    EXPECT_EQ(field.deck._numDisabledCards, 1);
    BattleUnit& hero = field.add(soldier(), Field::kAttacker, 3, 3);
    field.deck.onCardUnitSpawned(field.state, instance, 0, hero._idkey, {}, false);
    field.update(1);
    EXPECT_EQ(field.deck._numDisabledCards, 1);
    hero._flags |= BattleUnit::Flag_Dead;
    field.update(1);
    EXPECT_EQ(field.deck._numDisabledCards, 0);
    field.update(300);
    EXPECT_GE(field.slotOf("h1"), 0);
}

TEST(SlotCard, BecomesTheAbilityOfItsUnit) {
    DeckField field;
    CardDef& parent = field.card("p1");
    parent.isReactivateParent = true;
    parent.reactivateCardID = "x2";
    parent.reactivateCharges = 2;
    parent.reactivateFirstDelay = Fix64::One;
    parent.reactivateDelay = Fix64(2);
    field.card("x2");
    field.mode->atkCardResParams.resStart = Fix64(10);
    field.begin({"p1", "a1"});
    BattleUnit& unit = field.add(soldier(), Field::kAttacker, 3, 3);
    const int slot = field.slotOf("p1"), instance = field.deck.getSlotCard(slot)->instanceID;

    ASSERT_TRUE(field.use("p1", unit._idkey));
    SlotCard& ability = *field.deck.getSlotCard(slot);
    EXPECT_TRUE(ability.isReactivationCard());
    EXPECT_NE(ability.instanceID, instance);
    EXPECT_FALSE(field.use("x2"));
    field.update(60);
    EXPECT_TRUE(field.use("x2"));
    EXPECT_EQ(ability.chargeCount, 1);
    EXPECT_EQ(ability.getMaxReactivateDelay(), Fix64(2));

    SlotCard copy;
    copy.deserialize(*ability.serialize(), *field.state._dataSet);
    EXPECT_EQ(streamOf(copy).toArray(), streamOf(ability).toArray());
    const auto other = field.deck.clone();
    EXPECT_EQ(streamOf(*other).toArray(), streamOf(field.deck).toArray());
    ByteArray a = streamOf(*other), b = streamOf(field.deck);
    CardDeck::WriteVerifyBytes(a, &b, nullptr, false);
    EXPECT_EQ(a.UnreadLen(), 0);

    unit._flags |= BattleUnit::Flag_Dead;
    field.update(1);
    EXPECT_TRUE(ability.empty());
    EXPECT_EQ(field.deck.peekNextCards().back()->id.baseType, "p1");
}

TEST(SlotCard, ShowsARefusedCardAgain) {
    DeckField field;
    field.begin({"h9"});
    SlotCard& slot = *field.deck.getSlotCard(0);
    slot.pendingDeploy = true;
    const ByteArray waiting = streamOf(slot);
    EXPECT_FALSE(field.use("h9"));
    EXPECT_FALSE(slot.pendingDeploy);
    EXPECT_EQ(streamOf(slot).toArray(), waiting.toArray());

    EXPECT_EQ(slot.getAddDeployDelay(field.deck), Fix64(7) * (BattleTiming::kFrameTime / Fix64::Half));
    field.deck._energy = Fix64(10);
    EXPECT_EQ(slot.getAddDeployDelay(field.deck), Fix64::Zero);
}

// ---- cards become units

TEST(BattleState, PlacesTheUnitsOfACard) {
    DeckField field;
    BattleState& state = field.state;
    state._syncPVP = true; // variants stay as they are
    CardDef& pair = field.card("q2");
    pair.units = {"q2", "r1"};
    pair.cnt = {2, 1};
    field.card("r1");
    field.begin({"q2", "a1"});
    const SlotCard slot = *field.deck.getSlotCard(field.slotOf("q2"));

    EXPECT_TRUE(state.placeSquad(field.slotOf("q2"), Fix64(10), Fix64(3), true, 0, true, {}));
    EXPECT_FALSE(state.placeSquad(field.slotOf("q2"), Fix64(10), Fix64(3), true, 0, true, {})); // waits already
    state.placeCard(slot.instanceID, slot.card, -1, 0, true, {Fix64(10.75f), Fix64(3.2f)}, {}, true);
    const auto& units = field.factory.getUnits();
    ASSERT_EQ(units.size(), 3u);
    EXPECT_EQ(units[0]->_squadID, units[2]->_squadID);
    EXPECT_EQ(units[2]->_unitClass->id.baseType, "r1");
    EXPECT_EQ(static_cast<int>(units[2]->_pos.x), 10);
    EXPECT_EQ(static_cast<int>(units[2]->_pos.z), 3);
    EXPECT_EQ(field.deck._energy, Fix64::Zero);

    state._verify = true; // paid already: the squad comes, but the frame is noted
    state.placeCard(slot.instanceID, slot.card, -1, 0, true, {Fix64(5), Fix64(5)}, {}, true);
    EXPECT_EQ(units.size(), 6u);
    EXPECT_EQ(state._useCardVerifyFailFrame, 0);
    state.placeCard(77, nullptr, -1, 0, true, {}, {}, true); // a card of newer data
    EXPECT_EQ(units.size(), 6u);
    EXPECT_EQ(state._events._nextUnitEventFlags & 3, BattleEvents::kUnitEvent_AttackUnitsDropped);
}
