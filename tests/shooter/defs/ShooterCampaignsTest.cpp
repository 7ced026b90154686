// Which mission is played, raided and lent a weapon for.
#include "shooter/defs/ShooterCampaigns.h"
#include "core/Json.h"
#include "shooter/defs/UserMissionData.h"

#include <gtest/gtest.h>

using namespace ZOL;
using ShooterCampaigns::trialAt;

namespace {

// The order of the entries matters: "ruins" stands before "cellar", and the tests expect it to be
// taken first among equals. Both need "story" alone, while "far" needs "next" as well.
constexpr const char* kMissions = R"({"campaignstory": {
    "story": {"missionID": "m", "type": "story"},
    "next": {"missionID": "m", "type": "story", "prerequisitesAll": ["story"]},
    "hard": {"missionID": "m", "type": "elite"},
    "ruins": {"missionID": "m", "type": "grind", "prerequisitesAll": ["story"]},
    "cellar": {"missionID": "m", "type": "grind", "prerequisitesAll": ["story"]},
    "far": {"missionID": "m", "type": "grind", "prerequisitesAll": ["story", "next"]},
    "lent1": {"missionID": "m", "type": "rotating_trial", "trial": {"weaponId": "a", "cost": 1}},
    "lent2": {"missionID": "m", "type": "rotating_trial", "trial": {"weaponId": "b", "cost": 1}}}})";

class Campaigns : public testing::Test {
protected:
    Campaigns() { defs.setFromJSONObject(*Json::decode(kMissions).object()); }
    // Replaces any earlier record of the mission, so the numbers are totals and not additions. The
    // stars are bits: 3 and 5 are two stars each, 7 is all three.
    void won(const std::string& id, int wins, int stars) {
        const auto record = std::make_shared<UserMissionData>(id);
        record->attemptCount = record->winCount = wins;
        record->stars = stars;
        missions.put(id, record);
    }
    std::string played(const std::string& id) const {
        return ShooterCampaigns::dealGrindMissionFor3StarStory(*defs.campaignMissions[id], defs, missions).id;
    }
    bool canRaid(const std::string& id) const {
        return ShooterCampaigns::canRaid(*defs.campaignMissions[id], defs, missions);
    }

    ShooterDefs defs;
    ShooterMissions missions;
};

} // namespace

TEST_F(Campaigns, AStoryWithAllItsStarsIsPlayedOnAsTheSearchWonLeast) {
    EXPECT_EQ(played("story"), "story");
    won("story", 1, 3);
    // Bits 1 and 2 are two stars of three, so the story itself is still to be played.
    EXPECT_EQ(played("story"), "story");
    won("story", 2, 7);
    EXPECT_EQ(played("story"), "ruins"); // the first that he has never played
    won("ruins", 1, 1);
    EXPECT_EQ(played("story"), "cellar");
    won("cellar", 1, 0);
    EXPECT_EQ(played("story"), "ruins"); // of equals the first
    won("ruins", 2, 1);
    // Wins decide, not stars: "ruins" now has two wins and "cellar" one.
    EXPECT_EQ(played("story"), "cellar");
    won("next", 1, 7); // opens the one that is far away, which isn't its own alone
    EXPECT_EQ(played("next"), "far");
    EXPECT_EQ(played("hard"), "hard");
}

TEST_F(Campaigns, ARaidTakesAllStarsOfAMissionAndItsStoryTogether) {
    EXPECT_FALSE(canRaid("story"));
    won("story", 1, 5);
    EXPECT_FALSE(canRaid("story"));
    EXPECT_FALSE(canRaid("ruins"));
    won("ruins", 1, 2);
    // The stars are joined bit by bit: 5 of the story and 2 of the search make 7.
    EXPECT_TRUE(canRaid("ruins"));
    // The joining works one way; the story gains nothing from the stars of its search.
    EXPECT_FALSE(canRaid("story"));
    won("hard", 1, 7);
    EXPECT_TRUE(canRaid("hard"));
    won("lent1", 1, 7);
    // A trial can't be raided even with all its stars.
    EXPECT_FALSE(canRaid("lent1"));
    won("far", 1, 7); // not open yet
    EXPECT_FALSE(canRaid("far"));
}

TEST_F(Campaigns, LendAnotherWeaponEachDay) {
    // The day changes an hour after midnight UTC, so kStart is the first second of a day and
    // kStart + kDay - 1 its last.
    defs.dailyMissionUTCOffsetSeconds = 3600;
    constexpr std::int64_t kDay = 86'400, kStart = 20'000 * kDay + 3600;
    const auto first = trialAt(kStart, defs), late = trialAt(kStart + kDay - 1, defs),
               second = trialAt(kStart + kDay, defs);
    ASSERT_TRUE(first.mission && second.mission);
    EXPECT_EQ(first.end, kStart + kDay);
    EXPECT_EQ(late.mission, first.mission);
    EXPECT_NE(second.mission, first.mission);
    // Two weapons are lent in turn, so the third day has the first one again.
    EXPECT_EQ(trialAt(kStart + 2 * kDay, defs).mission, first.mission);
    // Without any trial in the data there is no mission, which callers must check for.
    EXPECT_EQ(trialAt(kStart, ShooterDefs()).mission, nullptr);
}
