#include "battle/client/PostCombatModalScreenCA.h"

#include "battle/client/BattleScreen.h"
#include "city/state/CityContext.h"
#include "core/Convert.h"
#include "defs/BattleCampaignDef.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(PostCombatModalScreenCA);
DESCRIBE(PostCombatModalScreenCA::CreationParams, FIELD(won), FIELD(draw), FIELD(timeover), FIELD(numStars),
         FIELD(kills), FIELD(unitsDeployed), FIELD(serverObj));

namespace {

// A card of the deck, whose bar rises by what it has learnt.
class LeveledUpCard_CA : public PostCombatModalScreenBase::LeveledUpCard {
public:
    LeveledUpCard_CA(ZOLCore::CardDefRef definition, std::int64_t rewardSetXP)
        : _definition(std::move(definition)), _rewardSetXP(rewardSetXP) {
        _gainedXP = rewardSetXP;
        const RewardCard card = RewardCard::factory(*_definition);
        _displayClip = card.Clip();
        RewardCard::SetStars(_displayClip, 0, false);
        RewardCard::SetGlow(_displayClip, false, card.IsVantor());
    }

    void AnimateXp(float progress) override {
        const auto own = UserManager::user->battleCards->getUserCardData(_definition->id.baseType.view());
        if (own->level() >= CardStatManager::getCardMaxLevel(*own)) return showHighestLevel();
        const std::int64_t total = CardStatManager::xpTotalNextLevel(*_definition);
        const std::int64_t now = CardStatManager::xpProgressNextLevel(*_definition);
        const bool hasRisen = now < _rewardSetXP; // the bar is full once
        RewardCard::SetXpBarSmoothStep(_displayClip, std::max<std::int64_t>(0, now - _rewardSetXP),
                                       hasRisen ? total : now, total, progress, true);
    }

private:
    const ZOLCore::CardDefRef _definition;
    const std::int64_t _rewardSetXP;
};

} // namespace

std::shared_ptr<PostCombatModalScreenCA> PostCombatModalScreenCA::factory(CreationParams params) {
    return UIUtil::createScreen<PostCombatModalScreenCA>("UI/Global_PostgameModal.swf:PostgameModal", true,
                                                         std::move(params));
}

void PostCombatModalScreenCA::onMovieLoaded() {
    _isPvp = battle().eventMatchInfo != nullptr;
    for (const auto& [type, card] : UserManager::cards().userCards) _cardsBefore.insert(std::string(type));
    initModal({.locPrefix = "c_"});
    const CreationParams& ended = battle();
    setHeader(ended.won, text(ended.won        ? "postcombat_title_victory"
                              : ended.draw     ? "postcombat_title_draw"
                              : ended.timeover ? "postcombat_title_timeout"
                                               : "postcombat_title_defeat"));
    UIUtil::setUIVisible(_movie, "stars", false);
    for (const std::string& objective : GlobalUI::getCombatObjectiveLocales(battle().scenario.get()))
        addObjective(objective);
    addStat(StatType::Kills, battle().kills);
    addStat(StatType::UnitsDeployed, battle().unitsDeployed);
    UIUtil::setUIVisible(_rewards, "rewards/advice_txt", !ended.won && !_isPvp);
    UIUtil::setUIText(_rewards, "rewards/advice_txt", text("postcombat_advice"));
    if (ended.serverObj) onEndBattleResult(ended.serverObj.get());
}

void PostCombatModalScreenCA::onScreenShown(bool show) {
    if (show) UiEvents::playSound(battle().won ? "kCACombatWin" : "kCACombatLose");
}

// ---- the server's answer

void PostCombatModalScreenCA::onEndBattleResult(const ASObject* serverObj) {
    if (std::exchange(_isAnswered, true)) return;
    if (const Value& reward = serverObj ? serverObj->get("reward") : Value(); reward.isObject()) {
        _serverRewardSet.emplace(reward.object());
        _serverAllRewards = _serverRewardSet->allRewards();
        for (const auto& [type, evolution] : *_serverAllRewards.cards) {
            if (_cardsBefore.contains(std::string(type))) continue; // he gets its tags
            const ZOLCore::UnitClassIdentifier id(type, Convert::toInt32(evolution));
            const ZOLCore::DataSetRef data = DataDefs::data();
            if (auto card = data->unitDefs->getCardDef(id, *data)) cardRewards.push_back(std::move(card));
        }
    }
    const int stars = battle().numStars;
    setStars(stars);
    for (int i = 0; i < numObjectivesAdded; i++) setObjectiveStar(i, true, i < stars);
    if (!_serverRewardSet) return showAdvice(serverObj != nullptr);
    const bool areLent = battle().campaignDef && !battle().campaignDef->presetDeck.empty(); // such cards learn nothing
    for (const auto& card : UserManager::user->battleCards->deckCards) {
        // Nor does one that this battle has brought.
        if (areLent || !_cardsBefore.contains(card->id.baseType.str())) continue;
        if (auto now = CardClipUtil::getUserCard(card->id.baseType.view())) // with new levels
            _levelUpCards.push_back(std::make_unique<LeveledUpCard_CA>(std::move(now), _serverAllRewards.cardXP));
    }
    showRewards();
    showCityOutcome();
}

// Nothing was won: what helps next time, or why it didn't count.
void PostCombatModalScreenCA::showAdvice(bool hasCounted) {
    UIUtil::setUIText(_rewards, "title_text", text("postcombat_no_rewards_title"));
    constexpr float kMiddle = 160; // there is nothing above it
    if (const auto advice = UIUtil::findUIElem(_rewards, "rewards/advice_txt")) {
        advice->setVisible(true);
        advice->setY(kMiddle);
    }
    if (!hasCounted || battle().won) UIUtil::setUIText(_rewards, "rewards/advice_txt", text("postcombat_uncounted"));
    setScreenState(currentState::Items);
    enableRewardsLoader(false);
    showCityOutcome();
}

// Some battles are fought for the city.
void PostCombatModalScreenCA::showCityOutcome() {
    const auto& city = UserManager::user->cityContext;
    if (!battle().campaignDef || !battle().campaignDef->cityEvent || !city) return;
    const std::string outcome = city->getDefendEventOutcomeMessage();
    if (!outcome.empty()) UIUtil::setUIText(_rewards, "title_text", LocaleManager::text(outcome));
}

// ---- on

void PostCombatModalScreenCA::onContinueClicked() {
    if (!_isAnswered) return;
    if (_currentState != currentState::XP || !_serverRewardSet) return _startExit();
    if (_isPvp) {
        setScreenState(currentState::PVP);
    } else {
        setScreenState(currentState::Gacha);
        setScreenState(currentState::Items);
    }
}

void PostCombatModalScreenCA::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    if (_currentState == currentState::Items && !isDestroyingChildren()) _startExit();
}

void PostCombatModalScreenCA::_startExit() {
    for (; !cardRewards.empty(); cardRewards.pop_back()) showNewCard(cardRewards.back());
    const BattleScreen::Home home = BattleScreen::homeOf(battle().campaignDef.get(), _isPvp);
    std::vector<std::string> tutorials;
    if (const auto& campaign = battle().campaignDef; campaign && !_isPvp)
        tutorials = battle().won ? campaign->winTutorials : campaign->loseTutorials;
    ScreenManager::instance()->destroyAllScreens();
    TutorialManager::instance()->startTutorials(tutorials, [home] { BattleScreen::backToHub(home); });
}

} // namespace ZOL
