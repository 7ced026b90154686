// Each step of a card by the rows below: two levels for each of two evolutions, three rarities, two components.
#include "rules/CardRules.h"

#include "core/Json.h"
#include "defs/UnitDefs.h"

#include <gtest/gtest.h>

using namespace ZOL;

namespace {

constexpr const char* kData = R"({
  "common": {"values": {"maxEvos": 3, "maxRarity": 3}},
  "control": {"guard": {"isCard": true, "baseStatID": "guard", "levelsID": "troop", "raritiesID": "troop",
                        "components": ["vest", "club"]},
              "scout": {"isCard": true, "baseStatID": "guard", "summonEvolution": 1},
              "wall":  {"baseStatID": "guard"}},
  "battleunits": {"guard": [{"maxLevel": 2, "vehicleXP": 5, "rankUpCost": {"cur": {"caSoftC": 200}}},
                            {"maxLevel": 4, "vehicleXP": 7, "rankUpCost": {"cur": {"caSoftC": 300}}}]},
  "static": {},
  "levels": {"troop": [{"xp": 100}, {"xp": 260}, {"xp": 520}, {"xp": 900}]},
  "rarities": {"troop": [{}, {"promotionCost": {"cur": {"caSoftC": 400}}, "vehicleXP": 9}, {}]},
  "components": {"vest": [{"unlockLevel": 1}, {"unlockLevel": 2, "cost": {"cur": {"caSoftC": 50}}}],
                 "club": [{}, {}]}})";

class CardRulesTest : public testing::Test {
protected:
    CardRulesTest() { units.setFromJSONObject(*Json::decode(kData).object()); }

    static std::int64_t price(const CardStep& step) { return step.cost.cur.caSoftC().val; }
    static CardProgress card(std::int64_t xp, std::int32_t rarity, std::int32_t vest, std::int32_t club) {
        CardProgress progress{.xp = xp, .rarity = rarity};
        progress.components.put("vest", {vest});
        progress.components.put("club", {club});
        return progress;
    }

    ZOLCore::UnitDefs units;
};

} // namespace

TEST_F(CardRulesTest, ANewCardCostsAllEvolutionsUpToItsFirst) {
    const CardStep guard = CardRules::purchase(units, "guard", nullptr);
    EXPECT_TRUE(guard.isAllowed);
    EXPECT_EQ(price(guard), 200);
    EXPECT_EQ(guard.vehicleXP, 5);
    const CardStep scout = CardRules::purchase(units, "scout", nullptr);
    EXPECT_EQ(price(scout), 500);
    EXPECT_EQ(scout.vehicleXP, 12);
    EXPECT_EQ(scout.after.evo, 1);

    const CardProgress owned;
    EXPECT_EQ(CardRules::purchase(units, "guard", &owned).refusal, "guard already owned");
    EXPECT_FALSE(CardRules::purchase(units, "wall", nullptr).isAllowed);
    EXPECT_FALSE(CardRules::purchase(units, "nobody", nullptr).isAllowed);
}

TEST_F(CardRulesTest, ANewEvolutionBeginsAtTheLastLevelOfTheFormerOne) {
    const CardProgress strong = card(5000, 0, 0, 0);
    const CardStep step = CardRules::rankUp(units, "guard", &strong);
    EXPECT_TRUE(step.isAllowed);
    EXPECT_EQ(price(step), 300);
    EXPECT_EQ(step.vehicleXP, 7);
    EXPECT_EQ(step.after.evo, 1);
    EXPECT_EQ(step.after.xp, 260); // of the level before the first evolution's last
    EXPECT_FALSE(CardRules::rankUp(units, "guard", &step.after).isAllowed);
    EXPECT_FALSE(CardRules::rankUp(units, "guard", nullptr).isAllowed);
}

TEST_F(CardRulesTest, ARarityNeedsAllComponentsAtItsLevel) {
    const CardProgress ready = card(0, 0, 1, 1), half = card(0, 0, 1, 0), last = card(0, 2, 3, 3);
    const CardStep step = CardRules::promote(units, "guard", &ready);
    EXPECT_TRUE(step.isAllowed);
    EXPECT_EQ(price(step), 400);
    EXPECT_EQ(step.vehicleXP, 9);
    EXPECT_EQ(step.after.rarity, 1);
    EXPECT_EQ(CardRules::promote(units, "guard", &half).refusal, "Not all components have been leveled up!");
    EXPECT_FALSE(CardRules::promote(units, "guard", &last).isAllowed);
    EXPECT_FALSE(CardRules::promote(units, "scout", &ready).isAllowed); // has none
    const CardProgress bare;
    EXPECT_FALSE(CardRules::promote(units, "guard", &bare).isAllowed);
}

TEST_F(CardRulesTest, AComponentWaitsForItsLevelAndTheRarity) {
    const CardProgress young = card(99, 0, 0, 0), grown = card(100, 0, 0, 0), done = card(100, 0, 1, 0);
    EXPECT_FALSE(CardRules::levelUpComponent(units, "guard", &young, "vest").isAllowed);
    const CardStep step = CardRules::levelUpComponent(units, "guard", &grown, "vest");
    EXPECT_TRUE(step.isAllowed);
    EXPECT_EQ(price(step), 50);
    EXPECT_EQ(step.after.components["vest"].level, 1);
    EXPECT_EQ(step.after.components["club"].level, 0);
    EXPECT_FALSE(CardRules::levelUpComponent(units, "guard", &done, "vest").isAllowed);
    EXPECT_FALSE(CardRules::levelUpComponent(units, "guard", &grown, "boots").isAllowed);
    const CardProgress promoted = card(5000, 1, 1, 1);
    EXPECT_FALSE(CardRules::levelUpComponent(units, "guard", &promoted, "vest").isAllowed); // there is no third row
}

TEST_F(CardRulesTest, RecordsKeepWhatTheyHold) {
    const ObjectRef record =
        Json::decode(R"({"xp": 7, "evo": 1, "comp": {"vest": {"level": 2}, "boots": {}}})").object();
    const CardProgress progress = CardProgress::read(*record);
    EXPECT_EQ(progress.components.size(), 1u);
    const ObjectRef again = ASObject::make();
    progress.write(*again);
    EXPECT_EQ(Json::encode(Value(again)), R"({"xp":7,"evo":1,"rarity":0,"comp":{"vest":{"level":2}}})");
}
