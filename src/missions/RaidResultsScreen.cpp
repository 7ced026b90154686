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
constexpr float kRowHeight = 212;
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
    // There will be this much to show.
    const float spare = _scrollArea->ClipRect().height - float(_rewardList.size()) * kRowHeight;
    const auto bounds = find("bounds");
    if (bounds && spare > 0) bounds->setHeight(bounds->height() - spare);
    wrapInTemplateModal(LocaleManager::text("raid_results_heading"), [this] { onBackPressed(); });
    show();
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

// ---- frames

void RaidResultsScreen::onUpdate(float dt) {
    TemplateModalScreen::onUpdate(dt);
    if (destroyed()) return;
    _scrollArea->onUpdate(dt);
    if (_shown >= _rewardList.size() || (_resultDelayTimer -= dt) > 0) return;
    _resultDelayTimer = kResultDelay;
    showNext();
}

void RaidResultsScreen::showNext() {
    const MovieClipPtr result = createRaidResultClip(_shown);
    result->setY(float(_shown++) * kRowHeight);
    _scrollArea->Contents->addChild(result);
    _scrollArea->updateClamp();
    _scrollArea->TweenToLocal({0, _scrollArea->Clamp.yMax()}, 4);
    UiEvents::playSound("kUIGainItem");
}

void RaidResultsScreen::onBackPressed() {
    if (_shown == _rewardList.size()) return TemplateModalScreen::onBackPressed();
    while (_shown < _rewardList.size()) showNext();
}

void RaidResultsScreen::onDestroy() {
    const auto& levels = params<Params>().teamLevelUps;
    for (std::size_t i = 0; i < levels.size(); i++)
        UserManager::showTeamLevelUp(*levels[i], UserManager::kTeamLevelUpScreenID + std::to_string(i));
}

} // namespace ZOL
