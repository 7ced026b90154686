// Who closes or leaves the game right after he has done something.
#include "tests/app/HostedGame.h"

namespace {

class SlowLine : public HostedGame {
protected:
    SlowLine() : HostedGame({.delay = 800}) {}
};

} // namespace

TEST_F(SlowLine, WhoLeavesAtOnceFindsWhatHeHasDone) {
    play("phone",
         "wait LoginScreen 60\npress play_button\nwait HubScreen 240\npress manage_btn\nwait CardDeckScreen 60\n"
         "run 1\npress Card.guard\npress action_btn\nwait CardInfoScreen 60\nrun 1\npress gear0\n"
         "wait GadgetEquipScreen 60\nrun 1\npress equipped_btn\n");
    const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
    const Value parts = accounts.section(player, "battleCards")->get("guard").object()->get("comp");
    EXPECT_TRUE(parts.isObject() && parts.object()->hasOwnProperty("armor")) << parts.ToString();
}

// Closing the window is no other end than going to the background: the server has the city as it was last.
TEST_F(SlowLine, WhoClosesTheCityFindsItAsItWas) {
    const auto settledAt = [this] {
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        return accounts.section(player, "cityData")->getLong("resT", 0);
    };
    std::int64_t opened = 0;
    play("phone",
         "wait LoginScreen 60\npress play_button\nwait HubScreen 240\npress menuitem_2\nwait CityScreen 60\nrun 4\n"
         "# it has been brought up to now\nrun 6\n",
         [&] { opened = settledAt(); });
    EXPECT_GT(opened, 0);
    EXPECT_GT(settledAt(), opened + 2);
}

// The game starts over when he comes back, but not before the server has heard of all.
TEST_F(SlowLine, WhoStaysAwayForLongFindsWhatHeHasDone) {
    std::string settings = *content.read("common.jsn");
    const std::string_view hours = R"("maxSessionRefresh": {"h": 4})";
    ASSERT_NE(settings.find(hours), settings.npos);
    content.publish("common.jsn",
                    settings.replace(settings.find(hours), hours.size(), R"("maxSessionRefresh": {"s": 1})"));
    play("phone",
         "wait LoginScreen 60\npress play_button\nwait HubScreen 240\npress hud_chat_back\nwait compose 60\nrun 3\n"
         "press compose\ntext first\nsubmit\ntext second\nsubmit\naway 3\ngone HubScreen 30\nwait HubScreen 240\n");
    const auto said = accounts.database().run("SELECT count(*) FROM message");
    EXPECT_EQ(said[0][0], "2");
}
