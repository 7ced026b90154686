#include "rules/Rewards.h"

#include "core/Json.h"
#include "defs/UnitDefs.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

std::string text(const ObjectRef& o) { return Json::encode(Value(o)); }

// Writes down what happens to it.
struct Notes : RewardedPlayer {
    void note(const std::string& what) { notes.push_back(what); }

    std::int64_t getTeamXP() const override { return 90; }
    void addCurrencies(const CurrencySet& amounts) override {
        note("hardC " + amounts.hardC().ToString() + " teamXP " + amounts.teamXP().ToString());
    }
    void addGearXP(std::int64_t armorXP, std::int64_t) override { note("armor XP " + std::to_string(armorXP)); }
    void addCardXP(const std::string& type, std::int64_t xp) override { note(type + " XP " + std::to_string(xp)); }
    void addVictoryPoints(std::int64_t) override { note("VP"); }
    void addItem(std::string_view name, std::int64_t count, bool ignoreSpace) override {
        note(std::string(name) + " " + std::to_string(count) + (ignoreSpace ? "" : " if there is room"));
    }
    bool addCard(const std::string& type, std::int32_t evolution) override {
        if (type == "owned") return false;
        note("new " + type + " " + std::to_string(evolution));
        return true;
    }
    std::int32_t upgradeCardEvolution(const std::string&, std::int32_t evolution) override {
        note("evolution " + std::to_string(evolution));
        return 1;
    }
    void awardVillagers(const ASObject&) override { note("villagers"); }
    void addArmor(const Gear& piece) override { note("armor " + piece.definition); }
    void addWeapon(const Gear& piece) override {
        note("weapon " + piece.definition + " " + std::to_string(piece.evolution));
    }

    std::vector<std::string> notes;
};

class RewardsTest : public testing::Test {
protected:
    RewardsTest() {
        const auto evolutions = std::make_shared<std::vector<ZOLCore::UnitClassEvolutionDef>>(3);
        for (std::size_t i = 0; i < 3; ++i) (*evolutions)[i].rankUpCost.items->put("tag", static_cast<int>(i) + 1);
        units.evolutionDefs.put("stats", evolutions);
        const auto control = std::make_shared<ZOLCore::UnitClassControlDef>();
        control->baseStatID = "stats";
        for (const char* type : {"owned", "fresh"}) units.controls.put(type, control);

        levels.resize(3);
        for (std::int32_t i = 0; i < 3; ++i) levels[static_cast<std::size_t>(i)].level = i;
        levels[0].xp = 100, levels[1].xp = 200, levels[2].xp = 300;
        levels[1].levelUpCurrencyBonus.put("hardC", 5);
        levels[2].levelUpCurrencyBonus.put("teamXP", 1000);
        levels[0].persistentCurrencyBonus.put("percentage", object(R"({"allXP": 0.5})"));
    }

    std::vector<std::string> apply(const char* reward, const std::vector<std::string>* cards = nullptr) {
        Notes player;
        const ObjectRef json = object(reward);
        reached = applyReward(RewardSet(json.get()), cards, player, levels, units).size();
        return player.notes;
    }

    ZOLCore::UnitDefs units;
    TeamLevel::Levels levels;
    std::size_t reached = 0;
    LogLines log;
};

} // namespace

TEST_F(RewardsTest, LevelsBringGiftsThatRaiseNoFurtherLevel) {
    EXPECT_THAT(apply(R"({"cur": {"teamXP": 110}})"), ElementsAre("hardC 5 teamXP 1110"));
    EXPECT_EQ(reached, 2u);
    EXPECT_THAT(apply(R"({"items": {"wood": 2}})"), ElementsAre("wood 2"));
    EXPECT_EQ(reached, 0u);
}

TEST_F(RewardsTest, OnlyWhatFoughtGainsExperience) {
    const std::vector<std::string> cards = {"a", "b"};
    const char* reward = R"({"cardXP": 7, "armorXP": 3, "caVP": 0})";
    EXPECT_THAT(apply(reward), ElementsAre());
    EXPECT_THAT(apply(reward, &cards), ElementsAre("armor XP 3", "a XP 7", "b XP 7"));
}

TEST_F(RewardsTest, ACardOwnedAlreadyRisesOrBringsItsParts) {
    EXPECT_THAT(apply(R"({"cards": {"fresh": 2}})"), ElementsAre("new fresh 2"));
    EXPECT_THAT(apply(R"({"cards": {"owned": 2}})"), ElementsAre("evolution 2"));
    EXPECT_THAT(apply(R"({"cards": {"owned": 1}})"), ElementsAre("evolution 1", "tag 3 if there is room"));
    EXPECT_THAT(apply(R"({"cards": {"owned": 3, "unknown": 0}})"), ElementsAre());
    EXPECT_EQ(log.takeErrors().size(), 2u);
}

TEST_F(RewardsTest, CardsOwnedAlreadyAreSentAsTheirTags) {
    const struct {
        std::int32_t evolution; // of his own
        const char *items, *cards;
    } cases[] = {{-1, R"({"tag":4})", R"({"owned":1})"},
                 {0, R"({"tag":4})", R"({"owned":1})"}, // his own rises
                 {1, R"({"tag":7})", "{}"},
                 {2, R"({"tag":7})", "{}"}};
    const ObjectRef reward = object(R"({"items": {"tag": 4}, "cards": {"owned": 1}})");
    for (const auto& [evolution, items, cards] : cases) {
        const RewardSet sent = withTagsForCards(
            RewardSet(reward.get()), [&](std::string_view) { return evolution; }, units);
        EXPECT_EQ(text(sent.items), items) << evolution;
        EXPECT_EQ(text(sent.cards), cards) << evolution;
    }
}

TEST_F(RewardsTest, GearIsACountOrARecord) {
    EXPECT_THAT(apply(R"({"armor": {"vest": 2}, "weapons": {"bow": {"count": 1, "evolution": 3}}})"),
                ElementsAre("armor vest", "armor vest", "weapon bow 3"));
}

TEST_F(RewardsTest, SecondPiecesOfGearBecomeParts) {
    OwnedGear gear;
    gear.weapons.cost = [](std::string_view definition, std::int64_t evolution) -> std::optional<CostSet> {
        if (definition == "unknown") return std::nullopt;
        CostSet cost;
        cost.items->put("part", evolution + 1);
        return cost;
    };
    const auto expand = [&](const char* json) {
        const ObjectRef reward = object(json);
        return deterministicExpandRewardSet(RewardSet(reward.get()), 0, levels, gear);
    };
    const auto three = expand(R"({"weapons": {"bow": {"count": 3, "evolution": 1}, "none": {"count": 0}}})");
    EXPECT_EQ(text(three->baseRewardSet.weapons), R"({"bow":{"count":1,"evolution":1}})");
    EXPECT_EQ(text(three->baseRewardSet.items), R"({"part":4})");

    gear.weapons.owned = {"bow", "unknown"};
    EXPECT_EQ(text(expand(R"({"weapons": {"bow": {"count": 1}}})")->baseRewardSet.items), R"({"part":1})");
    EXPECT_EQ(expand(R"({"weapons": {"unknown": {"count": 1}}})")->baseRewardSet.weapons->size(), 1);
    EXPECT_THAT(log.takeErrors(), ElementsAre("could not find weapon def, this will throw on server"));
}

TEST_F(RewardsTest, TheTeamsBonusIsPaidUnlessTheSetForbidsIt) {
    const auto bonusOf = [&](const char* json) {
        const ObjectRef reward = object(json);
        return deterministicExpandRewardSet(RewardSet(reward.get()), 0, levels, {})->bonusRewardSet.cardXP;
    };
    EXPECT_EQ(bonusOf(R"({"cardXP": 10})"), 5);
    EXPECT_EQ(bonusOf(R"({"cardXP": 10, "expandTeam": false})"), 0);
    const ObjectRef drawn = object(R"({"tables": {"crate": 1}})");
    EXPECT_FALSE(deterministicExpandRewardSet(RewardSet(drawn.get()), 0, levels, {}));
    EXPECT_EQ(log.takeErrors().size(), 1u);
}
