// Paying and earning, with what is asked for when something is missing.
#include "core/Json.h"
#include "defs/CommonDefs.h"
#include "player/Inventory.h"
#include "player/User.h"

#include <gtest/gtest.h>

using namespace ZOL;

namespace {

void defineItems(const char* json) {
    const auto defs = std::make_shared<InventoryDefs>();
    defs->setFromJSONObject(*Json::decode(json).object());
    InventoryDefs::setInstance(defs);
}

class TransactionsTest : public testing::Test {
protected:
    TransactionsTest() {
        CommonDefs::setInstance(std::make_shared<CommonDefs>());
        defineItems(R"({"items": {"tag": {}, "bolt": {}}})");
        user.inventory = std::make_shared<Inventory>();
        user.inventory->addItem("tag", 2, false, false, false);
        user.currency.cur.setCurrency(Type::hardC, 10);
        user.currency.cur.setCurrency(Type::softC, 60);
        UserData::offerMissingFunds = [this](const CurrencySet::Currency& missing) {
            asked.push_back(missing);
            return offer = Deferred::create();
        };
    }
    ~TransactionsTest() override {
        CommonDefs::setInstance(nullptr);
        InventoryDefs::setInstance(std::make_shared<InventoryDefs>());
    }

    using Type = CurrencySet::CurrencyType;
    static CurrencySet amounts(std::int64_t hard, std::int64_t soft) {
        CurrencySet set;
        set.setCurrency(Type::hardC, hard);
        set.setCurrency(Type::softC, soft);
        return set;
    }
    std::int64_t owned(Type type) const { return user.currency.cur.getCurrency(type).val; }

    std::shared_ptr<UserData> record = std::make_shared<UserData>();
    UserData& user = *record;
    std::vector<CurrencySet::Currency> asked;
    DeferredPtr offer;
};

} // namespace

TEST_F(TransactionsTest, AskForTheFirstCurrencyThatIsMissingAndTryAgain) {
    const PromisePtr paid = user.subtractCurrencyTransaction(amounts(0, 100));
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].type, Type::softC);
    EXPECT_EQ(asked[0].val, 40);
    EXPECT_TRUE(paid->isPending());
    EXPECT_EQ(owned(Type::softC), 60);
    user.addCurrencyTransaction(amounts(0, 50));
    offer->resolve();
    EXPECT_TRUE(paid->isResolved());
    EXPECT_EQ(owned(Type::softC), 10);

    const PromisePtr declined = user.subtractCurrencyTransaction(amounts(11, 100));
    EXPECT_EQ(asked.back().type, Type::hardC);
    offer->reject();
    EXPECT_TRUE(declined->isRejected());
    EXPECT_EQ(owned(Type::hardC), 10);

    EXPECT_TRUE(user.addCurrencyTransaction(amounts(-20, 0))->isResolved()); // earning may go below zero
    EXPECT_EQ(owned(Type::hardC), -10);
}

// Whoever goes to the store for gems may buy there what he wanted, or something better.
TEST_F(TransactionsTest, GoOnUnlessHeHasSpentWhatWasMissing) {
    for (const auto& [spent, goesOn] : {std::pair(amounts(5, 0), false), std::pair(amounts(0, 5), true)}) {
        const std::int64_t before = owned(Type::hardC);
        const PromisePtr paid = user.subtractCurrencyTransaction(amounts(before + 10, 0));
        user.addCurrencyTransaction(amounts(100, 0));
        user.subtractCurrencyTransaction(spent);
        offer->resolve();
        EXPECT_EQ(paid->isResolved(), goesOn);
        EXPECT_EQ(owned(Type::hardC), goesOn ? 90 : before + 95);
    }
}

TEST_F(TransactionsTest, AnOfferMayOutliveTheRecord) {
    CostSet cost = CostSet::createFromCurrency(amounts(0, 100));
    cost.items->put("tag", 1);
    const PromisePtr paid = user.doCostSetTransaction(cost);
    record.reset(); // the game starts over
    offer->resolve();
    EXPECT_TRUE(paid->isPending());
}

TEST_F(TransactionsTest, TakeItemsOnlyTogetherWithTheCurrencies) {
    CostSet cost = CostSet::createFromCurrency(amounts(0, 60));
    cost.items->put("tag", 3);
    EXPECT_FALSE(user.canAffordCostSet(cost, true));
    EXPECT_TRUE(user.doCostSetTransaction(cost)->isRejected());
    EXPECT_EQ(owned(Type::softC), 60);
    EXPECT_TRUE(asked.empty());

    cost.items->put("tag", 2);
    EXPECT_TRUE(user.doCostSetTransaction(cost)->isResolved());
    EXPECT_EQ(user.inventory->getItemCount("tag"), 0);
    EXPECT_EQ(owned(Type::softC), 0);

    CostSet unknown;
    unknown.items->put("nothing", 0);
    EXPECT_TRUE(user.doCostSetTransaction(unknown)->isRejected());
}
