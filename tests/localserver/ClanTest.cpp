// Clans and their channels: who may do what, and that everybody hears of it once.
#include "core/ClockShift.h"
#include "localserver/Clans.h"
#include "tests/localserver/ServerFixture.h"

using namespace QuenCore;

namespace {

class ClanTest : public GameServerTest {
protected:
    struct Player {
        std::string user, session;
    };
    ClanTest() : first{user, session} {}

    Player newPlayer() {
        const Player before{user, session};
        signIn();
        const Player made{user, session};
        become(before);
        return made;
    }
    void become(const Player& player) { std::tie(user, session) = std::tie(player.user, player.session); }

    // Whether the server does it; `reply` is its answer.
    bool does(const Player& who, const char* method, const ObjectRef& arguments = ASObject::make()) {
        become(who);
        reply = call(method, arguments, "clan");
        return reply->get("res") == Value("ok");
    }
    bool founds(const Player& who, const char* name, const char* privacy) {
        return does(who, "createClan", look(name, privacy));
    }
    // An open one, but the neighbour who would come at once stays away.
    bool founds(const Player& who, const char* name) {
        return founds(who, name, "Closed") && does(who, "changeClanSettings", look("", "Open"));
    }
    static ObjectRef look(const char* name, const char* privacy) {
        return ASObject::make({{"name", name},
                               {"description", "Words"},
                               {"region", "DE"},
                               {"crest", "UI/ComponentsGlobal.swf:crest_wall"},
                               {"locale", "en"},
                               {"privacy", privacy}});
    }
    std::string clanID() const { return reply->get("details").object()->get("id").ToString(); }
    bool changes(const Player& who, const char* method, const Player& whom) {
        return does(who, method, ASObject::make({{"clanID", ""}, {"targetMember", whom.user}}));
    }
    std::string rankOf(const Player& player) {
        return ZolCore::Clan::nameOf(localserver::Clans(accounts, definitions.common).rankOf(player.user));
    }

    // What is new in a channel since he looked last, as "who: what".
    std::vector<std::string> news(const Player& who, const std::string& channel) {
        become(who);
        std::int64_t& last = read[who.user + channel];
        const ObjectRef answer = send(
            "batch", request("getChatMessages", ASObject::make({{"channel", channel}, {"lastTime", last}}), "chat"));
        std::vector<std::string> found;
        for (const Value& message : *answer->get("results").array()->get(0).object()->get("data").array()) {
            const ASObject& about = *message.object();
            EXPECT_GT(about.getLong("time", 0), last);
            last = about.getLong("time", 0);
            const Value isHandled = about.get("meta").object()->get("handled");
            found.push_back(about.get("msg").ToString() + (isHandled == Value(true) ? " (handled)" : ""));
        }
        return found;
    }
    Value writes(const Player& who, const std::string& channel, const std::string& text) {
        become(who);
        const auto list = [](const std::string& value) { return ASArray::make({value}); };
        const ObjectRef params = ASObject::make(
            {{"userID", list(user)}, {"channel", list(channel)}, {"message", list(text)}, {"locale", list("en")}});
        const ObjectRef one = ASObject::make({{"endpoint", "chat"}, {"method", "postChatMessage"}, {"params", params}});
        const std::string id = "c" + std::to_string(++written);
        return data(batch(Json::encode(ASArray::make({one})),
                          "guids=" + Strings::escapeData(R"({"kTypeChat":[")" + id + "\"]}") + "&"))
            .get("res");
    }

    Player first;
    ObjectRef reply;
    int written = 0;
    std::map<std::string, std::int64_t> read;
};

using List = std::vector<std::string>;

TEST_F(ClanTest, ForgedNumbersFindNobody) {
    EXPECT_TRUE(
        does(first, "searchClans",
             ASObject::make({{"searchString", ""}, {"excludeFull", "false"}, {"page", "9223372036854775807"}})));
    EXPECT_EQ(reply->get("hits").array()->length(), 0);
    EXPECT_TRUE(localserver::Clans::isNeighbour("rival5000"));
    for (const char* forged : {"rival", "rivals", "rival-5", "rival9223372036854775807"})
        EXPECT_FALSE(localserver::Clans::isNeighbour(forged)) << forged;
}

} // namespace

TEST_F(ClanTest, RanksDecideWhatOneMayDo) {
    const Player leader = first, captain = newPlayer(), member = newPlayer(), stranger = newPlayer();
    ASSERT_TRUE(founds(leader, "Night Fires"));
    const std::string clan = clanID();
    EXPECT_FALSE(founds(leader, "A second one"));
    for (const char* taken : {"NIGHT FIRES", "Night Fir\u0435s"}) EXPECT_FALSE(founds(stranger, taken)) << taken;
    for (const Player& player : {captain, member})
        ASSERT_TRUE(does(player, "joinClan", ASObject::make({{"clanID", clan}})));

    EXPECT_TRUE(changes(leader, "promoteMember", captain));
    EXPECT_EQ(rankOf(captain), "Captain");
    EXPECT_FALSE(changes(captain, "promoteMember", member));
    EXPECT_FALSE(changes(captain, "kickMember", member));
    EXPECT_FALSE(changes(captain, "demoteMember", leader));
    EXPECT_FALSE(changes(stranger, "kickMember", member));
    EXPECT_FALSE(changes(leader, "demoteMember", leader)) << "a clan needs a leader";
    EXPECT_FALSE(does(captain, "changeClanSettings", look("", "Closed")));
    EXPECT_TRUE(does(leader, "changeClanSettings", look("", "Closed")));
    EXPECT_FALSE(does(stranger, "joinClan", ASObject::make({{"clanID", clan}})));

    EXPECT_TRUE(does(leader, "leaveClan"));
    EXPECT_EQ(rankOf(captain), "Leader") << "the next in rank follows";
    EXPECT_TRUE(changes(captain, "kickMember", member));
    EXPECT_EQ(rankOf(member), "NotInClan");
    EXPECT_TRUE(does(captain, "leaveClan"));
    EXPECT_FALSE(does(captain, "getClanInfo", ASObject::make({{"clanID", clan}}))) << "the last one takes it along";
    ASSERT_TRUE(founds(captain, "With a guest", "Open"));
    const ObjectRef own = ASObject::make({{"clanID", clanID()}});
    ASSERT_TRUE(does(member, "joinClan", own));
    EXPECT_TRUE(does(captain, "leaveClan"));
    EXPECT_EQ(rankOf(member), "Leader") << "not the guest, whom nobody plays";
    EXPECT_TRUE(does(member, "leaveClan"));
    EXPECT_FALSE(does(captain, "getClanInfo", own)) << "a guest doesn't keep it";
}

TEST_F(ClanTest, ARequestIsAnsweredOnce) {
    const Player leader = first, guest = newPlayer();
    ASSERT_TRUE(founds(leader, "Night Fires", "Private"));
    const std::string clan = clanID(), channel = Strings::toLower(clan);
    EXPECT_EQ(news(leader, channel), List{"clan_join_request"}) << "a neighbour has waited for it";
    EXPECT_FALSE(does(guest, "joinClan", ASObject::make({{"clanID", clan}})));
    ASSERT_TRUE(does(guest, "requestJoinClan", ASObject::make({{"clanID", clan}})));
    EXPECT_TRUE(does(guest, "requestJoinClan", ASObject::make({{"clanID", clan}}))) << "he has forgotten it";
    EXPECT_EQ(news(guest, channel), List()) << "he isn't in it yet";
    EXPECT_EQ(news(leader, channel), List{"clan_join_request"});

    const std::int64_t time = read[leader.user + channel];
    const auto answer = [&](const Player& who) {
        return does(who, "answerJoinRequest",
                    ASObject::make({{"clanID", clan}, {"requestTimestamp", time}, {"isApproved", true}}));
    };
    EXPECT_FALSE(answer(guest));
    EXPECT_TRUE(answer(leader));
    EXPECT_FALSE(answer(leader));
    EXPECT_EQ(news(leader, channel), (List{"clan_join_request (handled)", "user_accepted"}));
    EXPECT_EQ(rankOf(guest), "Member");
}

// Their talk has gone on, and it can't be seen there any more.
TEST_F(ClanTest, WhoGetsNoAnswerMayAskAgain) {
    const Player leader = first, guest = newPlayer();
    ASSERT_TRUE(founds(leader, "Night Fires", "Private"));
    const std::string channel = Strings::toLower(clanID());
    const ObjectRef here = ASObject::make({{"clanID", clanID()}});
    ASSERT_TRUE(does(guest, "requestJoinClan", here));
    news(leader, channel);
    setClockShift(8 * 86'400'000ll);
    EXPECT_TRUE(does(guest, "requestJoinClan", here));
    EXPECT_EQ(news(leader, channel), List{"clan_join_request"});
    setClockShift(0);

    for (int i = 0; i < 100; i++)
        localserver::Channels(accounts.database())
            .post(channel, {.user = std::to_string(i % 5), .text = "Evening talk"});
    news(leader, channel);
    EXPECT_TRUE(does(guest, "requestJoinClan", here));
    EXPECT_EQ(news(leader, channel), List{"clan_join_request"});
}

TEST_F(ClanTest, NobodyWaitsBeforeAnOpenDoor) {
    const Player leader = first, other = newPlayer(), guest = newPlayer();
    ASSERT_TRUE(founds(leader, "Night Fires", "Open"));
    EXPECT_EQ(news(leader, Strings::toLower(clanID())), List{"user_joined_clan"});

    ASSERT_TRUE(founds(other, "Day Fires", "Private"));
    const std::string clan = clanID();
    ASSERT_TRUE(does(guest, "requestJoinClan", ASObject::make({{"clanID", clan}})));
    ASSERT_TRUE(does(other, "changeClanSettings", look("", "Open")));
    EXPECT_EQ(rankOf(guest), "Member");
    EXPECT_THAT(news(other, Strings::toLower(clan)), testing::Not(testing::Contains("clan_join_request")));
}

TEST_F(ClanTest, WhoFindsAnotherClanNeedNoAnswer) {
    const Player one = first, other = newPlayer(), guest = newPlayer();
    ASSERT_TRUE(founds(one, "Night Fires", "Private"));
    const std::string asked = clanID();
    ASSERT_TRUE(founds(other, "Day Fires"));
    const std::string open = clanID();
    ASSERT_TRUE(does(guest, "requestJoinClan", ASObject::make({{"clanID", asked}})));
    news(one, Strings::toLower(asked));
    ASSERT_TRUE(does(guest, "joinClan", ASObject::make({{"clanID", open}})));
    EXPECT_EQ(news(one, Strings::toLower(asked)), List{"clan_join_request (handled)"});

    const ObjectRef there = ASObject::make({{"clanID", asked}}), here = ASObject::make({{"clanID", open}});
    ASSERT_TRUE(does(newPlayer(), "requestJoinClan", there));
    for (int i = 0; i < 100; i++) {
        for (const auto& [method, clan] :
             {std::pair("leaveClan", here), {"requestJoinClan", there}, {"joinClan", here}})
            ASSERT_TRUE(does(guest, method, clan));
        call("setName", ASObject::make({{"name", "Guest" + std::to_string(i)}}), "user");
    }
    EXPECT_EQ(news(one, Strings::toLower(asked)), (List{"clan_join_request", "clan_join_request (handled)"}));
    EXPECT_EQ(news(other, Strings::toLower(open)), (List{"user_left_clan", "user_joined_clan"}));
}

TEST_F(ClanTest, AFullClanTakesNobody) {
    EXPECT_FALSE(does(first, "joinClan", ASObject::make({{"clanID", "HORDE"}})));
    ASSERT_TRUE(
        does(first, "searchClans", ASObject::make({{"searchString", ""}, {"excludeFull", false}, {"page", 0}})));
    EXPECT_EQ(reply->get("hits").array()->length(), 4);
    ASSERT_TRUE(
        does(first, "searchClans", ASObject::make({{"searchString", "%"}, {"excludeFull", false}, {"page", 0}})));
    EXPECT_EQ(reply->get("hits").array()->length(), 0) << "no pattern of his own";
    accounts.database().run("UPDATE clan SET name = 'Die Übermütigen' WHERE id = 'EMBER'");
    ASSERT_TRUE(
        does(first, "searchClans", ASObject::make({{"searchString", "über"}, {"excludeFull", false}, {"page", 0}})));
    EXPECT_EQ(reply->get("hits").array()->length(), 1) << "however he writes it";
    for (int i = 0; i < 20; i++) { // a page of full ones, before all others
        const std::string id = "FULL" + std::to_string(i);
        accounts.database().run("INSERT INTO clan SELECT ?1, 'Ash ' || ?1, details FROM clan WHERE id = 'HORDE'", {id});
        accounts.database().run("INSERT INTO clanMember SELECT user || ?1, ?1, rank, joined FROM clanMember "
                                "WHERE clan = 'HORDE'",
                                {id});
    }
    ASSERT_TRUE(does(first, "getSuggestedClans", ASObject::make({{"locale", "en"}, {"page", 0}})));
    EXPECT_EQ(reply->get("hits").array()->length(), 2) << "without the full ones, and those that are closed";
}

TEST_F(ClanTest, EachClanIsOfferedToSomebody) {
    const std::string_view signs = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    for (const char sign : signs)
        accounts.database().run(
            "INSERT INTO clan SELECT ?1, ?1, json_set(details, '$.id', ?1) FROM clan WHERE id = 'LAMPS'",
            {std::string(5, sign)});
    std::set<std::string> offered;
    for (int i = 0; i < 200; i++) {
        const ArrayRef hits = localserver::Clans(accounts, definitions.common).suggested();
        EXPECT_EQ(hits->length(), 20);
        for (const Value& hit : *hits) offered.insert(hit.object()->get("id").ToString());
    }
    EXPECT_EQ(offered.size(), signs.size() + 2) << "and two neighbours";
}

TEST_F(ClanTest, NeighboursLetAGuestInAtTheSecondPoll) {
    ASSERT_TRUE(does(first, "requestJoinClan", ASObject::make({{"clanID", "WALLS"}})));
    EXPECT_TRUE(does(first, "pollJoinRequests"));
    EXPECT_FALSE(reply->hasOwnProperty("details"));
    EXPECT_TRUE(does(first, "pollJoinRequests"));
    EXPECT_EQ(clanID(), "WALLS");
    EXPECT_TRUE(reply->get("channel").isObject());
}

TEST_F(ClanTest, WhoWasSentAwayHearsThatAndNoMore) {
    const Player leader = first, member = newPlayer();
    ASSERT_TRUE(founds(leader, "Night Fires"));
    const std::string clan = clanID(), channel = Strings::toLower(clan);
    ASSERT_TRUE(does(member, "joinClan", ASObject::make({{"clanID", clan}})));
    EXPECT_EQ(writes(member, channel, "Hello"), Value("success"));
    EXPECT_EQ(news(member, channel).back(), "Hello");
    ASSERT_TRUE(changes(leader, "kickMember", member));
    EXPECT_EQ(writes(leader, channel, "A secret"), Value("success"));
    localserver::Channels channels(accounts.database());
    for (int i = 0; i < 60; i++) {
        channels.post(channel, {.user = leader.user, .text = "Where is he?"});
        channels.tell(channel, "clan_join_request", ASObject::make({{"userID", i}}));
    }
    EXPECT_EQ(news(member, channel), List{"user_left_clan"});
    EXPECT_EQ(writes(member, channel, "Let me in"), Value("fail"));
    read.clear();
    ASSERT_TRUE(does(leader, "leaveClan"));
    EXPECT_EQ(news(member, channel), List{"user_left_clan"}) << "also when the clan has ended meanwhile";
    EXPECT_EQ(writes(member, "local_en", "  "), Value("fail"));
    EXPECT_EQ(writes(member, "local_en", std::string(201, 'a')), Value("fail"));
}

TEST_F(ClanTest, WhoNeverStopsWritingClearsNoTalk) {
    localserver::Channels channels(accounts.database());
    for (int i = 0; i < 40; i++)
        channels.post("local_en", {.user = std::to_string(i % 2), .text = "Hello " + std::to_string(i)});
    setClockShift(600'000); // so much has happened that the channel's own time runs ahead
    channels.tell("local_en", "user_joined_clan", ASObject::make({{"userID", first.user}}));
    for (int minute = 0; minute < 5; minute++) {
        setClockShift(minute * 60'001);
        for (int i = 0; i < 40; i++) EXPECT_EQ(writes(first, "local_en", "x"), Value(i < 30 ? "success" : "fail"));
    }
    setClockShift(0);
    const List all = news(newPlayer(), "local_en");
    EXPECT_EQ(std::ranges::count(all, "x"), 100);
    EXPECT_EQ(std::ranges::count_if(all, [](const std::string& text) { return text.starts_with("Hello"); }), 40);
}

TEST_F(ClanTest, WhoNeverStopsWritingLeavesRoomForOthers) {
    const Player other = newPlayer();
    const std::string talk = first.user + "_" + other.user;
    for (int i = 0; i < 50; i++) EXPECT_EQ(writes(first, "local_en", "x"), Value(i < 30 ? "success" : "fail"));
    for (int i = 0; i < 30; i++) EXPECT_EQ(writes(first, "local_de", "x"), Value("success"));
    EXPECT_EQ(writes(first, talk, "x"), Value("fail")) << "everywhere at once";
    EXPECT_EQ(writes(other, "local_en", "Hello"), Value("success"));
    setClockShift(60'001);
    for (const std::string& channel : {std::string("local_en"), talk})
        EXPECT_EQ(writes(first, channel, "Sorry"), Value("success"));
    setClockShift(7'200'000); // the server's clock was wrong
    localserver::Channels(accounts.database()).post("local_en", {.user = first.user, .text = "So late?"});
    for (int i = 0; i < 40; i++) {
        setClockShift(180'000 + i * 10'000);
        EXPECT_EQ(writes(first, "local_en", "Good evening"), Value("success")) << i;
    }
    setClockShift(0);
}
