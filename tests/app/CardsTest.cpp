// A player who has won a lot looks after his cards and his gear.
#include "core/Json.h"
#include "tests/app/HostedGame.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// For the very first start, when there is no account yet. Later starts reach the hub without the
// login screen, so their scripts begin with waiting for it.
constexpr const char* kStart = R"(
wait LoginScreen 60
press play_button
wait CombatHubScreen 240
run 1
)";
// Leads from the start of a game that has an account to the deck screen. What is appended goes on
// from there.
constexpr const char* kToTheDecks = R"(
wait HubScreen 240
run 2
press menuitem_1
wait CombatHubScreen 60
press manage_btn
wait CardDeckScreen 60
run 1
)";
// Expects an open CardInfoScreen and ends while CardUpgradeScreen is showing, so the caller has to
// tap it away before pressing anything beneath.
constexpr const char* kEvolve = R"(
run 1
press card_evolve_btn
wait ConfirmUpgradeScreen 10
run 0.5
press Global_CardModal_ConfirmUpgrade/upgradesc_btn
wait CardUpgradeScreen 10
)";

// The tests work in turns: they change the account in the server's store, play a script with the
// real game, and read the store again. The game sees a change when it next asks the server, which
// is why changes are made between two plays or at the remark "# elsewhere".
class Cards : public HostedGame {
protected:
    // The first start makes the account.
    void start() {
        EXPECT_THAT(play("phone", kStart), IsEmpty());
        // There is just one account, so its first row is the player. The other helpers need this
        // id, therefore start() has to come first.
        user = *accounts.database().run("SELECT id FROM account")[0][0];
    }
    ObjectRef record(const char* section) { return accounts.section(user, section); }
    // Reads a whole section, lets the caller alter it and stores it again. Without the last step
    // the change wouldn't be handed to the server's store.
    void change(const char* section, const std::function<void(ASObject&)>& how) {
        const ObjectRef changed = record(section);
        how(*changed);
        accounts.store(user, section, changed);
    }
    // Sets the count of each item to 100, whatever it was, and the money to 5000 as well. A test
    // that wants another amount must call setMoney() afterwards.
    void give(std::initializer_list<const char*> items) {
        change("inventory", [&](ASObject& inventory) {
            for (const char* item : items) inventory.get("items").object()->put(item, ASObject::make({{"c", 100}}));
        });
        setMoney(5000);
    }
    // Both currencies get the same amount, while money() looks at the first of them.
    void setMoney(int amount) {
        change("userDetails", [&](ASObject& details) {
            for (const char* currency : {"caSoftC", "sSoftC"}) details.put(currency, amount);
        });
    }
    std::int64_t money() { return record("userDetails")->getLong("caSoftC", 0); }

    std::string user;
};

} // namespace

TEST_F(Cards, ADeckIsBuiltByHandAndEverythingIsThereAgain) {
    start();
    give({"tagmedic", "tagbulwark", "tagguard", "wpartrifle", "apartcap", "manual", "notes"});
    // One long visit: medic is made and put in the place of scout, guard, a weapon and an armor
    // are opened and the first two evolved, and the windows reached from there are opened and
    // closed. Later steps rely on the screen the earlier ones leave behind.
    EXPECT_THAT(play("phone", std::string(kToTheDecks) + R"(
press Card.medic
run 0.5
press action_btn
wait ConfirmUpgradeScreen 10
run 0.5
press Global_CardModal_ConfirmUpgrade/upgradesc_btn
wait CardNewTypeScreen 10
run 1.5
press 50%,50%
gone CardNewTypeScreen 10
run 1.5
press Card.medic
run 0.5
press equip_btn
run 1
drag Card.medic Card.scout 0.5
run 1.5
gone Deck Slot1/Card.scout 1
press Card.guard
run 0.5
press action_btn
wait CardInfoScreen 10
)" + kEvolve + R"(
run 1.5
press 50%,50%
gone CardUpgradeScreen 10
press card_stats_btn
wait CardStatScreen 10
run 0.5
back
gone CardStatScreen 10
press rank_bar/add_btn
wait CardFindComponentScreen 10
run 0.5
back
gone CardFindComponentScreen 10
press button_arrow_next
run 0.5
press button_arrow_prev
read 440 5
back
gone CardInfoScreen 10
open CardInfoScreen UI/Global_CardManagement.swf:CardInfoContent {"weapon": "rifle"}
)" + kEvolve + R"(
run 1.5
press 50%,50%
gone CardUpgradeScreen 10
press xp_bar/add_btn
wait ItemSelectionScreen 10
run 0.5
press btn_use
run 0.5
back
gone ItemSelectionScreen 10
close CardInfoScreen
open CardInfoScreen UI/Global_CardManagement.swf:CardInfoContent {"armor": "cap"}
run 1
press card_stats_btn
wait CardStatScreen 10
run 0.5
back
gone CardStatScreen 10
close CardInfoScreen
open CardInfoScreen UI/Global_CardManagement.swf:CardInfoContent {"card": "warden"}
run 0.5
press card_stats_btn
wait CardStatScreen 10
run 0.5
close CardInfoScreen
run 1.5
)"),
                IsEmpty());
    const ObjectRef deck = record("battleStore");
    // Slot1 on the screen is index 1 here, as the slots count from 0: medic stands where scout
    // was, and the other places are untouched.
    EXPECT_EQ(Json::encode(deck->get("deck0")),
              R"(["guard","medic","roamer","hounds","archer","firebomb","welder","turret"])");
    EXPECT_EQ(record("battleCards")->get("guard").object()->getInteger("evo", 0), 1);
    EXPECT_EQ(record("shooter")->get("rifle").object()->getInteger("evolution", 0), 1);

    // The first visit doesn't make this card, so it is put into the record directly. The money is
    // filled up again because that visit has spent some of it.
    change("battleCards", [](ASObject& cards) { cards.put("bulwark", ASObject::make({{"evo", 0}, {"rarity", 3}})); });
    setMoney(5000);
    // A new start has nothing but the account to go by, so finding medic in Slot1 shows that the
    // deck was stored.
    EXPECT_THAT(play("phone", std::string(kToTheDecks) + R"(
press Deck Slot1/Card.medic
run 0.5
read Medic 5
press Card.guard
run 0.5
press action_btn
wait CardInfoScreen 10
read /8 5
close CardInfoScreen
open CardInfoScreen UI/Global_CardManagement.swf:CardInfoContent {"card": "bulwark"}
)" + kEvolve + R"(
read 2,057 5
)"),
                IsEmpty());
}

// What the player sees is what the server has, and he pays once.
TEST_F(Cards, ACardThatAnotherDeviceHasChangedIsShownAsItIs) {
    start();
    give({"tagguard"});
    // The question is already open when the remark is reached, so the game still holds the old
    // state as the player confirms. Being sent through the loading screen to the hub is the
    // expected answer to that.
    const std::string toTheQuestion = std::string(kToTheDecks) + R"(
press Card.guard
run 0.5
press action_btn
wait CardInfoScreen 10
run 1
press card_evolve_btn
wait ConfirmUpgradeScreen 10
run 0.5
# elsewhere
run 1
press Global_CardModal_ConfirmUpgrade/upgradesc_btn
wait LoadingScreen 60
wait HubScreen 240
)";
    // It has got its star there, for 300.
    play("phone", toTheQuestion, [this] {
        // These two lines are what the other device would leave: one star more, and 5000 less 300.
        change("battleCards", [](ASObject& cards) { cards.get("guard").object()->put("evo", 1); });
        setMoney(4700);
    });
    EXPECT_EQ(record("battleCards")->get("guard").object()->getInteger("evo", 0), 1);
    // Had the confirmation counted too, a second price would be missing here.
    EXPECT_EQ(money(), 4700);

    // The money has been spent there.
    play("phone", toTheQuestion, [this] { setMoney(1); });
    EXPECT_EQ(record("battleCards")->get("guard").object()->getInteger("evo", 0), 1);
    EXPECT_EQ(money(), 1);

    // The same while a part of its gear is made.
    give({"screws", "strap"});
    const auto plates = [this] {
        const ObjectRef inventory = record("inventory");
        return inventory->get("items").object()->get("unitplate").object()->getLong("c", 0);
    };
    // Compared with the count before the play, so the test doesn't depend on how many plates a new
    // account has.
    const std::int64_t had = plates();
    play("phone", std::string(kToTheDecks) + R"(
press Card.guard
run 0.5
press action_btn
wait CardInfoScreen 10
run 1
press gear0
wait GadgetEquipScreen 10
run 0.5
# elsewhere
run 1
press upgrade_soft_btn
wait LoadingScreen 60
wait HubScreen 240
)",
         [this] { setMoney(1); });
    EXPECT_EQ(plates(), had);
    EXPECT_EQ(money(), 1);
}
