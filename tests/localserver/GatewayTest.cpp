#include "core/ClockShift.h"
#include "tests/localserver/ServerFixture.h"

using namespace QuenCore;
using namespace localserver;

TEST_F(ServerTest, NewAccountsGetTheTemplateAndASecretOnce) {
    const ObjectRef reply = login("");
    const ASObject& details = *data(reply).get("userDetails").object();
    EXPECT_NEAR(details.getDouble("installTime", 0), Date::currentTimeSecs(), 60);
    EXPECT_EQ(details.getInteger("caSoftC", 0), 5);
    EXPECT_EQ(details.get("user"), data(reply).get("userID"));
    EXPECT_EQ(data(reply).get("toc").ToString(), content->tableName());
    EXPECT_GT(reply->get("results").array()->get(0).object()->getLong("serverTime", 0), 0);
}

TEST_F(ServerTest, OnlyTheDeviceWithTheSecretLogsInAgainAndOnceForEachProof) {
    signIn();
    const std::int64_t time = Date::currentTimeMillis();
    const std::string proof = Util::MD5Hash(user + loginSecret + std::to_string(time));
    EXPECT_TRUE(data(login(user)).hasOwnProperty("fail"));
    EXPECT_TRUE(data(login(user, Util::MD5Hash(user + "guess" + std::to_string(time)), time)).hasOwnProperty("fail"));
    EXPECT_TRUE(data(login(user, proof, time)).hasOwnProperty("sessionID"));
    const ObjectRef again = login(user, proof, time);
    ASSERT_TRUE(data(again).hasOwnProperty("sessionID")) << "nobody has used the first one: its answer was lost";
    session = data(again).get("sessionID").ToString();
    batch(R"([{"endpoint":"chat","method":"anything","params":{}}])");
    EXPECT_TRUE(data(login(user, proof, time)).hasOwnProperty("fail"));
}

TEST_F(ServerTest, RequestsAreRefusedInOrder) {
    EXPECT_EQ(send("chat/anything", "x=1")->get("error").ToString(), "kErrorEmptySession");
    EXPECT_EQ(send("chat/anything", body("", "another secret"))->get("error").ToString(), "kErrorInvalidSig");
    EXPECT_EQ(send("chat/anything", body(""))->get("error").ToString(), "kErrorSessionInvalid");
    signIn();
    EXPECT_EQ(data(batch(R"([{"endpoint":"chat","method":"anything","params":{}}])")).get("ret").ToString(), "ok");
    const std::string old = session;
    for (std::int64_t time = Date::currentTimeMillis(), end = time + 2; time < end; time++) // twice, on another phone
        ASSERT_TRUE(data(login(user, Util::MD5Hash(user + loginSecret + std::to_string(time)), time))
                        .hasOwnProperty("sessionID"));
    session = old;
    EXPECT_EQ(send("chat/anything", body(""))->get("error").ToString(), "kErrorSessionExpire");
    session.pop_back();
    EXPECT_EQ(send("chat/anything", body(""))->get("error").ToString(), "kErrorSessionInvalid") << "only a whole one";
}

TEST_F(GameServerTest, ARepeatedBodyIsAnsweredAgainButNotAppliedTwice) {
    signIn();
    const std::string first =
        body("calls=" +
             Strings::escapeData(R"([{"endpoint":"user","method":"setName","params":{"userID":[")" + user +
                                 R"("],"name":["Ada"]}}])") +
             "&");
    EXPECT_EQ(data(send("batch", first)).get("name").ToString(), "Ada");
    batch(R"([{"endpoint":"user","method":"setName","params":{"name":["Bea"]}}])");
    setClockShift(60'000);
    const ObjectRef late = send("batch", first);
    EXPECT_EQ(data(late).get("name").ToString(), "Ada");
    EXPECT_GE(late->get("results").array()->get(0).object()->getLong("serverTime", 0),
              Date::currentTimeMillis() - 10'000)
        << "clients set their clock by it";
    setClockShift(0);
    EXPECT_EQ(accounts.nameOf(user), "Bea");
}

// He has lost the line and put the phone away. Meanwhile the server was started anew, with new content.
TEST_F(ServerTest, WhatNeverArrivedIsDoneHoursLaterButOnce) {
    constexpr std::int64_t kHours = 3 * 3'600'000;
    signIn();
    const auto setting = [this](const std::string& cookie) {
        return body("calls=" +
                    Strings::escapeData(R"([{"endpoint":"user","method":"setCookie","params":{"cookie":[")" + cookie +
                                        R"("]}}])") +
                    "&");
    };
    const std::string former = setting("former"), won = setting("won"), bought = setting("bought");
    std::ofstream(folder / "news") << "some";
    ContentStore newer(folder);
    gateway = std::make_unique<Gateway>(accounts, newer, kSecret);
    setClockShift(kHours);
    EXPECT_EQ(send("batch", setting("now"))->get("error").ToString(), "kErrorTOCUpdate");
    send("batch", won);
    send("batch", bought);
    EXPECT_EQ(send("batch", former)->get("error").ToString(), "kErrorSessionInvalid") << "one of the two had it";
    setClockShift(2 * kHours); // the answers are forgotten by now
    EXPECT_EQ(send("batch", won)->get("error").ToString(), "kErrorSessionInvalid");
    EXPECT_EQ(send("batch", bought)->get("error").ToString(), "kErrorSessionInvalid");
    const std::vector<std::string_view> done{"won", "bought"};
    EXPECT_EQ(accounts.section(user, "cookies")->keys(), done);
    setClockShift(0);
}

TEST_F(ServerTest, ARefusedCallLeavesTheOthersStanding) {
    signIn();
    const ObjectRef reply = batch(
        R"([{"endpoint":"user","method":"setCookie","params":{"cookie":["one"]}},{"endpoint":"no","method":"such","params":{}},
            {"endpoint":"user","method":"setCookie","params":{"userID":["somebody"],"cookie":["two"]}},
            {"endpoint":"user","method":"setCookie","params":{"cookie":["three"]}}])",
        "guids=" + Strings::escapeData(R"({"kTypeUnit":["c1","t_c2",")" + std::string(20, '\1') + "\"]}") + "&");
    const ASArray& results = *reply->get("results").array();
    EXPECT_FALSE(results.get(0).object()->hasOwnProperty("error"));
    EXPECT_TRUE(results.get(1).object()->hasOwnProperty("error"));
    EXPECT_TRUE(results.get(2).object()->hasOwnProperty("error"));
    EXPECT_TRUE(accounts.section(user, "cookies")->hasOwnProperty("one"));
    EXPECT_FALSE(accounts.section(user, "cookies")->hasOwnProperty("two"));
    EXPECT_TRUE(accounts.section(user, "cookies")->hasOwnProperty("three"));
    EXPECT_EQ(Json::encode(reply->get("guids")), R"({"c1":"c1","t_c2":"c2"})") << "no client makes such long ones";
}

TEST_F(ServerTest, ContentIsFoundByItsDigestAlone) {
    const ObjectRef table = Json::decode(content->get(content->tableName(), false)->body).as<ObjectRef>();
    const std::string name = table->get("resets/default.jsn").ToString();
    const auto plain = content->get(name, false);
    ASSERT_TRUE(plain);
    EXPECT_EQ(name, Util::MD5Hash(plain->body) + ".jsn");
    EXPECT_TRUE(content->get(table->get("resets/default.jsn.gzip").ToString(), true)->gzipped);
    EXPECT_FALSE(content->get("../" + name, false));
    EXPECT_FALSE(content->get("resets/default.jsn", false));
}

TEST_F(GameServerTest, OldAccountsGetACityOnceAndKeepIt) {
    const auto loginAgain = [this] {
        const std::int64_t time = Date::currentTimeMillis() + ++requests;
        return data(login(user, Util::MD5Hash(user + loginSecret + std::to_string(time)), time)).get("villagers");
    };
    accounts.store(user, "villagers", Value());
    accounts.store(user, "cookies", ASObject::make());
    const Value people = loginAgain();
    ASSERT_TRUE(people.isArray());
    EXPECT_EQ(people.array()->length(), 5);
    EXPECT_TRUE(accounts.section(user, "cookies")->hasOwnProperty("cts"));
    people.array()->removeAt(0);
    accounts.store(user, "villagers", people);
    EXPECT_EQ(loginAgain().array()->length(), 4);
}

TEST_F(GameServerTest, RaidersLeaveHalfOfWhatIsThere) {
    constexpr std::int64_t kFood = 30'000;
    const ObjectRef data = accounts.section(user, "cityData");
    data->put("res", ASObject::make({{"resource01", kFood}, {"resource02", 0}}));
    accounts.store(user, "cityData", data);
    std::int64_t room = definitions.city.resourceDefs["resource01"].basemax;
    for (const Value& unit : *definitions.city.initUnits)
        if (const auto* type = definitions.city.getUnitDef(unit.object()->get("t").ToString()))
            room += type->resMax["resource01"];

    const ObjectRef raid =
        ASObject::make({{"t", "defend_evt"}, {"activityID", "raid"}, {"ste", 1}, {"eID", "raid"}, {"trgT", 1}});
    accounts.store(user, "activities", ASArray::make({raid}));
    const ObjectRef reply =
        call("beginPlayDefendEvent", ASObject::make({{"activityID", "raid"}, {"time", 1}}), "activities");
    const ASObject& lost = *reply->get("otcs").array()->get(0).object()->get("res").object();
    EXPECT_GT(lost.getLong("resource01", 0), 0);
    EXPECT_LE(room * lost.getLong("resource01", 0) / 100, kFood / 2);
    EXPECT_FALSE(lost.hasOwnProperty("resource02"));
    EXPECT_GT(lost.getLong("resource03", 0), 0) << "as much as a new city has";
}

TEST_F(GameServerTest, RaidersHurtOnlyWhoLives) {
    const ArrayRef people = accounts.value(user, "villagers").as<ArrayRef>();
    const std::string survivor = people->get(0).object()->get("id").ToString();
    for (std::int32_t i = 1; i < people->length(); i++) people->get(i).object()->put("dthT", 1);
    accounts.store(user, "villagers", people);
    const ObjectRef raid =
        ASObject::make({{"t", "defend_evt"}, {"activityID", "raid"}, {"ste", 1}, {"eID", "raid"}, {"trgT", 1}});
    accounts.store(user, "activities", ASArray::make({raid}));
    const ObjectRef reply =
        call("beginPlayDefendEvent", ASObject::make({{"activityID", "raid"}, {"time", 1}}), "activities");
    const ASObject& hurt = *reply->get("otcs").array()->get(0).object()->get("v").object();
    EXPECT_EQ(hurt.size(), 1);
    EXPECT_TRUE(hurt.hasOwnProperty(survivor));
}
