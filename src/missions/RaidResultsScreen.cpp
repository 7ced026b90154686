#include "missions/RaidScreen.h"
#include "net/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(RaidResultsScreen);

using movie::MovieClip;

namespace {

constexpr float kResultDelay = 1; // s from one reward to the next
constexpr float kBottomPadding = 20, kGap = 10;
constexpr int kSlots = 4;

} // namespace

ScreenPtr RaidResultsScreen::factory(std::shared_ptr<const Params> params) {
    return UIUtil::createScreen<RaidResultsScreen>("UI/Global_MapModal_RaidResults.swf:Global_MapModal_RaidResults",
                                                   true, std::move(params));
}

void RaidResultsScreen::onMovieLoaded() {
    for (const auto& [mission, summaries] : params<Params>().rewards)
        for (const RewardSummary& summary : summaries) _rewardList.push_back(summary.allRewards());
    _scrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _scrollArea->Contents->removeAllChildren();
    if (const auto bounds = find("bounds")) _originalScreenHeight = bounds->height() + kBottomPadding;
    wrapInTemplateModal(LocaleManager::text("raid_results_heading"), [this] { onBackPressed(); });
    setCloseButtonEnabled(false);
    _resultDelayTimer = _rewardList.empty() ? 0 : kResultDelay / 2;
    showScreen(false);
}

MovieClipPtr RaidResultsScreen::createRaidResultClip(std::size_t index) const {
    const RewardSet& reward = _rewardList[index];
    const auto result = std::make_shared<MovieClip>("UI/Global_MapModal_RaidResults.swf:RaidResult");
    const auto content = result->child<MovieClip>("content");
    UIUtil::setUIText(content, "title_text",
                      LocaleManager::text("raid_title_text", ASObject::make({{"val", std::int64_t(index) + 1}}).get()));
    const auto showAmount = [&](const char* name, CurrencySet::CurrencyType type) {
        const auto row = content->child<MovieClip>(name);
        GlobalUI::setIconHelperIconScale(row->child<MovieClip>("icn"), IconHelper::getCurrencyIcon(type), false, 1);
        UIUtil::setUIText(row, "txt", '+' + reward.cur.getCurrency(type).ToString());
    };
    showAmount("reward_currency", params<Params>().softCurrency);
    showAmount("reward_teamxp", CurrencySet::CurrencyType::teamXP);
    const auto icons = GlobalUI::buildIconList(&reward, {.includeCurrency = false, .maxItems = kSlots});
    for (std::size_t i = 0; i < icons.size(); i++)
        RewardCard::PlaceCardInAnchor(icons[i].icon, content->child<MovieClip>("slot" + std::to_string(i)));
    UIUtil::setUIVisible(content, "norewards", icons.empty());
    result->gotoAndPlay("anim_in");
    return result;
}

void RaidResultsScreen::fitWindow(float height) {
    const auto bounds = UIUtil::findUIElem(loadedMovieClip, "bounds");
    if (!bounds || bounds->height() == height) return;
    bounds->setHeight(height);
    recalculateModalBackground();
}

// ---- frames

void RaidResultsScreen::onUpdate(float dt) {
    TemplateModalScreen::onUpdate(dt);
    if (destroyed()) return;
    _scrollArea->onUpdate(dt);
    if (_showingSummary || (_resultDelayTimer -= dt) > 0) return;
    _resultDelayTimer = kResultDelay;
    if (!_movie->visible()) show();
    if (rewardSetClips.size() < _rewardList.size())
        showNext();
    else
        _showSummary();
}

void RaidResultsScreen::showNext() {
    const MovieClipPtr result = createRaidResultClip(rewardSetClips.size());
    rewardSetClips.push_back(result);
    _scrollArea->Contents->removeAllChildren();
    _scrollArea->Contents->addChild(result);
    UiEvents::playSound("kUIGainItem");
    fitWindow(_scrollArea->_movie->y() + result->height() + kBottomPadding);
}

void RaidResultsScreen::_showSummary() {
    if (std::exchange(_showingSummary, true)) return;
    while (rewardSetClips.size() < _rewardList.size())
        rewardSetClips.push_back(createRaidResultClip(rewardSetClips.size()));
    _scrollArea->Contents->removeAllChildren();
    float y = 0;
    for (const MovieClipPtr& result : rewardSetClips) {
        result->setY(y);
        _scrollArea->Contents->addChild(result);
        y += result->height() + kGap;
    }
    _scrollArea->Reset();
    fitWindow(std::min(_originalScreenHeight, _scrollArea->_movie->y() + y + kBottomPadding));
    setCloseButtonEnabled(true);
}

void RaidResultsScreen::onBackPressed() {
    if (!_showingSummary) return _showSummary();
    TemplateModalScreen::onBackPressed();
}

void RaidResultsScreen::onDestroy() {
    const auto& levels = params<Params>().teamLevelUps;
    for (std::size_t i = 0; i < levels.size(); i++)
        UserManager::showTeamLevelUp(*levels[i], UserManager::kTeamLevelUpScreenID + std::to_string(i));
}

} // namespace ZOL
