// What the windows before a purchase show: one thing, a bundle, a crate, an offer.
#include "core/Culture.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "store/model/ChestContents.h"
#include "store/screens/ConfirmPurchaseScreen.h"
#include "store/screens/GachaScreen.h"
#include "store/screens/StoreScreen.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/OfferWords.h"
#include "ui/RewardCard.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ConfirmPurchaseScreen_MultiUse);
SCREEN_TYPE(ConfirmPurchaseScreenBundle);
SCREEN_TYPE(ConfirmPurchaseScreenGacha);
SCREEN_TYPE(ConfirmPurchaseScreenLoopOffer);
DESCRIBE(ConfirmPurchaseScreenLoopOffer::ConfirmPurchaseScreenLoopOfferParams, FIELD(storeItemId));

using movie::MovieClip;
using Type = RewardSet::RewardType;

namespace {

constexpr int kChestPlaces = 8, kPlacesInRow = 4;

std::string placeName(int place) { return (place < 10 ? "item_0" : "item_") + std::to_string(place); }

} // namespace

// ---- what is in it

void ConfirmPurchaseScreen::_setContents(const std::vector<ContentItem>& items, int places) {
    for (int i = 0; i < places; i++) {
        const MovieClipPtr place = part(placeName(i));
        if (!place) continue;
        place->setVisible(i < std::ssize(items));
        if (i >= std::ssize(items)) continue;
        MovieClipPtr slot = place;
        for (const char* anchor : {"anchor", "card_anchor"})
            if (const auto inner = place->child<MovieClip>(anchor)) slot = inner;
        slot->addChild(RewardCard::factory(items[std::size_t(i)], rewardToolTip->onTap()).Clip());
    }
}

void ConfirmPurchaseScreen::showChest(const std::vector<ContentItem>& things) {
    _setContents(things, kChestPlaces);
    const MovieClipPtr first = part(placeName(0)), below = part(placeName(kPlacesInRow)), bounds = part("bounds");
    if (std::ssize(things) > kPlacesInRow || !first || !below || !bounds) return;
    const float spare = below->y() - first->y(); // one row will do
    for (const char* button : {"buyHC_btn", "buySC_btn", "buyIAP_btn"})
        if (const MovieClipPtr clip = part(button)) clip->setY(clip->y() - spare);
    bounds->setHeight(bounds->height() - spare);
    recalculateModalBackground();
}

// ---- one thing

void ConfirmPurchaseScreen_MultiUse::fill() {
    const Params& question = params<Params>();
    const ContentItem item = question.guaranteedItems.empty() ? ContentItem() : question.guaranteedItems.front();
    const std::int64_t left = question.storeGroup ? question.storeGroup->items[storeItem->id.str()] : 1;
    const bool severalLeft = left > 1, isLimited = question.storeGroup != nullptr;
    const bool isCounted = isLimited || isMaterial(item);

    const MovieClipPtr buttons = part("buttons"), shown = part("item");
    buttons->gotoAndStop(severalLeft ? "multiple" : "single");
    _setBuyButton(buttons, "buysingle_", 1);
    UIUtil::setUIVisible(buttons, "buysingle_txt", severalLeft);
    if (severalLeft) {
        _setBuyButton(buttons, "buymultiple_", std::int32_t(left));
        UIUtil::setUIText(buttons, "buysingle_txt", LocaleManager::text("purchase_amount_text", {{"val", 1}}));
        UIUtil::setUIText(buttons, "buymultiple_txt", LocaleManager::text("purchase_amount_text", {{"val", left}}));
    }

    shown->gotoAndStop(isCounted ? "multiple" : "single");
    const auto content = StoreDefs::instance()->content[storeItem->content.view()];
    if (const auto slot = shown->child<MovieClip>("anchor")) {
        const auto explain = rewardToolTip->onTap();
        const MovieClipPtr icon = item.type == Type::UNKNOWN ? IconHelper::getStoreItemIcon(*storeItem, content.get())
                                                             : RewardCard::factory(item, explain).Clip();
        slot->addChild(icon);
    }
    if (const auto count = shown->child<MovieClip>("contentnum")) {
        count->setVisible(isCounted);
        count->gotoAndStop(isMaterial(item) ? "dna" : "cmp");
        UIUtil::setUIText(count, "txt", "x" + std::to_string(left));
    }
    UIUtil::setUIVisible(shown, "remainingnum_txt", isLimited);
    UIUtil::setUIText(shown, "remainingnum_txt", LocaleManager::text("multi_purchases_remaining", {{"val", left}}));
    const std::string owned = _getOwnedAmountString(item);
    UIUtil::setUIVisible(shown, "ownednum_txt", !owned.empty());
    UIUtil::setUIText(shown, "ownednum_txt", owned);
}

// "40/100" for what an upgrade needs.
std::string ConfirmPurchaseScreen_MultiUse::_getOwnedAmountString(const ContentItem& item) const {
    std::int64_t owned = 0;
    if (item.type == Type::CURRENCY) {
        owned = UserManager::user->currency
                    .getCurrencySet(CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowSecs())
                    .getCurrency(item.currency.type)
                    .val;
    } else if (const auto def = item.type == Type::ITEM ? InventoryDefs::instance()->getItemDef(item.id) : nullptr) {
        owned = UserManager::user->inventory->getItemCount(def);
        if (const std::int64_t needed = _getAmountNeeded(*def))
            return LocaleManager::text("store_owned_of_needed", {{"val", owned}, {"needed", needed}});
    } else {
        return "";
    }
    return LocaleManager::text("store_owned_count", {{"val", Culture::number(owned)}});
}

// ---- a bundle

void ConfirmPurchaseScreenBundle::fill() {
    showInfo();
    _setBuyButton(loadedMovieClip, "buy", 1, "energy_popup_hard_buy");
    UIUtil::setUIVisible(loadedMovieClip, "ribbon", !storeItem->descLocID.empty());
    _setContents(params<ConfirmPurchaseScreenCreationParams>().guaranteedItems, 12);
}

void ConfirmPurchaseScreenBundle::showInfo() {
    _shownSeconds = secondsLeft();
    if (!storeItem->descLocID.empty())
        UIUtil::setUIText(loadedMovieClip, "info_txt", offerWords(*storeItem, _shownSeconds));
    UIUtil::setUIVisible(loadedMovieClip, "info_txt", !storeItem->descLocID.empty());
}

void ConfirmPurchaseScreenBundle::onUpdate(float dt) {
    ConfirmPurchaseScreen::onUpdate(dt);
    if (!destroyed() && storeItem && secondsLeft() != _shownSeconds) showInfo();
}

// ---- a crate

void ConfirmPurchaseScreenGacha::fill() {
    const auto& question = params<ConfirmPurchaseScreenCreationParams>();
    showInfo();
    _setBuyButton(loadedMovieClip, "buy", 1, "store_open_crate");
    const ChestContents chest(question.gachaTables.get());
    showChest(chest.things);
    const MovieClipPtr promise = part("maycontain");
    if (!promise) return;
    promise->setVisible(chest.materials + chest.others > 0);
    promise->gotoAndStop("components");
    const auto show = [&promise](const char* name, std::int64_t count) {
        UIUtil::setUIVisible(promise, name, count > 0);
        UIUtil::setUIText(promise, std::string(name) + "/amount_txt", "x" + std::to_string(count));
        UIUtil::setUIVisible(promise, std::string(name) + "/rarity_txt", false);
    };
    show("content_components", chest.others);
    show("content_dna", chest.materials);
    if (question.guaranteedItems.empty()) return;
    if (const MovieClipPtr place = part("guaranteed/item"))
        place->addChild(RewardCard::factory(question.guaranteedItems.front(), rewardToolTip->onTap()).Clip());
}

// ---- an offer

void ConfirmPurchaseScreenLoopOffer::fill() {
    keepMovie("UI/Components_Global_SpecialOffers.swf");
    const StoreScreen* store = ScreenManager::instance()->getFirstScreen<StoreScreen>();
    const std::string loop = store ? store->analyticsLoopStr() : "general";
    const char* banner = loop == "sh"   ? "SpecialOffer_SH_NewUser"
                         : loop == "cs" ? "SpecialOffer_CS_NewUser"
                                        : "SpecialOffer_CA_NewUser";
    GlobalUI::putIcon(part("banner_bounds"),
                      std::make_shared<MovieClip>(std::string("UI/Components_Global_SpecialOffers.swf:") + banner),
                      {.fit = GlobalUI::Fit::Stretch, .offset = 0});
    UIUtil::setUIVisible(loadedMovieClip, "value", storeItem->specialMult > 0);
    UIUtil::setUIText(loadedMovieClip, "value/txt",
                      LocaleManager::text("special_value", {{"val", storeItem->specialMult}}));
    UIUtil::setUIText(loadedMovieClip, "cratename_txt", offerWords(*storeItem));
    UIUtil::setUIText(loadedMovieClip, "possiblerewards_txt", LocaleManager::text("contains"));
    showChest(ChestContents(content().tables.get()).things);
    _setBuyButton(loadedMovieClip, "buy", 1, "store_open_crate");
    onPurchaseSuccess.add([](const RewardSummary& reward, const std::vector<std::string>& newItems) {
        if (const auto chest = GachaScreen::showRewardSummary(reward, newItems, GachaScreen::Chest::Rare))
            ScreenManager::instance()->addScreenAtNav(chest);
    });
}

void ConfirmPurchaseScreenLoopOffer::onDestroy() {
    ConfirmPurchaseScreen::onDestroy();
    onClose();
}

} // namespace ZOL
