// Two games on this machine, over a line that is slow and loses calls: their players talk, and share a clan.
#include "tests/app/HostedGame.h"

#include <thread>

namespace {

class Neighbours : public HostedGame {
protected:
    Neighbours() : HostedGame({.delay = 200, .lost = 10}) {}

    // Each "# ..." makes a file for which the other one can wait: "file FOLDER/ann1 60" for Ann's first.
    void play(const std::string& player, const std::string& script, const std::function<void()>& onRemark = {}) const {
        int remarks = 0;
        const std::string text = "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 2\n"
                                 "press hud_chat_back\nwait ChatScreen 30\nrun 1\n" +
                                 Strings::replaceAll(script, "FOLDER/", folder / "");
        const auto remark = [&] {
            if (onRemark) onRemark();
            std::ofstream(folder / (player + std::to_string(++remarks)));
        };
        for (const std::string& error : HostedGame::play(player, text, remark))
            EXPECT_NE(error.find("returned error: 503"), error.npos)
                << player << ": " << error; // but for those of the line
    }
};

const std::string kFounding = R"(press tab_guild
run 1
press create_btn
wait ClanCreateScreen 30
run 1
press input_name
text Night Fires
press input_desc
text No one walks home alone.
press location_btn
wait RegionSelectModal 30
run 1
press Germany
gone RegionSelectModal 30
run 1
press create_btn
gone ClanCreateScreen 30
read has joined 30
press guild_info
wait ClanInfoScreen 30
run 1
press member_list/contents/[0]
run 1
)";

const std::string kAnn = R"(press tab_local
run 1
press compose
text Is anybody there?
submit
read I hear you 60
)" + kFounding + R"(press btn3
wait PopupScreen 30
run 1
press yes_button
read 1/30 30
run 1
back
gone ClanInfoScreen 30
# The clan is there, and she is alone in it
press compose
text Come in
submit
read 2/30 90
press guild_info
wait ClanInfoScreen 30
run 1
press member_list/contents/[1]
run 1
press btn1
read Captain 30
back
gone ClanInfoScreen 30
read Thank you 60
file FOLDER/bob1 180
press guild_info
wait ClanInfoScreen 30
run 1
press member_list/contents/[1]
run 1
press btn3
wait PopupScreen 30
run 1
press yes_button
read 1/30 30
press leave_btn
wait PopupScreen 30
run 1
press yes_button
read OR JOIN ONE 30
)";

constexpr const char* kBob = R"(press tab_local
read Is anybody there? 60
press compose
text I hear you
submit
file FOLDER/ann1 180
press tab_guild
run 1
press input_search
text Night
submit
read Night Fires 30
press joinguild_btn
wait PopupScreen 30
run 1
press yes_button
read Welcome to Night Fires 30
press ok_button
read Come in 30
read promoted 60
press compose
text Thank you
submit
run 1
press close_btn
press player_avatar
wait PlayerInfoScreen 30
run 1
press btn1
wait ClanInfoScreen 30
run 1
press leave_btn
wait PopupScreen 30
# While he is asked whether he is sure, she sends him away
gone ClanInfoScreen 180
read Not in a clan yet 30
press find_btn
read OR JOIN ONE 30
)";

} // namespace

TEST_F(Neighbours, TheyShareAClan) {
    std::thread other([this] { play("bob", kBob); });
    play("ann", kAnn);
    other.join();
    EXPECT_EQ(accounts.database().run("SELECT count(*) FROM message WHERE channel = 'local_en'")[0][0], "2");
    EXPECT_TRUE(accounts.database().run("SELECT id FROM clan WHERE name = 'Night Fires'").empty());
}

TEST_F(Neighbours, NobodyBecomesALeaderUnasked) {
    std::vector<std::string> ranks; // the guest's
    const auto onRemark = [&] {
        if (ranks.empty()) accounts.database().run("UPDATE clanMember SET rank = 3 WHERE user LIKE 'rival6%'");
        ranks.push_back(*accounts.database().run("SELECT rank FROM clanMember WHERE user LIKE 'rival6%'")[0][0]);
    };
    play("ann", kFounding + R"(# A general promotes the guest, whose menu is open
file FOLDER/ann1 30
press btn1
read Leaders can also lower your rank 30
run 1
press no_button
gone PopupScreen 30
# He is still a general
press member_list/contents/[0]
run 1
press btn1
wait PopupScreen 30
run 1
press yes_button
gone SyncScreen 30
run 1
# He has said yes
)",
         onRemark);
    EXPECT_THAT(ranks, testing::ElementsAre("3", "3", "4"));
}
