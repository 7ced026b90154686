// Events against other players, live battles, and the check of what clients report.
#include "core/ClockShift.h"
#include "core/Pack.h"
#include "defs/BattleScenario.h"
#include "localserver/HttpServer.h"
#include "localserver/Leaderboards.h"
#include "localserver/Referee.h"
#include "localserver/Rivals.h"
#include "rules/BattleResult.h"
#include "tests/battle/GameBattle.h"
#include "tests/localserver/ServerFixture.h"

#include <httplib.h>

#include <thread>

using namespace QuenCore;
using namespace localserver;

namespace {

class EventTest : public GameServerTest {
protected:
    EventTest() {
        gateway->believeAllBattles();
        give("caPEnergy", 50);
    }

    ObjectRef offers(bool anew = false) {
        return call("getPVPEMapBattles",
                    ASObject::make({{"autoMatchMake", "True"}, {"newList", anew ? "True" : "False"}}), "battlepvp");
    }
    ObjectRef fight(const ObjectRef& match, bool won, const std::function<void()>& meanwhile = {}) {
        const ObjectRef start = call(
            "startBattle", ASObject::make({{"campaignID", ""}, {"eventMatchInfo", match}, {"payVPMult", "False"}}));
        if (!start->get("token").isObject()) return start;
        if (meanwhile) meanwhile();
        ZOLBattle::BattleResult result;
        result.won = won;
        result.numStars = won ? 3 : 0;
        result.rawStarsVal = won ? 32 : 0;
        ZOLBattle::BattleRunParams params;
        const ZOLBattle::BattlePlayer::CardList deck{ZOLCore::UnitClassIdentifier("guard")};
        params._battlePlayers.emplace_back(0, user, true, ZOLBattle::BotType::None, Text(),
                                           std::make_shared<const ZOLBattle::BattlePlayer::CardList>(deck), 0);
        const ObjectRef report =
            ASObject::make({{"verifyData", "the state"},
                            {"battleParams", params.serialize()},
                            {"battleRes", result.encodeObj(Util::MD5Hash("the state"),
                                                           start->get("token").object()->get("id").ToString())}});
        return call("endCABattle", ASObject::make({{"missionID", ""},
                                                   {"deck", ASArray::make({"guard"})},
                                                   {"eventMatchInfo", match},
                                                   {"verify", report}}));
    }
    static std::int64_t coinsIn(const ObjectRef& reply) {
        const Value& reward = reply->get("reward");
        return reward.isObject() ? ZOL::RewardSummary(reward.object()).allRewards().cur.caSoftC().val : 0;
    }
    std::int64_t points() {
        const Value stats = accounts.section(user, "battleStore")->get("ei_" + event.id());
        return stats.isObject() ? stats.object()->getLong("VP", 0) : 0;
    }
    std::int64_t rank() {
        const ObjectRef entry =
            call("getLeaderboardEntry", ASObject::make({{"leaderboard", event.id()}}), "leaderboard");
        return entry->getLong("rank", 0);
    }

    // The data may have another one this week.
    const EventPeriod event = *Events(definitions.leaderboards, Date::currentTimeMillis()).event;
};

} // namespace

TEST_F(EventTest, AVictoryBringsPointsAndARank) {
    const ObjectRef reply = offers();
    EXPECT_EQ(reply->get("curEvent").object()->get("id"), Value(event.id()));
    const ArrayRef matches = reply->get("matches").as<ArrayRef>();
    ASSERT_EQ(matches->length(), 2 * definitions.battle.pvpMatchRewardSlots);
    EXPECT_EQ(Json::encode(offers()->get("matches")), Json::encode(matches)) << "they stay";
    EXPECT_NE(Json::encode(offers(true)->get("matches")), Json::encode(matches)) << "until he asks for others";

    const ObjectRef match = offers()->get("matches").array()->get(0).as<ObjectRef>();
    const std::int64_t energy = owned("caPEnergy");
    const ObjectRef lost = fight(match, false);
    EXPECT_FALSE(lost->hasOwnProperty("reward"));
    EXPECT_EQ(owned("caPEnergy"), energy - definitions.battle.pvpSlotCostCaPEnergy[0]);
    EXPECT_EQ(rank(), 0);
    const std::int64_t money = owned("caSoftC");
    const ObjectRef won = fight(match, true);
    EXPECT_GT(coinsIn(won), 0);
    EXPECT_EQ(owned("caSoftC"), money + coinsIn(won));
    EXPECT_EQ(won->get("eventMatchInfo").object()->getInteger("c", 0), 1);
    const auto xpOf = [cards = accounts.section(user, "battleCards")](const char* type) {
        return cards->get(type).object()->getLong("xp", 0);
    };
    EXPECT_GT(xpOf("guard"), 0);
    EXPECT_EQ(xpOf("scout"), 0) << "it didn't fight";
    EXPECT_GT(points(), 0);
    EXPECT_GT(rank(), 0);
    EXPECT_TRUE(fight(match, true)->hasOwnProperty("fail")) << "he is beaten";
    EXPECT_EQ(call("getBattleLogs", ASObject::make())->get("items").array()->length(), 2);
}

// As the player saw the price: a wish that arrives when the next period has begun was the last one's.
TEST_F(EventTest, NewListsCostWhatWasPaid) {
    const std::vector<std::int64_t>& prices = definitions.battle.pvpRefreshHC;
    ASSERT_GT(prices[1], prices[0]);
    const auto priceOfNext = [this] {
        const std::int64_t money = owned("hardC");
        offers(true);
        return money - owned("hardC");
    };
    offers();
    EXPECT_EQ(priceOfNext(), prices[0]);
    for (const char* ended : {"pvpRefreshTime", "stime"}) { // with the event's last period it ends, too
        const ObjectRef store = accounts.section(user, "battleStore");
        const ObjectRef stats = store->get("ei_" + event.id()).as<ObjectRef>();
        stats->put(ended, stats->getLong(ended, 0) - definitions.battle.pvpFreeRefreshTimeMS);
        accounts.store(user, "battleStore", store);
        EXPECT_EQ(priceOfNext(), prices[1]) << ended;
        EXPECT_EQ(priceOfNext(), prices[0]) << "the new period begins with the first price";
    }
}

TEST_F(EventTest, WhoShowsAWeakDeckMeetsNobodyWeaker) {
    const ObjectRef cards = accounts.section(user, "battleCards"), store = accounts.section(user, "battleStore");
    for (const auto& [type, card] : *cards) card.object()->put("xp", 1'000'000);
    accounts.store(user, "battleCards", cards);
    const auto levels = [this] {
        const ArrayRef matches = offers(true)->get("matches").as<ArrayRef>();
        int sum = 0;
        for (const auto& match : ZOLBattle::EventMatchInfo::decodeList(matches.get()))
            for (const auto& card : match->_opUserInfo._cardDeck) sum += card.level;
        return sum;
    };
    offers();
    const int before = levels();
    store->put("deck0", ASArray::make());
    accounts.store(user, "battleStore", store);
    EXPECT_GT(levels(), before * 2 / 3);
}

// Several accounts of one player, for instance.
TEST_F(EventTest, WhoBringsHalfADeckIsNobodysOpponent) {
    const std::string player = user, own = session;
    for (int i = 0; i < 10; i++) {
        signIn();
        call("saveDeck", ASObject::make({{"deckID", 0}, {"deck", ASArray::make({"guard"})}}));
    }
    user = player, session = own;
    const ArrayRef matches = offers()->get("matches").as<ArrayRef>();
    for (const auto& match : ZOLBattle::EventMatchInfo::decodeList(matches.get()))
        EXPECT_GT(match->_opUserInfo._cardDeck.size(), 1u);
}

TEST_F(EventTest, MilestonesArePaidOnTheWay) {
    const std::int64_t first = definitions.leaderboards.leaderboards["ca_pvp_milestone"]->milestone[0].req;
    const std::int64_t money = owned("caSoftC");
    const ArrayRef matches = offers()->get("matches").as<ArrayRef>();
    for (const Value& match : *matches) fight(match.as<ObjectRef>(), true);
    EXPECT_GE(points(), first);
    const auto& reward = definitions.common.rewardDefs["points50"];
    EXPECT_GE(owned("caSoftC"), money + reward->cur.caSoftC().val);
}

TEST_F(EventTest, AnEndedEventPaysOnce) {
    const auto& board = definitions.leaderboards.leaderboards["ca_pvp_vp"];
    const std::int64_t now = Date::currentTimeMillis(), day = 86'400'000;
    EventPeriod yesterday = *EventPeriod::at(board, now - day);
    Leaderboards(accounts.database()).setScore(yesterday, user, 1'000'000, now - day);
    const std::int64_t money = owned("hardC");
    for (int i = 0; i < 2; i++) {
        const std::int64_t time = Date::currentTimeMillis() + i;
        const ObjectRef reply = login(user, Util::MD5Hash(user + loginSecret + std::to_string(time)), time);
        EXPECT_EQ(reply->hasOwnProperty("messages"), i == 0);
        EXPECT_EQ(owned("hardC"), money + definitions.common.rewardDefs["rank1"]->cur.hardC().val);
    }
    const auto hour = std::make_shared<ZOL::LeaderboardDefs::Leaderboard>(*board);
    hour->time.duration.seconds = 3600;
    EXPECT_FALSE(EventPeriod::at(hour, yesterday.start + 3'600'000)) << "new points would be paid once more";
}

TEST_F(EventTest, PrizesWaitWhileTheirEventIsMissing) {
    const std::int64_t now = Date::currentTimeMillis(), day = 86'400'000;
    const auto& board = definitions.leaderboards.leaderboards["ca_pvp_vp"];
    const auto other = std::make_shared<ZOL::LeaderboardDefs::Leaderboard>(*board);
    other->id = Text("harvest");
    Leaderboards boards(accounts.database());
    for (const auto& each : {board, other}) boards.setScore(*EventPeriod::at(each, now - day), user, 1, now - day);
    ZOL::LeaderboardDefs data = definitions.leaderboards;
    EXPECT_EQ(boards.takeEnded(data, user, now).size(), 1);
    data.leaderboards.put("harvest", other);
    EXPECT_EQ(boards.takeEnded(data, user, now).size(), 1);
}

TEST_F(EventTest, WhoPlaysPastTheEndIsPaidAtOnce) {
    offers();
    Leaderboards(accounts.database())
        .setScore(*EventPeriod::at(definitions.leaderboards.leaderboards["ca_pvp_vp"], Date::currentTimeMillis()), user,
                  1'000'000, Date::currentTimeMillis());
    const std::int64_t money = owned("hardC");
    setClockShift(86'400'000);
    for (int i = 0; i < 2; i++) offers();
    setClockShift(0);
    EXPECT_EQ(owned("hardC"), money + definitions.common.rewardDefs["rank1"]->cur.hardC().val);
}

// The player may have paused it.
TEST_F(EventTest, ABattleThatOutlivesItsEventIsPaidForTheNextOne) {
    if (event.end - event.start > 86'400'000) GTEST_SKIP() << "no battle is as long as this week's event";
    const ObjectRef match = offers()->get("matches").array()->get(0).as<ObjectRef>();
    const std::int64_t money = owned("caSoftC");
    const ObjectRef reply = fight(match, true, [] { setClockShift(86'400'000); });
    const std::int64_t start = reply->get("curEvent").object()->getLong("startTime", 0);
    setClockShift(0);
    EXPECT_TRUE(reply->get("reward").isObject());
    EXPECT_GT(owned("caSoftC"), money);
    const std::string next = reply->get("curEvent").object()->get("id").ToString();
    EXPECT_GT(accounts.section(user, "battleStore")->get("ei_" + next).object()->getLong("VP", 0), 0);
    EXPECT_GT(start, Date::currentTimeMillis());
}

TEST_F(EventTest, WhoIsntOfferedAnyMoreCantBeFought) {
    const ObjectRef match = offers()->get("matches").array()->get(0).as<ObjectRef>();
    offers(true);
    const std::int64_t energy = owned("caPEnergy");
    EXPECT_TRUE(fight(match, true)->hasOwnProperty("fail"));
    EXPECT_EQ(owned("caPEnergy"), energy);
}

// The server serves others while it judges, and this player, too.
TEST_F(EventTest, AVerdictHoldsForNoOtherBattle) {
    Server server{accounts, *content, Leaderboards(accounts.database()), BattleMaps(accounts.database(), *content)};
    server.referee = [](const ASObject&, const ExpectedBattle& expected, const auto&...) {
        return expected.opponent ? Fault("nobody has fought him") : std::nullopt;
    };
    Session player{.account = user};
    const Value rival = offers()->get("matches").array()->get(0);
    const auto begin = [this](const Value& match) {
        call("startBattle", ASObject::make({{"campaignID", ""}, {"eventMatchInfo", match}, {"payVPMult", "False"}}));
    };
    constexpr std::size_t kNever = 3;
    for (const std::size_t part : {std::size_t{1}, std::size_t{2}, kNever}) {
        ZOLBattle::BattleResult victory;
        victory.won = true;
        const ObjectRef report = ASObject::make({{"verifyData", "state " + std::to_string(part)},
                                                 {"verifyFrame", 0},
                                                 {"battleRes", victory.encodeObj({}, {})}});
        std::vector<std::any> done;
        const auto end = [&] {
            Call call(server, &player, {{"missionID", ""}, {"verify", Json::encode(report)}}, false, done);
            Value reply;
            accounts.database().savepoint([&] { reply = findCommand("battle/endcabattle")->handle(call); });
            return reply.object()->get("ret");
        };
        begin(ASObject::make()); // against nobody
        Value verdict;
        while (verdict.isNull()) {
            try {
                verdict = end();
            } catch (const Aside& needed) {
                done.push_back(needed.work([] {}));
                if (done.size() == part) begin(rival);
            }
        }
        EXPECT_EQ(done.size(), 2u);
        EXPECT_EQ(verdict == Value("ok"), part == kNever);
        EXPECT_EQ(points(), 0);
    }
}

// Whoever has won passes on what his game has told.
TEST_F(EventTest, AVictoryIsPaidOnceToWhoeverTellsIt) {
    Server server{accounts, *content, Leaderboards(accounts.database()), BattleMaps(accounts.database(), *content)};
    server.referee = [](const auto&, const auto&, const auto&, const auto&, std::string* course) {
        *course = "as it was played";
        return Fault();
    };
    const auto tell = [&](bool won) {
        give("caEEnergy", 10);
        call("startBattle", ASObject::make({{"campaignID", "m1"}}));
        ZOLBattle::BattleResult result;
        result.won = won;
        const ObjectRef report = ASObject::make({{"battleRes", result.encodeObj({}, {})}});
        Session player{.account = user};
        for (std::vector<std::any> done;;) {
            try {
                Call call(server, &player, {{"missionID", "m1"}, {"verify", Json::encode(report)}}, false, done);
                Value reply;
                accounts.database().savepoint([&] { reply = findCommand("battle/endcabattle")->handle(call); });
                return reply.object()->get("ret") == Value("ok");
            } catch (const Aside& needed) {
                done.push_back(needed.work([] {}));
            }
        }
    };
    EXPECT_TRUE(tell(false));
    EXPECT_TRUE(tell(false)) << "others lose alike";
    EXPECT_TRUE(tell(true));
    EXPECT_FALSE(tell(true));
    signIn();
    EXPECT_FALSE(tell(true)) << "by somebody else";
}

TEST(Leaderboards, RankAccountsAmongMadeUpPlayers) {
    Accounts accounts("");
    Leaderboards boards(accounts.database());
    const auto board = std::make_shared<ZOL::LeaderboardDefs::Leaderboard>();
    board->id = "b";
    const EventPeriod period{board, 0, 1000};
    const Rivals rivals(period, 1000);
    boards.setScore(period, "first", rivals.score(0) + 1, 5);
    boards.setScore(period, "late", rivals.score(7), 9);
    boards.setScore(period, "early", rivals.score(7), 8);
    boards.setScore(period, "last", 0, 1);
    EXPECT_FALSE(boards.placeOf(period, "nobody", 1000));
    EXPECT_EQ(boards.placeOf(period, "first", 1000)->rank, 1);
    EXPECT_EQ(boards.placeOf(period, "last", 1000)->rank, Rivals::kCount + 4);
    const auto top = boards.top(period, 100, 1000);
    ASSERT_EQ(top.size(), 100u);
    for (const char* player : {"early", "late"}) {
        const auto rank = static_cast<std::size_t>(boards.placeOf(period, player, 1000)->rank);
        EXPECT_EQ(top[rank - 1].player, player) << rank;
    }
    for (std::size_t i = 1; i < top.size(); i++) EXPECT_GE(top[i - 1].score, top[i].score);
}

// ---- live battles

namespace {

ZOLBattle::MatchUserInfo fighter(const char* id) {
    ZOLBattle::MatchUserInfo user;
    user._userID = id;
    user._isAttacker = true;
    return user;
}

ArrayRef action(int player) {
    return ASArray::make({ASObject::make(
        {{"frame", 1},
         {"actions", ASArray::make({ASObject::make({{"type", 1}, {"pID", player}, {"atk", 1 - player}})})}})});
}

} // namespace

TEST(LiveMatches, KeepOneOrderOfWhatBothDo) {
    ZOLCore::BattleScenario yard, street;
    yard.map = "yard";
    LiveMatches matches;
    EXPECT_EQ(matches.find(fighter("ann"), yard, 0), nullptr);
    EXPECT_EQ(matches.find(fighter("ann"), yard, 1), nullptr) << "nobody fights himself";
    const auto match = matches.find(fighter("bob"), street, 2);
    ASSERT_TRUE(match);
    EXPECT_EQ(matches.find(fighter("eve"), yard, 2), nullptr) << "ann is taken, though she hasn't heard of it yet";
    EXPECT_EQ(matches.find(fighter("ann"), yard, 3), match);
    EXPECT_EQ(match->info._preset, "yard");
    EXPECT_EQ(match->info._opUserInfo._playerIdx, 1);
    EXPECT_EQ(matches.of("eve", match->info._battleID.str()), nullptr);
    EXPECT_FALSE(LiveMatches::getReady(*match, "ann", 1000));
    EXPECT_TRUE(LiveMatches::getReady(*match, "bob", 1000));

    const ZOLBattle::MatchActiveInfo& active = *match->info._activeInfo;
    LiveMatches::update(*match, "ann", nullptr, 2000);
    EXPECT_EQ(active._curFrame, 60);
    LiveMatches::update(*match, "ann", action(0).get(), 2000);
    LiveMatches::update(*match, "bob", action(1).get(), 2000);
    EXPECT_THROW(LiveMatches::update(*match, "bob", action(0).get(), 2000), BadRequest);
    ASSERT_EQ(active._userActions->length(), 2);
    EXPECT_EQ(active._userActions->get(0).object()->getLong("frame", 0), 61); // behind what ann knows
    EXPECT_EQ(active._userActions->get(1).object()->getLong("frame", 0), 62);
    EXPECT_EQ(active._curFrame, 62);

    EXPECT_NE(matches.find(fighter("bob"), yard, 3000), nullptr) << "eve still waits";
    EXPECT_EQ(matches.of("bob", match->info._battleID.str()), nullptr);
    EXPECT_EQ(matches.lastOf("ann"), match) << "she can end the battle that bob has left";
}

namespace {

// Two players of one server.
class LiveTest : public EventTest {
protected:
    LiveTest() {
        const gamebattle::Mission duel(*definitions.data, "duel");
        content->publish("battlepresets/" + duel.battleData._battleDefID + ".jsn", duel.battleData._battleDefStr);
        gateway->openToDevelopers();
        std::swap(user, otherUser);
        std::swap(session, otherSession);
        signIn();
    }
    void changePlayer() {
        std::swap(user, otherUser);
        std::swap(session, otherSession);
    }
    // Both call at the same time, as one waits for the other. What the first one hears.
    ObjectRef both(const char* method, const ObjectRef& arguments) {
        const std::string first = request(method, arguments);
        changePlayer();
        const std::string second = request(method, arguments);
        changePlayer();
        std::thread other([&] { gateway->answer("batch", second); });
        const ObjectRef reply = send("batch", first);
        other.join();
        return data(reply).shallowClone();
    }
    // Until both are ready.
    ObjectRef begin() {
        ZOLBattle::MatchUserInfo boaster = fighter(user.c_str());
        boaster._vehicleXP = 1'000'000'000;
        boaster._cardDeck.emplace_back("hounds", 3, 30);
        const ObjectRef params = ASObject::make({{"preset", "bridge1"},
                                                 {"scenario", "duel"},
                                                 {"matchUser", boaster.encode(true)},
                                                 {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
        const ObjectRef found = both("hackFindMatch", ASObject::make({{"battleParams", params}}));
        match.decode(*found->get("matchInfo").object());
        battle = ASObject::make({{"battleID", match._battleID}});
        return both("hackWaitBattleReady", battle);
    }

    std::string otherUser, otherSession;
    ZOLBattle::MatchInfo match;
    ObjectRef battle;
};

} // namespace

TEST_F(LiveTest, EachFightsWithWhatHeHas) {
    EXPECT_EQ(begin()->get("ret"), Value("ok"));
    EXPECT_EQ(match._preset, definitions.battle.getBattleScenario("duel")->map);
    for (const auto& side : {match._atkUserInfo, match._opUserInfo}) {
        EXPECT_EQ(side._vehicleXP, 0);
        EXPECT_EQ(side._cardDeck.size(), 8u);
    }
}

TEST_F(LiveTest, OnlyOwnCardsReachTheOther) {
    begin();
    const bool isAttacker = match._atkID == user;
    const auto& own = isAttacker ? match._atkUserInfo : match._opUserInfo;
    const ObjectRef card = ASObject::make({{"type", 1},
                                           {"pID", isAttacker ? 0 : 1},
                                           {"atk", isAttacker ? 1 : 0},
                                           {"scIID", 1},
                                           {"scCID", own._cardDeck[0].encodeObj()},
                                           {"pscIID", -1},
                                           {"pX", 0},
                                           {"pZ", Fix64(isAttacker ? 5 : 20).RawValue()}});
    const auto play = [&](const char* key, const Value& value) {
        const ObjectRef changed = card->shallowClone(), arguments = battle->shallowClone();
        changed->put(key, value);
        const ObjectRef frame = ASObject::make({{"frame", 1}, {"actions", ASArray::make({changed})}});
        arguments->put("battleActions", ASObject::make({{"userActions", ASArray::make({frame})}}));
        return send("batch", request("hackUpdateBattle", arguments))
            ->get("results")
            .array()
            ->get(0)
            .object()
            ->hasOwnProperty("error");
    };
    EXPECT_FALSE(play("type", 1));
    const struct {
        const char* key;
        Value value;
    } cheats[] = {{"type", 3},
                  {"type", 99},
                  {"type", "one"},
                  {"pID", isAttacker ? 1 : 0},
                  {"scCID", ZOLCore::UnitClassIdentifier("hounds", 3, 30).encodeObj()},
                  {"scCID", Value()}};
    for (const auto& [key, value] : cheats) EXPECT_TRUE(play(key, value)) << key << " " << Json::encode(value);
}

TEST_F(LiveTest, NobodyWaitsForAServerThatEnds) {
    const ObjectRef params = ASObject::make({{"scenario", "duel"}, {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
    const std::string look = request("hackFindMatch", ASObject::make({{"battleParams", params}}));
    HttpServer server(*gateway, *content);
    std::thread waiting([&] {
        httplib::Client("127.0.0.1", server.port()).Post("/gateway/batch", look, "application/x-www-form-urlencoded");
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const auto start = std::chrono::steady_clock::now();
    server.stop();
    waiting.join();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST_F(LiveTest, AVictoryIsPaidOnce) {
    begin();
    const std::int64_t money = owned("caSoftC"), paid = coinsIn(fight(ASObject::make(), true));
    EXPECT_GT(paid, 0);
    EXPECT_EQ(owned("caSoftC"), money + paid);
    EXPECT_FALSE(fight(ASObject::make(), true)->get("reward").isObject()) << "there was no other battle";
    EXPECT_EQ(points(), 0);
}

// ---- reported battles

namespace {

class RefereeTest : public testing::Test {
protected:
    RefereeTest() {
        params._battleDefID = mission.battleData._battleDefID;
        params._verifyUserID = "player";
        gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
    }
    ObjectRef report() {
        return Json::decode(Json::encode(ZOLBattle::BattleUtils::createVerifyObj(sim, &sim.getCurState(), true, false)))
            .as<ObjectRef>();
    }
    Fault judge(const ObjectRef& sent, const ExpectedBattle& known, const ZOLBattle::BattleResult& reported) {
        return Referee(content, definitions).faultIn(*sent, known, &reported);
    }

    const ContentStore content{ZOL_SOURCE_DIR "/build/assets/content"};
    const Definitions definitions{content};
    const gamebattle::Mission mission{*definitions.data, "duel"};
    ZOLBattle::BattleSim sim{definitions.data};
    ZOLBattle::BattleRunParams params = gamebattle::params(*definitions.data, "duel", 7);
    const ExpectedBattle expected{.player = "player", .scenario = "duel", .seed = 7};
};

} // namespace

TEST_F(RefereeTest, BelievesOnlyWhatComesOutAgain) {
    const ZOLBattle::BattleResult early = gamebattle::play(sim, 60).buildUserResult(true);
    EXPECT_NE(judge(report(), expected, early), std::nullopt) << "nobody has lost yet";
    const ZOLBattle::BattleState& end = gamebattle::play(sim, 60 * 60 * 5);
    ASSERT_TRUE(sim._complete);
    const ZOLBattle::BattleResult result = end.buildUserResult(true);
    EXPECT_EQ(judge(report(), expected, result), std::nullopt);

    // A victory that has been paid can be told in many ways, and stays the same one.
    const auto courseOf = [&](const ObjectRef& told) {
        const Pause pause = [] {};
        std::string course;
        EXPECT_EQ(Referee(content, definitions).faultIn(*told, expected, &result, pause, &course), std::nullopt);
        return course;
    };
    const ObjectRef first = report(), again = report();
    const std::string course = courseOf(first);
    EXPECT_FALSE(course.empty());
    const auto tellWith = [&](const auto& change) {
        Bytes state = Util::inflate(Util::Base64decodeToBytes(first->get("verifyData").text()), false);
        change(state);
        const Bytes packed = Util::deflate(state, false);
        Bytes other{0, 0, 0, 0xff, 0xff}; // a block that holds nothing
        other.insert(other.end(), packed.begin(), packed.end());
        again->put("verifyData", Util::Base64encodeToString(other));
    };
    tellWith([](Bytes&) {});
    EXPECT_NE(again->get("verifyData"), first->get("verifyData"));
    EXPECT_EQ(courseOf(again), course);
    tellWith([](Bytes& state) { state.push_back('x'); });
    EXPECT_NE(judge(again, expected, result), std::nullopt) << "there is nothing behind a state";
    tellWith([](Bytes& state) { state.pop_back(); });
    EXPECT_NE(judge(again, expected, result), std::nullopt) << "it ends too early";
    bool& isOver = sim.getCurState()._battleComplete;
    isOver = false;
    const Bytes running = end.serializeBytes().toArray();
    isOver = true;
    tellWith([&](Bytes& state) { *std::ranges::mismatch(state, running).in1 = 2; });
    EXPECT_NE(judge(again, expected, result), std::nullopt) << "it is true in one way only";

    ZOLBattle::BattleSim renumbered{definitions.data};
    params._battlePlayers[1]._idx = 7;
    gamebattle::start(renumbered, mission.battleDef, &mission.battleData, params);
    const ZOLBattle::BattleState& same = gamebattle::play(renumbered, 60 * 60 * 5);
    EXPECT_EQ(courseOf(ZOLBattle::BattleUtils::createVerifyObj(renumbered, &same, true, false)), course)
        << "what only its state tells makes it no other one";

    ZOLBattle::BattleResult better = result;
    better.won = !better.won;
    EXPECT_NE(judge(report(), expected, better), std::nullopt);
    better = result;
    better.numStars++; // for which duels give more points
    EXPECT_NE(judge(report(), expected, better), std::nullopt);
    EXPECT_NE(judge(report(), {.player = "other", .scenario = "duel"}, result), std::nullopt);
    EXPECT_NE(judge(report(), {.player = "player", .scenario = "m1"}, result), std::nullopt);
    EXPECT_NE(judge(report(), {.player = "player", .seed = 8}, result), std::nullopt);

    // He may leave at home what he has, but not bring what he hasn't got.
    ExpectedBattle::Own own{.cards = params.cardsOf(0)};
    ExpectedBattle his = expected;
    const auto withOwn = [&](const ExpectedBattle::Own& has) {
        his.own = has;
        return judge(report(), his, result);
    };
    own.cards.emplace_back("warrig", 1, 5);
    own.vehicleXP = 100;
    EXPECT_EQ(withOwn(own), std::nullopt);
    const auto missing = [&](auto change) {
        ExpectedBattle::Own less = own;
        change(less);
        return withOwn(less);
    };
    EXPECT_NE(missing([](auto& has) { has.cards.erase(has.cards.begin()); }), std::nullopt) << "a card";
    EXPECT_NE(missing([](auto& has) { has.rubberBand = Fix64::One; }), std::nullopt) << "an easier battle";
    EXPECT_NE(missing([](auto& has) { has.opponentLevels = ASArray::make({1}); }), std::nullopt) << "weaker opponents";
    EXPECT_NE(missing([](auto& has) { has.mission = "m1"; }), std::nullopt) << "another mission's rules";

    ZOLBattle::MatchUserInfo rival = fighter("computer");
    rival._cardDeck = params.cardsOf(1);
    his.opponent = rival;
    EXPECT_EQ(withOwn(own), std::nullopt);
    his.opponent->_cardDeck.pop_back();
    EXPECT_NE(withOwn(own), std::nullopt) << "another opponent";
    his.opponent = {};
    ZOLBattle::MatchInfo live;
    live._activeInfo = {._userActions = ASArray::make()};
    his.live = live;
    EXPECT_NE(withOwn(own), std::nullopt) << "a bot in place of a player";

    const ObjectRef stronger = report();
    stronger->get("battleParams").object()->get("players").array()->get(0).object()->put("vehXP", 1'000'000);
    EXPECT_NE(judge(stronger, expected, result), std::nullopt) << "the rest doesn't follow from it";
    const ObjectRef cheat = report();
    cheat->get("battleActions")
        .object()
        ->put("localActions", Json::decode(R"([{"frame": 5, "actions": [{"type": 3, "uID": 1}]}])"));
    EXPECT_NE(judge(cheat, expected, result), std::nullopt) << "nobody kills by command";

    const auto withCards = [&](std::int32_t count) { // that don't exist
        const ArrayRef plays = ASArray::make();
        for (std::int32_t level = 0; level < count; level++)
            plays->push(
                ASObject::make({{"type", 1}, {"scCID", ZOLCore::UnitClassIdentifier("guard", 99, level).encodeObj()}}));
        const ObjectRef many = report();
        many->get("battleActions")
            .object()
            ->put("userActions", ASArray::make({ASObject::make({{"frame", 5}, {"actions", plays}})}));
        return judge(many, expected, result);
    };
    const std::size_t known = definitions.data->cardDefCache.keys().size();
    EXPECT_EQ(withCards(10), "there is no such card");
    EXPECT_EQ(definitions.data->cardDefCache.keys().size(), known) << "they would stay in memory";
    EXPECT_EQ(withCards(10'000), "nobody plays so many cards") << "everybody would wait for their search";
    const ObjectRef crowd = report();
    ASArray& players = *crowd->get("battleParams").object()->get("players").array();
    players.push(players.get(1));
    EXPECT_EQ(judge(crowd, expected, result), "there are too many players");
    EXPECT_NE(judge(ASObject::make(), expected, result), std::nullopt);
}

// Who reports a long battle doesn't hold up the others.
TEST_F(RefereeTest, JudgesOthersWhileABattleRuns) {
    const ZOLBattle::BattleResult result = gamebattle::play(sim, 60 * 60 * 5).buildUserResult(true);
    const ObjectRef sent = report();
    Fault other = "never judged";
    const Fault fault = Referee(content, definitions).faultIn(*sent, expected, &result, [&] {
        if (other == "never judged") other = judge(report(), expected, result);
    });
    EXPECT_EQ(fault, std::nullopt);
    EXPECT_EQ(other, std::nullopt);
}

// Else one victory could be paid as often as its report can be changed.
TEST_F(RefereeTest, ABombThatHitsNothingMakesNoOtherBattle) {
    const auto courseWith = [this](std::int64_t seed, std::int64_t frame) {
        using Cards = ZOLBattle::BattlePlayer::CardList;
        const ExpectedBattle anyOfHis{.player = "player"};
        params._randSeed = seed;
        params._battlePlayers[0]._cardList = std::make_shared<Cards>(Cards{ZOLCore::UnitClassIdentifier("firebomb")});
        sim.resetBattle();
        gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
        sim.advanceSim(frame, frame + 1);
        EXPECT_TRUE(sim.userPlaceSquad(sim.getCurState(), 0, Fix64(1.5f), Fix64(1.5f), true, 0, false, {}));
        sim.advanceSim(600 - frame, 600);
        const Pause pause = [] {};
        std::string course;
        EXPECT_EQ(Referee(content, definitions).faultIn(*report(), anyOfHis, nullptr, pause, &course), std::nullopt);
        return course;
    };
    const std::string first = courseWith(7, 60);
    EXPECT_EQ(courseWith(7, 90), first) << "later";
    EXPECT_EQ(courseWith(7 + (std::int64_t{1} << 31), 60), first) << "with a seed that draws the same";
    EXPECT_NE(courseWith(8, 60), first);
}

// A changed game that simulates what its player does as if it were allowed.
TEST_F(RefereeTest, LooksAtEachCardThatWasPlayed) {
    using Place = ZOLBattle::BattleAction_PlaceSquad;
    const struct {
        const char* what;
        std::function<void(Place&)> change;
        bool isFair = false;
    } cases[] = {
        {"as it is meant", [](Place&) {}, true},
        {"a card that he doesn't hold", [](Place& place) { place._scInstanceID = 50; }},
        {"better than in his hand",
         [this](Place& place) {
             place._scCard =
                 definitions.units.getCardDef(ZOLCore::UnitClassIdentifier("hounds", 3, 9), *definitions.data);
         }},
        {"amid the enemy", [](Place& place) { place._placePos.y = Fix64(30); }},
        {"before it could be there", [](Place& place) { place._addDeployDelay = Fix64(-5); }},
        {"twice for the price of one",
         [this](Place& place) {
             for (const auto& actions : {ZOLBattle::BattleAction::List{place.clone()}, {}}) {
                 sim._userPlayerActions->push_back(std::make_shared<ZOLBattle::BattleActionFrame>(601));
                 sim._userPlayerActions->back()->actions = actions;
             }
         }},
        {"for the opponent",
         [](Place& place) {
             place._attacker = false;
             place._playerIdx = 1;
         }},
    };
    for (const auto& [what, change, isFair] : cases) {
        sim.resetBattle();
        gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
        const auto wait = [this](std::int64_t until) -> ZOLBattle::BattleState& {
            return gamebattle::play(
                sim, until, [](const auto&) {}, true);
        };
        auto place = std::make_shared<Place>();
        place->init(-1, 601, *wait(600)._atkDeck->getSlotCard(0), 0, true, {Fix64(10.5f), Fix64(8.5f)}, {});
        change(*place);
        sim._addUserAction(601, place, *sim._userPlayerActions);
        wait(1200);
        EXPECT_EQ(Referee(content, definitions).faultIn(*report(), expected, nullptr) == std::nullopt, isFair) << what;
    }
}
