// Cards and gear, and what the server remembers of them.
#include "tests/app/Play.h"

// The server keeps what was used, paid and gained: it is the same after a new start.
TEST_F(Play, ACardIsTrainedEquippedAndPromoted) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press manage_btn
wait CardDeckScreen 60
run 1
press Card.guard
press action_btn
wait CardInfoScreen 60
read 340 10
press card_stats_btn
wait CardStatScreen 60
back
gone CardStatScreen 60
run 0.5
press xp_bar/add_btn
wait ItemSelectionScreen 60
run 0.5
press btn_use
run 0.5
back
gone ItemSelectionScreen 60
read 367 10
press gear0
wait GadgetEquipScreen 60
run 0.5
press equipped_btn
gone GadgetEquipScreen 60
read 381 10
press gear0
wait GadgetEquipScreen 60
read AFTER THE NEXT PROMOTION 10
back
gone GadgetEquipScreen 60
run 0.5
press card_promote_btn
wait ConfirmUpgradeScreen 60
run 0.5
press Global_CardModal_ConfirmUpgrade/upgradesc_btn
wait CardUpgradeScreen 60
run 1.5
back
gone CardUpgradeScreen 60
read 401 10
run 1
)");
    run(R"(
wait HubScreen 240
press manage_btn
wait CardDeckScreen 60
run 1
press Card.guard
press info_btn
wait CardInfoScreen 60
read 401 10
)");
}

// The launch panel lies over the end of the list: the buttons of a card there come out from below it.
TEST_F(Play, ACardIsLookedAtBeforeABattle) {
    run(R"(
wait LoginScreen 60
press play_button
wait CombatHubScreen 240
press btn_battlemap
wait CombatCampaignMapScreen 60
run 2
press m1
press next_btn
wait CardDeckScreen 60
run 1
press Card.medic
run 1.5
press Card.medic/action_btn
read Find more of what it takes first 5
)");
}

// While a card waits for its place in a full deck all else is dark, also the button that begins the battle.
TEST_F(Play, ATapInTheDarkPutsAWaitingCardBack) {
    run("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n");
    {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef cards = accounts.section(player, "battleCards");
        cards->put("drone", QuenCore::ASObject::make({{"evo", 0}, {"rarity", 2}}));
        accounts.store(player, "battleCards", cards);
    }
    const std::string tapOnFight = "press 69%,94%\n";
    run(R"(
wait CombatHubScreen 240
press btn_battlemap
wait CombatCampaignMapScreen 60
run 2
press m1
press next_btn
wait CardDeckScreen 60
run 1
press Card.drone
run 1
press Card.drone/equip_btn
run 1
wait selected_card/Card.drone 1
)" + tapOnFight +
        "wait unlockedCards/Card.drone 5\nrun 1\n" + tapOnFight + "wait battle_begin 240\n");
}

// Gear on a card and on a weapon, both trained; what a third one lacks is looked for where it is found; and something
// is sold. All of it is there after a new login.
TEST_F(Play, GearIsPutOnFoundAndSold) {
    const auto page = [](const std::string& card, const std::string& button = "action_btn") {
        return "press Card." + card + "\npress " + button + "\nwait CardInfoScreen 60\nrun 1\n";
    };
    const auto weapon = [](const std::string& id) {
        return "open CardInfoScreen UI/Global_CardManagement.swf:CardInfoContent {\"weapon\": \"" + id +
               "\"}\nwait CardInfoScreen 60\nrun 1\n";
    };
    const std::string toDeck = "wait HubScreen 240\npress manage_btn\nwait CardDeckScreen 60\nrun 1\n",
                      toRifle = weapon("rifle"),
                      toStoreRoom = "open InventoryScreen UI/InventoryScreen.swf:InventoryScreen\n"
                                    "wait InventoryScreen 60\nrun 1\n";
    const std::string putOn = R"(
press gear0
wait GadgetEquipScreen 60
run 1
press equipped_btn
gone GadgetEquipScreen 60
)",
                      train = R"(
press xp_bar/add_btn
wait ItemSelectionScreen 60
run 1
press btn_use
run 1
back
gone ItemSelectionScreen 60
)",
                      find = R"(
press rank_bar/add_btn
wait CardFindComponentScreen 60
run 1
press btn_raid
wait CAPreMissionModalScreen 60
back
gone CAPreMissionModalScreen 60
back
gone CardFindComponentScreen 60
)",
                      leave = "back\ngone CardInfoScreen 60\nrun 1\n";
    run("wait LoginScreen 60\npress play_button\n" + toDeck + page("guard") + putOn + train + "read 381 10\n" + find +
        leave + page("roamer") + putOn + leave + page("hounds", "info_btn") + R"(
press gear0
wait GadgetEquipScreen 60
read 0/1 10
press GadgetEquip_Find/btn_raid
wait CAPreMissionModalScreen 60
read The Scrap Yard 10
back
gone CAPreMissionModalScreen 60
back
gone GadgetEquipScreen 60
)" + leave +
        toRifle + "read 100 10\n" + putOn + train + "read 111 10\n" + R"(
press gear4
wait GadgetEquipScreen 60
read 0/2 10
press upgrade_soft_btn
read 1/2 10
back
gone GadgetEquipScreen 60
)" + leave +
        toStoreRoom + R"(
press item_0
wait SellItemScreen 60
run 1
press btn_sc
gone SellItemScreen 60
read 203 10
run 1
)");
    EXPECT_THAT(errors(), testing::IsEmpty());
    {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef gear = accounts.section(player, "shooter");
        gear->get("hunter").object()->put("rarity", 4); // the last one
        accounts.store(player, "shooter", gear);
    }
    run(toDeck + page("guard") + "read 381 10\n" + leave + toRifle + "read 111 10\n" + leave + weapon("hunter") +
        "press card_promote_btn\nread It can't get any better. 10\npress ok_button\nrun 1\n" + leave + toStoreRoom +
        "read 203 10\n");
}
