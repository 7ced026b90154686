// Who closes the game right after he has done something.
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
