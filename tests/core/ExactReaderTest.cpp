/*
 * Reads JSON into described types and checks both the values and the messages logged. The fixture
 * collects the error log in a list for as long as a test runs. A member that doesn't fit is logged
 * and skipped, so the rest of the object is still read.
 */
#include "core/ExactReader.h"
#include "core/Json.h"
#include "core/Log.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::ElementsAre;

namespace {

struct Good {
    // The JSON has no id: it is filled from the key in the map.
    std::string id;
    std::int32_t count = 7;
    // The exact reader goes by the field's name, not by its Key: "count" is matched and refused
    // for its type, while "number" is logged as unknown.
    std::int64_t amount = 0;
    float share = 0;
    bool isRare = false;
    std::vector<std::string> tags;
    REFLECTED(Good);
};
DESCRIBE(Good, FIELD(id), FIELD(count, Key("number")), FIELD(amount), FIELD(share), FIELD(isRare), FIELD(tags));

class ExactReader : public testing::Test {
protected:
    ExactReader() {
        Log::setLogger({}, {}, [this](std::string_view message) { errors.emplace_back(message); });
    }
    // The callback holds this, so it must not outlive the fixture.
    ~ExactReader() override { Log::setLogger({}, {}, {}); }
    std::vector<std::string> errors;
};

} // namespace

TEST_F(ExactReader, TakesWhatFitsAndLogsTheRest) {
    const Value json =
        Json::decode(R"({"wood": {"count": 1.5, "amount": 2.0, "share": 3, "isRare": 1, "tags": ["a", "b"],
                                                 "Amount": 4, "number": 5, "nothing": null}})");
    const auto goods = Json::readExactly<ASMap<std::string, Good>>(json);
    const Good wood = (*goods)["wood"];
    EXPECT_EQ(wood.id, "wood");
    // 1.5 is no Int32, so the default stays; 2.0 below is whole and fits.
    EXPECT_EQ(wood.count, 7);
    EXPECT_EQ(wood.amount, 2);
    EXPECT_EQ(wood.share, 3.0f);
    EXPECT_TRUE(wood.isRare);
    EXPECT_THAT(wood.tags, ElementsAre("a", "b"));
    EXPECT_THAT(errors, ElementsAre("Invalid json for type mapping: got Single expected Int32",
                                    "Failed to reflect json value: Amount on type Good",
                                    "Failed to reflect json value: number on type Good"));

    errors.clear();
    // The second argument silences the log; a null gives no message even without it.
    EXPECT_TRUE(Json::readExactly<Good>(json, true));
    EXPECT_FALSE(Json::readExactly<Good>(nullptr));
    EXPECT_FALSE(Json::readExactly<std::int32_t>(Value("many"), true));
    EXPECT_FALSE((Json::readExactly<ASMap<std::string, Good>>(Json::decode("[1]"), true)));
    EXPECT_TRUE(errors.empty());
}
