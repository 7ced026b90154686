#include "battle/campaign/CAPreMissionModalScreen.h"

#include "core/WhileAlive.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"
#include "missions/RaidScreen.h"
#include "platform/movie/TextField.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(CAPreMissionModalScreen);
DESCRIBE(CAPreMissionModalScreen::Params, FIELD(campaignID));

using movie::MovieClip;
using Type = ZOLCore::BattleCampaignDef::MissionType;

ScreenPtr CAPreMissionModalScreen::factory(std::string campaignID) {
    const auto def = DataDefs::battles().battleCampaignsMap[campaignID];
    if (!def || !DataDefs::battles().getBattleScenario(def->scenario.view())) return nullptr;
    return UIUtil::createScreen<CAPreMissionModalScreen>("UI/Global_PregameModal.swf:PregameModal", true,
                                                         {.campaignID = std::move(campaignID)});
}

void CAPreMissionModalScreen::onMovieLoaded() {
    campaignDef = DataDefs::battles().battleCampaignsMap[params<Params>().campaignID];
    if (!campaignDef) return;
    parentCampaignDef = dailyAttemptsOf(*campaignDef, UserManager::user->battleMissionData, DataDefs::battles()).def;
    initModal({.locPrefix = "c",
               .missionTitle = LocaleManager::text(campaignDef->nameLocale.str()),
               .missionDescription = LocaleManager::text(campaignDef->descLocale.str()),
               .hudLoop = HubLoop::CombatArmy},
              true);
}

void CAPreMissionModalScreen::onNavFocusAdded() {
    BasePreCombatModalScreen::onNavFocusAdded();
    if (campaignDef) update();
}

void CAPreMissionModalScreen::onUpdate(float dt) {
    BasePreCombatModalScreen::onUpdate(dt);
    // Whoever has no attempt left today waits for midnight here.
    if (footerState == FooterState::Reset &&
        UserManager::user->getCombatDailyAttempts(*parentCampaignDef).curAttemptsLeft > 0)
        update();
}

void CAPreMissionModalScreen::update() {
    User& user = *UserManager::user;
    const int stars = countStars(starsWon(*campaignDef, user.battleMissionData, DataDefs::battles()));
    const auto scenario = DataDefs::battles().getBattleScenario(campaignDef->scenario.view());
    setObjectives(GlobalUI::getCombatObjectiveLocales(scenario.get()), stars);

    const User::DailyAttemptsInfo attempts = user.getCombatDailyAttempts(*parentCampaignDef);
    const std::int64_t energy = campaignDef->cost.cur.caEEnergy().val;
    if (attempts.isDaily && attempts.curAttemptsLeft <= 0) {
        const auto record = user.battleMissionData[parentCampaignDef->id];
        const auto& prices = DataDefs::battles().dailyMissionRefreshHC;
        const std::size_t bought = record ? std::size_t(std::max(0, record->dailyRefresh)) : 0;
        setResetFooter(attempts, prices.empty() ? 0 : prices[std::min(bought, prices.size() - 1)],
                       user.canRefreshCombatPVEAttempts(parentCampaignDef->id));
    } else if (parentCampaignDef->mapMissionType != Type::STORY) {
        setStartFooter(energy);
    } else {
        setRaidFooter(energy, attempts, user.GetCurrentRaidTickets(), stars == 3);
    }
}

// ---- sections

// Each card of the opponent's deck once, as many as there is room for.
void CAPreMissionModalScreen::populateEnemies() {
    const auto scenario = DataDefs::battles().getBattleScenario(campaignDef->scenario.view());
    const ZOLCore::DataSetRef data = DataDefs::data();
    const auto deck = scenario ? data->cardDefs->cardDeckDefsMap[scenario->aiDeck.view()] : nullptr;
    if (!deck || deck->cardsList.empty()) return;
    const MovieClipPtr section = addSection("Enemies");
    const int power = int(CardStatManager::getCampaignAIDeckPower(*campaignDef));
    const auto number = section->find<movie::TextField>("header/power/power_text");
    const auto sign = section->find<MovieClip>("header/power/power_icon");
    if (number && sign) {
        number->setText(std::to_string(power));
        sign->setRight(number->x() + number->textBounds().x - GlobalUI::kIconToTextPadding);
    }

    std::vector<ZOLCore::UnitClassIdentifier> shown;
    int place = 0;
    for (const auto& id : deck->cardsList) {
        if (std::ranges::find(shown, id) != shown.end()) continue;
        shown.push_back(id);
        const auto card = data->unitDefs->getCardDef(CardStatManager::opponentsCard(id, *campaignDef), *data);
        if (!card) continue;
        const auto slot = section->find<MovieClip>("enemy_list/enemy_" + std::to_string(place++));
        if (!slot) return;
        RewardCard enemy = RewardCard::factory(*card, rewardToolTip->onTap());
        RewardCard::SetGlow(enemy.Clip(), false, enemy.IsVantor());
        RewardCard::SetStars(enemy.Clip(), card->id.evolution, true);
        enemy.SetCardTypeIcon();
        RewardCard::PlaceCardInAnchor(enemy.Clip(), slot);
    }
}

std::vector<RewardCard> CAPreMissionModalScreen::getRewardItems() const {
    const auto reward = UserManager::user->getCurrentCampaignReward(*campaignDef, true);
    if (!reward) return {};
    constexpr RewardSet::RewardType kLeftOut[] = {RewardSet::RewardType::CURRENCY, RewardSet::RewardType::XP};
    return RewardCard::buildRewardCardList(UserManager::expandTestPossibleRewardAllTables(*reward),
                                           rewardToolTip->onTap(), kLeftOut,
                                           RewardCard::preCombatCurrencyExcludeList());
}

// ---- on

void CAPreMissionModalScreen::onNextClicked() {
    if (!UserManager::user->canAffordCostSet(campaignDef->cost, false))
        return MainHudTopWrapper::openEnergyPopup(*this, MainHudTopWrapper::ResourceDisplayType::CAEENERGY,
                                                  campaignDef->cost.cur.caEEnergy().val);
    const auto battle =
        ASObject::make({{"campaign_id", campaignDef->id}, {"energyCost", campaignDef->cost.cur.caEEnergy().val}});
    addChild(UIUtil::reflectScreenSlow("CardDeckScreen", "UI/Global_DeckManagement.swf:Global_DeckManagement", true,
                                       battle.get()));
}

void CAPreMissionModalScreen::onRaidClicked() { addChild(RaidScreen::factory(*campaignDef)); }

void CAPreMissionModalScreen::onResetClicked() {
    // Refused, a new day may have begun.
    UserManager::user->resetCombatPVEAttempts(parentCampaignDef->id)->always(whileAlive(this, [this] { update(); }));
}

} // namespace ZOL
