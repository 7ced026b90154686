// The city's story: what the player builds is counted by the server, and he is paid once.
#include "quests/Quests.h"
#include "city/activities/VillagerGenActivity.h"
#include "defs/CommonDefs.h"
#include "localserver/Player.h"
#include "tests/city/CityFixture.h"

namespace {

class CityQuests : public CityTest {
protected:
    static Quests& quests() { return *UserManager::user->quests; }
    static QuestPtr quest(const std::string& id) {
        for (const auto& [group, data] : quests().questBuckets)
            for (const QuestPtr& open : data.quests)
                if (open->id == id) return open;
        return nullptr;
    }
    void comeIn() {
        city->catchup(now());
        talk();
    }
};

} // namespace

TEST_F(CityQuests, ArePaidWhenWhatTheyAskForStands) {
    comeIn();
    ASSERT_TRUE(quest("lookout"));
    EXPECT_EQ(quests().countCityStory(false), 3);
    EXPECT_FALSE(quests().collectQuest(quest("lookout")));

    ASSERT_TRUE(build("lookout"));
    passSeconds(61);
    const QuestPtr done = quest("lookout"), other = quest("roofs");
    ASSERT_TRUE(Quests::isQuestComplete(*done));
    const std::int64_t before = softCurrency();
    std::int64_t told = 0;
    EXPECT_TRUE(quests().collectQuest(
        done, [&](const Quests::Reward& reward) { told = reward.summary.allRewards().cur.cSoftC().val; }));
    EXPECT_FALSE(quests().collectQuest(done));
    EXPECT_GT(told, 0);
    EXPECT_EQ(softCurrency(), before + told);
    EXPECT_EQ(other->idx, 0); // it has moved up, as the server's list will

    // What the server said before it has heard of it makes nobody collect it twice.
    const auto entry = [](const char* id, const ArrayRef& counts) { return ASObject::make({{id, counts}}); };
    quests().processStatUpdate(*ASObject::make(
        {{"city_story", ASArray::make({entry("lookout", ASArray::make({1})), entry("roofs", ASArray::make({2, 5})),
                                       entry("clinic", ASArray::make({0}))})}}));
    EXPECT_FALSE(quests().collectQuest(quest("lookout")));
    EXPECT_EQ(softCurrency(), before + told);
    EXPECT_EQ(other->idx, 0);

    talk();
    EXPECT_FALSE(quest("lookout"));
    EXPECT_EQ(quest("roofs"), other);
    EXPECT_TRUE(quest("neighbours")); // the next one
    EXPECT_TRUE(fatal.empty());
    const auto stored = ZOLCore::CurrencyData::createFromObject(record()->get("userDetails").object());
    EXPECT_EQ(stored.getStaticCurrencySet().cSoftC().val, softCurrency());

    open(record());
    EXPECT_TRUE(quests().hasCompletedQuest("lookout"));
    EXPECT_FALSE(quest("lookout"));
}

// On a slow line: he collects before the server has told that somebody is missing.
TEST_F(CityQuests, StayDoneWhoeverLeaves) {
    comeIn();
    ASSERT_TRUE(build("house"));
    passSeconds(130);
    const auto gate = city->findActivityOfType<VillagerGenActivity>();
    ASSERT_TRUE(gate->hireVillager(nullptr, VillagerPtr(gate->genVillagers.front()), true));
    talk();
    const QuestPtr done = quest("roofs");
    ASSERT_TRUE(Quests::isQuestComplete(*done));
    for (const SGuid& id : city->villagers.keys()) city->dismissVillager(id);
    EXPECT_TRUE(quests().collectQuest(done));
    talk();
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

TEST_F(CityQuests, OnlyAStepForwardIsNews) {
    comeIn();
    std::vector<std::size_t> news;
    quests().onStatsUpdated.add([&](const std::vector<QuestPtr>& changed) { news.push_back(changed.size()); });
    for (const int count : {0, 1, 0}) { // the last is another day's
        const ArrayRef list = ASArray::make({ASObject::make({{"lookout", ASArray::make({count})}})});
        quests().processStatUpdate(*ASObject::make({{"city_story", list}}));
    }
    EXPECT_EQ(news, (std::vector<std::size_t>{0, 1, 0}));
}

TEST_F(CityQuests, TheServerPaysForNothingUndone) {
    comeIn();
    for (const char* place : {"0", "7", "-1"}) {
        const Value reply = server.run("quests/completequest", {{"groupID", "city_story"}, {"questIdx", place}});
        EXPECT_TRUE(reply.object()->hasOwnProperty("fail")) << place;
    }
}

TEST_F(CityQuests, WhomAProjectBringsWaitsAtTheGate) {
    comeIn();
    localserver::Player player(server.server, account);
    for (const auto& [id, reward] : CommonDefs::instance()->rewardDefs) EXPECT_TRUE(player.expandReward(id)) << id;
    const auto waiting = [this] { return city->findActivityOfType<VillagerGenActivity>()->genVillagers.size(); };
    const std::size_t before = waiting();
    const auto reward = player.expandReward("neighbours");
    ASSERT_TRUE(reward);
    player.receive(reward->allRewards());
    player.save();
    open(record());
    EXPECT_EQ(waiting(), before + 1);
}
