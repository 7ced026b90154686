#include "shooter/campaign/SHPreMissionModalScreen.h"

#include "cards/info/CardInfoScreen.h"
#include "cards/screens/RenderWeaponToMovieClip.h"
#include "content/LoadProxy.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "hub/HubScreen.h"
#include "missions/MissionLocales.h"
#include "missions/PowerWarningScreen.h"
#include "missions/RaidScreen.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "shooter/campaign/ShooterCampaignMapScreen.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/play/ShooterScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(SHPreMissionModalScreen);
DESCRIBE(SHPreMissionModalScreen::CreationParams, FIELD(campaignID));

using movie::MovieClip;

SHPreMissionModalScreen::SHPreMissionModalScreen() = default;
SHPreMissionModalScreen::~SHPreMissionModalScreen() = default;

ScreenPtr SHPreMissionModalScreen::factory(const CampaignRef& def) {
    if (!def) {
        Log::Error("No campaign found for campaign");
        return nullptr;
    }
    return UIUtil::createScreen<SHPreMissionModalScreen>("UI/Global_PregameModal.swf:PregameModal", true,
                                                         {.campaignID = def->id});
}

void SHPreMissionModalScreen::onMovieLoaded() {
    _defs = ShooterDefs::instance();
    _campaignDef = _defs->campaignMissions[ShooterCampaignMapScreen::dealSelectStoryOrGrindCampaign(
        params<CreationParams>().campaignID)];
    if (!_campaignDef) return;
    _missionDef = ShooterMissionDefs::instance().getMissionDef(_campaignDef->missionId.str());
    if (_missionDef) return showMission();
    // Its file has gone from the phone.
    _movie->setVisible(false);
    const FileEntry file = LoadProxy::instance()->entry(ShooterMissionDefs::pathOf(_campaignDef->missionId.view()));
    const auto onLoaded = whileAlive(this, [this](const BulkLoaderPtr& loader) {
        loader->clear();
        _missionDef = ShooterMissionDefs::instance().getMissionDef(_campaignDef->missionId.str());
        if (!_missionDef) return destroyScreen();
        _movie->setVisible(true);
        showMission();
    });
    const PromisePtr loaded = LoadProxy::instance()->loadFiles({file}, file.url);
    SyncScreen::showUntil(loaded); // a second tap would open another
    loaded->done(onLoaded)->fail(whileAlive(this, [this] { destroyScreen(); }));
}

void SHPreMissionModalScreen::showMission() {
    _parentCampaignDef = &ShooterCampaigns::parentOf(*_campaignDef, *_defs);
    initTrialWeapon();
    _isStarMission = _missionDef->isStarMission && !_isTrialMission;

    std::string description;
    if (_isTrialMission)
        description = describe(_campaignDef->weaponTrialLocale.empty() ? kDefaultWeaponTrialHeadingLocale
                                                                       : _campaignDef->weaponTrialLocale.str());
    else if (!_isStarMission)
        description = describe(MissionLocales::getNarrativeObjectiveLocID(_campaignDef.get()));
    initModal({.locPrefix = "s",
               .missionTitle = LocaleManager::text(MissionLocales::getCampaignTitleLocID(_campaignDef.get()),
                                                   {{"mission", _parentCampaignDef->index}}),
               .missionDescription = description,
               .hudLoop = HubLoop::Shooter},
              _isStarMission);
    update();
}

void SHPreMissionModalScreen::initTrialWeapon() {
    if (!_campaignDef->trial) return;
    const ShooterCampaignDef::Trial& trial = *_campaignDef->trial;
    _isTrialMission = UserManager::shUser()->isValidTrialWeaponDefID(trial.weaponId);
    if (!_isTrialMission) return;
    _trialWeaponData = std::make_shared<WeaponData>(
        "", WeaponData::MakeClientData(trial.weaponId.view(), trial.xp, trial.evo, trial.rarity));
    _trialWeaponData->postInit();
}

std::string SHPreMissionModalScreen::describe(const std::string& key) const {
    const auto localise = [](const std::string& name) { return LocaleManager::text(name); };
    const ObjectRef numbers = _missionDef->objDef->getObjectiveContext(localise);
    return LocaleManager::text(key, numbers.get());
}

void SHPreMissionModalScreen::onNavFocusAdded() {
    BasePreCombatModalScreen::onNavFocusAdded();
    if (_missionDef) update();
}

void SHPreMissionModalScreen::update() {
    const std::int32_t stars = ShooterCampaigns::starsOf(*_campaignDef, *_defs, UserManager::shUser()->missionsData);
    if (_isStarMission) {
        // Those that are won come first.
        std::vector<std::string> won, open;
        for (int i = 0; i < 3; i++) {
            const auto condition = ShooterObjective::getStarCondition(_missionDef.get(), i);
            const std::string text = condition ? condition->getLocaleString()
                                     : i == 0 ? describe(MissionLocales::getNarrativeObjectiveLocID(_campaignDef.get()))
                                              : ")))>>>~~~NOT DEFINED~~~<<<(((";
            (stars >> i & 1 ? won : open).push_back(text);
        }
        const int count = int(won.size());
        won.insert(won.end(), open.begin(), open.end());
        setObjectives(won, count);
    }
    updateFooter(stars);
}

void SHPreMissionModalScreen::updateFooter(std::int32_t stars) {
    const ShooterUser& user = *UserManager::shUser();
    const User::DailyAttemptsInfo attempts = user.getDailyAttempts(*_campaignDef);
    const std::int64_t energy = _campaignDef->cost.cur.sEEnergy().val;
    if (attempts.isDaily && attempts.curAttemptsLeft <= 0) {
        const auto record = user.missionsData[_campaignDef->id];
        const auto& prices = _defs->dailyMissionRefreshHC;
        const std::size_t bought = record ? std::size_t(std::max(0, record->dailyRefresh)) : 0;
        setResetFooter(attempts, prices.empty() ? 0 : prices[std::min(bought, prices.size() - 1)],
                       user.canResetDailyPVEMissions(_campaignDef->id));
    } else if (ShooterCampaigns::isRaidMission(*_campaignDef, *_defs)) {
        const std::int64_t tickets =
            UserManager::user->currency
                .getCurrencySet(CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowSecs())
                .sETicket()
                .val;
        setRaidFooter(energy, attempts, tickets, stars == UserMissionData::kStarsRequiredForRaid);
    } else {
        setStartFooter(energy);
    }
}

// ---- sections

// The weapon to try, or else the street: who waits there, if the mission has a picture of its own, and in its weather.
void SHPreMissionModalScreen::populateTrial() {
    if (!_isTrialMission) {
        const MovieClipPtr street = addSection("Street");
        for (const Text& label : {_missionDef->map, _campaignDef->missionId})
            if (street->hasLabel(label.view())) street->gotoAndStop(label.str());
        return;
    }
    if (!_trialWeaponData->def) return;
    const ShooterWeaponsDef& weapon = *_trialWeaponData->def;
    const MovieClipPtr section = addSection("WeaponTrail");
    UIUtil::setUIText(section, "weapontrail_header/title_text", LocaleManager::text(weapon.name.str()));
    UIUtil::setUIText(section, "weapontrail_header/weapontrails_text", LocaleManager::text("s_weapon_trial_text"));
    UIUtil::setUIText(section, "weapondesc_text", LocaleManager::text(weapon.infoLocaleID.str()));
    const auto stage = section->child<MovieClip>("weaponcard_ref");
    if (!stage || !_trialWeaponData->statsDef) return;
    _renderWeapon =
        RenderWeaponToMovieClip::factory(stage, RenderWeaponToMovieClip::lookOf(weapon, *_trialWeaponData->statsDef));
}

std::vector<RewardCard> SHPreMissionModalScreen::getRewardItems() const {
    const auto record = UserManager::shUser()->missionsData[_campaignDef->id];
    const auto reward = CommonDefs::instance()->rewardDefs[_campaignDef->rewardID(record.get(), true)];
    if (!reward) return {};
    constexpr RewardSet::RewardType kLeftOut[] = {RewardSet::RewardType::CURRENCY, RewardSet::RewardType::XP};
    return RewardCard::buildRewardCardList(UserManager::expandTestPossibleRewardAllTables(*reward),
                                           rewardToolTip->onTap(), kLeftOut,
                                           RewardCard::preCombatCurrencyExcludeList());
}

void SHPreMissionModalScreen::onUpdate(float dt) {
    BasePreCombatModalScreen::onUpdate(dt);
    if (_renderWeapon) _renderWeapon->update(dt);
    // Whoever has no hunt left today waits for midnight here.
    if (footerState == FooterState::Reset && UserManager::shUser()->getDailyAttempts(*_campaignDef).curAttemptsLeft > 0)
        update();
}

void SHPreMissionModalScreen::onDestroy() { _renderWeapon.reset(); }

// ---- on

void SHPreMissionModalScreen::onNextClicked() {
    // Whoever looks for parts on his weapon's page may have raided it as often as a day allows. More are sold here.
    const User::DailyAttemptsInfo attempts = UserManager::shUser()->getDailyAttempts(*_campaignDef);
    if (attempts.isDaily && attempts.curAttemptsLeft < 1) return destroyChildren();
    if (!UserManager::user->canAffordCostSet(_campaignDef->cost, false))
        return MainHudTopWrapper::openEnergyPopup(*this, MainHudTopWrapper::ResourceDisplayType::SEENERGY,
                                                  _campaignDef->cost.cur.sEEnergy().val);
    const SHPowerGateInfo gate = UserManager::shUser()->getPowerGateInfo(*_campaignDef);
    if (_isTrialMission || gate.state == PowerGateState::Pass) return _continueNext();
    warn(gate);
}

void SHPreMissionModalScreen::_continueNext() {
    ShooterScreen::factory(*this, _campaignDef, _trialWeaponData, false, false, false);
}

// The warning closes before it does what a button says. The briefing looks again when it has the focus.
void SHPreMissionModalScreen::warn(const SHPowerGateInfo& gate) {
    PowerWarningDocumentShooter document(gate);
    document.onButtonA = whileAlive(this, [this, isTooWeak = gate.state == PowerGateState::InsufficientAttackPower] {
        if (!isTooWeak) return _continueNext();
        ScreenManager& screens = *ScreenManager::instance();
        screens.destroyAllScreens();
        screens.addScreenAtRoot(UIUtil::createScreen<HubScreen>(
            "UI/MainHud.swf:MainScreen", true,
            HubScreen::HubScreenCreateParams{.initState = HubScreen::State_Store,
                                             .initSubState = HubScreen::TabSubState::Store_Shooter}));
    });
    document.onButtonB =
        whileAlive(this, [this, gate, page = PowerWarningDocument(document)] { showWeapon(gate, page); });
    addChild(PowerWarningScreen::factory(std::move(document)));
}

void SHPreMissionModalScreen::showWeapon(const SHPowerGateInfo& gate, const PowerWarningDocument& document) {
    if (!gate.weaponData || getFirstChild<CardInfoScreen>()) return;
    const ButtonData start{.cb = whileAlive(this, [this] { onNextClicked(); }),
                           .label = text("_precombat_next"),
                           .textAmount = std::to_string(_campaignDef->cost.cur.sEEnergy().val),
                           .currency = Button::Currency::SH};
    addChild(CardInfoScreen::factoryWeapon(gate.weaponData, gate.weaponData->def->uiInventoryFilter.str(),
                                           CardInfoScreen::Footer(document, start, _campaignDef)));
}

void SHPreMissionModalScreen::onRaidClicked() { addChild(RaidScreen::factory(*_campaignDef)); }

void SHPreMissionModalScreen::onResetClicked() {
    // Refused, a new day may have begun.
    UserManager::shUser()->resetDailyPVEMissions(_campaignDef->id)->always(whileAlive(this, [this] { update(); }));
}

} // namespace ZOL
