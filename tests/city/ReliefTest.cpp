// A radio hears who needs help. What is given is gone, each part pays, and all of it pays once more.
#include "city/activities/ReliefActivity.h"
#include "tests/city/CityFixture.h"

namespace {

class Relief : public CityTest {
protected:
    Relief() {
        city->catchup(now());
        CurrencySet savings;
        savings.setCurrency(CurrencySet::CurrencyType::cSoftC, 5000);
        city->doCurrencyTransaction(savings, false);
        city->cityData.maxVillagerCount = 20;
        for (auto section : {"userDetails", "cityData"}) {
            const ObjectRef record = server.accounts.section(account, section);
            record->put("cSoftC", 5200);
            record->put("vmx", 20);
            server.accounts.store(account, section, record);
        }
        EXPECT_TRUE(build("radio"));
        passSeconds(1203);
        radio = city->findActivityOfType<ReliefActivity>();
    }
    void fill(std::int32_t slot) {
        std::optional<CurrencySet> thanks;
        const ReliefSlot& asked = radio->evt->slots[std::size_t(slot)];
        if (asked.item.empty())
            city->setCityResource(asked.resource, 250'000, true);
        else
            addItems(asked.item, asked.reqCount);
        EXPECT_TRUE(radio->fillSlot(slot, asked.reqCount, thanks));
        EXPECT_TRUE(thanks && thanks->isNotZero());
        talk();
    }
    void addItems(const std::string& item, std::int32_t count) {
        RewardSet found;
        found.items->put(item, count);
        receive(found);
    }

    std::shared_ptr<ReliefActivity> radio;
};

} // namespace

TEST_F(Relief, HelpIsAskedForGivenAndPaid) {
    ASSERT_TRUE(radio);
    ASSERT_TRUE(radio->evt);
    ASSERT_FALSE(radio->evt->slots.empty());
    const std::int64_t before = softCurrency();
    for (std::int32_t slot = 0; slot < std::ssize(radio->evt->slots); slot++) fill(slot);
    EXPECT_TRUE(radio->allSlotsFilled());

    const DeferredPtr paid = radio->resolve(now());
    talk();
    EXPECT_TRUE(paid->isResolved());
    EXPECT_FALSE(radio->evt);
    EXPECT_GT(softCurrency(), before + 100);
    passSeconds(3);
    EXPECT_FALSE(radio->evt); // nobody else calls in the same hours
    EXPECT_EQ(std::ranges::count(server.commands, "activities/resolveReliefActivity"), 2);
    EXPECT_TRUE(fatal.empty()) << fatal.front();
    const auto stored = ZOLCore::CurrencyData::createFromObject(record()->get("userDetails").object());
    EXPECT_EQ(stored.getStaticCurrencySet().cSoftC().val, softCurrency());

    setTime(now() + radio->getTimeToNextReliefStart());
    passSeconds(3);
    EXPECT_TRUE(radio->evt) << "the next hours, the next call";
}

TEST_F(Relief, ACallGoesOnAfterARestart) {
    ASSERT_TRUE(radio && radio->evt);
    const std::string name = radio->evt->name;
    open(record());
    const auto again = city->findActivityOfType<ReliefActivity>();
    ASSERT_TRUE(again && again->evt);
    EXPECT_EQ(again->evt->name, name);
    EXPECT_FALSE(again->evt->slots.empty());
}
