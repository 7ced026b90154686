// What the client sends by itself isn't refused: at the next start it would send the same again.
#include "city/activities/DefendEventActivity.h"
#include "core/Pack.h"
#include "tests/city/CityFixture.h"

TEST_F(CityTest, WhatAnUpdateTakesOutLocksNobodyOut) {
    city->initUnits();
    talk();
    const Value layout = Json::decode(textOf(
        Util::Base64decodeToBytes(server.accounts.value(account, "village").ToString(), true, true)));
    layout.object()->put("old", ASObject::make({{"t", "cinema_0"}, {"x", 5}, {"z", 5}}));
    server.accounts.store(account, "village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
    const Value activities = server.accounts.value(account, "activities");
    for (const Value& activity : *activities.array())
        if (activity.object()->get("t") == Value("defend_evt"))
            for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{
                     {"ste", 2}, {"eID", "flood"}, {"otcs", ASArray::make()}})
                activity.object()->put(key, value);
    server.accounts.store(account, "activities", activities);

    open(record());
    city->catchup(now());
    city->findActivityOfType<DefendEventActivity>()->beginOutcomeDefendEvent();
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// The client tells all that has happened since its last call. Times that go back win nothing.
TEST_F(CityTest, ABuildingIsSwitchedOffAndOnAgainInOneCall) {
    const std::int64_t start = now();
    const ArrayRef activities = server.accounts.value(account, "activities").as<ArrayRef>();
    activities->push(ASObject::make({{"t", "healing"}, {"activityID", "h"}, {"unt", "farm"}, {"staT", start}}));
    server.accounts.store(account, "activities", activities);
    const std::string off = std::to_string(-start - 300), on = std::to_string(start);
    const Value reply = server.run("city/setUnitPower", {{"units", R"(["farm", "farm", "farm", "farm"])"},
                                                         {"times", '[' + off + ',' + on + ',' + off + ',' + on + ']'}});
    EXPECT_FALSE(reply.object()->hasOwnProperty("fail")) << reply.ToString();
    const ArrayRef after = server.accounts.value(account, "activities").as<ArrayRef>();
    EXPECT_EQ(after->get(after->length() - 1).object()->getLong("staT", 0), start);
}
