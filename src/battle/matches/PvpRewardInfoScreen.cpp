/*
 * Shows the content of a reward as icons in a modal window. A factory copies the reward and the
 * heading into the creation parameters; once the movie is loaded, onMovieLoaded() builds the
 * scroll area, lets setHeader() adapt the head, lays out the icons, shrinks the window and opens
 * it. The window for received prizes reuses all of this and replaces only setHeader().
 */
#include "battle/matches/PvpRewardInfoScreen.h"

#include "core/Culture.h"
#include "defs/LeaderboardDefs.h"
#include "ui/LocaleManager.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(PvpRewardInfoScreen);
SCREEN_TYPE(PvpRewardRecievedScreen);

namespace {

constexpr float kIconScale = 0.9f, kBottomPadding = 32;

} // namespace

ScreenPtr PvpRewardInfoScreen::factory(const RewardSet& reward, const std::string& headingLocalised) {
    return UIUtil::createScreen<PvpRewardInfoScreen>(
        "UI/Global_PVP.swf:Global_PVP_ModalPrizeInfo", true,
        CreateParams{.reward = reward, .headingLocalised = headingLocalised});
}

void PvpRewardInfoScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/Components_CA_CardImages_shared.swf", "UI/ComponentsCards_shared.swf",
                                       "UI/ComponentsGlobal.swf", "UI/ComponentsCombat_shared.swf"};
    keepMovies(kMovies);
    _scrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _ok = UIUtil::createButton(_movie, "ok_button", LocaleManager::text("ok"), [this] { onBackPressed(); });
    // Goes before populateRewardClips(), so the frame that an override picks is in place when the
    // window is measured and shrunk.
    setHeader();
    populateRewardClips();
    openWindow(params<CreateParams>().headingLocalised);
}

// The window is only as high as what it shows.
void PvpRewardInfoScreen::populateRewardClips() {
    const float width = _scrollArea->ClipRect().width;
    GlobalUI::autoCenterContainerItems(
        _scrollArea->Contents,
        GlobalUI::buildIconList(&params<CreateParams>().reward, {.toolTip = rewardToolTip.onTap()}),
        {.rootWidth = width, .offset = {width / 2, 0}, .usePaddingBounds = true, .scaleFactor = kIconScale});
    _scrollArea->Reset();
    // Measured once the icons are in place. A clip of 400 with contents of 250 leaves 400 - 250 -
    // 32 = 118: the frame gets that much lower and the button moves up as far. With nothing to
    // spare the window keeps its size and scrolls. The change is relative to the current size, so
    // a second run would shrink it again.
    const float spare = _scrollArea->ClipRect().height - _scrollArea->Contents->height() - kBottomPadding;
    if (spare <= 0) return;
    _scrollArea->setEnabled(false);
    if (const auto bounds = find("bounds")) bounds->setHeight(bounds->height() - spare);
    if (const auto button = find("ok_button")) button->setY(button->y() - spare);
}

void PvpRewardInfoScreen::onUpdate(float dt) { _scrollArea->onUpdate(dt); }

void PvpRewardInfoScreen::onDestroy() { onClose(); }

// ---- received

ScreenPtr PvpRewardRecievedScreen::factory(const LeaderboardPrize& prize) {
    // The inner braces fill the CreateParams base. The prize brings a locale key, so the heading
    // is translated here, whereas the base factory takes finished text.
    return UIUtil::createScreen<PvpRewardRecievedScreen>(
        "UI/Global_PVP.swf:Global_PVP_ModalRewards", true,
        ReceivedCreateParams{{.reward = prize.reward, .headingLocalised = LocaleManager::text(prize.heading)}, prize});
}

// For which rank, or for how many points.
void PvpRewardRecievedScreen::setHeader() {
    const LeaderboardPrize& prize = params<ReceivedCreateParams>().prize;
    std::string reached;
    // Joins the goals of the paid milestones in the board's order, such as "100, 250". An unknown
    // board leaves the text empty.
    if (const auto* board = LeaderboardDefs::instance()->leaderboards.find(prize.leaderboardID))
        for (const auto& milestone : (*board)->milestone)
            if (std::ranges::find(prize.milestones, milestone.id.view()) != prize.milestones.end())
                reached += (reached.empty() ? "" : ", ") + Culture::number(milestone.req);
    // Chosen before the rank can go into the same string, so "victory_points" is for milestones
    // only.
    _movie->gotoAndStop(reached.empty() ? "default" : "victory_points");
    if (reached.empty() && prize.rank > 0) reached = Culture::number(prize.rank);
    UIUtil::setUIText(_movie, "rank_txt", reached);
    UIUtil::setUIText(_movie, "title_text",
                      LocaleManager::text(prize.rank > 0 ? "pvp_rewards_received_rank" : "pvp_rewards_recieved_title"));
}

} // namespace ZOL
