#include "missions/BasePreCombatModalScreen.h"

#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr float kRoomOfDescription = 116;

} // namespace

std::string BasePreCombatModalScreen::text(std::string_view key, const ASObject* context) const {
    return LocaleManager::text(_sharedParams.locPrefix + std::string(key), context);
}

// ---- sections

void BasePreCombatModalScreen::setSubHeader(const std::string& desc) {
    UIUtil::setUIText(_movie, "header/objective_text", desc);
}

void BasePreCombatModalScreen::initModal(SharedCreationParams shared, bool isStarMission) {
    _sharedParams = std::move(shared);
    constexpr const char* kMovies[] = {BasePreCombatModalScreen::kSWFAsset, "UI/ComponentsCombat_shared.swf",
                                       "UI/ComponentsCards_shared.swf",     "UI/ComponentsGlobal.swf",
                                       "UI/Components_Global_Store.swf",    "UI/Components_CA_CardImages_shared.swf"};
    keepMovies(kMovies);
    UIUtil::setUIText(_movie, "header/title_text", _sharedParams.missionTitle);
    setSubHeader(_sharedParams.missionDescription);
    for (const char* unused : {"power", "weapontrail", "replay_holder"}) UIUtil::setUIVisible(_movie, unused, false);
    _scrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _scrollArea->Contents->removeAllChildren();
    if (_sharedParams.missionDescription.empty()) takeRoomOfDescription();
    rewardToolTip = std::make_unique<RewardToolTip>(*this);
    populateTrial();
    if (isStarMission) populateObjectives();
    populateEnemies();
    populateRewards();
    spreadSections();
    _scrollArea->Reset();
}

MovieClipPtr BasePreCombatModalScreen::addSection(const char* symbol) {
    const auto section = std::make_shared<MovieClip>(std::string(kSWFAsset) + ':' + symbol);
    _scrollArea->Contents->addChild(section);
    section->setY(_scrollContentsOffsets);
    _scrollContentsOffsets += section->height();
    return section;
}

void BasePreCombatModalScreen::takeRoomOfDescription() {
    movie::Rect window = _scrollArea->ClipRect();
    window.y -= kRoomOfDescription;
    window.height += kRoomOfDescription;
    _scrollArea->SetClipRect(window);
    _scrollContentsOffsets = -kRoomOfDescription;
}

// Over the whole height of a tall phone. The first one shows how far apart they are already.
void BasePreCombatModalScreen::spreadSections() {
    const MovieClipPtr& list = _scrollArea->Contents;
    if (list->childCount() == 0) return;
    const movie::Rect window = _scrollArea->ClipRect();
    const float spare = window.y + window.height - _scrollContentsOffsets;
    const float gap = std::max(0.0f, spare / float(list->childCount() + 1));
    const float start = _sharedParams.missionDescription.empty() ? -kRoomOfDescription : 0;
    const float more = gap - (list->childAt(0)->y() - start);
    for (int i = 0; i < list->childCount(); i++) list->childAt(i)->setY(list->childAt(i)->y() + more * float(i + 1));
    _scrollArea->updateClamp();
    _scrollArea->setEnabled(_scrollArea->Clamp.height > 0);
}

void BasePreCombatModalScreen::populateObjectives() {
    _objectives = addSection("MissionObjectives");
    setObjectives({}, 0);
}

void BasePreCombatModalScreen::setObjectives(const std::vector<std::string>& texts, int starsWon) {
    UIUtil::fillPlaces(_objectives, "objective", texts.size(), [&](const MovieClipPtr& row, std::size_t i) {
        UIUtil::setUIText(row, "objective_text", texts[i]);
        if (const auto star = row->child<MovieClip>("star"))
            star->gotoAndStop(int(i) < starsWon ? "star_full" : "star_empty");
    });
}

void BasePreCombatModalScreen::populateRewards() {
    const MovieClipPtr section = addSection("Rewards");
    UIUtil::setUIText(section, "header/rewards_text", text("_precombat_rewards_title"));
    int place = 0;
    for (const RewardCard& reward : getRewardItems()) {
        const auto slot = section->find<MovieClip>("rewards_list/reward_" + std::to_string(place++));
        if (!slot) return;
        RewardCard::PlaceCardInAnchor(reward.Clip(), slot);
    }
}

// ---- the way on

MovieClipPtr BasePreCombatModalScreen::goToFooter(FooterState state, const char* label) {
    _wasReset = footerState == FooterState::Reset;
    footerState = state;
    const MovieClipPtr footer = find("footer");
    if (footer) footer->gotoAndStop(label);
    for (const char* button : {"next_btn", "btn_next", "btn_pve", "raidbasic_btn"})
        if (footer && footer->child(button)) footer->child(button)->setVisible(false);
    return footer;
}

void BasePreCombatModalScreen::setNextButton(const char* clipName, std::int64_t energyCost,
                                             const std::string& attempts) {
    const auto clip = UIUtil::findUIElem<MovieClip>(_movie, std::string("footer/") + clipName);
    if (!clip) return;
    clip->setVisible(true);
    _nextBtn = UIUtil::createButton(clip, "", text("_precombat_next"), [this] { onNextClicked(); });
    if (_wasReset) _nextBtn->waitToBeSeen(); // it lies where more attempts were bought
    UIUtil::setUIText(clip, "content/start_txt", attempts);
    if (_sharedParams.hudLoop != HubLoop::Shooter) return;
    _nextBtn->setPrice(energyCost, Button::Currency::SH);
    _startPrice.setCurrency(CurrencySet::CurrencyType::sEEnergy, energyCost);
}

void BasePreCombatModalScreen::setStartFooter(std::int64_t energyCost) {
    goToFooter(FooterState::Start, "start");
    setNextButton(_sharedParams.hudLoop == HubLoop::Shooter ? "btn_next" : "next_btn", energyCost, "");
}

void BasePreCombatModalScreen::setRaidFooter(std::int64_t energyCost, const User::DailyAttemptsInfo& dailyInfo,
                                             std::int64_t numTickets, bool canRaid) {
    const MovieClipPtr footer = goToFooter(FooterState::Raid, "raid");
    for (const char* part : {"btn_raid", "icon_raid"}) UIUtil::setUIVisible(footer, part, canRaid);
    UIUtil::setUIText(footer, "icon_raid/ticketnum_txt", std::to_string(numTickets));
    _raidBtn = UIUtil::createButton(footer, "btn_raid", text("_precombat_raid"), [this] { onRaidClicked(); });

    std::string attempts;
    if (dailyInfo.isDaily) {
        const auto counts = ASObject::make({{"cur", dailyInfo.curAttemptsLeft}, {"max", dailyInfo.maxAttempts}});
        attempts = text("_precombat_attempts_left", counts.get());
    }
    const bool isShooter = _sharedParams.hudLoop == HubLoop::Shooter;
    if (const auto sign = UIUtil::findUIElem<MovieClip>(footer, "icon_raid/icn_ticket"))
        sign->gotoAndStop(isShooter ? "sh" : "ca");
    const char* alone = isShooter ? "btn_next" : "next_btn";
    const char* besideRaid = isShooter ? "btn_pve" : "raidbasic_btn";
    setNextButton(canRaid ? besideRaid : alone, energyCost, attempts);
}

void BasePreCombatModalScreen::setResetFooter(const User::DailyAttemptsInfo& dailyInfo, std::int64_t refreshCostHC,
                                              bool resetEnabled) {
    const MovieClipPtr footer = goToFooter(FooterState::Reset, "reset");
    const auto most = ASObject::make({{"max", dailyInfo.maxAttempts}});
    _resetButton = UIUtil::createButton(
        footer, "btn_reset", text("_precombat_reset", most.get()), [this] { onResetClicked(); },
        [this] { UIUtil::InfoPanelFormated(this, "requirements", "no_more_today"); });
    CurrencySet price;
    price.setCurrency(CurrencySet::CurrencyType::hardC, refreshCostHC);
    _resetButton->setPrice(refreshCostHC);
    _resetButton->waitToBeSeen(); // it lies where a raid's results were collected
    colorPrice(*_resetButton, UserManager::user->hasEnoughCurrency(price));
    _resetButton->setEnabled(resetEnabled);
    UIUtil::setUIText(footer, "attempts_text", text("_precombat_attempts_left_text", most.get()));
    UIUtil::setUIText(footer, "attemptsnum_text", "0/" + std::to_string(dailyInfo.maxAttempts));
}

// ---- life

void BasePreCombatModalScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, _sharedParams.hudLoop, {.pveEnergy = true});
}

void BasePreCombatModalScreen::onUpdate(float dt) {
    if (_scrollArea) {
        const float before = _scrollArea->ClipRect().height;
        _scrollArea->onUpdate(dt);
        if (_scrollArea->ClipRect().height != before) spreadSections(); // in another window
    }
    if (_nextBtn) colorPrice(*_nextBtn, UserManager::user->hasEnoughCurrency(_startPrice)); // energy comes back
}

} // namespace ZOL
