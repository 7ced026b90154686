/*
 * Shows the running spend event in full: time left, progress towards the next step, and a
 * scrolling list of steps with their rewards. Set-up fetches the event and builds the list; after
 * that showProgress() redraws whatever depends on the spend, called when the screen gains focus
 * and when an update finds that the spend has changed. Updates also run the countdown and the fill
 * animation. If the event is gone at set-up, the screen marks itself for removal and the later
 * callbacks skip their event work. Two free functions, for the amount still to spend and for a
 * step's rewards, also serve the banner and the popup.
 */
#include "store/screens/TieredSpendScreen.h"

#include "battle/matches/PvpRewardInfoScreen.h"
#include "core/Culture.h"
#include "platform/movie/TextField.h"
#include "store/screens/StoreScreen.h"
#include "ui/Formats.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(TieredSpendScreen);
DESCRIBE(TieredSpendScreen::Params, FIELD(fromLoop));

using movie::MovieClip;

std::shared_ptr<TieredSpendScreen> TieredSpendScreen::factory(HubLoop fromLoop) {
    BaseScreen* parent = ScreenManager::instance()->navScreen();
    // Both conditions are tested before the screen is created, so a failed call leaves nothing
    // behind. onMovieLoaded() asks for the event again, because it may end in between.
    if (!parent || !TieredSpendData::factory()) return nullptr;
    const auto screen = UIUtil::createScreen<TieredSpendScreen>("UI/Global_TieredSpender.swf:Global_TieredSpender",
                                                                true, Params{{}, fromLoop});
    parent->addChild(screen);
    return screen;
}

void TieredSpendScreen::ViewAllRewards(const MileStone& milestone, BaseScreen& parent) {
    parent.addChild(PvpRewardInfoScreen::factory(TieredSpendData::MilestoneReward(milestone),
                                                 LocaleManager::text(milestone.id.view())));
}

void showSpendToNextTier(const MovieClipPtr& clip, const char* amount, const char* words,
                         const TieredSpendData& event) {
    // Zero or less means that no step is left: the amount is emptied and the words change to the
    // text for all steps reached.
    const std::int64_t left = event.SpendToNextTier();
    UIUtil::setUIText(clip, amount, left > 0 ? Culture::number(left) : "");
    UIUtil::setUIText(clip, words,
                      LocaleManager::text(left > 0 ? "tiered_to_next_tier_empty" : "tiered_spend_all_reached"));
    // Measured after both texts are set, since the text bounds depend on the digits just written.
    const auto number = UIUtil::findUIElem<movie::TextField>(clip, amount);
    const auto label = UIUtil::findUIElem(clip, words);
    // The number's own clip is added because the label lies one level higher, so the amount's path
    // must be exactly one clip deeper than that of the words. With that clip at 20, the field at 5
    // and the text ending at 60, the label starts at 85 plus the padding.
    if (number && label)
        label->setLeft(number->parent()->x() + number->x() + number->textBounds().xMax() +
                       GlobalUI::kIconToTextPadding);
}

void fillMilestone(const MovieClipPtr& clip, const LeaderboardDefs::MileStone& milestone, const char* viewAllButton,
                   RewardToolTip& toolTip, BaseScreen& parent) {
    constexpr std::size_t kMaxIconsToShow = 4;
    const RewardSet reward = TieredSpendData::MilestoneReward(milestone);
    const auto icons = GlobalUI::buildRewardIconList(&reward, toolTip.onTap());
    UIUtil::setUIText(clip, "amount/txt", Culture::number(milestone.req));
    // Four rewards fill the places without a button; with six, the first four are shown and the
    // button opens the full list.
    const bool hasMore = icons.size() > kMaxIconsToShow;
    UIUtil::setUIVisible(clip, viewAllButton, hasMore);
    // The handler keeps its own copy of the milestone but only a reference to the parent, so the
    // parent must outlive the button.
    if (hasMore)
        UIUtil::keepButton(
            UIUtil::createButton(clip, viewAllButton, LocaleManager::text("tiered_spend_view_all"),
                                 [milestone, &parent] { TieredSpendScreen::ViewAllRewards(milestone, parent); }));
    // Runs over the places, not the icons, so that a reused row loses its old cards: with two
    // rewards, places 2 and 3 are cleared and stay empty.
    for (std::size_t i = 0; i < kMaxIconsToShow; i++) {
        const auto slot = clip->child<MovieClip>("item_" + std::to_string(i));
        if (!slot) continue;
        RewardCard::ClearCardAnchor(slot);
        if (i < icons.size()) RewardCard::PlaceCardInAnchor(icons[i], slot);
    }
}

void TieredSpendScreen::onMovieLoaded() {
    // Stands before the early return below, so that the unload in onDestroy() has its counterpart
    // on that path too.
    RewardCard::LoadResources(*_swfResourceLoader);
    _leaderboardData = TieredSpendData::factory();
    // On this path the scroll area is not built either. The tests of _leaderboardData in
    // onUpdate() and onNavFocusAdded() therefore guard _scrollArea as well.
    if (!_leaderboardData) {
        destroyOnUpdate = true; // it has ended while somebody was on the way here
        return;
    }
    const TieredSpendData& event = *_leaderboardData;
    const auto write = [this](const char* path, const std::string& text) { UIUtil::setUIText(_movie, path, text); };
    write("event_ticker/event_title", LocaleManager::text("tiered_spend_screen_header"));
    write("event_ticker/event_text", LocaleManager::text("tiered_screen_time_left"));
    write("subheader/txt", LocaleManager::text("tiered_screen_subheader"));
    _store = UIUtil::createButton(_movie, "event_ticker/store_btn", LocaleManager::text("tiered_to_store_button"),
                                  [this] { _onPressStoreButton(); });

    _scrollArea = std::make_unique<ScrollAreaPooled<MileStone>>(
        find("scrollarea"), "UI/Global_TieredSpender.swf:Prize_OLD", ScrollArea::Direction::VERTICAL,
        [this](const auto& row, const auto& milestone, int) { _RenderTieredSpendItem(row, milestone); });
    // The first step is the lowest.
    for (const MileStone& milestone : event.Milestones()) _scrollArea->addItemBegin(milestone);
}

// Needs both the event and the scroll area. It records the spend it has shown, which keeps
// onUpdate() from calling it again in each frame.
void TieredSpendScreen::showProgress() {
    const TieredSpendData& event = *_leaderboardData;
    const std::int64_t left = event.SpendToNextTier();
    _shownSpend = event.CurrentSpend();
    UIUtil::setUIText(_movie, "vip_bar/amount/txt", Culture::number(_shownSpend));
    UIUtil::setUIText(_movie, "vip_bar/nexttier_txt",
                      LocaleManager::text(left > 0 ? "tiered_to_next_tier" : "tiered_spend_all_reached",
                                          {{"val", Culture::number(left)}}));
    if (const MovieClipPtr marks = find("vip_bar/bar/vp_nubbins"))
        GlobalUI::SetNubbinsBarAsSingleTier(marks, event.EventTiers(), event.CurrentSpend());
    // Starts the bar from empty again, also when the player merely returns to the screen with the
    // same spend.
    _fillbarAnimCounter = 0;
    _UpdateFillBar();
    // A new spend can change which steps are reached and which one is next, so the rows are drawn
    // again.
    _scrollArea->refreshAllItems();
}

void TieredSpendScreen::_RenderTieredSpendItem(const MovieClipPtr& row, const MileStone& milestone) {
    const TieredSpendData& event = *_leaderboardData;
    const bool isReached = event.HasReached(milestone);
    // A reached step is not marked as next, even if the event still names it as the current one.
    const bool isNext = !isReached && event.CurrentTierMilestone().id == milestone.id;
    // The frame names say nothing about the row's position here: "odd" is the next step, "even" is
    // each of the others.
    row->gotoAndStop(isNext ? "odd" : "even");
    const auto content = row->child<MovieClip>("content");
    if (!content) return;
    content->gotoAndStop(isReached ? "claimed" : "open");
    UIUtil::setUIVisible(content, "btn_claim", false); // the server has paid it
    if (isReached) UIUtil::setUIText(content, "received_text", LocaleManager::text("tiered_prize_claimed"));
    fillMilestone(content, milestone, "btn_view_all", _rewardTooltip, *this);
}

// The counter runs from 0 to 2 seconds and half of it is the share filled, so the bar grows by
// half its length per second until it meets the real value. At a share of 0.4 it shows 0.25 after
// half a second and stands still from 0.8 seconds on.
void TieredSpendScreen::_UpdateFillBar() {
    UIUtil::setProgressBar(find("vip_bar/bar"),
                           std::min(_fillbarAnimCounter / 2, _leaderboardData->CurrentTierPercent()));
}

void TieredSpendScreen::onUpdate(float dt) {
    constexpr float fillbarAnimTime = 2;
    if (!_leaderboardData) return;
    // Held at zero once the event is over, so the clock does not run into negative time. It also
    // keeps the value apart from the initial -1, so the first update writes the text.
    const std::int64_t left = std::max<std::int64_t>(0, _leaderboardData->TimeLeft());
    if (left != std::exchange(_shownSeconds, left))
        UIUtil::setUIText(_movie, "event_ticker/event_timer_text", UIUtil::formatDHMS(double(left)));
    if (_leaderboardData->CurrentSpend() != _shownSpend) showProgress(); // the event begins anew, say
    // Comes after the spend test, so a counter that showProgress() has just reset starts moving in
    // the same frame.
    if (_fillbarAnimCounter < fillbarAnimTime) {
        _fillbarAnimCounter = std::min(_fillbarAnimCounter + dt, fillbarAnimTime);
        _UpdateFillBar();
    }
    _scrollArea->onUpdate(dt);
}

void TieredSpendScreen::onNavFocusAdded() {
    // Brings the screen back after _onPressStoreButton() has hidden it.
    showScreen(true);
    MainHudTopWrapper::show(*this, params<Params>().fromLoop);
    if (_leaderboardData) showProgress(); // he may come back from spending
}

void TieredSpendScreen::_onPressStoreButton() {
    // factory() hangs this screen under the current navigation screen, so a store among its
    // ancestors is still open beneath. Closing is enough then; opening another would stack a
    // second store on the first.
    if (getFirstAncestor<StoreScreen>()) return destroyScreen(); // he has come from there
    showScreen(false);
    MainHudTopWrapper::openStore(*this, params<Params>().fromLoop, "");
}

void TieredSpendScreen::onDestroy() { RewardCard::UnloadResources(*_swfResourceLoader); }

} // namespace ZOL
