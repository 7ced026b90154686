// A special offer: what is in it, what it is worth, how long it is there, and one button.
#include "core/Culture.h"
#include "defs/CommonDefs.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "store/model/ChestContents.h"
#include "store/screens/StoreScreen.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/OfferWords.h"
#include "ui/PriceColor.h"
#include "ui/RewardIcons.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;
using ContentItem = RewardSet::ContentItem;

namespace {

// Once this many different things are gathered, `add` answers false. The sorting comes after that,
// so a thing's order has no say in whether it is among them.
constexpr std::size_t kMaxItems = 8;

// Each thing once.
std::vector<ContentItem> thingsIn(const RewardSet& reward) {
    std::vector<ContentItem> things;
    const auto add = [&things](const ContentItem& item) {
        // A negative order keeps a thing out of the offer's picture. It takes up no place, and the
        // walk goes on.
        if (item.order < 0) return true;
        const auto known =
            std::ranges::find_if(things, [&item](const ContentItem& other) { return isSameThing(item, other); });
        // The same thing found twice isn't added up: the entry with the higher order stays, in the
        // place of the first. With orders 2 and then 5 the second replaces the first; with 5 and
        // then 2 nothing changes.
        if (known == things.end())
            things.push_back(item);
        else if (item.order > known->order)
            *known = item;
        return things.size() < kMaxItems;
    };
    reward.walkContent(CommonDefs::instance()->rewardTables, add, false);
    // Lowest order first; things of equal order stay as the walk found them.
    std::ranges::stable_sort(things, {}, &ContentItem::order);
    return things;
}

} // namespace

void StoreScreen::showContents(const MovieClipPtr& slots, const RewardSet& reward) {
    std::size_t place = 0;
    // Reads `place` anew with each call, so it follows the count: item_0, item_1 and so on.
    const auto nextSlot = [&] { return slots->child<MovieClip>("item_" + std::to_string(place)); };
    for (const ContentItem& thing : thingsIn(reward)) {
        std::vector<GlobalUI::UIRewardIcon> icons;
        GlobalUI::processRewardContent(icons, thing, rewardToolTip->onTap(), true);
        const MovieClipPtr slot = nextSlot();
        // `place` stays as it is when a thing has no icon, so the next one takes the slot and no
        // gap is left.
        if (icons.empty() || !slot) continue;
        slot->removeAllChildren();
        slot->addChild(icons.front().icon);
        place++;
    }
    // Empties what is left over, up to the first number that has no slot. After three icons that
    // begins with item_3; without it, icons set there earlier would stay.
    for (; const MovieClipPtr slot = nextSlot(); place++) slot->removeAllChildren();
}

void StoreScreen::_renderSpecialHeader(const MovieClipPtr& clip, const StoreSpecialData& offer) {
    clip->stopAll();
    const ItemRef& item = offer.item;
    const auto content = StoreDefs::instance()->content[item->content.view()];
    if (const auto slots = clip->child<MovieClip>("items"); slots && content) showContents(slots, content->reward);

    UIUtil::setUIText(clip, "subheader/offer_text", LocaleManager::text(item->locID.view()));
    UIUtil::setUIText(clip, "subheader/sticker/valuenum_txt",
                      LocaleManager::text("special_value", {{"val", item->specialMult}}));
    // A multiplier of 0 means there is no value to boast of, so the sticker is hidden together
    // with the text just written.
    UIUtil::setUIVisible(clip, "subheader/sticker", item->specialMult > 0);
    // The key is the group's id, the same one that registerItems() erases when the header is let
    // go. countDown() calls `show` during this rendering, so the disclaimer doesn't wait for the
    // next second.
    countDown(offer.group->id.str(),
              {.clip = clip,
               .secondsLeft = [group = offer.group] { return UserManager::user->store->secondsLeft(*group); },
               .show =
                   [item, clip = std::weak_ptr(clip)](std::int64_t left) {
                       UIUtil::setUIText(clip.lock(), "subheader/disclaimer_text", offerWords(*item, left));
                   }});

    makePriceButton(clip, item);
}

void StoreScreen::makePriceButton(const MovieClipPtr& clip, const ItemRef& item) {
    const CurrencySet::Currency price = item->cost.cur.getMainCost(false);
    // Being sold for money is asked first: such an item gets "cost_btn" even if its cost also
    // names hardC. Of the rest, hardC leads to "cost_hc_btn" and every other currency to
    // "cost_sc_btn".
    const char* wanted = isSoldForMoney(*item)                            ? "cost_btn"
                         : price.type == CurrencySet::CurrencyType::hardC ? "cost_hc_btn"
                                                                          : "cost_sc_btn";
    for (const char* name : {"cost_btn", "cost_hc_btn", "cost_sc_btn"})
        UIUtil::setUIVisible(clip, name, name == wanted);
    auto button = UIUtil::createButton(clip, wanted, [this, item] { onClick(item); });
    button->soundEnabled = "kUISelectItem";
    if (isSoldForMoney(*item))
        button->setText(item->iap->storeInfo->get("price_str").ToString());
    else
        button->setTextAmount(Culture::number(price.val));
    // What the player owns in the game says nothing about a money price, so that one counts as
    // affordable.
    colorPrice(*button, isSoldForMoney(*item) || UserManager::user->canAffordCostSet(item->cost, false));
    // The button is handed over here, so it has to be set up completely before this line.
    UIUtil::keepButton(std::move(button));
}

} // namespace ZOL
