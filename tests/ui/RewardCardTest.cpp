#include "core/Json.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/StoreDefs.h"
#include "player/UserManager.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/RewardIcons.h"
#include "ui/RewardToolTip.h"

using namespace ZOL;
using CurrencyType = CurrencySet::CurrencyType;
using Type = RewardSet::RewardType;

namespace {

class RewardCardTest : public movie::MovieTest {
protected:
    RewardCardTest() {
        files["UI/ComponentsCards_shared.swf"] = R"({"RewardMain_shared": {"kids": [{"clip": "bg_currency"},
            {"clip": "bg_component"}, {"clip": "frame_basic", "frames": ["common", "disabled"]}, {"clip": "mask_basic"},
            {"clip": "item_anchor", "at": [0, 0, 80, 80]}, {"clip": "glow_basic"}, {"text": "txt", "at": [0, 0, 90, 30]},
            {"clip": "progressbar", "frames": ["start 10"], "kids": [{"clip": "bar_text", "kids": [{"text": "txt"}]}]},
            {"clip": "level_up", "frames": ["levelup_on 5", "levelup_out 5"]}]}})";
        files["UI/KestroComponents_shared.swf"] =
            R"({"Icon_RewardItem_HardCurrency_shared": {"at": [0, 0, 40, 20]}, "Reward04_shared": {"at": [0, 0, 9, 9]}, "IconResources_shared": {},
            "RewardTooltip_shared": {"frames": ["open", "close"], "kids": [{"clip": "content", "at": [0, 0, 300, 90],
                "kids": [{"clip": "subcontent", "kids": [{"text": "header", "at": [0, 0, 300, 30]}]}]}]}})";
        const auto items = std::make_shared<InventoryDefs>();
        items->setFromJSONObject(
            *QuenCore::Json::decode(R"({"items": {"bandage": {"type": "dna", "rarity": 2, "dnaIcon":
            "Reward04_shared"}, "can": {"type": "v_xp", "name": "item_can"}, "coat": {"type": "v_gear"}}})")
                 .as<ObjectRef>());
        InventoryDefs::setInstance(items);
        files["Rows.swf"] =
            R"({"Row": {"at": [0, 0, 200, 60], "kids": [{"clip": "slot0", "kids": [{"clip": "_anchor"}]},
            {"clip": "slot1", "at": [100, 0, 9, 9], "kids": [{"clip": "card_anchor"}]}]}})";
    }
    ~RewardCardTest() override { InventoryDefs::setInstance(std::make_shared<InventoryDefs>()); }
    static std::shared_ptr<movie::MovieClip> part(const RewardCard& card, const char* path) {
        return card.Clip()->find<movie::MovieClip>(path);
    }
};

TEST_F(RewardCardTest, ShowsWhatItsRewardNeeds) {
    std::string told;
    const auto note = [&](const RewardCard::ClipRef&, const RewardCard::Item& item) { told = item.id.view(); };
    const RewardCard card = RewardCard::factory(CurrencyType::hardC, 50, note);
    EXPECT_TRUE(part(card, "bg_currency")->visible());
    EXPECT_FALSE(part(card, "bg_component")->visible());
    EXPECT_FALSE(part(card, "glow_basic")->visible());
    EXPECT_EQ(part(card, "frame_basic")->currentLabel().text(), "disabled");
    EXPECT_TRUE(card.Clip()->find("txt")->visible());
    EXPECT_EQ(part(card, "item_anchor")->childAt(0)->width(), 160); // covers the anchor
    EXPECT_EQ(card.Clip()->childAt(0), part(card, "glow_basic"));   // behind everything
    movie::Event click("click");
    card.Clip()->dispatch(click);
    EXPECT_EQ(told, "hardC");
    EXPECT_FALSE(RewardCard::factory(CurrencyType::hardC, 0).Clip()->find("txt")->visible());
}

TEST_F(RewardCardTest, FillsRows) {
    const auto anchor = clip("{}");
    std::vector<RewardCard::ClipRef> cards;
    for (int i = 0; i < 3; i++) cards.push_back(RewardCard::factory(CurrencyType::hardC, 50).Clip());
    RewardCard::FillCardRows(cards, anchor, "Rows.swf:Row", 2);
    ASSERT_EQ(anchor->childCount(), 2);
    EXPECT_EQ(anchor->childAt(1)->y(), 60);
    EXPECT_EQ(cards[1]->parent()->name.text(), "card_anchor");
    EXPECT_EQ(cards[2]->parent()->parent()->parent(), anchor->childAt(1).get());
}

TEST_F(RewardCardTest, ExperienceFillsItsBar) {
    const RewardCard card = RewardCard::factory(CurrencyType::hardC, 50);
    RewardCard::SetXpBar(card.Clip(), 1000, 0.4f, true, "full", true);
    EXPECT_EQ(part(card, "progressbar")->currentFrame(), 4);
    EXPECT_FALSE(part(card, "level_up")->visible());
    RewardCard::SetXpBar(card.Clip(), 1000, 1.7f, true, "full", true);
    EXPECT_EQ(card.Clip()->find<movie::TextField>("progressbar/bar_text/txt")->text(), "full");
    RewardCard::SetXpBarSmoothStep(card.Clip(), 200, 1000, 1000, 1, true);
    EXPECT_TRUE(part(card, "level_up")->visible());
}

TEST_F(RewardCardTest, ThePreciousComesFirst) {
    RewardSet rewards;
    for (const char* item : {"can", "coat", "bandage"}) rewards.items->put(item, 3);
    rewards.cur.setCurrency(CurrencyType::hardC, 5);
    rewards.cur.setCurrency(CurrencyType::softC, 7);
    const CurrencyType hidden[] = {CurrencyType::softC};
    const auto cards = RewardCard::buildRewardCardList(rewards, {}, {}, hidden);
    std::string order;
    for (const RewardCard& card : cards) order += std::string(card.contentItem().id.view()) + ' ';
    EXPECT_EQ(order, "bandage  coat can "); // a currency has no id

    const auto icons = GlobalUI::buildIconList(&rewards, {.includeCurrency = false});
    ASSERT_EQ(icons.size(), 3u);
    EXPECT_EQ(icons[2].type, GlobalUI::UIRewardIcon::typeEnum::Item_CardDNA);
    EXPECT_TRUE(icons[2].evoIcon);
    EXPECT_EQ(GlobalUI::buildIconList(&rewards, {.maxItems = 2}).size(), 2u);
    const auto sought = GlobalUI::buildIconList(&rewards, {.maxItems = 1, .firstItem = "bandage"});
    EXPECT_EQ(sought.at(0).type, GlobalUI::UIRewardIcon::typeEnum::Item_CardDNA);
    const auto onlyItems = [](const RewardCard::Item& item) { return item.type == Type::ITEM; };
    EXPECT_EQ(GlobalUI::buildRewardIconList(&rewards, {}, onlyItems).size(), 3u);
}

TEST_F(RewardCardTest, QuestRowsCountSomeCurrencies) {
    const auto row = clip(R"({"kids": [{"clip": "reward_currency0", "kids": [{"text": "txt"}, {"clip": "icn"}]},
        {"clip": "items", "kids": [{"clip": "item_0", "kids": [{"clip": "card_anchor"}]}]}]})");
    RewardSet rewards;
    rewards.cur.setCurrency(CurrencyType::hardC, 5);
    rewards.cur.setCurrency(CurrencyType::softC, 7);
    GlobalUI::_populateSlotItemRewards(rewards, row, true, 1, 2, false);
    EXPECT_EQ(row->find<movie::TextField>("reward_currency0/txt")->text(), "5");
    EXPECT_EQ(row->find<movie::MovieClip>("items/item_0/card_anchor")->childCount(), 1);
}

TEST_F(RewardCardTest, RewardsHaveNames) {
    EXPECT_EQ(LocaleManager::getLocId({.id = "can", .type = Type::ITEM}), "item_can");
    EXPECT_EQ(LocaleManager::getLocId(RewardCard::createRewardContentItem({5, CurrencyType::softC})), "softC");
    EXPECT_EQ(LocaleManager::getLocId({.id = "guard", .type = Type::CARD}), "guard");
}

TEST_F(RewardCardTest, TheStoreShowsPicturesOrCards) {
    StoreItem item;
    item.icon = "Reward04_shared";
    StoreContent content;
    content.reward.cur.setCurrency(CurrencyType::hardC, 5);
    EXPECT_EQ(IconHelper::getStoreItemIcon(item, &content)->symbolName(), "Reward04_shared");
    item.category = "items";
    const auto card = IconHelper::getStoreItemIcon(item, &content, 0);
    EXPECT_EQ(card->symbolName(), "RewardMain_shared");
    EXPECT_FALSE(card->find("txt")->visible());
    EXPECT_EQ(IconHelper::getStoreItemIcon(item, nullptr)->symbolName(), "IconResources_shared");
}

TEST_F(RewardCardTest, AnOfferIsExplainedWhileAFingerRestsOnIt) {
    struct Page : BaseScreen {
        explicit Page(const MovieClipPtr& clip) { _reassignMovie(clip); }
    };
    IconHelper::lookOfVillager = [](std::string_view) { return IconHelper::Look{.name = "Ada"}; };
    const auto defs = std::make_shared<StoreDefs>();
    defs->setFromJSONObject(
        *QuenCore::Json::decode(R"({"content": {"people": {"reward": {"villagers": {"ada": 1}}}}})").as<ObjectRef>());
    StoreDefs::setInstance(defs);
    CommonDefs::setInstance(std::make_shared<CommonDefs>());
    StoreItem item;
    item.content = "people";

    Page page(clip(R"({"kids": [{"clip": "offer", "at": [100, 800, 400, 400], "hit": true}]})"));
    const auto offer = page.getMovieClip()->child<movie::MovieClip>("offer");
    RewardToolTip toolTip(page);
    for (const auto& [way, isOpen] : {std::pair{movie::Point{100, 0}, true}, {{0, 100}, false}, {{300, 0}, false}}) {
        down(300, 1000);
        toolTip.hold(offer, item);
        toolTip.update(0.5f);
        const auto bubble = std::dynamic_pointer_cast<movie::MovieClip>(page.getMovieClip()->childAt(1));
        EXPECT_EQ(bubble->currentLabel().text(), "open");
        move(300, 1000);
        move(300 + way.x, 1000 + way.y);
        EXPECT_EQ(bubble->currentLabel().text(), isOpen ? "open" : "close") << way.x << ", " << way.y;
        up(300 + way.x, 1000 + way.y);
        EXPECT_EQ(bubble->currentLabel().text(), "close");
        EXPECT_TRUE(!isOpen || toolTip.wasHeld(offer)) << "the tap buys nothing";
        toolTip.lateUpdate();
    }

    // What has words of its own is explained by these, not by a thing that may be in it.
    UserManager::user = std::make_shared<User>();
    item.locID = "Crate";
    item.descLocID = "Three draws";
    toolTip.hold(offer, item);
    toolTip.update(0.5f);
    EXPECT_EQ(page.getMovieClip()->find<movie::TextField>("RewardTooltip_shared/content/subcontent/header")->text(),
              LocaleManager::text("Crate"));
    UserManager::user = nullptr;
    StoreDefs::setInstance(std::make_shared<StoreDefs>());
    CommonDefs::setInstance(nullptr);
    IconHelper::lookOfVillager = nullptr;
}

} // namespace
