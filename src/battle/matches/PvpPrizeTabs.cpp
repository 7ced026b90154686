/*
 * Fills three tabs of the hub: the event's ranking, the prizes for its ranks and the season's
 * milestones. Each constructor hands makeList() a callback that draws one row. Each fill() empties
 * the list, looks up the period that runs, adds one plain record per row and returns whether there
 * is anything to show. The two prize tabs find their board in the static definitions by the
 * period's id, while the ranking comes from LeaderboardManager. Rows hold finished values, so the
 * drawing code does no lookups of prizes or points.
 */
#include "battle/matches/PvpPrizeTabs.h"

#include "battle/matches/PvpHubScreen.h"
#include "core/Culture.h"
#include "core/Utf.h"
#include "defs/CommonDefs.h"
#include "platform/movie/TextField.h"
#include "player/BattleUserStore.h"
#include "player/LeaderboardManager.h"
#include "player/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

// The first three have metals of their own.
const char* medalOf(std::int64_t place) {
    // The results are frame labels of the medal clips. Every place from the fourth on, and any
    // number below 1, gets "default".
    return place == 1 ? "high" : place == 2 ? "medium" : place == 3 ? "low" : "default";
}

// That of the period that runs; null for none.
std::shared_ptr<LeaderboardDefs::Leaderboard> boardOf(PvpHubContent::TickerState period) {
    // A period that doesn't run and an id that the definitions don't know both end as null, so
    // callers have one case to check.
    const auto info = PvpEvents::current(period);
    const auto* board = info ? LeaderboardDefs::instance()->leaderboards.find(info->id.view()) : nullptr;
    return board ? *board : nullptr;
}

std::shared_ptr<const RewardSet> rewardOf(const Text& id) { return CommonDefs::instance()->rewardDefs[id.view()]; }

// Space between the number of victory points and the caption behind it, used by showProgress().
constexpr float kGap = 18;

// For texts with a single placeholder: `name` is the placeholder and `value` goes in formatted by
// Culture.
std::string textWith(const char* key, const char* name, std::int64_t value) {
    return LocaleManager::text(key, {{name, Culture::number(value)}});
}

} // namespace

// ---- ranks

PvpLeaderboardContent::PvpLeaderboardContent(PvpHubScreen& hub)
    : PvpHubContent(hub, {"UI/Global_PVP.swf:TabLeaderboard", "pvp_leaderboard_tab", "leaderboards"}) {
    // The index that the list passes is ignored, since a Player carries the rank that fill()
    // counted.
    makeList<Player>("UI/Global_PVP.swf:TabLeaderboardRankItem",
                     [this](const Clip& row, const Player& player, int) { _renderPlayerItem(row, player); });
    UIUtil::setUIVisible(movie, "scrollto_btn", false);
}

// The list is emptied before the checks, so no rows of an earlier event stay when there is no
// event or no result.
bool PvpLeaderboardContent::fill() {
    _list->clear();
    const auto event = PvpEvents::current(TickerState::EVENT);
    const auto* board = event ? LeaderboardManager::instance()->getLeaderboardData(event->id.view()) : nullptr;
    if (!board || !board->topResults) return false;
    int rank = 0;
    for (const Value& result : *board->topResults) {
        // Skipped before the rank is counted, so a bad entry leaves no gap: player, null, player
        // become ranks 1 and 2. The rank is just the position among the valid entries and relies
        // on the order of topResults.
        if (!result.isObject()) continue;
        const ASObject& entry = *result.object();
        const Value& name = entry.get(LeaderboardManager::kParam_Name);
        const auto longest = std::size_t(CommonDefs::instance()->maxNameLength);
        addRow(Player{.name = name.isNull()
                                  ? LocaleManager::text("unknown_leaderboard_name")
                                  : std::string(Utf::cut(LocaleManager::fromPlayer(name.ToString()), longest)),
                      .userID = entry.get("id").ToString(),
                      .rank = ++rank,
                      .VP = entry.getLong(LeaderboardManager::kParam_Score, 0)});
    }
    return rank > 0;
}

void PvpLeaderboardContent::_renderPlayerItem(const Clip& row, const Player& player) {
    // The own row has a frame of its own instead of stripes. showStripes() gets an index that
    // starts at 0, hence rank - 1.
    if (player.userID == UserManager::user->userID())
        row->gotoAndStop("you");
    else
        showStripes(row, player.rank - 1);
    const char* medal = medalOf(player.rank);
    for (const char* part : {"top_three", "rank"})
        if (const auto clip = row->child<MovieClip>(part)) clip->gotoAndStop(medal);
    UIUtil::setUIText(row, "username_text", player.name);
    PvpEvents::showFace(row, player.userID, player.name);
    UIUtil::setUIText(row, "victorypoints_text", Culture::number(player.VP));
    UIUtil::setUIText(row, "rank/txt", Culture::number(player.rank));
    UIUtil::setUIVisible(row, "victorypoints_diff_text", false);
}

// ---- prizes

PvpEventContent::PvpEventContent(PvpHubScreen& hub)
    : PvpHubContent(hub, {"UI/Global_PVP.swf:TabPrizes", "pvp_prizes_tab", "prizes"}) {
    makeList<EventRewardItem>(
        "UI/Global_PVP.swf:TabPrizesItem",
        [this](const Clip& row, const EventRewardItem& item, int index) { _renderRewardItem(row, item, index); });
    UIUtil::setUIText(movie, "header/txt", LocaleManager::text("pvp_event_prizes_header"));
}

bool PvpEventContent::fill() {
    _list->clear();
    const auto board = boardOf(TickerState::EVENT);
    if (!board || board->rewards.empty()) return false;
    // A segment's count is the last rank that it covers, not how many ranks it has, so the next
    // one starts at count + 1. Counts of 1, 3 and 10 give the ranks 1 to 1, 2 to 3 and 4 to 10.
    // This needs segments in ascending order.
    std::int64_t rankLow = 1;
    for (const auto& segment : board->rewards) {
        addRow(EventRewardItem{rankLow, segment.count, rewardOf(segment.id)});
        rankLow = segment.count + 1;
    }
    return true;
}

void PvpEventContent::_renderRewardItem(const Clip& row, const EventRewardItem& item, int index) {
    showStripes(row, index);
    // The lower end of the range decides the medal: ranks 2 to 3 show "low", 4 to 10 show
    // "default".
    if (const auto corner = row->child<MovieClip>("place")) corner->gotoAndStop(medalOf(item.rankHigh));
    UIUtil::setUIText(row, "header/primary_text",
                      item.rankLow == item.rankHigh
                          ? textWith("pvp_event_prize_rank_single", "val", item.rankLow)
                          : LocaleManager::text("pvp_event_prize_rank", {{"low", Culture::number(item.rankLow)},
                                                                         {"high", Culture::number(item.rankHigh)}}));
    // The pointer is null for a reward that the definitions don't know; the row still appears with
    // its ranks.
    showReward(row, item.reward.get());
}

// ---- the season

PvpMilestoneContent::PvpMilestoneContent(PvpHubScreen& hub)
    : PvpHubContent(hub, {.symbol = "UI/Global_PVP.swf:TabMilestones",
                          .titleLocId = "pvp_milestones_tab",
                          .iconName = "milestones",
                          .period = TickerState::MILESTONE,
                          .hideHubHeader = true}) {
    makeList<MilestoneRewardItem>(
        "UI/Global_PVP.swf:TabMilestonesItem",
        [this](const Clip& row, const MilestoneRewardItem& item, int index) { _renderRewardItem(row, item, index); });
}

bool PvpMilestoneContent::fill() {
    _list->clear();
    const auto board = boardOf(TickerState::MILESTONE);
    const bool hasAny = board && !board->milestone.empty();
    // Both parts are set on each fill, so they come back when a season with milestones follows one
    // without.
    for (const char* part : {"header", "vp_bar"}) UIUtil::setUIVisible(movie, part, hasAny);
    if (!hasAny) return false;
    // Not checked for null: boardOf() has just given a board, which it does only when this period
    // runs.
    const auto season = PvpEvents::current(TickerState::MILESTONE);
    // Without stats the player counts as having 0 points, and the milestones are shown all the
    // same.
    const auto* stats = UserManager::user->battleUserStore->getEventStat(season->id, true, season.get());
    const std::int64_t VP = stats ? stats->VP : 0;
    showProgress(board->milestone, VP);

    std::vector<MilestoneRewardItem> items;
    // Whether a milestone is received follows from the points alone; reaching its goal exactly is
    // enough.
    for (const auto& milestone : board->milestone)
        items.push_back({VP >= milestone.req, milestone.req, rewardOf(milestone.id)});
    // Open milestones come before received ones, and in both groups the highest goal is first.
    // With 250 points, goals of 100, 200, 300 and 400 are listed as 400, 300, then the received
    // 200 and 100.
    std::ranges::stable_sort(items, [](const auto& a, const auto& b) {
        return std::pair(a.recieved, -a.requiredVP) < std::pair(b.recieved, -b.requiredVP);
    });
    for (auto& item : items) addRow(std::move(item));
    return true;
}

// Needs at least one milestone, which fill() ensures, and goals in ascending order: the last one
// is the full bar and the first one above VP is the next tier. With 250 points and goals of 100,
// 200, 300 and 400, the next is 300 and the text tells that 50 are missing.
void PvpMilestoneContent::showProgress(const Milestones& milestones, std::int64_t VP) {
    std::vector<std::int64_t> goals;
    for (const auto& milestone : milestones) goals.push_back(milestone.req);
    const auto next = std::ranges::find_if(goals, [VP](std::int64_t goal) { return goal > VP; });
    const auto bar = movie->child<MovieClip>("vp_bar");
    GlobalUI::setFillBarUI(bar, VP, goals.back(), goals);
    UIUtil::setUIText(movie, "header/txt", LocaleManager::text("pvp_milestones_explain"));
    UIUtil::setUIText(bar, "victory_points_text", LocaleManager::text("pvp_current_victory_points"));
    UIUtil::setUIText(bar, "amount/txt", Culture::number(VP));
    // Measured after the new number has been set, because its width decides where the caption
    // goes. The field lies inside the "amount" clip, so that clip's x is added: 40 for the clip, 2
    // and 60 for the text bounds and the gap of 18 put the caption at 120.
    const auto amount = bar->find<movie::TextField>("amount/txt"),
               caption = bar->find<movie::TextField>("victory_points_text");
    if (amount && caption) // right behind the number
        caption->setX(amount->parent()->x() + amount->textBounds().x + amount->textBounds().width + kGap);
    UIUtil::setUIText(bar, "nexttier_txt",
                      next == goals.end() ? LocaleManager::text("pvp_max_tier")
                                          : textWith("pvp_next_tier", "val", *next - VP));
}

void PvpMilestoneContent::_renderRewardItem(const Clip& row, const MilestoneRewardItem& item, int index) {
    showStripes(row, index);
    if (const auto header = row->child<MovieClip>("header")) {
        // The frame is chosen before the texts are written, and the received text is written only
        // on the "claimed" frame.
        header->gotoAndStop(item.recieved ? "claimed" : "default");
        if (const auto box = header->child<MovieClip>("checkbox")) box->gotoAndStop(item.recieved ? "on" : "off");
        UIUtil::setUIText(header, "primary_text", Culture::number(item.requiredVP));
        if (item.recieved) UIUtil::setUIText(header, "received_text", LocaleManager::text("pvp_reward_recieved"));
    }
    showReward(row, item.reward.get());
}

} // namespace ZOL
