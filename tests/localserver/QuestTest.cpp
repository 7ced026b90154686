// Quests of a day: they come at midnight, count what is done from then on, and wait for their player when done.
#include "core/Json.h"
#include "localserver/Accounts.h"
#include "localserver/Commands.h"
#include "localserver/QuestBook.h"

#include <gtest/gtest.h>

#include <map>

using namespace QuenCore;
using localserver::QuestBook;

namespace {

constexpr std::int64_t kDay = 86'400'000;

class DailyQuests : public testing::Test {
protected:
    DailyQuests() {
        defs.setFromJSONObject(
            *Json::decode(R"({"groups": {"today": {"type": "Daily", "loop": "City", "missionCap": 2}}, "quests": {
            "a": {"group": "today", "order": 1, "conditions": [{"type": "wins", "val": 2}]},
            "b": {"group": "today", "order": 2, "conditions": [{"type": "trips", "val": 1}]},
            "c": {"group": "today", "order": 3, "conditions": [{"type": "wins", "val": 3}]},
            "d": {"group": "today", "order": 4, "conditions": [{"type": "trips", "val": 2}]}}})")
                 .object());
        account = accounts.create(*ASObject::make());
    }
    // As a new request does: with what is stored.
    bool update() {
        QuestBook book = open();
        const bool isNews = book.update(
            {[this](const std::string& type) { return deeds[type]; }, [](const auto&) { return true; }, now});
        book.save();
        return isNews;
    }
    QuestBook open() { return {accounts, account, defs}; }
    std::string list() {
        std::string ids;
        const ObjectRef group = open().group("today");
        for (const Value& quest : *group->get("quests").array()) ids += quest.object()->keys().front();
        return ids;
    }
    std::int64_t count(std::int32_t place) {
        const ObjectRef quest = open().group("today")->get("quests").array()->get(place).as<ObjectRef>();
        return quest->get(quest->keys().front()).array()->toList<std::int64_t>().front();
    }

    localserver::Accounts accounts{""};
    std::string account;
    ZOL::QuestDefs defs;
    std::map<std::string, std::int64_t> deeds{{"wins", 17}, {"trips", 5}};
    std::int64_t now = 4 * kDay + 1000;
};

} // namespace

TEST_F(DailyQuests, CountFromTheirStartAndComeOnceADay) {
    EXPECT_TRUE(update());
    EXPECT_EQ(list(), "ab");
    EXPECT_EQ(count(0), 0);
    EXPECT_FALSE(update());

    deeds["wins"] += 5;
    EXPECT_TRUE(update());
    EXPECT_EQ(count(0), 2);
    QuestBook book = open();
    EXPECT_THROW(book.complete("today", 1), localserver::Refused);
    book.complete("today", 0);
    book.save();
    update();
    EXPECT_EQ(list(), "b"); // gems would never end
    now = QuestBook::endOfDay(now) - 1;
    EXPECT_FALSE(update());
    now++;
    EXPECT_TRUE(update());
    EXPECT_EQ(list(), "cd");
}

TEST_F(DailyQuests, ComeAgainAfterAClockThatWasAhead) {
    now += 10 * kDay;
    update();
    now -= 10 * kDay;
    EXPECT_TRUE(update());
    EXPECT_FALSE(update());
    now += kDay;
    EXPECT_TRUE(update());
}

// Clients leave them out, too, and number the others without them.
TEST_F(DailyQuests, GoWithTheirDefinitions) {
    update();
    deeds["trips"]++;
    update();
    ZOL::QuestDefs fewer;
    fewer.groups = defs.groups;
    for (const char* id : {"b", "c", "d"}) fewer.quests.put(id, *defs.quests.find(id));
    defs = fewer;
    EXPECT_TRUE(update());
    EXPECT_EQ(list(), "b");
    open().complete("today", 0);
}

TEST_F(DailyQuests, StayInTheirPlaceOnceDone) {
    update();
    deeds["trips"]++;
    update();
    now += kDay;
    update();
    EXPECT_EQ(list(), "cbd"); // "b" is where the client believes it to be
    EXPECT_EQ(count(1), 1);
    EXPECT_EQ(count(2), 0);
    open().complete("today", 1);
}
