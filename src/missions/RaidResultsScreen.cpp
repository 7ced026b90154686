#include "missions/RaidResultsScreen.h"

#include "missions/ItemSeeker.h"
#include "player/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(RaidResultsScreen);

using CurrencyType = CurrencySet::CurrencyType;
using movie::MovieClip;

namespace {

constexpr const char* kRaidResult = "UI/Global_MapModal_RaidResults.swf:RaidResult";
constexpr float kGap = 10;
constexpr int kSlots = 4;

std::string soughtFrom(const BaseScreen& screen) {
    for (const BaseScreen* above = screen.getParent(); above; above = above->getParent())
        if (const auto* seeker = dynamic_cast<const ItemSeeker*>(above)) return seeker->soughtItem;
    return {};
}

} // namespace

ScreenPtr RaidResultsScreen::factory(RaidScreen::Loop loop, const User::RaidRewards& rewardDictionary,
                                     const std::vector<const TeamLevel*>& teamLevelUps) {
    return UIUtil::createScreen<RaidResultsScreen>(
        "UI/Global_MapModal_RaidResults.swf:Global_MapModal_RaidResults", true,
        RaidResultsScreenCreationParams{
            ._rewardDictionary = rewardDictionary, .loop = loop, ._teamLevelUps = teamLevelUps});
}

void RaidResultsScreen::onMovieLoaded() {
    for (const auto& [mission, summaries] : raids()._rewardDictionary)
        for (const RewardSummary& summary : summaries) _rewardList.push_back(summary.allRewards());
    _scrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _scrollArea->setEnabled(false);
    _scrollArea->Contents->removeAllChildren();
    _originalScreenHeight = find("bounds")->height();
    _collect =
        UIUtil::createButton(_movie, "ok_button", LocaleManager::text("raid_collect"), [this] { onBackPressed(); });
    wrapInTemplateModal(LocaleManager::text("raid_results_heading"), [this] { onBackPressed(); });
    _movie->alpha = 0; // it isn't seen yet, but what lies behind takes no more taps
    if (!_rewardList.empty()) _resultDelayTimer = _resultDelay;
}

MovieClipPtr RaidResultsScreen::createRaidResultClip(const RewardSet& reward, int number) const {
    const auto result = std::make_shared<MovieClip>(kRaidResult);
    const auto content = result->child<MovieClip>("content");
    UIUtil::setUIText(content, "title_text", LocaleManager::text("raid_title_text", {{"val", number}}));
    const auto showAmount = [&](const char* name, CurrencyType type) {
        const auto row = content->child<MovieClip>(name);
        GlobalUI::putIcon(row->child<MovieClip>("icn"), IconHelper::getCurrencyIcon(type));
        UIUtil::setUIText(row, "txt", '+' + reward.cur.getCurrency(type).ToString());
    };
    showAmount("reward_currency",
               raids().loop == RaidScreen::Loop::SHOOTER ? CurrencyType::sSoftC : CurrencyType::caSoftC);
    showAmount("reward_teamxp", CurrencyType::teamXP);
    const auto icons = GlobalUI::buildIconList(
        &reward, {.includeCurrency = false, .maxItems = kSlots, .firstItem = soughtFrom(*this)});
    for (std::size_t i = 0; i < icons.size(); i++)
        RewardCard::PlaceCardInAnchor(icons[i].icon, content->child<MovieClip>("slot" + std::to_string(i)));
    UIUtil::setUIVisible(content, "norewards", icons.empty());
    result->gotoAndPlay("anim_in");
    return result;
}

// ---- frames

void RaidResultsScreen::onUpdate(float dt) {
    _scrollArea->onUpdate(dt);
    if (!_showingSummary && (_resultDelayTimer -= dt) <= 0) showNext();
}

// Alone, in a window that is just as high.
void RaidResultsScreen::showNext() {
    if (_movie->alpha == 0) {
        _movie->alpha = 1;
        show();
    }
    if (rewardSetClips.size() == _rewardList.size()) return _showSummary();
    const int number = int(rewardSetClips.size()) + 1;
    const MovieClipPtr result = createRaidResultClip(_rewardList[rewardSetClips.size()], number);
    rewardSetClips.push_back(result);
    _scrollArea->Contents->removeAllChildren();
    _scrollArea->Contents->addChild(result);
    fitTo(result->height());
    _resultDelayTimer = _resultDelay;
    UiEvents::playSound("kUIGainItem");
}

void RaidResultsScreen::_showSummary() {
    _showingSummary = true;
    _scrollArea->Contents->removeAllChildren();
    float y = 0;
    for (const MovieClipPtr& result : rewardSetClips) {
        result->setY(y);
        y += result->height() + kGap;
        _scrollArea->Contents->addChild(result);
    }
    fitTo(y);
    _scrollArea->Reset();
    _scrollArea->setEnabled(_scrollArea->Clamp.height > 0);
}

void RaidResultsScreen::fitTo(float contentHeight) {
    const auto bounds = UIUtil::findUIElem(loadedMovieClip, "bounds");
    if (!bounds) return;
    const float top = _scrollArea->_movie->y() - bounds->y();
    const auto button = _collect->movieClip();
    constexpr float kBottomPadding = 20;
    bounds->setHeight(std::min(_originalScreenHeight, top + contentHeight + button->height() + 2 * kBottomPadding));
    button->setY(bounds->y() + bounds->height() - button->height() - kBottomPadding);
    recalculateModalBackground();
}

// ---- the end

void RaidResultsScreen::onBackPressed() {
    if (_movie->alpha == 0) return; // nobody has seen anything yet
    if (_showingSummary) return TemplateModalScreen::onBackPressed();
    while (!_showingSummary) showNext();
}

void RaidResultsScreen::onDestroy() {
    const auto& levels = raids()._teamLevelUps;
    for (std::size_t i = 0; i < levels.size(); i++)
        UserManager::showTeamLevelUp(*levels[i], UserManager::kTeamLevelUpScreenID + std::to_string(i));
}

} // namespace ZOL
