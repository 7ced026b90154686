// Battles, the campaign around them, and rivals.
#include "tests/app/Play.h"

#include <regex>

TEST_F(Play, ABattleRunsIsHeldAndGivenUp) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press btn_battlemap
wait CombatCampaignMapScreen 60
press m1
read Raiders set the dead on our yard 60
press next_btn
wait CardDeckScreen 60
press btn_start
wait battle_begin 240
read Bring their hall down 60
back
wait CombatPauseScreen 60
run 1
press btn_resume
gone CombatPauseScreen 60
read 2:5 60
thumbs cardslot1/card_anchor cardslot1/card_anchor 50%,45% 50%,45% 0.3
drag cardslot2/card_anchor 50%,50% 0.2
read LEVEL 1 15
run 30 0.2
# somebody takes his time to choose the place
press cardslot2/card_anchor
wait card_name 2
drag 35%,62% 41%,62% 4
gone card_name 2
run 30 0.2
thumbs cardslot1/card_anchor 35%,62% cardslot4/card_anchor 65%,62% 0.8
gone card_name 2
run 30 0.2
tree cardslot4
# the second thumb rests on a card, the first one comes twice
thumbs cardslot1/card_anchor 35%,62% cardslot3/card_anchor cardslot3/card_anchor cardslot4/card_anchor 65%,62% 0.8
gone card_name 2
run 2
tree cardslot4
elsewhere 1
wait CombatPauseScreen 1
run 1
press btn_quit
press yes_button
wait CombatCampaignMapScreen 60
)");
    const std::string log = contentOf("log");
    const std::regex card(R"(cardslot4 .*\n *card_anchor .*\n *(\w+))");
    std::vector<std::string> cards;
    for (std::sregex_iterator found(log.begin(), log.end(), card), end; found != end; ++found)
        cards.push_back(found->str(1));
    ASSERT_EQ(cards.size(), 2u);
    EXPECT_NE(cards[0], cards[1]) << "it was played";
}

TEST_F(Play, ABattleThatTheServerRefusesEndsAtOnce) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
open BattleScreen UI/BattleScreen.swf:BattleScreen {"campaignMissionID": "m7"}
wait PopupScreen 60
press ok_button
wait CombatCampaignMapScreen 60
)");
}

TEST_F(Play, ResultsLeadBackToTheMap) {
    const std::string results = "open PostCombatModalScreenCA UI/Global_PostgameModal.swf:PostgameModal ";
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
)" + results +
        R"({"won": true, "numStars": 2, "serverObj": {"reward": {"baseRewardSet": {"cardXP": 40, "cur": {"caSoftC": 70, "teamXP": 66}, "items": {"can": 3}}, "bonusRewardSet": {"cur": {"teamXP": 6}}}}}
read VICTORY 60
read Team bonus 60
read +6 bonus 60
run 1
press 50%,20%
wait GachaScreen 60
until CombatCampaignMapScreen 60 press 50%,50%; run 0.3
)" + results +
        R"({"serverObj": {"reward": {"baseRewardSet": {"cur": {"caSoftC": 20}}}}}
read DEFEAT 60
run 1
press 50%,20%
read better gear 60
press 50%,20%
wait CombatCampaignMapScreen 60
)" + results +
        R"({"serverObj": {"ret": "the battle doesn't count"}}
# he still fights
drag 50%,66% 51%,66% 0.1
drag 45%,87% 40%,55% 0.6
drag 65%,87% 60%,55%
read DEFEAT 1
press 50%,66%
wait CombatCampaignMapScreen 60
)");
}

TEST_F(Play, RivalsRanksAndPrizesAreThere) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
press btn1
read 1 60
press btn2
read RANKS 2–10 60
press view_all_btn
wait PvpRewardInfoScreen 60
run 0.5
back
gone PvpRewardInfoScreen 60
press btn3
read to the next prize 60
press btn0
press refresh_btn
read 6 of 6 still stand 60
run 2
press 82%,46%
wait PrePvpCombatScreen 60
read A win brings at least 60
back
gone PrePvpCombatScreen 60
)");
}

TEST_F(Play, ADuelCantBeHeld) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
run 2
press 82%,46%
wait PrePvpCombatScreen 60
press btn_start
wait battle_begin 240
read 2:5 60
back
read 2:4 60
)");
}

// What duels and raids teach goes to the same cards here and on the server: else the next battle has cards that the
// server doesn't know, and counts no more.
TEST_F(Play, TheChosenDeckLearns) {
    const auto currentDeck = [this] { return recorded("battleStore").object()->getInteger("curDeck", -1); };
    run(R"(
wait LoginScreen 60
press play_button
wait CombatHubScreen 240
press manage_btn
wait CardDeckScreen 60
run 1
press preset_3
run 1
press Card.guard
run 0.5
press action_btn
wait CardInfoScreen 60
run 1
# where to find more of it: that mission has a deck screen of its own
press rank_bar/add_btn
wait CardFindComponentScreen 60
run 1
press RaidMissionItem_shared/btn_raid
wait CAPreMissionModalScreen 60
run 1
press next_btn
run 1
press preset_2
run 1
back
run 1
back
run 1
back
run 1
back
read DECK 3 10
press menuitem_1
gone CardDeckScreen 60
)");
    EXPECT_EQ(currentDeck(), 2);
    run(R"(
wait CombatHubScreen 240
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
run 1
press 82%,46%
wait PrePvpCombatScreen 60
press preset_1
run 1
)");
    EXPECT_EQ(currentDeck(), 1);
}

// The first three missions, a raid and a rival, and what they have brought; it is all there again the next day, and the
// event that has ended meanwhile pays its prize.
TEST_F(Play, ACampaignIsWonRaidedAndRemembered) {
    const std::string fight = R"(
wait battle_begin 240
until PostCombatModalScreenCA 200 drag cardslot1/card_anchor 38%,52% 0.1; run 1 0.2; drag cardslot2/card_anchor 60%,52% 0.1; run 1 0.2
read VICTORY 30
run 1
until HubScreen 60 press 50%,20%; run 0.3
)";
    const auto mission = [&](const std::string& id) {
        return "wait CombatCampaignMapScreen 60\nrun 0.5\npress " + id +
               "\nwait CAPreMissionModalScreen 60\nrun 0.5\npress next_btn\nwait CardDeckScreen 60\nrun 0.5\npress "
               "btn_start" +
               fight;
    };
    run(R"(
wait LoginScreen 60
press play_button
wait CombatHubScreen 240
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
)"); // the rivals are as strong as he is now
    strengthenCards();
    run("wait CombatHubScreen 240\nrun 1\npress btn_battlemap\n" + mission("m1") + mission("m2") + R"(
wait TeamLevelUpScreen 60
run 3
press 50%,50%
gone TeamLevelUpScreen 20
)" + mission("m3") +
        R"(
wait CardNewTypeScreen 60
run 2
press 50%,50%
gone CardNewTypeScreen 20
wait CombatCampaignMapScreen 60
run 1
press m1
wait CAPreMissionModalScreen 60
run 0.5
press btn_raid
wait RaidScreen 60
run 0.5
press raid_tickets_anchor/[0]/btn_raid
wait RaidResultsScreen 60
# They come after a moment. Until then PREPARE, which lies behind them, takes no tap.
press 70%,78%
read RAID 1 60
run 2
press close_button
gone RaidResultsScreen 60
back
gone CAPreMissionModalScreen 60
back
gone CombatCampaignMapScreen 60
run 0.5
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
run 0.5
press 82%,46%
wait PrePvpCombatScreen 60
run 0.5
press btn_start)" +
        fight + R"(
wait PvpHubScreen 60
read 5 of 6 still stand 60
read BEATEN 60
)");
    EXPECT_THAT(errors(), testing::IsEmpty());
    // As if he had fought all day.
    localserver::Accounts(folder + "/server").database().run("UPDATE score SET score = 500");
    run(R"(
wait HubScreen 240
read YOUR RANK 60
run 1
press close_button
gone PvpRewardRecievedScreen 60
press btn_battlemap
wait CombatCampaignMapScreen 60
run 0.5
press m4
wait CAPreMissionModalScreen 60
)",
        25);
}
