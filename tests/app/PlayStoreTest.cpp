// The store with a test shop: real money that is only played for.
#include "core/Date.h"
#include "core/Json.h"
#include "tests/app/Play.h"

namespace Json = QuenCore::Json;

class PlayStore : public Play {
protected:
    PlayStore() { setenv("ZOL_TEST_SHOP", "1", 1); }
    ~PlayStore() override { unsetenv("ZOL_TEST_SHOP"); }

    std::int64_t owned(const char* money) const { return recorded("userDetails").object()->getLong(money, 0); }
    std::int64_t gems() const { return owned("hardC"); }
    // As if he had earned and spent until then.
    void setMoney(const char* money, int amount) const {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef details = accounts.section(player, "userDetails");
        details->put(money, amount);
        accounts.store(player, "userDetails", details);
    }
    // As a platform remembers what the game hasn't confirmed.
    void leaveUnconfirmed(const std::string& purchase) const {
        const QuenCore::ObjectRef own = Json::decode(contentOf("game/preferences.json")).object();
        own->put("testShopPurchases", R"([{"productId": "gems1", "id": ")" + purchase +
                                          R"(", "purchaseData": "{\"productId\": \"gems1\", \"id\": \")" + purchase +
                                          R"(\"}", "receipt": "test"}])");
        std::ofstream(folder + "/game/preferences.json") << Json::encode(QuenCore::Value(own));
    }
};

// Whatever happens between his payment and the server's answer.
TEST_F(PlayStore, WhoHasPaidIsCreditedOnce) {
    const std::string start = "wait HubScreen 240\nrun 3\n";
    run("wait LoginScreen 60\npress play_button\n" + start + R"(
press menuitem_4
wait StoreScreen 30
run 1
drag 50%,75% 50%,25%
run 1
press gems1
wait PopupScreen 20
run 1
press yes_button
run 3
)");
    EXPECT_EQ(gems(), 210);
    std::string paid;
    const QuenCore::Value purchases = recorded("storePaid");
    for (const auto& [id, item] : *purchases.object()) paid = id;
    leaveUnconfirmed(paid); // the answer was lost
    run(start);
    EXPECT_EQ(gems(), 210);
    leaveUnconfirmed("untold"); // the game ended before the server heard of it
    run(start);
    EXPECT_EQ(gems(), 370);
    EXPECT_EQ(contentOf("game/preferences.json").find("untold"), std::string::npos);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// What he lacks he gets for gems, and the purchase goes on by itself.
TEST_F(PlayStore, MissingCoinsAreNoEndOfAPurchase) {
    run("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n");
    setMoney("hardC", 300);
    setMoney("cSoftC", 0);
    run(R"(
wait CombatHubScreen 240
run 1
press menuitem_2
wait CityScreen 60
run 3
press hud_build
wait BuildPanel 20
run 1
press house
gone BuildPanel 20
run 1
press confirm_btn
wait InsufficientFundsScreen 20
run 1
press btn_hc
gone InsufficientFundsScreen 20
run 3
)");
    EXPECT_EQ(gems(), 300 - 4);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// He may have no gems for them either. Sent to the store, he gets more coins than he was missing: his house is built,
// and nothing is bought twice.
TEST_F(PlayStore, MissingCoinsMayComeFromTheStore) {
    run("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n");
    setMoney("hardC", 2);
    setMoney("cSoftC", 0);
    run(R"(
wait CombatHubScreen 240
run 1
press menuitem_2
wait CityScreen 60
run 3
press hud_build
wait BuildPanel 20
run 1
press house
gone BuildPanel 20
run 1
press confirm_btn
wait InsufficientFundsScreen 20
run 1
press btn_hc
run 1
press btn_shop
wait StoreScreen 20
run 1
press gems1
wait PopupScreen 20
run 1
press yes_button
run 3
press cityCoins
wait ConfirmPurchaseScreen_MultiUse 20
run 1
press buysingle_HC_btn
wait ModalTieredSpendComplete 20
run 1
back
gone ModalTieredSpendComplete 20
back
gone StoreScreen 20
run 2
)");
    EXPECT_EQ(gems(), 2 + 160 - 60);
    EXPECT_EQ(owned("cSoftC"), 1000 - 70);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// What the button says is what he pays, also for all that is left of a thing; and who has no gems can still eat, also
// after he has looked for some in the store and left it by a tab. Who comes back without any isn't asked again.
TEST_F(PlayStore, PricesAreThoseOfTheButtons) {
    const int hours = int(36 - QuenCore::Date::currentTimeMillis() / 3'600'000 % 24) % 24; // far from midnight
    run("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n", hours);
    {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef details = accounts.section(player, "userDetails"),
                                  store = accounts.section(player, "store");
        details->put("hardC", 85);
        accounts.store(player, "userDetails", details);
        store->get("combatDaily").object()->put("items", QuenCore::ASObject::make({{"medicTags", 2}}));
        accounts.store(player, "store", store);
    }
    run(R"(
wait CombatHubScreen 240
run 2
press menuitem_4
wait StoreScreen 30
run 1
press medicTags
wait ConfirmPurchaseScreen_MultiUse 20
read 80 5
run 1
press buymultiple_HC_btn
gone ConfirmPurchaseScreen_MultiUse 20
read Sold out 10
press menuitem_1
wait ModalTieredSpendComplete 20
run 1
press claim_btn
gone ModalTieredSpendComplete 20
run 1
press resource04/add_button
wait EnergyPopupScreen 20
run 1
press btn_hardbuy
wait InsufficientFundsScreen 20
run 1
press btn_shop
wait StoreScreen 20
run 1
back
gone StoreScreen 20
run 1
gone InsufficientFundsScreen 5
press btn_hardbuy
wait InsufficientFundsScreen 20
run 1
press btn_shop
wait StoreScreen 20
run 1
press menuitem_0
gone StoreScreen 20
run 1
press menuitem_1
wait CombatHubScreen 20
run 1
press resource04/add_button
wait EnergyPopupScreen 20
run 1
press btn_item
read 25/20 10
run 2
)",
        hours);
    EXPECT_EQ(gems(), 5);
    EXPECT_EQ(recorded("inventory").object()->get("items").object()->get("tagmedic").object()->getLong("c", 0), 10);
    EXPECT_THAT(errors(), testing::IsEmpty());
}
