// What the server sells, when, and to whom.
#include "core/ClockShift.h"
#include "core/Convert.h"
#include "rules/StoreStock.h"
#include "tests/localserver/ServerFixture.h"

using namespace QuenCore;

namespace {

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;

class StoreTest : public GameServerTest {
protected:
    // A Wednesday at noon: the day's goods are there, those of the weekend aren't.
    StoreTest() {
        const std::int64_t today = Date::currentTimeSecs() / kDay;
        moveTo((today + (7 - (today + 3) % 7 + 2) % 7) * kDay + 12 * kHour);
        give("hardC", 1000);
        give("caSoftC", 20'000);
    }
    ~StoreTest() override { setClockShift(0); }

    void moveTo(std::int64_t time) {
        pass(time - Date::currentTimeSecs());
        signIn();
    }
    void pass(std::int64_t seconds) { setClockShift(shift_ += seconds * 1000); }
    std::int64_t left(const char* group, const char* item) {
        const Value record = accounts.section(user, "store")->get(group);
        return record.isObject() ? record.object()->get("items").object()->getLong(item, 0) : -1;
    }
    // Puts one item on the shelf, whatever was drawn.
    void stock(const char* group, const char* item, int count) {
        const ObjectRef store = accounts.section(user, "store");
        store->get(group).object()->put("items", ASObject::make({{item, count}}));
        accounts.store(user, "store", store);
    }
    static ObjectRef purchase(const char* group, const char* item, int count = 1) {
        return ASObject::make({{"group", group}, {"storeItem", item}, {"multiplier", count}, {"loop", "ca"}});
    }
    bool buys(const char* group, const char* item, int count = 1) {
        const ObjectRef reply = send("batch", request("purchaseItem", purchase(group, item, count), "store"));
        const ASObject& result = *reply->get("results").array()->get(0).object();
        return result.get("data").isObject() && !result.get("data").object()->hasOwnProperty("fail");
    }

private:
    std::int64_t shift_ = 0;
};

} // namespace

TEST_F(StoreTest, SellsForThePriceThatThePlayerReads) {
    const ObjectRef reply = call("purchaseItem", purchase("combat", "crate"), "store");
    EXPECT_EQ(owned("hardC"), 980); // newcomers pay less
    const ZOL::RewardSummary drawn(reply->get("rewards").object());
    std::int64_t tags = 0;
    const ZOL::RewardSet all = drawn.allRewards();
    for (const auto& [tag, count] : *all.items) tags += Convert::toInt64(count);
    EXPECT_GE(tags, 3);
    EXPECT_EQ(owned("caSoftC") - 20'000, drawn.allRewards().cur.caSoftC().val);
    give("teamXP", 5000);
    EXPECT_TRUE(buys("combat", "crate"));
    EXPECT_EQ(owned("hardC"), 955);
}

TEST_F(StoreTest, SellsNothingElse) {
    stock("combatDaily", "medicTags", 3);
    const struct {
        const char *group, *item;
        int count;
    } refused[] = {{"combat", "bigCrate", 0},    {"combat", "bigCrate", 2},       {"city", "bigCrate", 1},
                   {"gems", "gems1", 1},         {"combatDaily", "medicTags", 4}, {"combatDaily", "nestTags", 1},
                   {"weekend", "nightWatch", 1}, {"combat", "nothing", 1},        {"combatDaily", "medicTags", -1}};
    for (const auto& [group, item, count] : refused) EXPECT_FALSE(buys(group, item, count)) << item << ' ' << count;
    give("hardC", 59);
    EXPECT_FALSE(buys("combat", "warCoins1"));
    EXPECT_EQ(owned("hardC"), 59);
    EXPECT_EQ(left("combatDaily", "medicTags"), 3);
    give("hardC", 80);
    EXPECT_TRUE(buys("combatDaily", "medicTags", 2));
    EXPECT_EQ(owned("hardC"), 0);
    EXPECT_EQ(left("combatDaily", "medicTags"), 1);
}

TEST_F(StoreTest, APurchaseThatArrivesTwiceCountsOnce) {
    const std::string once = request("purchaseItem", purchase("combat", "warCoins1"), "store");
    const std::string first = Json::encode(send("batch", once)->get("results").array()->get(0).object()->get("data"));
    EXPECT_EQ(Json::encode(send("batch", once)->get("results").array()->get(0).object()->get("data")), first);
    EXPECT_EQ(owned("hardC"), 940);
    EXPECT_EQ(owned("caSoftC"), 21'400); // with the event's first step
}

TEST_F(StoreTest, AnOfferThatEndsInTheBuyersHandIsStillHis) {
    const ZOL::StoreGroup& weekend = *definitions.store.groups["weekend"];
    const auto opening = *ZOL::StoreOpening::at(weekend, Date::currentTimeSecs(), true);
    EXPECT_EQ(opening.end - opening.start, 2 * kDay);
    const struct {
        int after;
        bool hasLine, isSold;
    } cases[] = {{500, true, true}, {700, true, false}, {5000, false, true}, {90'000, false, true}};
    for (const auto& [after, hasLine, isSold] : cases) {
        moveTo(opening.end - 60);
        give("hardC", 200);
        EXPECT_EQ(left("weekend", "nightWatch"), 1);
        pass(61);
        if (hasLine) send("batch", request("setCookie", ASObject::make({{"cookie", "x"}}), "user"));
        pass(after);
        EXPECT_EQ(buys("weekend", "nightWatch"), isSold) << after;
        EXPECT_FALSE(buys("weekend", "nightWatch")) << "there was one";
    }
}

TEST_F(StoreTest, NothingStandsBesideItsOwnSale) {
    Chance chance(7);
    for (const auto& [id, group] : definitions.store.groups) {
        if (group->isFixed) continue;
        const auto goods = definitions.store.getStoreItems(id);
        for (int day = 0; day < 200; day++) {
            std::set<std::string> things;
            const auto stock = pickStock(definitions.store, *group, goods, chance);
            for (const auto& item : stock)
                things.insert(item->itemOverride.empty() ? item->id.str() : item->itemOverride.str());
            ASSERT_EQ(things.size(), stock.size()) << id;
        }
    }
}

// Yesterday's rest doesn't count for what is bought today.
TEST_F(StoreTest, ANewDayHasItsGoodsOnce) {
    stock("combatDaily", "raidTickets", 1);
    pass(kDay / 2 + 20);
    send("batch", request("setCookie", ASObject::make({{"cookie", "x"}}), "user")); // brings the day's news
    stock("combatDaily", "raidTickets", 1);
    EXPECT_TRUE(buys("combatDaily", "raidTickets"));
    EXPECT_EQ(left("combatDaily", "raidTickets"), 0);
    EXPECT_FALSE(buys("combatDaily", "raidTickets"));
}

// Else he could ask until they are what he likes.
TEST_F(StoreTest, ANewDaysGoodsStayForWhoIsRefused) {
    pass(kDay);
    const auto dayOfGoods = [this] {
        return accounts.section(user, "store")->get("combatDaily").object()->getLong("refreshed", 0) / 1000 / kDay;
    };
    const std::int64_t today = Date::currentTimeSecs() / kDay;
    for (const auto& [coins, day] : {std::pair(0, today - 1), std::pair(200'000, today)}) {
        give("caSoftC", coins);
        send("store/purchaseitem", body("group=combatDaily&storeItem=raidTickets&multiplier=9&"));
        EXPECT_EQ(dayOfGoods(), day) << "whoever can't pay isn't told whether they are there";
    }
}

TEST_F(StoreTest, WhatWasBoughtBeforeMidnightLeavesTheNewDaysGoodsAlone) {
    for (const std::int64_t ahead : {0, 300}) { // seconds, the phone's clock
        moveTo((Date::currentTimeSecs() / kDay + 1) * kDay - 60);
        requests += ahead * 1000;
        send("batch", request("setCookie", ASObject::make({{"cookie", "x"}}), "user"));
        stock("combatDaily", "raidTickets", 1);
        pass(80);
        const ObjectRef store = accounts.section(user, "store");
        accounts.store(user, "storeFormer", Value(store).copyDeep());
        store->get("combatDaily").object()->put("refreshed", Date::currentTimeSecs() / kDay * kDay * 1000);
        accounts.store(user, "store", store);
        give("caSoftC", 20'000);
        EXPECT_TRUE(buys("combatDaily", "raidTickets"));
        EXPECT_EQ(left("combatDaily", "raidTickets"), 1) << ahead;
    }
}

TEST_F(StoreTest, NewGoodsComeWithTheNextReply) {
    const std::int64_t now = Date::currentTimeSecs();
    const ObjectRef before = accounts.section(user, "store");
    const auto newsOf = [this] {
        const Value extra =
            send("batch", request("setCookie", ASObject::make({{"cookie", "x"}}), "user"))->get("extraCallData");
        return extra.isObject() && extra.object()->hasOwnProperty("storeData");
    };
    EXPECT_FALSE(newsOf());
    pass(kDay - now % kDay - 60);
    EXPECT_FALSE(newsOf());
    pass(60);
    EXPECT_TRUE(newsOf()); // the hunt's change at midnight,
    EXPECT_FALSE(newsOf());
    EXPECT_GT(accounts.section(user, "store")->get("shooterDaily").object()->getLong("refreshed", 0),
              before->get("shooterDaily").object()->getLong("refreshed", 0));
}

TEST_F(StoreTest, TwoStepsOfTheSpendingEventInOneRequestAreBothPaid) {
    const auto one = [](const char* item) {
        const ObjectRef params = ASObject::make({{"group", ASArray::make({"combat"})},
                                                 {"storeItem", ASArray::make({item})},
                                                 {"multiplier", ASArray::make({"1"})},
                                                 {"loop", ASArray::make({"ca"})}});
        return ASObject::make({{"endpoint", "store"}, {"method", "purchaseItem"}, {"params", params}});
    };
    const std::int64_t coins = owned("caSoftC"), tickets = owned("caETicket");
    const ObjectRef reply = batch(Json::encode(ASArray::make({one("warCoins1"), one("warCoins2")})));
    const ASObject& extra = *reply->get("extraCallData").object();
    std::string reached;
    for (const Value& entry : *extra.get("milestone").object()->get("entries").array())
        reached += Json::encode(entry.object()->get("ids"));
    EXPECT_EQ(reached, R"(["spend50"]["spend200"])");
    EXPECT_EQ(owned("caSoftC"), coins + 11'000 + 400);
    EXPECT_EQ(owned("caETicket"), tickets + 2);
    EXPECT_EQ(extra.get("leaderData").object()->size(), 1);
    for (const auto& [key, entry] : *extra.get("leaderData").object())
        EXPECT_EQ(entry.object()->getLong("score", 0), 510);
}

TEST_F(StoreTest, OnlyATestShopTakesWhatNobodyHasPaid) {
    const auto pay = [this](const char* transaction, const char* product = "gems1") {
        const std::string paid = std::string(R"({"productId":")") + product + R"(","id":")" + transaction + "\"}";
        const ObjectRef reply = send("batch", request("purchaseIAP",
                                                      ASObject::make({{"storeItem", "gems1"},
                                                                      {"sku", "and"},
                                                                      {"receipt", "test"},
                                                                      {"transaction", paid},
                                                                      {"price", "1.99"},
                                                                      {"currency", "USD"}}),
                                                      "store"));
        return owned("hardC");
    };
    EXPECT_EQ(pay("a"), 1000);
    gateway->openTestShop();
    EXPECT_EQ(pay("a"), 1160);
    EXPECT_EQ(pay("a"), 1160);
    EXPECT_EQ(pay("b", "gems3"), 1160);
    EXPECT_EQ(pay("b"), 1320);
    EXPECT_EQ(accounts.section(user, "deeds")->getLong("store_buy", 0), 2) << "quests count them like other purchases";
}
