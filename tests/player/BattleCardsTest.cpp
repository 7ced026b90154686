#include "player/BattleCards.h"

#include "core/Json.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/BattleUserStore.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "tests/LogLines.h"
#include "tests/defs/GameData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

class BattleCardsTest : public testing::Test {
protected:
    BattleCardsTest() {
        const ObjectRef units = gamedata::json("zo_units.jsn");
        DataDefs::reset();
        DataDefs::data()->unitDefs = std::make_shared<ZOLCore::UnitDefs>();
        DataDefs::data()->unitDefs->setFromJSONObject(*units);
        UserManager::user = std::make_shared<User>();
        UserManager::user->battleCards = owned;
        cards.setFromJsonObj(Json::decode(R"({"guard": {"xp": 0, "comp": {"vest": {"level": 2}, "boots": {}}},
                                              "scout": {"evo": 1}})")
                                 .object()
                                 .get(),
                             store);
    }
    ~BattleCardsTest() override {
        UserManager::user = nullptr;
        DataDefs::reset();
    }

    ObjectRef store = Json::decode(R"({"deck1": ["guard", "nothing", "warden"]})").as<ObjectRef>();
    const std::shared_ptr<BattleCards> owned = std::make_shared<BattleCards>();
    BattleCards& cards = *owned;
};

std::vector<std::string> typesOf(const BattleCards::Deck& deck) {
    std::vector<std::string> types;
    for (const auto& card : deck) types.push_back(card->id.baseType.str());
    return types;
}

} // namespace

TEST_F(BattleCardsTest, DecksHoldEachCardOnce) {
    EXPECT_EQ(cards.getCurrentDeckID(), 0);
    EXPECT_THAT(typesOf(cards.getDeckCards(1)), ElementsAre("guard", "warden")); // also what he doesn't own
    EXPECT_TRUE(cards.getDeckCards(-1).empty());
    EXPECT_TRUE(cards.getDeckCards(4).empty());

    cards.loadDeck(1);
    cards.addCardToDeck(cards.deckCards[0]);
    cards.saveDeck(4, false, false);
    EXPECT_EQ(cards.deckCards.size(), 3u);
    cards.saveDeck(2, false, false);
    EXPECT_EQ(Json::encode(store->get("deck2")), R"(["guard","warden"])");
    EXPECT_EQ(cards.getCurrentDeckID(), 2);
    EXPECT_GT(cards.avgEnergy(2), 0);
    EXPECT_EQ(cards.avgEnergy(3), 0);
}

// The city is defended at once, without another look at the deck.
TEST_F(BattleCardsTest, CardsFightWithAllThatTheyHaveLearnt) {
    cards.loadDeck(1);
    cards.upgradeCardEvolution("guard", 1);
    EXPECT_THAT(cards.getDeckCardIDs(), ElementsAre(*cards.getUserCardIdentifier("guard"), cards.deckCards[1]->id));
}

TEST_F(BattleCardsTest, EvolutionsOnlyRise) {
    EXPECT_FALSE(cards.addCard("guard", 2));
    EXPECT_EQ(cards.upgradeCardEvolution("scout", 0), 1);
    EXPECT_EQ(cards.upgradeCardEvolution("scout", 2), 1);
    EXPECT_EQ(cards.getUserCardData("scout")->evo(), 2);
    EXPECT_EQ(cards.upgradeCardEvolution("warden", 2), -1);
    const auto guard = cards.getUserCardIdentifier("guard");
    EXPECT_EQ(guard->components->size(), 1);
    EXPECT_EQ((*guard->components)["vest"], 2);
}

TEST_F(BattleCardsTest, LevelsOfCardsMoveTheVehicleOn) {
    std::vector<int> shown;
    BattleCards::showVehicleLevel = [&](std::int32_t from, std::int32_t to) { shown = {from, to}; };
    const ZOLCore::UnitDefs& units = DataDefs::units();
    const std::int64_t enough = units.getUnitLevelDef("guard", 1)->xp;
    cards.addCardXP("guard", enough, 0);
    EXPECT_EQ(cards.getUserCardData("guard")->level(), 2);
    EXPECT_EQ(CardStatManager::xpProgressNextLevel(*cards.getUserCardData("guard")->def()), 0); // its bar begins anew
    const std::int64_t gained =
        units.getUnitLevelDef("guard", 0)->vehicleXP + units.getUnitLevelDef("guard", 1)->vehicleXP;
    EXPECT_EQ(UserManager::user->battleUserStore->battleVehicleXP, gained);
    EXPECT_EQ(UserManager::user->caMetaScore, gained);
    shown.clear();
    cards.addVehicleXP(1'000'000'000, 0);
    EXPECT_EQ(shown[0], 0);
    EXPECT_GT(shown[1], 0);

    LogLines log;
    cards.addCardXP("warden", 5, 0);
    EXPECT_THAT(log.takeErrors(), ElementsAre("cannot add xp to card `warden` which user does not own"));
    BattleCards::showVehicleLevel = nullptr;
}

TEST(BattleUserStore, CountsVictoryPointsForEachEvent) {
    BattleUserStore store;
    store.setFromJsonObj(*Json::decode(R"({"vehXP": 7, "chmon": 1, "ei_duel": {"stime": 5, "VP": 30}})").object());
    EXPECT_EQ(store.battleVehicleXP, 7);
    EXPECT_TRUE(store.chmon);
    PVPEventInfo duel;
    duel.setFromObject(Json::decode(R"({"id": "duel", "startTime": 5, "endTime": 9})").object().get());
    store.incrVP(10, &duel, nullptr, nullptr);
    EXPECT_EQ(store.getEventStat("duel", false, nullptr)->VP, 40);
    EXPECT_EQ(store.getEventStat(BattleUserStore::kGlobalStatID, false, nullptr)->VP, 10);
    duel.startTime = 6; // the next one begins from nothing
    store.incrVP(10, &duel, nullptr, nullptr);
    EXPECT_EQ(store.getEventStat("duel", false, nullptr)->VP, 10);
    store.incrVP(10, &duel, nullptr,
                 Json::decode(R"({"caVPRes": {"ei_duel": {"stime": 6, "VP": 99}}})").object().get());
    EXPECT_EQ(store.getEventStat("duel", false, nullptr)->VP, 99);
    EXPECT_EQ(store.getEventStat("unknown", false, nullptr), nullptr);
}

TEST_F(BattleCardsTest, AMissionsPowerIsGivenOrThatOfItsDeck) {
    ZOLCore::DataSet& data = *DataDefs::data();
    data.battleDefs = std::make_shared<ZOLCore::BattleDefs>();
    data.cardDefs = std::make_shared<ZOLCore::CardDefs>();
    const auto scenario = std::make_shared<ZOLCore::BattleScenario>();
    scenario->aiDeck = Text("dead");
    data.battleDefs->battleScenarios.put("s", scenario);
    const auto deck = std::make_shared<ZOLCore::CardDeckDef>();
    deck->cardsList = {ZOLCore::UnitClassIdentifier(Text("guard")), ZOLCore::UnitClassIdentifier(Text("nobody"))};
    data.cardDefs->cardDeckDefsMap.put("dead", deck);
    const auto guard = data.unitDefs->getCardDef(deck->cardsList[0], data);

    ZOLCore::BattleCampaignDef mission;
    const auto power = [&](const char* opLevels) {
        mission.opLevels = Json::decode(opLevels).as<ArrayRef>();
        return CardStatManager::getCampaignAIDeckPower(mission);
    };
    const auto atLevel = [&](int level) { return CardStatManager::getCardRating(*guard, level, 0, 0, true) - 1; };
    EXPECT_EQ(power("[]"), 0); // no scenario
    mission.scenario = Text("s");
    EXPECT_EQ(power("[]"), atLevel(0));
    EXPECT_EQ(power(R"([{"min": 3, "max": 6}])"), atLevel(4));
    EXPECT_EQ(power(R"([{"min": 5, "types": ["guard"]}])"), atLevel(5));
    EXPECT_EQ(power(R"([{"min": 5, "types": ["scout"]}])"), atLevel(0));
    EXPECT_EQ(power(R"([{"min": 5, "types": ["guard"]}, {"min": 1}])"), atLevel(1)); // one for all decides
    mission.powerCost = 250;
    EXPECT_EQ(power("[]"), 250);
}
