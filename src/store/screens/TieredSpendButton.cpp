/*
 * Drives a front-screen banner for the running spend event and a popup that walks through the
 * steps a player has reached. The banner's per-frame update compares spend and remaining seconds
 * with what it last showed, so texts and clips are rebuilt just on a change; a new spend picks the
 * state, which picks the clip's frame, its texts and its reward card. The popup's factory turns
 * ids into milestones, its movie set-up queues them, and each press of its button takes the next
 * one or closes. Both load the reward card resources at set-up and unload them at the end, so
 * those calls must stay paired.
 */
#include "store/screens/TieredSpendButton.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "platform/movie/MovieLibrary.h"
#include "store/screens/TieredSpendScreen.h"
#include "ui/Formats.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ModalTieredSpendComplete);

using movie::MovieClip;

// ---- the button

TieredSpendButton::TierState TieredSpendButton::CurrentState(const TieredSpendData& data) {
    // Time is tested first, so an event that is over counts as EventOver whatever was spent. With
    // a maximum of 500, a spend of 0 gives NewEvent, 499 InProgress and 500 Complete.
    if (data.TimeLeft() <= 0) return TierState::EventOver;
    if (data.CurrentSpend() == 0) return TierState::NewEvent;
    return data.CurrentSpend() < data.EventMaxSpend() ? TierState::InProgress : TierState::Complete;
}

// The clip's visibility is set in both directions, so a clip hidden during an earlier visit shows
// again once an event runs. A null clip returns before the event is even looked up.
std::shared_ptr<TieredSpendButton> TieredSpendButton::factory(const Clip& clip, HubLoop fromLoop) {
    if (!clip) return nullptr;
    const auto event = TieredSpendData::factory();
    const bool runs = event && CurrentState(*event) != TierState::EventOver;
    clip->setVisible(runs);
    return runs ? std::make_shared<TieredSpendButton>(clip, *event, fromLoop) : nullptr;
}

TieredSpendButton::TieredSpendButton(const Clip& clip, const TieredSpendData& data, HubLoop fromLoop)
    : _movie(clip), _leaderboardData(data) {
    // Must come before update() below, which may already place a reward card in the clip.
    RewardCard::LoadResources(*clip->resourceLoader());
    // Has to be read before the first update(), because showProgress() moves the title behind the
    // amount and the designed position would be lost.
    if (const auto name = clip->find("content/txt_offername")) _nameLeft = name->left();
    _button = UIUtil::createButton(clip, [fromLoop] { TieredSpendScreen::factory(fromLoop); });
    update();
}

TieredSpendButton::~TieredSpendButton() { RewardCard::UnloadResources(*_movie->resourceLoader()); }

// An event that ends in sight leaves with its last second.
void TieredSpendButton::update() {
    const TierState state = CurrentState(_leaderboardData);
    if (state == TierState::EventOver) return _movie->setVisible(false);
    // std::exchange stores the new spend and hands back the old one in a single step. The stored
    // value starts at -1, so the first call passes even when nothing has been spent, and that call
    // fills the banner.
    if (_leaderboardData.CurrentSpend() != std::exchange(_shownSpend, _leaderboardData.CurrentSpend())) {
        SetForState(state);
        SetMainRewardClip();
    }
    // Above zero here, since EventOver has returned already; the starting value of -1 therefore
    // always differs, and the first call writes the time.
    const std::int64_t left = _leaderboardData.TimeLeft();
    if (left != std::exchange(_shownSeconds, left))
        UIUtil::setUIText(_movie, "content/txt_offertime", UIUtil::formatDHMS(double(left)));
}

void TieredSpendButton::SetForState(TierState state) {
    // Indexed by the value of TierState, so the order must follow NewEvent 0, InProgress 1,
    // Complete 2. EventOver has no frame and must not get here; update() returns before that.
    constexpr const char* kFrames[] = {"new", "next", "complete"};
    const auto content = _movie->child<MovieClip>("content");
    if (!content) return Log::Warn("No content item to set state");
    content->gotoAndStop(kFrames[int(state)]);
    _curDisplayState = state;
    if (state == TierState::InProgress) return showProgress();
    // Undoes the shift made by showProgress(). If the spend goes from 300 back to 0, for instance,
    // the title would otherwise stay where the amount had pushed it.
    if (const auto name = content->child("txt_offername")) name->setLeft(_nameLeft); // no amount before it
    const bool isDone = state == TierState::Complete;
    UIUtil::setUIText(
        content, "txt_offername",
        LocaleManager::text(isDone ? "tiered_spend_banner_label_complete" : "tiered_spend_banner_label_new"));
    if (isDone) UIUtil::setUIText(content, "event_text", LocaleManager::text("tiered_spend_banner_sublabel_complete"));
}

void TieredSpendButton::showProgress() {
    showSpendToNextTier(_movie, "content/amount/txt", "content/txt_offername", _leaderboardData);
    UIUtil::setProgressBar(_movie->find<MovieClip>("content/progress_bar"), _leaderboardData.CurrentTierPercent());
}

void TieredSpendButton::SetMainRewardClip() {
    const auto slot = _movie->find<MovieClip>("content/item");
    if (!slot) return;
    // The slot is kept from one spend to the next, so the old card is taken out before the new one
    // goes in.
    RewardCard::ClearCardAnchor(slot);
    RewardCard::PlaceCardInAnchor(RewardCard::factory(_leaderboardData.CurrentTierMainReward()).Clip(), slot);
}

// ---- the window

std::shared_ptr<ModalTieredSpendComplete>
ModalTieredSpendComplete::factory(const std::string& leaderboardID, const std::vector<std::string>& milestoneIDs) {
    const auto event = TieredSpendData::factory(leaderboardID);
    Params reached{{}, leaderboardID, {}};
    // Without an event no id can be resolved, so an unknown event and a list of empty ids both end
    // in the empty list handled below.
    for (const std::string& id : milestoneIDs)
        if (event && !id.empty()) reached.completedMilestones.push_back(event->MilestoneIDToMilestone(id));
    // Keeps a rule that ShowMilestones() relies on: the window opens with at least one milestone,
    // so the first front() has something to return.
    if (reached.completedMilestones.empty()) {
        Log::Warn("Cant make Tiered spend complete screen, supplied milestones are empty");
        return nullptr;
    }
    return UIUtil::createScreen<ModalTieredSpendComplete>("UI/Modal_TierSpendComplete.swf:Global_Modal_RewardsPreview",
                                                          true, std::move(reached));
}

void ModalTieredSpendComplete::onMovieLoaded() {
    RewardCard::LoadResources(*_swfResourceLoader);
    _leaderboardData = TieredSpendData::factory(params<Params>().leaderboardID);
    for (const MileStone& milestone : params<Params>().completedMilestones) _mileStonesToShow.push(milestone);
    openWindow(LocaleManager::text("tier_spend_complete_screen_header"));
    UIUtil::setUIText(loadedMovieClip, "txt", LocaleManager::text("tier_spend_complete_screen_currentheader"));
    _ok = UIUtil::createButton(loadedMovieClip, "claim_btn", LocaleManager::text("tier_spend_complete_screen_ok"),
                               [this] {
                                   // The queue holds what is still to be shown, not what is on
                                   // display. With two milestones, loading shows the first and
                                   // leaves one, the first press shows the second and leaves none,
                                   // and the second press closes.
                                   if (_mileStonesToShow.empty())
                                       close();
                                   else
                                       ShowMilestones();
                               });
    ShowMilestones();
}

// Needs a queue that is not empty: factory() sees to it for the first call, the button's own test
// for the later ones.
void ModalTieredSpendComplete::ShowMilestones() {
    // A copy, not a reference, because pop() destroys the front element while the rest of the
    // method still uses it.
    const MileStone current = _mileStonesToShow.front();
    _mileStonesToShow.pop();
    ShowMilstoneBlock("prize_current", current);
    // The step that follows in the event, which need not be the next one in the queue. It is null
    // after the last step, and then both parts that announce it are hidden.
    const MileStone* next = _leaderboardData->NextMilestone(current);
    for (const char* part : {"prize_next", "next"}) UIUtil::setUIVisible(loadedMovieClip, part, next != nullptr);
    if (!next) return closeGap();
    UIUtil::setUIText(
        loadedMovieClip, "next/nextreward_txt",
        LocaleManager::text("tiered_to_next_tier", {{"val", Culture::number(_leaderboardData->SpendToTier(*next))}}));
    ShowMilstoneBlock("prize_next", *next);
}

// After the last step the button stands where the next one would be announced.
void ModalTieredSpendComplete::closeGap() {
    const auto gap = loadedMovieClip->child("next"), button = loadedMovieClip->child("claim_btn"),
               bounds = loadedMovieClip->child("bounds");
    if (!gap || !button || !bounds) return;
    // Taken before the button moves, as the difference is needed for the height too. With the gap
    // at 300 and the button at 380, the button goes to 300 and the bounds lose 80; a further call
    // would find 0 and change nothing.
    const float spare = button->y() - gap->y();
    button->setY(gap->y());
    bounds->setHeight(bounds->height() - spare);
    // Comes last, so that the background is worked out from the shortened bounds.
    recalculateModalBackground();
}

void ModalTieredSpendComplete::ShowMilstoneBlock(const char* path, const MileStone& milestone) {
    const MovieClipPtr block = loadedMovieClip->child<MovieClip>(path);
    if (!block) return;
    UIUtil::setUIText(block, "prizename_txt", LocaleManager::text(milestone.id.view()));
    fillMilestone(block, milestone, "btn_action", rewardTooltip, *this);
}

void ModalTieredSpendComplete::onDestroy() {
    RewardCard::UnloadResources(*_swfResourceLoader);
    onClose();
}

} // namespace ZOL
