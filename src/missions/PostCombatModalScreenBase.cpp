#include "missions/PostCombatModalScreenBase.h"

#include "ui/InputHandler.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr int kObjectives = 3, kCardsPerRow = 4;
constexpr float kLoneRow = 145;                                // so much lower: half of another one
constexpr float kThingScale = 1.1f;                            // four in a row
constexpr float kThingsMargin = 20, kSmallestThings = 0.7f;    // all are in sight, unless that makes them too small
constexpr float kThingInterval = 0.18f, kThingArrival = 0.22f; // s: from one to the next, and how long each takes

// Grows beyond its size and settles.
float popScale(float progress) {
    constexpr float kOvershoot = 1.7f;
    const float left = std::clamp(progress, 0.0f, 1.0f) - 1;
    return 1 + (kOvershoot + 1) * left * left * left + kOvershoot * left * left;
}

} // namespace

std::string PostCombatModalScreenBase::text(std::string_view key, const ASObject* context) const {
    return LocaleManager::text(_sharedParams.locPrefix + std::string(key), context);
}

// ---- layout

void PostCombatModalScreenBase::initModal(SharedCreationParams shared) {
    _sharedParams = std::move(shared);
    constexpr const char* kMovies[] = {
        PostCombatModalScreenBase::kSWFAsset,     "UI/ComponentsCards_shared.swf",  "UI/ComponentsGlobal.swf",
        "UI/Components_CA_CardImages_shared.swf", "UI/KestroComponents_shared.swf", "UI/Components_Global_Store.swf"};
    keepMovies(kMovies);
    for (int i = 0; i < kObjectives; i++)
        UIUtil::setUIVisible(_movie, "objectives/objective" + std::to_string(i), false);
    _rewards = find("reward");
    _rewardToolTip = std::make_unique<RewardToolTip>(*this);
    UIUtil::setUIText(_rewards, "title_text", text("postcombat_rewards_title"));
    UIUtil::setUIText(_rewards, "team_txt", text("postcombat_team_level_bonus_title"));
    for (const char* part : {"team_txt", "rewards_stats"}) UIUtil::setUIVisible(_rewards, part, false);
    for (const char* part : {"header", "stars", "objectives", "stats"}) // a tap anywhere leads on
        if (const MovieClipPtr clip = find(part)) clip->mouseEnabled = false;
    showPanels({});
    _rewardsScrollArea =
        std::make_unique<ScrollArea>(find("reward/rewards/scrollarea"), ScrollArea::Direction::VERTICAL);
    if (_rewards) _rewards->add("click", movie::Listener(this, &PostCombatModalScreenBase::onPanelTapped));
    setFooterState(_sharedParams.footerState);
    enableRewardsLoader(true);
    awaitPlayer();
    _movie->gotoAndPlay("anim_in");
}

// Whoever still fights when it comes up goes on pressing, and dragging cards: that doesn't lead on. Once he has paused
// he has seen it, and a tap does. Whoever taps without a pause wants to go on, after some seconds. Both count anew when
// the rewards have come.
void PostCombatModalScreenBase::awaitPlayer() {
    _movie->mouseChildren = false;
    const auto onDown = [this](movie::MouseEvent& e) {
        _pressedAt = {e.x, e.y};
        if (!_movie->mouseChildren) _pause = 0;
    };
    const auto onMove = [this](movie::MouseEvent& e) {
        if (isScroll(movie::Point{e.x, e.y} - _pressedAt)) InputHandler::cancelPress(e.touchId);
    };
    _movie->add("mouseDown", movie::Listener(life(), onDown), true);
    _movie->add("mouseMove", movie::Listener(life(), onMove), true);
}

void PostCombatModalScreenBase::setFooterState(FooterState state) {
    const MovieClipPtr footer = find("footer");
    if (!footer) return;
    const auto onContinue = [this] { onContinueClicked(); };
    if (state == FooterState::RERUN) {
        footer->gotoAndStop("rerun");
        _rerunButton =
            UIUtil::createButton(footer, "btn_rerun", text("postcombat_rerun_btn"), [this] { onRerunClicked(); });
        _continueButton = UIUtil::createButton(footer, "btn_continue", text("postcombat_continue_btn"), onContinue);
    } else {
        footer->gotoAndStop("continue");
        _continueButton = UIUtil::createButton(footer, "tap_collider", onContinue);
    }
}

// While the panel shows things it takes presses. Those that neither meet one of them nor end its explanation are meant
// for the footer below.
void PostCombatModalScreenBase::onPanelTapped(movie::MouseEvent& tap) {
    if (_rerunButton || !_continueButton || !_continueButton->enabled() || _rewardToolTip->hasJustClosed()) return;
    for (const auto* part = dynamic_cast<movie::DisplayObject*>(tap.target); part; part = part->parent())
        if (std::ranges::find(_things, part, [](const auto& thing) { return thing.first.get(); }) != _things.end())
            return;
    UiEvents::playSound(_continueButton->soundEnabled);
    onContinueClicked();
}

void PostCombatModalScreenBase::setHeader(bool missionWon, const std::string& title) {
    const MovieClipPtr header = find("header");
    if (!header) return;
    header->gotoAndStop(missionWon ? "victory" : "defeat");
    const auto ribbon = header->child<MovieClip>(missionWon ? "victory_ribbon" : "defeat_ribbon");
    if (!ribbon) return;
    UIUtil::setUIText(ribbon, "top/txt", title);
    ribbon->gotoAndPlay("anim_in");
}

void PostCombatModalScreenBase::enableRewardsLoader(bool enable) {
    UIUtil::setUIVisible(_rewards, "loader", enable);
    _pause = _timeShown = 0;
    for (const auto& button : {_continueButton.get(), _rerunButton.get()})
        if (button) button->setEnabled(!enable);
}

void PostCombatModalScreenBase::showPanels(std::initializer_list<const char*> visible) {
    for (const std::string_view panel : {"cards", "rewards", "pvp", "defense_results"})
        UIUtil::setUIVisible(_rewards, panel, std::ranges::find(visible, panel) != visible.end());
}

// ---- what was reached

void PostCombatModalScreenBase::addObjective(const std::string& desc, bool showStar, bool starActive) {
    const std::string path = "objectives/objective" + std::to_string(numObjectivesAdded);
    if (!UIUtil::findUIElem(_movie, path)) return;
    UIUtil::setUIVisible(_movie, path, true);
    UIUtil::setUIText(_movie, path + "/objective_text", desc);
    setObjectiveStar(numObjectivesAdded++, showStar, starActive);
}

void PostCombatModalScreenBase::setObjectiveStar(int index, bool showStar, bool starActive) {
    const auto star = UIUtil::findUIElem<MovieClip>(_movie, "objectives/objective" + std::to_string(index) + "/star");
    if (!star) return;
    star->setVisible(showStar);
    star->gotoAndPlay(starActive ? "star_full" : "star_empty");
}

void PostCombatModalScreenBase::setStars(int count) {
    constexpr const char* kLabels[] = {"init", "one", "two", "three"};
    const MovieClipPtr stars = find("stars");
    if (!stars) return;
    stars->setVisible(true);
    stars->gotoAndStop(kLabels[std::clamp(count, 0, 3)]);
}

void PostCombatModalScreenBase::showCrest() { UIUtil::setUIVisible(_movie, "header/victory_ribbon/crest", true); }

void PostCombatModalScreenBase::addStat(StatType type, std::int64_t amount) {
    constexpr const char* kIcons[] = {"kills", "skill_shots", "accuracy", "units_deployed"};
    const std::string icon = kIcons[int(type)], key = "postcombat_stat_" + icon;
    const ObjectRef context = ASObject::make({{"amt", amount}});
    const auto row = std::make_shared<MovieClip>("UI/Global_PostgameModal.swf:StatDetail");
    UIUtil::setUIText(row, "detail_title_text", text(key, context.get()));
    UIUtil::setUIText(row, "details_amount_text", text(key + "_amount", context.get()));
    if (const auto sign = row->child<MovieClip>("icon")) sign->gotoAndStop(icon);
    const MovieClipPtr details = find("stats/details");
    if (!details) return;
    const float width = details->width();
    details->addChild(row);
    _stats.push_back(row);
    GlobalUI::setHorizonalCenterAlign(width, _stats, 0);
}

// ---- rewards

bool PostCombatModalScreenBase::setScreenState(currentState state) {
    _currentState = state;
    if (_rewards) _rewards->mouseEnabled = state == currentState::Items; // elsewhere a tap on it leads on
    switch (state) {
    case currentState::XP: showPanels({"cards"}); break;
    case currentState::Items: showPanels({"rewards"}); break;
    case currentState::PVP: showPanels({"rewards", "pvp"}); break;
    case currentState::Gacha: {
        const ScreenPtr summary =
            _serverRewardSet ? showRewardSummary(*_serverRewardSet, [this] { onRewardSummaryScreen(); }) : nullptr;
        if (summary) addChild(summary);
        return summary != nullptr;
    }
    }
    return true;
}

std::vector<GlobalUI::UIRewardIcon> PostCombatModalScreenBase::getRewardStatIcons() const {
    return GlobalUI::buildIconStatList(&_serverAllRewards, false, true);
}

std::vector<GlobalUI::UIRewardIcon> PostCombatModalScreenBase::getRewardIcons() const {
    auto icons = GlobalUI::buildIconList(&_serverAllRewards, {.toolTip = _rewardToolTip->onTap()});
    std::erase_if(icons, [](const auto& icon) { return icon.currency.type == CurrencySet::CurrencyType::teamXP; });
    return icons;
}

// First what the cards have learnt. When none has, what was won stands beside the stars at once.
void PostCombatModalScreenBase::showRewards() {
    if (_levelUpCards.empty()) {
        setScreenState(_isPvp ? currentState::PVP : currentState::Items);
    } else {
        setScreenState(currentState::XP);
        PlaceLevelUpCards();
    }
    populateAllRewards();
    enableRewardsLoader(false);
}

void PostCombatModalScreenBase::populateAllRewards() {
    populateRewardStats(getRewardStatIcons());
    if (!_isPvp) return populateRewards(getRewardIcons());
    UIUtil::setUIText(_rewards, "pvp/victorypoints_text",
                      LocaleManager::text("pvp_vp_increase", {{"VP", getPvpRewards().VP}}));
}

// The team's experience, and how much of it the team's level has added. Duels show no things, among which coins lie
// otherwise: theirs stand here, too.
void PostCombatModalScreenBase::populateRewardStats(const std::vector<GlobalUI::UIRewardIcon>& icons) {
    using Icon = GlobalUI::UIRewardIcon::typeEnum;
    const auto holder = UIUtil::findUIElem<MovieClip>(_rewards, "rewards_stats");
    if (!holder) return;
    const float width = holder->width();
    std::vector<MovieClipPtr> rows;
    for (const auto& icon : icons) {
        const bool isCurrency = icon.type == Icon::Currency;
        if (isCurrency && !_isPvp && icon.currency.type != CurrencySet::CurrencyType::teamXP) continue;
        const auto row = std::make_shared<MovieClip>("UI/Global_PostgameModal.swf:RewardStat");
        const auto amounts = ASObject::make({{"amt", icon.amount}});
        UIUtil::setUIText(row, "txt", text("postcombat_reward_stat_amount", amounts.get()));
        const RewardSet& added = _serverRewardSet ? _serverRewardSet->bonusRewardSet : RewardSet();
        const std::int64_t bonus = isCurrency ? added.cur.getCurrency(icon.currency.type).val : added.getXP();
        amounts->put("amt", bonus);
        UIUtil::setUIVisible(row, "team_txt", bonus > 0);
        if (bonus > 0) UIUtil::setUIVisible(_rewards, "team_txt", true); // the heading of the bonuses
        constexpr float kRoomForBonus = 20;
        if (const auto amount = row->child("txt"); amount && bonus > 0) amount->setY(amount->y() - kRoomForBonus);
        UIUtil::setUIText(row, "team_txt", text("postcombat_reward_stat_amount_bonus", amounts.get()));
        GlobalUI::putIcon(row->child<MovieClip>("icon"), icon.icon);
        holder->addChild(row);
        holder->setVisible(true);
        rows.push_back(row);
    }
    GlobalUI::setHorizonalCenterAlign(width, rows, 0);
}

void PostCombatModalScreenBase::populateRewards(const std::vector<GlobalUI::UIRewardIcon>& icons) {
    const auto panel = UIUtil::findUIElem<MovieClip>(_rewards, "rewards");
    if (!panel) return;
    const movie::Rect& window = _rewardsScrollArea->ClipRect();
    const auto rows = std::make_shared<MovieClip>();
    GlobalUI::autoCenterContainerItems(
        rows, icons, {.rootWidth = window.width, .usePaddingBounds = true, .scaleFactor = kThingScale});
    const float scale =
        std::clamp((window.height - 2 * kThingsMargin) / std::max(1.0f, rows->height()), kSmallestThings, 1.0f);
    rows->setScale(scale, scale);
    rows->setPosition(window.width / 2, kThingsMargin);
    _rewardsScrollArea->Contents->addChild(rows);
    _rewardsScrollArea->Reset();
    for (const auto& icon : icons) {
        _things.emplace_back(icon.icon, icon.icon->scaleX());
        icon.icon->setVisible(false);
    }
}

void PostCombatModalScreenBase::PlaceLevelUpCards() {
    std::vector<MovieClipPtr> clips;
    for (const auto& card : _levelUpCards)
        if (card && card->_displayClip) clips.push_back(card->_displayClip);
    const auto holder = UIUtil::findUIElem<MovieClip>(_rewards, "cards");
    RewardCard::FillCardRows(clips, holder, "UI/Global_PostgameModal.swf:CardRow", kCardsPerRow);
    if (!holder) return;
    if (std::ssize(clips) <= kCardsPerRow) holder->setY(holder->y() + kLoneRow);
    holder->setOverflow(movie::Overflow::VISIBLE); // the panel stays in the middle, whatever stands out below
}

void PostCombatModalScreenBase::LeveledUpCard::showHighestLevel() {
    _gainedXP = 0;
    RewardCard::SetXpBar(_displayClip, 1, 1, true, LocaleManager::text("combat_max_level_short"), true);
}

// ---- frames

void PostCombatModalScreenBase::onUpdate(float dt) {
    constexpr float kGlance = 0.5f, kLongest = 3; // s
    if (!_rewardsScrollArea || !_movie->visible()) return;
    _pause += dt;
    _movie->mouseChildren = _pause >= kGlance || _timeShown >= kLongest;
    _rewardsScrollArea->onUpdate(dt);
    playMusic(dt);
    if (!getChildren().empty()) return; // they hide what would be revealed
    if (_currentState == currentState::XP)
        revealXP(dt);
    else if (_currentState == currentState::Items)
        revealThings(dt);
}

// Whoever reads what he has won doesn't sit in silence.
void PostCombatModalScreenBase::playMusic(float dt) {
    constexpr float kFanfare = 6, kVolume = 0.4f; // s
    _timeShown += dt;
    if (!_music && _timeShown >= kFanfare) _music.emplace("kMUQuests", kVolume);
}

// The object lives on for a frame, in which the next screen begins its own.
void PostCombatModalScreenBase::onDestroy() { _music.reset(); }

void PostCombatModalScreenBase::revealXP(float dt) {
    if (_levelUpCards.empty() || _xpAnimationTimer >= _xpAnimationDuration) return;
    _xpDelay -= dt;
    if (_xpDelay <= 0) _xpAnimationTimer = std::min(_xpAnimationTimer + dt, _xpAnimationDuration);
    for (const auto& card : _levelUpCards) {
        card->AnimateXp(_xpAnimationTimer / _xpAnimationDuration);
        const auto gained = ASObject::make({{"amt", card->_gainedXP}});
        if (card->_gainedXP > 0)
            UIUtil::setUIText(card->_displayClip, "progressbar/bar_text/txt",
                              text("postcombat_reward_stat_amount", gained.get()));
    }
}

void PostCombatModalScreenBase::revealThings(float dt) {
    const float before = std::exchange(_thingsTime, _thingsTime + dt);
    for (std::size_t i = 0; i < _things.size(); i++) {
        const auto& [thing, scale] = _things[i];
        const float start = float(i) * kThingInterval;
        if (_thingsTime <= start || before > start + kThingArrival) continue;
        if (!thing->visible()) UiEvents::playSound("kUIGainItem");
        thing->setVisible(true);
        const float shown = scale * popScale((_thingsTime - start) / kThingArrival);
        thing->setScale(shown, shown);
    }
}

} // namespace ZOL
