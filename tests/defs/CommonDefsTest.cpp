/*
 * Checks how the shared game settings are read and how soft currency is priced in hard currency.
 * Reading moves some parts out of the JSON object it is given into typed members, so the first
 * test looks at both the result and what is left of the data. The price tests need no loaded
 * settings, except for the last ones, which ask an empty CommonDefs for ranges it doesn't have.
 */
#include "defs/CommonDefs.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;
using testing::IsEmpty;
using Type = CurrencySet::CurrencyType;

namespace {

// Reading needs these three objects to be present. The text in more is laid over them, so a case
// can fill one in or break it with null.
ObjectRef commonData(const char* more) {
    return with(object(R"({"rewards": {}, "rewardDefs": {}, "marketing": {}})"), more);
}

} // namespace

TEST(CommonDefs, TakesConditionsOutOfTheData) {
    const ObjectRef data = commonData(R"({
        "hubUnlocks": {"odd": 5, "none": {}, "shop": {"tests": [7,
            {"type": "def", "val": {"keys": ["x", "y", "z"], "vals": [1, 2]}},
            {"type": "def", "val": {"keys": [1], "vals": [7]}}, {"type": "flat", "val": {"keys": [1]}}]}},
        "CtaConditions": {"shop": {"tests": [{"type": "flat"}]}},
        "marketing": {"summer": {"campaigns": ["abc"]}}, "maxNameLength": 20, "maxDescriptionLength": 9,
        "chatDefs": {"param": {"maxCharsPerMsg": 80}}, "clanDefs": {"value": {"memberLimit": 50}},
        "common": {"rarityDefArray": [{"name": "common"}, null], "maxNameLength": 30, "supportEmail": "help@example.org"}})");
    CommonDefs defs;
    defs.setFromJSONObject(*data);
    EXPECT_THAT(defs.hubUnlocks["odd"].tests, IsEmpty());
    EXPECT_TRUE(defs.hubUnlocks.find("none"));
    const auto& tests = defs.hubUnlocks["shop"].tests;
    // The bare 7 is no condition and is skipped, which leaves three of the four entries.
    ASSERT_EQ(tests.size(), 3u);
    // For type "def" the keys and values are paired up by position: x gets 1, y gets 2, and z is
    // dropped for want of a value. A key that isn't a string is dropped too, hence the empty
    // object next. Other types keep their val as written.
    EXPECT_EQ(Json::encode(tests[0].val), R"({"x":1,"y":2})");
    EXPECT_EQ(Json::encode(tests[1].val), "{}");
    EXPECT_EQ(Json::encode(tests[2].val), R"({"keys":[1]})");
    EXPECT_EQ(defs.CtaConditions["shop"].tests.size(), 1u);
    // The reader changes its argument, so the same object can't be read twice with the same
    // result.
    EXPECT_FALSE(data->hasOwnProperty("hubUnlocks"));
    EXPECT_FALSE(data->hasOwnProperty("CtaConditions"));
    EXPECT_FALSE(data->get("common").object()->hasOwnProperty("rarityDefArray"));
    EXPECT_EQ(defs.marketing->get("summer").object()->get("id"), Value("summer"));
    // The null entry still takes a place, which keeps the indexes of the array in step with the
    // data.
    EXPECT_EQ(defs.rarityDefArray.size(), 2u);
    EXPECT_EQ(defs.rarityDefArray[0].name, "common");
    EXPECT_EQ(defs.maxNameLength, 30); // "common" wins
    EXPECT_EQ(defs.maxDescriptionLength, 9);
    EXPECT_EQ(defs.supportEmail, "help@example.org");
    EXPECT_EQ(defs.chatDefs.maxCharsPerMsg, 80);
    EXPECT_EQ(defs.clanDefs.memberLimit, 50);

    // The campaign "abc" is searched for inside the id, ignoring case. "ab" fails because it is
    // shorter than the campaign's text.
    for (const char* id : {"ABC", "x_abc_y"}) EXPECT_TRUE(defs.getMarketCampaignFromID(id)) << id;
    EXPECT_FALSE(defs.getMarketCampaignFromID("ab"));
    EXPECT_FALSE(defs.getMarketCampaignFromID({}));
}

TEST(CommonDefs, RefusesBrokenData) {
    for (const char* broken : {R"({"rewards": null})", R"({"rewardDefs": 5})", R"({"rewardDefs": {"a": null}})",
                               R"({"marketing": null})", R"({"marketing": {"a": 5}})", R"({"common": null})"}) {
        EXPECT_ANY_THROW(CommonDefs().setFromJSONObject(*commonData(broken))) << broken;
    }
}

TEST(CommonDefs, PricesAreInterpolated) {
    const auto table = [](const char* json) { return Json::decode(json).array(); };
    const ArrayRef one = table(R"([{"amt": 100, "gems": 10}])");
    const ArrayRef two = table(R"([{"amt": 100, "gems": 10}, {"amt": 1000, "gems": 50}])");
    const struct {
        const ArrayRef& table;
        // One row sets a plain rate: 250 * 10 / 100 = 25. With two rows, amounts below the first
        // cost its full price, and those between are interpolated: 550 is halfway from 100 to
        // 1000, so 10 + 40 / 2 = 30. Beyond the last row its slope goes on: 1900 gives 50 + 40 =
        // 90.
        std::int64_t amount, price;
    } cases[] = {{one, 0, 0},   {one, 50, 5},   {one, 250, 25},  {two, 0, 10},
                 {two, 50, 10}, {two, 550, 30}, {two, 1900, 90}, {two, 1000, 50}};
    for (const auto& [prices, amount, price] : cases) {
        EXPECT_EQ(CommonDefs::softToHardCurrency(amount, prices.get()), price) << amount;
    }

    LogLines log;
    CommonDefs defs;
    // Asking for a range that isn't there is silent; the warning comes from the conversion that
    // needs it.
    EXPECT_FALSE(defs.curRangeForCurType(Type::cSoftC));
    EXPECT_THAT(log.warnings, IsEmpty());
    EXPECT_EQ(defs.softToHardCurrency({5, Type::teamXP}), std::nullopt); // never free
    EXPECT_THAT(log.warnings, ElementsAre("No currency range specified for teamXP."));
    EXPECT_EQ(CommonDefs::softToHardCurrency(5, ASArray::make().get()), std::nullopt);
}
