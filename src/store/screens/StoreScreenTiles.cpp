// What a tile of the store shows: the thing, what it costs, and whether it is new, cheaper or gone.
#include "core/Culture.h"
#include "core/Log.h"
#include "core/Round.h"
#include "defs/CommonDefs.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "store/screens/StoreScreen.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/RewardCard.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

namespace {

std::string moneyPrice(const StoreItem& item) {
    // The price is shown in the words that came with `storeInfo`. The check comes first because
    // there is nothing to read before that has arrived.
    return isSoldForMoney(item) ? item.iap->storeInfo->get("price_str").ToString() : "";
}

// `left` and `right`: what is to be read, in the space of "cost".
void StoreItemCostDisplayShadowStrike(const MovieClipPtr& costClip, float left, float right, bool showShadow,
                                      bool showStrikeThrough) {
    const auto amount = costClip->child<MovieClip>("cost");
    // `left` and `right` are in the space of "cost", but the part lies beside it, so the x of
    // "cost" is added. With left -50, right 50, x 10 and margin 4, the part is 108 wide and starts
    // at -44. A costClip without the part is left alone.
    const auto lay = [&](const char* name, float margin, bool isShown) {
        const auto part = costClip->child<MovieClip>(name);
        if (!part || !amount) return;
        part->setVisible(isShown);
        part->setWidth(right - left + 2 * margin);
        part->setLeft(amount->x() + left - margin);
    };
    lay("value_shadow", 40, showShadow);
    lay("strikethrough", 4, showStrikeThrough);
}

// Icon and text stand in the middle of "cost" together.
void showCost(const MovieClipPtr& costClip, const MovieClipPtr& icon, const std::string& words, bool showShadow,
              bool showStrikeThrough) {
    if (!costClip) return;
    costClip->setVisible(true);
    const auto anchor = costClip->find<MovieClip>("cost/anchor");
    const auto text = costClip->find<movie::TextField>("cost/costnum_txt");
    if (!anchor || !text) return;
    text->setText(words);
    // The width is measured after the new words are set; before that it would be the width of the
    // old ones.
    const float size = anchor->sourceWidth(), width = text->textBounds().width;
    // Half of the whole goes to each side of 0. If icon and padding take 50 and the text 100, the
    // icon starts at -75 and the text runs from -25 to 75. Without an icon the text alone is
    // centred, from -50 to 50.
    const float sign = icon ? size + GlobalUI::kIconToTextPadding : 0, left = -(sign + width) / 2;
    anchor->removeAllChildren();
    if (icon) GlobalUI::putIcon(anchor, icon);
    anchor->setX(left);
    // The letters needn't begin at the field's own edge, so that offset is taken off: with bounds
    // starting at 2, a text meant for -25 has its field at -27.
    text->setX(left + sign - text->textBounds().x);
    StoreItemCostDisplayShadowStrike(costClip, left, left + sign + width, showShadow, showStrikeThrough);
}

} // namespace

// ---- prices

void StoreItemClearCostDisplay(const MovieClipPtr& costClip) {
    if (!costClip) return;
    if (const auto anchor = costClip->find<MovieClip>("cost/anchor")) anchor->removeAllChildren();
    UIUtil::setUIText(costClip, "cost/costnum_txt", "");
    for (const char* part : {"value_shadow", "strikethrough"}) UIUtil::setUIVisible(costClip, part, false);
    // showCost() makes the clip visible again, so clearing and then setting is a proper order, and
    // the reverse would hide the price.
    costClip->setVisible(false);
}

void StoreItemSetCostDisplay(const MovieClipPtr& costClip, const std::string& costString, bool showShadow,
                             bool showStrikeThrough) {
    showCost(costClip, nullptr, costString, showShadow, showStrikeThrough);
}

void StoreItemSetCostDisplay(const MovieClipPtr& costClip, const CurrencySet::Currency& mainCost, bool showShadow,
                             bool showStrikeThrough) {
    showCost(costClip, IconHelper::getCurrencyIcon(mainCost.type), Culture::number(mainCost.val), showShadow,
             showStrikeThrough);
}

std::string StoreItemSaleAmountString(const StoreItem& current, const StoreItem& old) {
    // An amount of money and one of the game's currencies have no common measure, so there is no
    // percentage.
    if (isSoldForMoney(current) != isSoldForMoney(old)) {
        Log::Warn("One sale item is iap and other is not. Cannot calculate sale cost");
        return "";
    }
    const auto priceOf = [](const StoreItem& item) {
        // A missing price reads as 0. For the old item, the check below then gives an empty text.
        return isSoldForMoney(item) ? item.iap->storeInfo->getFloat("price", 0)
                                    : float(item.cost.cur.getMainCost(false).val);
    };
    // Also keeps the division below from having a zero under it.
    if (priceOf(old) <= 0) return "";
    // 750 instead of 1000 gives 25. Halves go to the even neighbour: 7 instead of 8 is 12.5 and
    // reads 12.
    const auto percent = QuenCore::Round::halvesToEven<std::int64_t>((1 - priceOf(current) / priceOf(old)) * 100);
    return LocaleManager::text("store_sale_discount", {{"val", percent}});
}

// ---- tiles

bool StoreScreen::isSoldOut(const StoreItem& item) const {
    const auto group = StoreDefs::instance()->groups[item.group.view()];
    const auto stock = UserManager::user->store->groups[item.group.view()];
    // Just groups that aren't fixed can run out. Without a group, or without a stock record for
    // it, the item counts as there.
    return group && !group->isFixed && stock && stock->items[item.id.str()] <= 0;
}

void StoreScreen::showRibbon(const MovieClipPtr& clip, const StoreItem& item, const ItemRef& former) const {
    const auto ribbon = clip->child<MovieClip>("ribbon");
    if (!ribbon) return;
    // A former price comes before featured, and featured before new. If the two prices can't be
    // compared the words are empty and the ribbon is hidden, even when the item is featured as
    // well.
    const std::string words = former            ? StoreItemSaleAmountString(item, *former)
                              : item.isFeatured ? LocaleManager::text("store_featured")
                              : item.isNew      ? LocaleManager::text("store_new")
                                                : "";
    ribbon->setVisible(!words.empty());
    ribbon->gotoAndStop(former ? "red" : item.isFeatured ? "green" : "yellow");
    UIUtil::setUIText(ribbon, "txt", words);
}

void StoreScreen::showPrices(const MovieClipPtr& clip, const StoreItem& item, const ItemRef& former) const {
    const auto part = [&clip](const char* name) { return clip->child<MovieClip>(name); };
    // All four are emptied first, as each case below fills just some of them. A tile that was on
    // sale before would otherwise keep its struck-through price.
    for (const char* name : {"cost", "cost_sale", "value", "cost_old"}) StoreItemClearCostDisplay(part(name));
    const MovieClipPtr price = part(former ? "cost_sale" : "cost");
    const bool canPay = isSoldForMoney(item) || UserManager::user->canAffordCostSet(item.cost, false);
    // The colour tells whether the player has enough. For money the game can't know, so it is
    // shown as payable.
    UIUtil::setUITextColor(price, "cost/costnum_txt", amountColor(canPay));
    if (isSoldForMoney(item)) {
        StoreItemSetCostDisplay(price, moneyPrice(item), false, false);
        // For money, the shaded amount is what the player gets, beside the price he pays. It is
        // given as text, so it has no icon.
        if (const auto content = StoreDefs::instance()->content[item.content.view()])
            StoreItemSetCostDisplay(part("value"), Culture::number(content->reward.cur.getMainCost(true).val), true,
                                    false);
        // An old price is struck through here just when it was in money too.
        if (former && isSoldForMoney(*former))
            StoreItemSetCostDisplay(part("cost_old"), moneyPrice(*former), false, true);
        return;
    }
    StoreItemSetCostDisplay(price, item.cost.cur.getMainCost(false), false, false);
    const auto content = StoreDefs::instance()->content[item.content.view()];
    // The amount is shown when the content gives currency, there is no old price and no reward
    // card in the picture's place. `content` is tested first, since the later conditions read it.
    const bool isPlainMoney =
        content && content->reward.cur.isNotZero() && !former && !IconHelper::isRewardCardIcon(item, content.get());
    if (isPlainMoney)
        StoreItemSetCostDisplay(part("value"), Culture::number(content->reward.cur.getMainCost(true).val), true, false);
    if (former) // in the same money
        StoreItemSetCostDisplay(part("cost_old"), Culture::number(former->cost.cur.getMainCost(false).val), false,
                                true);
}

void StoreScreen::showThing(const MovieClipPtr& clip, const StoreItem& item) const {
    const auto content = StoreDefs::instance()->content[item.content.view()];
    const bool isCard = IconHelper::isRewardCardIcon(item, content.get());
    const auto picture = clip->child<MovieClip>("card"), slot = clip->child<MovieClip>("anchor_rewardcard");
    const MovieClipPtr icon = IconHelper::getStoreItemIcon(item, content.get(), -1, true);
    // Both places are emptied, whichever is used below, so a card and a picture from an earlier
    // item don't end up in one tile.
    if (picture) picture->removeAllChildren();
    if (slot) {
        slot->removeAllChildren();
        slot->setVisible(isCard);
    }
    // A card goes into its own slot. If the clip has none, it is put where a picture would be.
    if (isCard && slot)
        slot->addChild(icon);
    else if (picture)
        GlobalUI::putIcon(picture, icon);
}

void StoreScreen::_renderStoreItem(const MovieClipPtr& clip, const ItemRef& item) {
    clip->name = item->id.view();
    const auto defs = StoreDefs::instance();
    // Also what it cost before is what this player would have paid.
    const ItemRef former = item->itemOverride.empty() ? nullptr : Store::itemFor(item->itemOverride.view());
    const auto group = defs->groups[item->group.view()];
    const bool isGone = isSoldOut(*item);
    // Sold for money, or in a fixed group outside the kHardCgroup category. Anything else looks
    // limited.
    const bool isAlwaysThere = isSoldForMoney(*item) || (item->category != kHardCgroup && group && group->isFixed);
    // The first that fits wins: something sold out shows "purchased" even while it is on sale. The
    // frame is chosen before the parts are filled, as a frame can decide which parts the clip has.
    clip->gotoAndStop(isGone ? "purchased" : former ? "sale" : isAlwaysThere ? "available" : "limited");

    showRibbon(clip, *item, former);
    showThing(clip, *item);
    UIUtil::setUIText(clip, "item_name/itemname_txt",
                      LocaleManager::instance()->gets(item->locID.isNull() ? item->id.view() : item->locID.view()));
    UIUtil::setUIText(clip, "purchased/itemname_txt", LocaleManager::text("store_item_purchased"));
    showPrices(clip, *item, former);
    // A sold-out tile gets its buttons too, but disabled.
    makeButtons(clip, item, !isGone);
}

// The whole tile is a button; a finger that rests on the thing reads about it.
void StoreScreen::makeButtons(const MovieClipPtr& clip, const ItemRef& item, bool isThere) {
    const auto area = clip->child<MovieClip>("collider"), thing = clip->child<MovieClip>("collider_item");
    // Letting go after reading the tooltip must not buy, so wasHeld() is asked before onClick().
    // The weak pointer keeps the button's callback from holding on to the clip.
    const auto buy = [this, item, held = std::weak_ptr(thing)](bool enabled) {
        if (enabled && !rewardToolTip->wasHeld(held.lock())) onClick(item);
    };
    const auto explain = [this, item, held = std::weak_ptr(thing)](Button::Animation animation, Button::Status) {
        if (animation == Button::Animation::PRESSED) rewardToolTip->hold(held.lock(), *item);
    };
    for (const MovieClipPtr& part : {area, thing}) {
        if (!part) continue;
        // Both parts buy, but just `thing` tells the tooltip when it is pressed. A tile may lack
        // either part.
        auto button = std::make_unique<Button>(part, buy, part == thing ? explain : Button::DelegateStateChange());
        button->soundEnabled = "kUISelectItem";
        button->setEnabled(isThere);
        UIUtil::keepButton(std::move(button));
    }
}

} // namespace ZOL
