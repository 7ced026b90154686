#include "shooter/campaign/PostCombatModalScreenSH.h"

#include "cards/screens/SHCardFullScreen.h"
#include "core/WhileAlive.h"
#include "missions/MissionLocales.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/mission/ShooterObjective.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PriceColor.h"
#include "ui/RewardCard.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

SCREEN_TYPE(PostCombatModalScreenSH);

namespace {

using Type = ShooterCampaignDef::MapMissionType;

// A weapon or a piece of armor, whose bar rises by what it has learnt.
class LeveledUpCard_SH : public PostCombatModalScreenBase::LeveledUpCard {
public:
    LeveledUpCard_SH(std::shared_ptr<const GearData> piece, RewardSet::RewardType type, std::int64_t rewardedXp)
        : _piece(std::move(piece)), _rewardSetXP(rewardedXp) {
        _gainedXP = rewardedXp;
        RewardSet::ContentItem item;
        item.id = _piece->defID;
        item.type = type;
        item.count = 1;
        item.rarity = _piece->rarity;
        item.evolution = _piece->evoLvl;
        const RewardCard card = RewardCard::factory(item, {}, false);
        _displayClip = card.Clip();
        RewardCard::SetStars(_displayClip, 0, false);
        RewardCard::SetGlow(_displayClip, false, card.IsVantor());
    }

    void AnimateXp(float progress) override {
        if (_piece->getCurLevel() + 1 >= _piece->getMaxLevel()) return showHighestLevel();
        const XPVals bar = getXPVals();
        if (bar.total > 0) RewardCard::SetXpBarSmoothStep(_displayClip, bar.before, bar.now, bar.total, progress, true);
    }

private:
    struct XPVals {
        std::int64_t total = 0, now = 0, before = 0;
    };

    // Of the level that the piece is in, or of the one that it has just completed: that bar ends full.
    XPVals getXPVals() const {
        const auto* levels = _piece->hasDef() ? _piece->rules().getLevelDefs(_piece->rows().levelsID) : nullptr;
        const std::int32_t now = _piece->getCurLevelClamped();
        if (!levels || now < 0 || now >= std::ssize(*levels)) return {};
        const auto start = [levels](std::int32_t level) {
            return level > 0 ? std::int64_t{(*levels)[std::size_t(level) - 1]->xp} : 0;
        };
        const std::int64_t xp = _piece->xp, before = std::max<std::int64_t>(0, xp - _rewardSetXP);
        const bool hasRisen = before < start(now);
        const std::int32_t shown = hasRisen ? now - 1 : now;
        const std::int64_t total = start(shown + 1) - start(shown);
        return {total, hasRisen ? total : xp - start(shown), std::max<std::int64_t>(0, before - start(shown))};
    }

    const std::shared_ptr<const GearData> _piece;
    const std::int64_t _rewardSetXP;
};

} // namespace

std::shared_ptr<PostCombatModalScreenSH> PostCombatModalScreenSH::factory(ShooterScreen& finished) {
    ShooterManager& run = *finished.mission();
    CreationParams params;
    params.campaignDef = run.curCampaign;
    params.missionDef = run.curMission;
    params.trialWeaponData = finished.trialWeaponData();
    params.won = run.missionWon;
    params.backToDebug = run.isDebugMission;
    params.recordLevel = finished.recordLevel();
    params.weapons = ShooterManager::GetEquippedWeaponsForMission(*run.curCampaign, *run.curMission,
                                                                  params.trialWeaponData, false, false);
    if (run.result) params.rewards = run.result->rewardSummary;
    params.kills = run.counts.enemiesOfMission().numDead;
    if (run.thisPlayer) {
        params.skillshots = run.thisPlayer->stats.numSkillshots;
        params.accuracy = run.thisPlayer->getAccuracy();
    }
    params.onScreenDestroyed = whileAlive(&finished, [screen = &finished] { screen->destroyScreen(); });
    return UIUtil::createScreen<PostCombatModalScreenSH>("UI/Global_PostgameModal.swf:PostgameModal", true,
                                                         std::move(params));
}

PostCombatModalScreenSH::FooterState PostCombatModalScreenSH::footerState() const {
    const User::DailyAttemptsInfo attempts = UserManager::shUser()->getDailyAttempts(*mission().campaignDef);
    const bool mayRetry = (!attempts.isDaily || attempts.curAttemptsLeft > 0) &&
                          ShooterDefs::instance()->allowMissionRetry && !mission().won &&
                          mission().campaignDef->type != Type::TUTORIAL;
    return mayRetry ? FooterState::RERUN : FooterState::CONTINUE;
}

void PostCombatModalScreenSH::onMovieLoaded() {
    const CreationParams& run = mission();
    _isTrialMission = run.trialWeaponData && !UserManager::shUser()->ownsWeapon(run.trialWeaponData->defID.view());
    initModal({.locPrefix = "s_", .footerState = footerState()});
    if (_rerunButton) {
        const CostSet& price = run.campaignDef->cost;
        _rerunButton->setPrice(price.cur.sEEnergy().val, Button::Currency::SH);
        colorPrice(*_rerunButton, UserManager::user->canAffordCostSet(price, false));
    }
    setHeader(run.won, text(run.won ? "postcombat_title_victory" : "postcombat_title_defeat"));
    UIUtil::setUIVisible(_movie, "stars", false);
    if (run.missionDef->isStarMission && !_isTrialMission)
        showObjectives();
    else if (run.won)
        showCrest();
    addStat(StatType::Kills, run.kills);
    if (run.accuracy >= 0) addStat(StatType::Accuracy, std::lround(run.accuracy * 100));
    addStat(StatType::Skillshots, run.skillshots);

    if (run.rewards) {
        _serverRewardSet = *run.rewards;
        _serverAllRewards = run.rewards->allRewards();
    }
    UIUtil::setUIVisible(_rewards, "rewards/advice_txt", !run.won && !run.trialWeaponData); // a lent gun stays as it is
    UIUtil::setUIText(_rewards, "rewards/advice_txt", text("postcombat_advice"));
    addLearntGear();
    showRewards();
    collectNewGear();
    _spawnNextFullScreenCard();

    const auto defs = ShooterDefs::instance();
    const Text& own = run.won ? run.missionDef->missionWinSfx : run.missionDef->missionLostSfx;
    const Text& usual = run.won ? defs->defaultMissionWinSfx : defs->defaultMissionLostSfx;
    UiEvents::playSound((own.isNull() || own.empty() ? usual : own).str());
}

// Those with a star first.
void PostCombatModalScreenSH::showObjectives() {
    const CreationParams& run = mission();
    // Also those that he had when he came: the map and the briefing show them, too.
    const std::int32_t stars = ShooterCampaigns::starsOf(*run.campaignDef, *ShooterDefs::instance(),
                                                         UserManager::shUser()->missionsData);
    std::vector<std::pair<bool, std::string>> rows;
    for (int i = 0; i < 3; i++) {
        const auto condition = ShooterObjective::getStarCondition(run.missionDef.get(), i);
        std::string words = ")))>>>~~~NOT DEFINED~~~<<<(((";
        if (condition) {
            words = condition->getLocaleString();
        } else if (i == 0) {
            const auto localise = [](const std::string& name) { return LocaleManager::text(name); };
            words = LocaleManager::text(MissionLocales::getNarrativeObjectiveLocID(run.campaignDef.get()),
                                        run.missionDef->objDef->getObjectiveContext(localise).get());
        }
        rows.emplace_back(run.won && (stars >> i & 1), std::move(words));
    }
    std::ranges::stable_partition(rows, [](const auto& row) { return row.first; });
    for (const auto& [hasStar, words] : rows) addObjective(words, true, hasStar);
    setStars(int(std::ranges::count(rows, true, &std::pair<bool, std::string>::first)));
}

// ---- what was won

void PostCombatModalScreenSH::addLearntGear() {
    const auto add = [this](const auto& piece, RewardSet::RewardType type, std::int64_t xp) {
        if (piece && piece->def) _levelUpCards.push_back(std::make_unique<LeveledUpCard_SH>(piece, type, xp));
    };
    if (!mission().trialWeaponData) // a lent one learns nothing
        for (const WeaponRef& weapon : mission().weapons)
            add(weapon, RewardSet::RewardType::WEAPON, _serverAllRewards.weaponXP);
    for (const auto& armor : UserManager::shUser()->getAllEquippedArmor())
        add(armor, RewardSet::RewardType::ARMOR, _serverAllRewards.armorXP);
}

void PostCombatModalScreenSH::collectNewGear() {
    const auto collect = [this]<class Piece>(const ObjectRef& won, std::type_identity<Piece>) {
        for (const auto& [id, value] : *won) {
            const ObjectRef entry = value.isObject() ? value.template as<ObjectRef>() : ASObject::make();
            const auto piece =
                std::make_shared<Piece>("", Piece::MakeClientData(id, entry->getLong(RewardSet::kKey_XP, 0),
                                                                  entry->getInteger(RewardSet::kKey_Evolution, 0),
                                                                  entry->getInteger(RewardSet::kKey_Rarity, 0)));
            piece->postInit();
            if (!piece->def) continue;
            _shCardsStack.push_back([this, piece]() -> ScreenPtr {
                return SHCardFullScreen::factory(SHCardFullScreen::SHCreationParams::factory(
                    *piece, whileAlive(this, [this] { _spawnNextFullScreenCard(); })));
            });
        }
    };
    collect(_serverAllRewards.weapons, std::type_identity<WeaponData>());
    collect(_serverAllRewards.armor, std::type_identity<ArmorData>());
}

void PostCombatModalScreenSH::_spawnNextFullScreenCard() {
    if (_shCardsStack.empty() || destroyed()) return;
    const auto next = std::move(_shCardsStack.back());
    _shCardsStack.pop_back();
    addChild(next());
}

// ---- on

void PostCombatModalScreenSH::onContinueClicked() {
    if (_currentState != currentState::XP) return _startExit();
    // Where no summary can be shown, the things themselves are.
    if (_serverRewardSet && setScreenState(currentState::Gacha)) return;
    setScreenState(currentState::Items);
    if (getRewardIcons().empty()) UIUtil::setUIText(_rewards, "title_text", text("postcombat_no_rewards_title"));
}

void PostCombatModalScreenSH::onRerunClicked() {
    const CreationParams run = mission(); // this screen goes
    if (!UserManager::user->canAffordCostSet(run.campaignDef->cost, false))
        return MainHudTopWrapper::openEnergyPopup(*this, MainHudTopWrapper::ResourceDisplayType::SEENERGY,
                                                  run.campaignDef->cost.cur.sEEnergy().val);
    ShooterScreen::factory(*this, run.campaignDef, run.trialWeaponData, run.backToDebug, run.recordLevel, false);
}

// The mode's own tutorials about results, then those of the mission.
void PostCombatModalScreenSH::onRewardSummaryScreen() {
    TutorialManager& tutorials = *TutorialManager::instance();
    const std::string id = tutorials.startFirst(ShooterDefs::instance()->tutorialListResults,
                                                ASObject::make({{mission().campaignDef->id, true}}));
    if (id.empty() || !tutorials.isTutorialActive(id)) return; // it may be over already
    _disableStartExit = true;
    const auto key = std::make_shared<Listeners<const std::string&>::Key>();
    *key =
        tutorials.onTutorialFinish.add([this, key, &tutorials, alive = weak_from_this(), id](const std::string& ended) {
            if (ended != id) return;
            tutorials.onTutorialFinish.remove(*key);
            if (alive.expired() || destroyed()) return;
            _disableStartExit = false;
            _startExit();
        });
}

void PostCombatModalScreenSH::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    if (isDestroyingChildren() || typeid(screen) == typeid(SHCardFullScreen)) return;
    _startExit(); // the summary, or the window that sells energy
}

void PostCombatModalScreenSH::_startExit() {
    if (std::exchange(_disableStartExit, true)) return;
    const CreationParams run = mission(); // this screen goes
    std::vector<std::string> tutorials = run.won ? run.campaignDef->winTutorials : run.campaignDef->loseTutorials;
    const auto leave = [run, isTrial = _isTrialMission] {
        ShooterScreen::leaveShooterScreenForShooterHub(run.backToDebug, isTrial, run.trialWeaponData, run.campaignDef);
    };
    if (tutorials.empty()) return leave();
    ScreenManager::instance()->destroyAllScreens();
    GameCamera::instance()->SetEnabled(true);
    GameCamera::instance()->EnableCustomProjection(false);
    TutorialManager::instance()->destroyActiveTutorial(false);
    TutorialManager::instance()->startTutorials(tutorials, leave);
}

void PostCombatModalScreenSH::onDestroy() {
    PostCombatModalScreenBase::onDestroy();
    if (mission().onScreenDestroyed) mission().onScreenDestroyed();
}

} // namespace ZOL
