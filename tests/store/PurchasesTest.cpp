// A long week-end in the store, over a bad line: who has paid gets his goods once, and client and server agree on it.
// --gtest_random_seed=N gives another one.
#include "core/ClockShift.h"
#include "defs/LeaderboardDefs.h"
#include "player/LeaderboardManager.h"
#include "rules/StoreStock.h"
#include "store/model/StoreInfoUtil.h"
#include "tests/net/BadLine.h"
#include "tests/player/PlayerFixture.h"

using namespace ZOL;

namespace {

constexpr int kPurchases = 500, kPatience = 3000; // frames
constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;

class PurchasesTest : public PlayerTest {
protected:
    PurchasesTest() {
        StoreDefs::setInstance(gamedata::read<StoreDefs>("store.jsn"));
        LeaderboardDefs::setInstance(gamedata::read<LeaderboardDefs>("leaderboards.jsn"));
        Store::connect();
        LeaderboardManager::onSpendingMilestones = [this](const std::string&, const ArrayRef&) { steps++; };
        LeaderboardManager::showPrize = [](const LeaderboardPrize&) {};
        Shell::onFatalError = [this](const FatalError&) {
            gateway->discardAllCalls();
            hasEnded = true;
        };
        Shell::resetGame = [this] { hasEnded = true; };

        // To a Friday of next week, 18:00. Day 1 was one.
        const std::int64_t now = Date::currentTimeSecs(), today = now / kDay;
        pass((today + 7 + (1 - today % 7 + 7) % 7) * kDay + 18 * kHour - now);
        const std::string account = UserManager::user->userID();
        const ObjectRef details = accounts.section(account, "userDetails");
        for (const auto& [currency, amount] : {std::pair("hardC", 25'000), {"caSoftC", 90'000}, {"sSoftC", 30'000}})
            details->put(currency, amount);
        accounts.store(account, "userDetails", details);
        line = std::make_unique<BadLine>(
            std::uint64_t(GTEST_FLAG_GET(random_seed)),
            [this](const std::string& command, const std::string& body) { return backend.answer(command, body); });
        startGame();
    }
    ~PurchasesTest() override {
        engine::Scene::clear(); // while its transfers still have their line
        device::Transfer::carrier = {};
        setClockShift(0);
        StoreDefs::reset();
        LeaderboardDefs::reset();
    }

    void pass(std::int64_t seconds) { setClockShift(shift += seconds * 1000); }

    void startGame() {
        makeManagers();
        starts++;
        hasEnded = isSignedIn = false;
        gateway = globals->createSingleton<Gateway>();
        users = globals->createSingleton<UserManager>();
        auto* leaderboards = globals->createSingleton<LeaderboardManager>();
        runFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2)); // each login needs a time of its own
        users->login()->done([this, leaderboards] {
            users->postInit();
            const Value& places = UserManager::user->serverObj->get("leaderboards");
            leaderboards->init(places.isArray() ? places.as<ArrayRef>() : nullptr);
            isSignedIn = true;
        });
    }
    void runFrame() override {
        if (line) line->passFrame();
        PlayerTest::runFrame();
    }
    // Also when the line breaks down meanwhile.
    void waitUntilAllIsTold() {
        for (int quiet = 0; hasEnded || !isSignedIn || gateway->pendingCount() > 0; quiet++) {
            ASSERT_LT(quiet, kPatience);
            if (hasEnded) startGame();
            runFrame();
        }
    }

    // Something of what the store lists, and now and then of what it doesn't.
    void purchaseAnything() {
        std::vector<StoreDefs::ItemRef> items;
        for (const auto& section : StoreInfoUtil::sectionsOf(HubLoop::Global))
            items.insert(items.end(), section.items.begin(), section.items.end());
        if (items.empty() || line->draw(9) == 0)
            for (const auto& [id, item] : StoreDefs::instance()->items)
                if (!item->iap) items.push_back(item);
        const StoreItem& item = *items[std::size_t(line->draw(int(items.size())))];
        const bool isFixed = StoreDefs::instance()->groups[item.group.view()]->isFixed;
        for (int twice = line->draw(5) == 0 ? 2 : 1; twice > 0; twice--)
            UserManager::user->store
                ->purchaseItem(item.group.str(), item.id.str(), "ca", isFixed ? 1 : 1 + line->draw(3))
                ->done([this](const std::shared_ptr<Store::PurchaseResult>&) { bought++; })
                ->fail([this](const std::string&) { refused++; });
    }

    // On both sides, in the same words.
    static std::string belongingsHere() {
        const User& user = *UserManager::user;
        std::map<std::string, std::int64_t> all;
        const ObjectRef purse = user.currency.getStaticCurrencySet().toASObject();
        for (const char* currency : currencies()) all[currency] = purse->getLong(currency, 0);
        for (const auto& [name, item] : user.inventory->items) all["item " + std::string(name)] = item.count;
        for (const auto& [type, card] : user.battleCards->userCards) all["card " + std::string(type)] = card->evo();
        for (const auto& [group, stock] : user.store->groups)
            for (const auto& [item, count] : stock->items) all["left " + std::string(item)] = count;
        return textOf(all);
    }
    std::string belongingsThere() {
        const std::string account = UserManager::user->userID();
        std::map<std::string, std::int64_t> all;
        const ObjectRef details = accounts.section(account, "userDetails");
        for (const char* currency : currencies()) all[currency] = details->getLong(currency, 0);
        const ObjectRef inventory = accounts.section(account, "inventory"),
                        cards = accounts.section(account, "battleCards"), store = accounts.section(account, "store");
        if (inventory->get("items").isObject())
            for (const auto& [name, item] : *inventory->get("items").object())
                all["item " + std::string(name)] = item.object()->getLong("c", 0);
        for (const auto& [type, card] : *cards) all["card " + std::string(type)] = card.object()->getLong("evo", 0);
        for (const auto& [group, stock] : *store)
            for (const auto& [item, count] : *stock.object()->get("items").object())
                all["left " + std::string(item)] = Convert::toInt64(count);
        return textOf(all);
    }
    // Without energy, which grows by itself.
    static std::vector<const char*> currencies() {
        std::vector<const char*> names;
        for (const char* name : CurrencySet::cursName)
            if (!std::string_view(name).ends_with("Energy")) names.push_back(name);
        return names;
    }
    static std::string textOf(const std::map<std::string, std::int64_t>& all) {
        std::string text;
        for (const auto& [name, count] : all)
            if (count != 0) text += name + ' ' + std::to_string(count) + '\n';
        return text;
    }

    std::int64_t shift = 0;
    int bought = 0, refused = 0, steps = 0, starts = 0;
    bool hasEnded = false, isSignedIn = false;
    std::unique_ptr<BadLine> line;
};

} // namespace

TEST_F(PurchasesTest, ClientAndServerAgreeOnALongWeekend) {
    const std::int64_t firstShift = shift;
    int lastStart = starts, comparedAsCounted = 0; // not as the server has just told at a login
    for (int made = 0; made < kPurchases;) {
        if (hasEnded) startGame();
        runFrame();
        if (!isSignedIn || hasEnded || line->draw(3) > 0) continue;
        purchaseAnything();
        made++;
        pass(line->draw(gateway->pendingCount() > 0 ? 30 : 1800));
        if (made % 20 > 0) continue;
        ASSERT_NO_FATAL_FAILURE(waitUntilAllIsTold());
        EXPECT_EQ(belongingsHere(), belongingsThere()) << "after " << made;
        comparedAsCounted += std::exchange(lastStart, starts) == starts;
        pass(7 * kHour / 2);
    }
    EXPECT_GT(shift - firstShift, 3 * kDay * 1000) << "too short";
    EXPECT_GT(comparedAsCounted, 5);
    EXPECT_GT(bought, 200);
    EXPECT_GT(refused, 20);
    EXPECT_GT(steps, 1);
}

// What he has bought in the old day's last seconds isn't there twice, nor missing in the new one.
TEST_F(PurchasesTest, ADayEndsWhileAPurchaseIsOnItsWay) {
    ASSERT_NO_FATAL_FAILURE(waitUntilAllIsTold());
    line.reset();
    std::function<void()> held;
    device::Transfer::carrier = [&](const std::shared_ptr<device::Transfer>& transfer) {
        const auto answer = [this, transfer] {
            const std::string& url = transfer->request.url;
            const std::string text =
                backend.answer(url.substr(url.rfind('/') + 1), std::string(QuenCore::textOf(*transfer->request.body)));
            transfer->finish({{}, std::int64_t(text.size()), Bytes(text.begin(), text.end()), {}});
        };
        held ? answer() : void(held = answer);
    };
    const std::int64_t now = Date::currentTimeSecs();
    pass(kDay - now % kDay - 10);
    gateway->call("user/setCookie", {{"userID", UserManager::user->userID()}, {"cookie", "late"}});
    UserManager::user->store->purchaseItem("shooterDaily", "huntTickets", "sh", 1);
    pass(20);
    held();
    const auto left = [] { return UserManager::user->store->groups["shooterDaily"]->items["huntTickets"]; };
    ASSERT_TRUE(waitFor([&] { return !gateway->hasPendingCalls("user/setCookie"); }));
    EXPECT_EQ(left(), 0) << "it is still on its way";
    ASSERT_NO_FATAL_FAILURE(waitUntilAllIsTold());
    EXPECT_EQ(left(), 1) << "the new day has its own";
    EXPECT_EQ(belongingsHere(), belongingsThere());
    EXPECT_EQ(starts, 1);
}

// A newcomer's crate is cheaper.
TEST_F(PurchasesTest, ANewLevelIsANewPrice) {
    ASSERT_NO_FATAL_FAILURE(waitUntilAllIsTold());
    const StoreDefs::ItemRef crate = Store::itemFor("crate");
    const auto& store = UserManager::user->store;
    int told = 0;
    store->onChanged.add([&] { told++; });
    store->onUpdate(0.1f);
    EXPECT_TRUE(Store::costsTheSame(*crate));
    EXPECT_EQ(told, 0);
    CurrencySet experience;
    experience.setCurrency(CurrencySet::CurrencyType::teamXP, 5000);
    UserManager::user->addCurrencyTransaction(experience);
    store->onUpdate(0.1f);
    EXPECT_FALSE(Store::costsTheSame(*crate));
    EXPECT_EQ(told, 1);
}
