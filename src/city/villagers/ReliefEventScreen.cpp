/*
 * Runs the screen on which the player gives goods to a relief event and sees what it pays. Loading
 * copies the activity out of the parameters and builds one tile for each slot; after that every
 * frame renders the tiles again from the activity and the stores, so they follow changes made
 * elsewhere. A press on a tile fills its slot through the activity. When all slots are filled, the
 * event is resolved after a short wait or as soon as the player goes back, and the screen closes.
 */
#include "city/villagers/ReliefEventScreen.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "city/villagers/VillagerLinks.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "ui/Formats.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ReliefEventScreen);

using movie::MovieClip;
using CurrencyType = CurrencySet::CurrencyType;

namespace {

constexpr int kSlotsPerRow = 3;
constexpr float kSlotPaddingY = 16;

// Copes with a missing clip when it looks for the icon's anchor. An amount of zero is written as
// "0" and not hidden.
void showCurrency(const MovieClipPtr& clip, std::int64_t amount, CurrencyType type) {
    UIUtil::setUIText(clip, "amount_text", std::to_string(amount));
    GlobalUI::putIcon(clip ? clip->child<MovieClip>("icon_anchor") : nullptr, IconHelper::getCurrencyLocation(type),
                      {.offset = 0});
}

} // namespace

std::shared_ptr<ReliefEventScreen> ReliefEventScreen::factory(City& city,
                                                              const std::shared_ptr<ReliefActivity>& activity) {
    return UIUtil::createScreen<ReliefEventScreen>("UI/CS_ReliefEvent.swf:ReliefEvent", true,
                                                   {.city = &city, .activity = activity});
}

void ReliefEventScreen::onMovieLoaded() {
    _hiddenHud.emplace();
    // Set before the calls below, which all read it.
    reliefActivity = params<ReliefEventScreenCreateParams>().activity;
    UIUtil::setUIText(_movie, "header/title_text", LocaleManager::text("relief_screen_header"));
    showTime();
    showRewards();
    _populateSlotItems();
}

void ReliefEventScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::City, {.mode = MainHudTop::Mode::SUB_SML});
}

void ReliefEventScreen::onUpdate(float dt) {
    showTime();
    // Closes when the event is gone, except while our own resolve is under way: then the callback
    // in _completeReliefEvent does it.
    if (!reliefActivity->evt && !_reliefCompleting) return destroyScreen(); // they couldn't wait any longer
    for (int i = 0; i < std::ssize(_tiles); ++i) _renderSlotItem(i);
    constexpr float kLook = 1.2f; // s: what the last gift has brought flies to its bar before the thanks cover it
    // The time is added up only while everything is filled. With frames of 0.5 s it reads 0.5,
    // 1.0, 1.5, and the third one completes the event. Later frames come here again and are
    // stopped by _reliefCompleting.
    if (reliefActivity->allSlotsFilled() && (_sinceLastGift += dt) >= kLook) _completeReliefEvent();
}

void ReliefEventScreen::onBackPressed() {
    // Going back skips the wait but not the completion, so a full event is still resolved when the
    // player leaves early.
    if (reliefActivity->allSlotsFilled()) _completeReliefEvent();
    destroyScreen();
}

void ReliefEventScreen::showTime() {
    UIUtil::setUIVisible(_movie, "timer", reliefActivity->evt != nullptr);
    const std::int64_t left = reliefActivity->getFinishTimeSecs() - ServerClock::getOffsetNowFrame();
    UIUtil::setUIText(_movie, "timer/timer_text", UIUtil::formatHMS(left));
}

void ReliefEventScreen::showRewards() {
    const auto footer = find("footer");
    const std::string reward = reliefActivity->evt ? reliefActivity->evt->rewardID : "";
    const std::shared_ptr<const RewardSet> rewards = CommonDefs::instance()->rewardDefs[reward];
    // Without a reward set the whole footer goes, and nothing in it is filled.
    footer->setVisible(rewards != nullptr);
    if (!rewards) return;
    UIUtil::setUIText(footer, "shipment_award", LocaleManager::text("relief_rewards_header"));
    UIUtil::setUIVisible(footer, "collect_btn", false); // it is sent off by itself
    showCurrency(footer->child<MovieClip>("currency0"), rewards->cur.cSoftC().val, CurrencyType::cSoftC);
    showCurrency(footer->child<MovieClip>("currency1"), rewards->cur.teamXP().val, CurrencyType::teamXP);
    // Soft currency and team XP have places of their own above, so only the rest passes this
    // filter; otherwise they would appear twice.
    const auto isOther = [](const RewardSet::ContentItem& item) {
        return item.type != RewardSet::RewardType::CURRENCY ||
               (item.currency.type != CurrencyType::cSoftC && item.currency.type != CurrencyType::teamXP);
    };
    const auto icons = GlobalUI::buildRewardIconList(rewards.get(), {}, isOther);
    UIUtil::fillPlaces(footer, "slot", icons.size(),
                       [&icons](const auto& slot, std::size_t i) { RewardCard::PlaceCardInAnchor(icons[i], slot); });
}

// ---- what is needed

void ReliefEventScreen::_populateSlotItems() {
    const auto anchor = find("contents/item_anchor");
    const float width = anchor->sourceWidth();
    anchor->removeAllChildren();
    if (!reliefActivity->evt) return;
    for (std::size_t i = 0; i < reliefActivity->evt->slots.size(); ++i) {
        const auto clip = std::make_shared<MovieClip>("UI/CS_ReliefEvent.swf:Item");
        clip->name = "itemSlot" + std::to_string(i);
        // As many tiles as fit, but 1 to 3: an anchor 700 wide takes three tiles of 200, and 1000
        // takes three as well, not five.
        const int perRow = std::clamp(int(width / clip->width()), 1, kSlotsPerRow);
        // What is left of the width goes between the tiles: (700 - 600) / 2 = 50, which puts the
        // columns at 0, 250 and 500. A single column has no gaps, and the test avoids a division
        // by zero.
        const float gap = perRow > 1 ? (width - float(perRow) * clip->width()) / float(perRow - 1) : 0;
        // With three to a row, index 4 lands in column 1 of the second row.
        clip->setPosition(float(int(i) % perRow) * (clip->width() + gap),
                          float(int(i) / perRow) * (clip->height() + kSlotPaddingY));
        anchor->addChild(clip);
        auto give = UIUtil::createButton(
            clip, "action_btn", LocaleManager::text("relief_slot_button_label"),
            [this, i] { _onSlotFillPressed(int(i)); }, [this, i] { tellMissing(int(i)); });
        // The tile has to be in the list before it is rendered, since _renderSlotItem looks it up
        // by the same index as the slot.
        _tiles.push_back({clip, std::move(give)});
        _renderSlotItem(int(i));
    }
}

void ReliefEventScreen::_renderSlotItem(int index) {
    if (!reliefActivity->evt) return;
    const Tile& tile = _tiles[std::size_t(index)];
    const ReliefSlot& slot = reliefActivity->evt->slots[std::size_t(index)];
    const ResourceDef* resource = cityDefs().resourceDefs.find(slot.resource);
    const auto anchor = tile.clip->child<MovieClip>("icon_anchor");
    // Rendering happens every frame, so the icon is put in only while the anchor is empty.
    if (anchor->childCount() == 0)
        GlobalUI::putIcon(anchor,
                          resource ? UIUtil::instantiateSharedSymbol(resource->icon + "_shared")
                                   : IconHelper::getItemIcon(slot.item, "Reward04_shared"),
                          {.offset = 0});
    const bool isFilled = reliefActivity->isSlotFilled(index);
    tile.clip->gotoAndStop(isFilled ? "complete" : "default");
    UIUtil::setUIText(tile.clip, "complete_text", LocaleManager::text("relief_slot_complete"));
    // Resources are counted in finer steps than the player sees. At a scale of 100, 450 of 1000
    // reads as 4 of 10, as the division drops the rest. Items are shown as they are.
    const std::int64_t unit = resource ? cityDefs().resourceUnitScale : 1;
    const std::int64_t there = isFilled ? slot.reqCount : owned(slot); // what was given has left the stores
    UIUtil::setUIText(
        tile.clip, "amount_text",
        LocaleManager::text("relief_item_progress", {{"progress", there / unit}, {"required", slot.reqCount / unit}}));
    showCurrency(tile.clip->child<MovieClip>("currency"), slot.currency.cSoftC().val, CurrencyType::cSoftC);
    tile.give->setEnabled(canFill(slot));
}

// A known resource comes before an item. A slot that names neither counts as 0 in store.
std::int64_t ReliefEventScreen::owned(const ReliefSlot& slot) const {
    if (cityDefs().resourceDefs.find(slot.resource)) return context().cityData.resources[slot.resource];
    return slot.item.empty() ? 0 : context().inventory().getItemCount(slot.item);
}

// ---- giving

void ReliefEventScreen::_onSlotFillPressed(int index) {
    if (!reliefActivity->evt) return;
    const ReliefSlot& slot = reliefActivity->evt->slots[std::size_t(index)];
    // Asked again here, since the stores or the slot may have changed after the button was last
    // drawn.
    if (reliefActivity->isSlotFilled(index) || !canFill(slot)) return;
    std::optional<CurrencySet> given;
    // Gives all that is still missing in one go: with 10 required and 4 there, it is 6. On a
    // refusal nothing flies and the tile stays as it was.
    if (!reliefActivity->fillSlot(index, slot.reqCount - slot.progress, given)) return;
    if (given && given->cSoftC().val != 0) VillagerLinks::spawnCollectionIcon("cSoftC", given->cSoftC().val);
    _renderSlotItem(index);
}

void ReliefEventScreen::tellMissing(int index) const {
    if (!reliefActivity->evt) return;
    const ReliefSlot& slot = reliefActivity->evt->slots[std::size_t(index)];
    const auto item = slot.item.empty() ? nullptr : InventoryDefs::instance()->getItemDef(slot.item);
    // An item is named by its definition; without one the resource's id serves as the text key.
    const std::string name = item ? item->name.str() : slot.resource;
    VillagerScreenUtil::handleActionResult(CityActionResult::ResourceLow, CityBlockMode::None,
                                           ASObject::make({{"res", LocaleManager::text(name)}}).get());
}

void ReliefEventScreen::_completeReliefEvent() {
    // Only the first call gets through, though both onUpdate and onBackPressed may ask for it.
    if (std::exchange(_reliefCompleting, true)) return;
    // The answer can come after onBackPressed has closed the screen, hence the whileAlive around
    // the callback.
    reliefActivity->resolve(ServerClock::getOffsetNowFrame())->done(whileAlive(this, [this] { destroyScreen(); }));
}

} // namespace ZOL
