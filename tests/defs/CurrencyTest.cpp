/*
 * Checks the arithmetic on currencies: plain sets, stored records whose energy refills with time,
 * costs that also count items, and team levels derived from XP. Most inputs are written as JSON
 * and built by the helpers below. Time is always passed in as a number of seconds, so refilling
 * can be traced exactly. Tests that expect log output hold a LogLines object while the calls run.
 */
#include "defs/CostSet.h"
#include "defs/CurrencyData.h"
#include "defs/TeamLevel.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;
using testing::IsEmpty;
using Type = CurrencySet::CurrencyType;

namespace {

CurrencySet set(const char* json) { return CurrencySet::createFromObject(object(json).get()); }

CostSet cost(const char* json) { return filled<CostSet>(json); }

// One unit of the army's energy each minute.
CurrencyDef minuteRules() {
    return CurrencyDef::createFromObject(*object(R"({"caEEnergy": {"recoverySeconds": 60}})"));
}

// The maximum is fixed at 10. The stamp is the second from which the current refill period counts,
// with 0 for no running period.
CurrencyData data(std::int64_t energy, std::int64_t stamp) {
    CurrencyData made;
    made.cur.setCurrency(Type::caEEnergy, energy);
    made.cur.setCurrency(Type::caEEnergyMax, 10);
    made.caEEnergy.time = stamp;
    return made;
}

TeamLevel level(const char* json) { return filled<TeamLevel>(json); }

} // namespace

TEST(CurrencySet, HasAnObjectForm) {
    CurrencySet old = set(R"({"softC": 9})");
    // A currency the object doesn't name comes out as 0, the earlier 9 softC included, and 2.5
    // loses its fraction.
    EXPECT_EQ(old.reflectObject(object(R"({"hardC": 5, "cSoftC": 2.5})").get()).ToString(),
              "[5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0, 0]");
    EXPECT_TRUE(CurrencySet::equals(old, CurrencySet::createFromObject(old.toASObject().get())));
    EXPECT_EQ(CurrencySet().toASObject()->size(), 18);
    EXPECT_EQ(CurrencyData().toJSONObject()->size(), 22);
    // These lie just outside the 18 types. Name and amount lookups answer with an empty name and
    // 0, but getCurrency throws.
    for (const int none : {18, -1}) {
        EXPECT_EQ(CurrencySet::getCurrencyTypeName(static_cast<Type>(none)), "");
        EXPECT_EQ(old.fromCurrencyType(static_cast<Type>(none)).val, 0);
        EXPECT_ANY_THROW(old.getCurrency(static_cast<Type>(none)));
    }
}

TEST(CurrencySet, Computes) {
    // The overflow is what the sum of the first two sets has above the third: 30 + 80 - 100 = 10.
    // For hardC, 1 + 1 stays under 9 and gives 0, not -7.
    const CurrencySet overflow = CurrencySet::calcCurrencyOverflow(
        set(R"({"softC": 30, "hardC": 1})"), set(R"({"softC": 80, "hardC": 1})"), set(R"({"softC": 100, "hardC": 9})"));
    EXPECT_TRUE(CurrencySet::equals(overflow, set(R"({"softC": 10})")));
    const struct {
        std::int64_t amount;
        float factor;
        std::int64_t product;
    } cases[] = {{3, 0.5f, 1}, {-27, 0.1f, -2}, {(1 << 24) + 1, 1, 1 << 24}};
    for (const auto& [amount, factor, product] : cases) {
        CurrencySet source;
        source.setCurrency(Type::softC, amount);
        EXPECT_EQ(CurrencySet::multiply(source, factor).softC().val, product) << amount;
    }
    // A whole-number factor picks another overload, so the argument's type matters.
    EXPECT_EQ(CurrencySet::multiply(set(R"({"softC": -4})"), std::int64_t{3}).softC().val, -12);

    // On a tie softC comes before teamXP; otherwise the larger amount decides. With true, softC
    // wins although teamXP is larger. An empty set still answers hardC.
    EXPECT_EQ(set(R"({"softC": 50, "teamXP": 50})").getMainCost(false).type, Type::softC);
    EXPECT_EQ(set(R"({"softC": 50, "teamXP": 60})").getMainCost(false).type, Type::teamXP);
    EXPECT_EQ(set(R"({"softC": 50, "teamXP": 60})").getMainCost(true).type, Type::softC);
    EXPECT_EQ(CurrencySet().getMainCost(false).type, Type::hardC);
}

TEST(CurrencyData, EnergyRefillsByItself) {
    const struct {
        std::int64_t amount, stamp, now, amountNow, stampNow;
    } cases[] = {
        {3, 1000, 1179, 5, 1120}, {3, 1000, 1600, 10, 0}, {3, 1000, 1059, 3, 1000}, {3, 1000, 900, 3, 1000},
        {3, 0, 5000, 10, 0},      {12, 0, 5000, 12, 0},   {10, 7, 5000, 10, 7},
    };
    for (const auto& [amount, stamp, now, amountNow, stampNow] : cases) {
        CurrencyData record = data(amount, stamp);
        // This call also moves the record's stamp, so it has to come before the stamp is read.
        EXPECT_EQ(record.getCurrencySet(minuteRules(), now).caEEnergy().val, amountNow) << now;
        EXPECT_EQ(record.caEEnergyTime(), stampNow) << now;
    }
    EXPECT_EQ(data(3, 1).getCurrencySet(CurrencyDef(), 5000).caEEnergy().val, 3); // it has no rule
}

TEST(CurrencyData, SpendingStartsAPeriod) {
    const CurrencyDef rules = minuteRules();
    const CurrencySet two = set(R"({"caEEnergy": 2})");
    const CurrencyData full = data(10, 0);
    CurrencyData less = CurrencyData::subtract(full, two, rules, 1000);
    // Spending from a full store starts the period at the time of spending. The second purchase,
    // at 1030, finds one running and must not restart it, or the 30 seconds already waited would
    // be lost.
    EXPECT_EQ(less.caEEnergyTime(), 1000);
    less = CurrencyData::subtract(less, two, rules, 1030);
    EXPECT_EQ(less.caEEnergyTime(), 1000);
    // Left are 10 - 2 - 2 = 6, and the minute completed since 1000 adds one. The missing 3 then
    // take 3 * 60 = 180 seconds.
    EXPECT_EQ(less.getCurrencySet(rules, 1060).caEEnergy().val, 7);
    EXPECT_EQ(less.secsToMax(Type::caEEnergy, less.getCurrencySet(rules, 1060), rules, 1060), 180);
    less = CurrencyData::add(less, set(R"({"caEEnergy": 5})"), rules, 1060);
    // Adding 5 to 7 passes the maximum of 10, so no period is left running.
    EXPECT_EQ(less.caEEnergyTime(), 0);
    EXPECT_EQ(full.cur.caEEnergy().val, 10);
    // The static set leaves the refilling energy out, whatever the record holds.
    EXPECT_EQ(less.getStaticCurrencySet().caEEnergy().val, 0);

    CurrencyData above = data(12, 0);
    // Above the maximum the result is negative: 2 units too many at 60 seconds each. For a
    // currency that doesn't refill, -1 means there is no answer.
    EXPECT_EQ(above.secsToMax(Type::caEEnergy, above.cur, rules, 5), -120);
    EXPECT_EQ(above.secsToMax(Type::softC, above.cur, rules, 5), -1);
    LogLines log;
    EXPECT_EQ(CurrencySet::getEnergyMax(Type::hardC, above.cur), -1);
    EXPECT_THAT(log.errors, ElementsAre("Failed to find energy max for hardC"));
}

TEST(CostSet, AddsWholeCounts) {
    CostSet price = cost(R"({"cur": {"softC": 5}, "items": {"scrap": 3}})");
    // The copy is made before adding, to show that the sum doesn't write into an items object both
    // sets might share.
    const CostSet kept = price;
    price.appendCostSet(cost(R"({"cur": {"softC": 1}, "items": {"scrap": 2, "tin": 2.0, "tar": "2", "wood": 1}})"));
    EXPECT_EQ(price.cur.softC().val, 6);
    // Counts that aren't whole numbers are passed over: "tin" is 2.0 and "tar" is a string. "wood"
    // is new and is taken as it is.
    EXPECT_EQ(Json::encode(price.items), R"({"scrap":5,"wood":1})");
    EXPECT_EQ(Json::encode(kept.items), R"({"scrap":3})");
    EXPECT_TRUE(CostSet::isEmpty(CostSet()));
    // Any entry makes a cost non-empty, even one with count 0.
    EXPECT_FALSE(CostSet::isEmpty(cost(R"({"items": {"scrap": 0}})")));
    EXPECT_TRUE(CostSet::isEmpty(cost(R"({"cur": null, "items": null})")));
}

TEST(CostSet, Scales) {
    const CostSet price = cost(R"({"cur": {"softC": 3}, "items": {"a": 3, "b": 5}})");
    const std::pair<CostSet, const char*> cases[] = {
        {CostSet::multiply(price, 0.5f), R"(1 {"a":2,"b":2})"},
        {CostSet::multiply(price, 0.0f), "0 {}"},
        {CostSet::multiply(price, -1.0f), "-3 {}"},
        {CostSet::multiply(price, std::int64_t{3}), R"(9 {"a":9,"b":15})"},
    };
    for (const auto& [scaled, text] : cases) {
        EXPECT_EQ(std::to_string(scaled.cur.softC().val) + ' ' + Json::encode(scaled.items), text);
    }
}

TEST(TeamLevel, FollowsFromXP) {
    // A row's xp is the total at which that row is completed, not where it starts. The functions
    // return pointers into this vector, so it has to outlive them.
    const TeamLevel::Levels rows = {level(R"({"level": 0, "xp": 100})"), level(R"({"level": 1, "xp": 300})"),
                                    level(R"({"level": 2, "xp": 600})")};
    const struct {
        std::int64_t xp;
        int row, previous; // −1: none
        std::int64_t level;
        float progress;
        const char* text;
    } cases[] = {
        {0, 0, -1, 1, 0, "0/100"},       {50, 0, -1, 1, 0.5f, "50/100"}, {100, 1, 0, 2, 0, "0/200"},
        {150, 1, 0, 2, 0.25f, "50/200"}, {600, 2, 2, 3, 1, "300/300"},   {5000, 2, 2, 3, 1, "300/300"},
    };
    for (const auto& [xp, row, previous, shownLevel, progress, text] : cases) {
        EXPECT_EQ(TeamLevel::getTeamLevel(xp, rows), &rows[std::size_t(row)]) << xp;
        EXPECT_EQ(TeamLevel::getPreviousTeamLevel(xp, rows), previous < 0 ? nullptr : &rows[std::size_t(previous)]);
        const auto info = TeamLevel::getTeamLevelDisplayInfo(xp, rows);
        EXPECT_EQ(info.level, shownLevel) << xp;
        EXPECT_EQ(info.Progress(), progress) << xp;
        EXPECT_EQ(info.ProgressString(), text);
    }
    // The second number is the XP gained, not the new total: 90 + 250 = 340 passes both 100 and
    // 300, so the rows entered are 1 and 2.
    EXPECT_THAT(TeamLevel::getLevelUps(90, 250, rows), ElementsAre(&rows[1], &rows[2]));
    EXPECT_THAT(TeamLevel::getLevelUps(90, 5, rows), IsEmpty());
    EXPECT_THAT(TeamLevel::getLevelUps(150, 1000, rows), ElementsAre(&rows[2]));
    EXPECT_THAT(TeamLevel::getLevelUps(310, 1000, rows), IsEmpty());

    LogLines log;
    EXPECT_FALSE(TeamLevel::getTeamLevel(5, {}));
    EXPECT_EQ(TeamLevel::getTeamLevelDisplayInfo(5, {}).ProgressString(), "0/0");
    // Two calls with an empty table leave just one warning between them.
    EXPECT_THAT(log.warnings, ElementsAre("Failed to find mathcing team level"));
}

TEST(TeamLevel, GivesBonusXP) {
    const struct {
        const char* bonuses;
        std::int64_t base, bonus;
    } cases[] = {
        {R"({})", 90, 0},
        {R"({"percentage": {"allXP": 0.25}})", 90, 22},
        {R"({"percentage": {"allXP": 0.25}, "relative": {"cardXP": 5}})", 90, 5},
        {R"({"percentage": {"allXP": 0.5, "cardXP": 0.125}})", 80, 10},
        {R"({"percentage": {"allXP": 0.5, "cardXP": 0}})", 80, 40},
        {R"({"relative": {"allXP": 7}})", 0, 0},
    };
    for (const auto& [bonuses, base, bonus] : cases) {
        const TeamLevel row = level((std::string(R"({"persistentCurrencyBonus": )") + bonuses + '}').c_str());
        EXPECT_EQ(row.getPersistentBonusXp(base, "cardXP"), bonus) << bonuses;
    }
}

TEST(TeamLevel, GivesBonusCurrencies) {
    const struct {
        const char* bonuses;
        const char* bonus;
    } cases[] = {
        {R"({"percentage": {"allSoftC": 0.1}})", R"({"sSoftC": 100, "caSoftC": 5})"},
        {R"({"percentage": {"allSoftC": 0.1, "caSoftC": 0.2}})", R"({"sSoftC": 100, "caSoftC": 11})"},
        {R"({"percentage": {"allSoftC": 0.1}, "relative": {"allSoftC": 3}})", R"({"sSoftC": 3, "caSoftC": 3})"},
        {R"({"percentage": {"sSoftC": 0.1}, "relative": {"sSoftC": 3, "allXP": 9}})", R"({"sSoftC": 103})"},
        // Of what isn't given there is no bonus either.
        {R"({"percentage": {"softC": 0.1}, "relative": {"softC": 3, "hardC": 1}})", "{}"},
    };
    for (const auto& [bonuses, bonus] : cases) {
        const TeamLevel row = level((std::string(R"({"persistentCurrencyBonus": )") + bonuses + '}').c_str());
        EXPECT_EQ(row.getPersistentBonusCurrency(set(R"({"sSoftC": 1000, "caSoftC": 55})")).ToString(),
                  set(bonus).ToString())
            << bonuses;
    }
}

TEST(TeamLevel, TellsItsBonuses) {
    const TeamLevel row = level(R"({"rerollChance": 0.25, "persistentCurrencyBonus": {"percentage": {"allXP": 0.15},
        "relative": {"allXP": 3, "cSoftC": 50}}, "rarityDropRateType": ["relative", "percentage"],
        "rarityDropRate": [0.1, 0.5]})");
    EXPECT_EQ(row.getRewardBonusAsString("cSoftC"), "+50");
    const auto texts = row.getBonusPercentages();
    // The text shows the share of 0.15 and leaves the fixed 3 aside. The loot text comes from
    // rerollChance.
    EXPECT_EQ(texts.xp, "+15%");
    EXPECT_EQ(texts.softC, "no allSoftC reward bonus");
    EXPECT_EQ(texts.loot, "+25%");
    // Both kinds reach 0.3: "relative" adds, 0.2 + 0.1, and "percentage" scales, 0.2 * 1.5. An
    // index outside the list returns the rate unchanged.
    EXPECT_NEAR(row.getDropRate(0.2, 0), 0.3, 1e-6);
    EXPECT_NEAR(row.getDropRate(0.2, 1), 0.3, 1e-6);
    for (const std::int32_t none : {-1, 2}) EXPECT_EQ(row.getDropRate(0.2, none), 0.2);
}
