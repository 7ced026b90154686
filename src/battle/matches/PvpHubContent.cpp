#include "battle/matches/PvpHubContent.h"

#include "battle/matches/PvpHubScreen.h"
#include "battle/matches/PvpRewardInfoScreen.h"
#include "core/Strings.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/RewardIcons.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>

namespace ZOL {

using movie::MovieClip;

BattlePVPEvent& PvpEvents::events() { return *UserManager::user->battlePvpEvent; }

std::shared_ptr<PVPEventInfo> PvpEvents::current(PvpHubContent::TickerState period) {
    return period == PvpHubContent::TickerState::EVENT ? events().getCurActiveEvent()
                                                       : events().getCurActiveMilestone();
}

// Most women's names end in "a".
static bool isWoman(std::string_view name) {
    constexpr std::array<std::string_view, 4> kOthers{"cleo", "ines", "tess", "zoe"};
    const std::string first = Strings::toLower(name.substr(0, name.find(' ')));
    return first.ends_with('a') || std::ranges::find(kOthers, first) != kOthers.end();
}

// Everybody keeps his face as long as the game runs. The first half of the faces is for women, the second for men, and
// all of a half have had their turn before one comes again.
static int faceOf(std::string_view userID, std::string_view name, int faces) {
    static std::map<std::string, int, std::less<>> given;
    if (const auto known = given.find(userID); known != given.end()) return known->second;
    const auto uses = [](int face) {
        return std::ranges::count_if(given, [face](const auto& one) { return one.second == face; });
    };
    std::vector<int> choice(std::size_t(faces / 2));
    std::iota(choice.begin(), choice.end(), isWoman(name) ? 0 : faces / 2);
    const int start = std::accumulate(userID.begin(), userID.end(), 0) % (faces / 2);
    std::ranges::rotate(choice, choice.begin() + start);
    return given.emplace(userID, *std::ranges::min_element(choice, {}, uses)).first->second;
}

void PvpEvents::showFace(const std::shared_ptr<MovieClip>& parent, std::string_view userID, std::string_view name) {
    const auto face = parent ? parent->child<MovieClip>("face") : nullptr;
    if (face) face->gotoAndStop(1 + faceOf(userID, name, face->totalFrames()));
}

PvpHubContent::PvpHubContent(PvpHubScreen& parentScreen, const Look& look)
    : look(look), movie(std::make_shared<MovieClip>(look.symbol)), _hub(parentScreen) {
    _hub.getMovieClip()->child<MovieClip>("tab_anchor")->addChild(movie); // lists take their size from there
    movie->setVisible(false);
}

void PvpHubContent::show() {
    movie->setVisible(true);
    _list->setEnabled(true);
    _hub.showHeader(!look.hideHubHeader);
    _hub.setTickerState(look.period);
    if (!std::exchange(_isFilled, true)) _unavailable = !fill();
    _hub.setUnavailableEnabled(_unavailable);
}

void PvpHubContent::hide() {
    movie->setVisible(false);
    _list->setEnabled(false);
}

void PvpHubContent::refresh() {
    setStale();
    if (movie->visible()) show();
}

void PvpHubContent::showReward(const Clip& row, const RewardSet* reward) {
    constexpr std::size_t kSlots = 4;
    const auto icons = GlobalUI::buildIconList(reward, {.toolTip = _hub.rewardToolTip()});
    for (std::size_t i = 0; i < kSlots; i++) {
        const auto slot = row->child<MovieClip>("slot" + std::to_string(i));
        RewardCard::ClearCardAnchor(slot);
        if (i < icons.size()) RewardCard::PlaceCardInAnchor(icons[i].icon, slot);
    }
    const auto viewAll = row->find<MovieClip>("header/view_all_btn");
    if (!viewAll) return; // the label of a row that has been paid lacks it
    const auto showAll = [this, all = reward ? *reward : RewardSet()] {
        _hub.addChild(PvpRewardInfoScreen::factory(all, LocaleManager::text("pvp_all_rewards")));
    };
    auto button = UIUtil::createButton(viewAll, "", LocaleManager::text("pvp_reward_viewall"), showAll);
    button->setVisible(icons.size() > kSlots);
    UIUtil::keepButton(std::move(button));
}

} // namespace ZOL
