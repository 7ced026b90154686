// The player's record as the login brings it.
#include "player/User.h"
#include "core/Json.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "tests/LogLines.h"
#include "tests/player/PlayerFixture.h"

using namespace ZOL;

namespace {

void read(User& user, const char* json) { user.initData(Json::decode(json).as<ObjectRef>()); }

} // namespace

TEST(User, IsReadFromTheLogin) {
    User user;
    read(user,
         R"({"userDetails": {"user": "own", "linkedUser": "linked", "name": "Ada", "seenPopups": ["p"], "hardC": 7},
                   "cookies": {"user": "own", "type": "cookie", "fresh": 5}})");
    EXPECT_EQ(user.userID(), "linked");
    EXPECT_EQ(user._userID, "own");
    EXPECT_EQ(user.name, "Ada");
    EXPECT_EQ(user.lastLogin, -1);
    EXPECT_EQ(user.currency.cur.hardC().val, 7);
    EXPECT_EQ(user.cookies->size(), 1);
    EXPECT_TRUE(user.hasCookie("fresh"));
    EXPECT_FALSE(user.hasSeenPopup("p")); // only read together with the popups

    read(user, R"({"userDetails": {"user": "own", "seenPopups": ["p"], "lastLogin": 3}, "popups": []})");
    EXPECT_EQ(user.userID(), "own");
    EXPECT_EQ(user.lastLogin, 3);
    EXPECT_TRUE(user.hasSeenPopup("p"));
    EXPECT_THROW(read(user, "{}"), KeyNotFoundError);
}

TEST_F(PlayerTest, APopupComesOnce) {
    UserManager::user->addSeenPopup("welcome");
    ASSERT_TRUE(waitFor([&] { return gateway->pendingCount() == 0; }));
    signIn();
    EXPECT_TRUE(UserManager::user->hasSeenPopup("welcome"));
}

TEST(User, WithoutCardsGetsACollection) {
    LogLines log;
    UserManager::user = std::make_shared<User>();
    User& user = *UserManager::user;
    read(user, R"({"userDetails": {"user": "own"}, "battleStore": {}})");
    EXPECT_FALSE(user.battleCards);
    user.postInit();
    EXPECT_THAT(log.takeErrors(), testing::ElementsAre("the player has no cards"));
    EXPECT_TRUE(user.battleCards->addCard("guard", 0));
    UserManager::user = nullptr;
}

TEST(User, ScoresAreScaledAndCutOneByOne) {
    const auto defs = std::make_shared<CommonDefs>();
    defs->caMetaScoreModifier = defs->csMetaScoreModifier = 0.25f;
    CommonDefs::setInstance(defs);
    User user;
    user.setCombatMetaScore(10);
    EXPECT_EQ(user.getScaledCombatMetaScore(), 2);
    user.setCityMetaScore(10);
    user.setShooterMetaScore(1);
    EXPECT_EQ(user.totalMetaScore, 5); // not the 6 of the uncut sum
    CommonDefs::setInstance(nullptr);
}

TEST(User, IsAskedForAReviewEveryTwoDays) {
    User user;
    user.lastReviewRequest = ServerClock::getOffsetNowSecs() - 172'800;
    EXPECT_FALSE(user.reviewRequestIsCooling());
    user.lastReviewRequest += 60;
    EXPECT_TRUE(user.reviewRequestIsCooling());
}
