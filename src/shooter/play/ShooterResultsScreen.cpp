#include "shooter/play/ShooterResultsScreen.h"

#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "shooter/play/ShooterScreen.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/GenericNotificationScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <cmath>

namespace ZOL {

using movie::MovieClip;

SCREEN_TYPE(ShooterResultsScreen);

std::shared_ptr<ShooterResultsScreen> ShooterResultsScreen::factory(ShooterScreen& finished, Params params) {
    const auto screen = UIUtil::createScreen<ShooterResultsScreen>("UI/ShooterResults.swf:ShooterResultsScreen", true,
                                                                   std::move(params));
    screen->parentShooterScreen = &finished;
    screen->init();
    return screen;
}

void ShooterResultsScreen::onMovieLoaded() {
    constexpr float kDelayBeforeNotification = 1.5f;
    if (params<Params>().doWeaponNotification) _notificationDelay = kDelayBeforeNotification;
    const auto button = [this](const char* path, const char* label, UIUtil::Click click) {
        _buttons.push_back(UIUtil::createButton(_movie, path, LocaleManager::text(label), std::move(click)));
    };
    button("c_bot/buttons_one/btn1", "s_results_continue", [this] { startExit(); });
    button("c_bot/buttons_two/btn2", "s_results_continue", [this] { startExit(); });
    button("c_bot/buttons_two/btn1", "s_results_retry", [this] { _onClickBtnRetry(); });
}

void ShooterResultsScreen::init() {
    const ShooterManager& mission = *parentShooterScreen->mission();
    const bool won = mission.missionWon;
    const Text& own = won ? mission.curMission->missionWinSfx : mission.curMission->missionLostSfx;
    const Text& usual = won ? mission.defs->defaultMissionWinSfx : mission.defs->defaultMissionLostSfx;
    GameAudioManager::instance()->playSoundEvent((own.empty() ? usual : own).str());

    const auto set = [this](const char* path, const std::string& text) { UIUtil::setUIText(_movie, path, text); };
    set("c_top/txtHdr", LocaleManager::text(won ? "mission_success" : "mission_failure"));
    if (const auto status = find("c_top/mission_status_header")) status->gotoAndStop(won ? "success" : "failure");
    UIUtil::setUIVisible(_movie, "c_bot/buttons_one", won);
    UIUtil::setUIVisible(_movie, "c_bot/buttons_two", !won);
    showObjective(won);
    set("c_top/enemies_killed/enemies_killed_header", LocaleManager::text("kills"));
    set("c_top/enemies_killed/enemies_killed_text",
        std::to_string(parentShooterScreen->mission()->counts.enemiesOfMission().numDead));
    const float accuracy = mission.thisPlayer->getAccuracy();
    set("c_top/txtAccHdr", LocaleManager::text("accuracy"));
    set("c_top/txtAccVal",
        accuracy == -1 ? LocaleManager::text("not_applicable") : std::to_string(std::lround(accuracy * 100)) + "%");

    const std::vector<RewardItem> items = rewardItems(won);
    const auto rewards = find("c_top/rewards");
    for (std::size_t i = 0; rewards && i < std::size_t(rewards->childCount()); i++)
        _updateReward(rewards->child<MovieClip>("reward_item_0" + std::to_string(i + 1)),
                      i < items.size() ? &items[i] : nullptr);
}

void ShooterResultsScreen::showObjective(bool won) {
    const auto item = find("c_top/objectives_list/objective_item");
    if (!item) return;
    const ShooterObjectiveDef& def = *parentShooterScreen->mission()->curMission->objDef;
    std::string text = parentShooterScreen->objectiveText();
    if (def.type == std::int32_t(ShooterMissionType::Kill))
        text += " (" + std::to_string(parentShooterScreen->mission()->counts.enemiesOfMission().numDead) + "/" +
                std::to_string(def.kills) + ")";
    UIUtil::setUIText(item, "objective_text/objective_text", text);
    if (const auto box = item->child<MovieClip>("objective_checkbox")) box->gotoAndStop(won ? "true" : "false");
    item->gotoAndPlay("in");
}

std::vector<ShooterResultsScreen::RewardItem> ShooterResultsScreen::rewardItems(bool won) const {
    const auto& campaign = parentShooterScreen->campaignDef();
    const auto record = UserManager::shUser()->missionsData[campaign->id];
    const auto set = CommonDefs::instance()->rewardDefs[campaign->rewardID(record.get(), won)];
    if (!set) return {};
    std::vector<RewardItem> items{{LocaleManager::text("shooter_reward_xp", {{"xp", set->weaponXP}}),
                                   UIUtil::instantiateSharedSymbol("IconXP_shared")},
                                  {LocaleManager::text("shooter_reward_currency", {{"softC", set->cur.sSoftC().val},
                                                                                   {"hardC", set->cur.hardC().val}}),
                                   UIUtil::instantiateSharedSymbol("IconSC_SH_shared")}};
    for (const auto& [id, count] : *set->items)
        if (const auto item = InventoryDefs::instance()->findItem(id))
            items.push_back({LocaleManager::text("shooter_mission_item",
                                                 {{"name", LocaleManager::text(item->name.view())}, {"count", count}}),
                             UIUtil::getIcon(*item)});
    return items;
}

void ShooterResultsScreen::_updateReward(const MovieClipPtr& reward, const RewardItem* item) {
    if (!reward) return;
    reward->setVisible(item);
    if (!item) return reward->stop();
    reward->gotoAndPlay("anim_in");
    UIUtil::setUIText(reward, "reward_item_text", item->name);
    const auto picture = reward->child<MovieClip>("reward_item_gfx");
    if (!picture) return;
    picture->removeAllChildren();
    if (!item->icon) return;
    picture->addChild(item->icon);
    item->icon->setPosition(item->icon->width() / 2, item->icon->height() / 2);
}

void ShooterResultsScreen::onUpdate(float dt) {
    if (_notificationDelay <= 0 || (_notificationDelay -= dt) > 0) return;
    _notificationDelay = 0;
    addChild(GenericNotificationScreen::factoryTitleMessage(params<Params>().weaponNotificationTitle,
                                                            params<Params>().weaponNotificationMessage));
}

// ---- on

void ShooterResultsScreen::startExit() {
    if (std::exchange(_isLeaving, true)) return;
    TutorialManager& tutorials = *TutorialManager::instance();
    if (!params<Params>().tutorialIds.empty()) tutorials.destroyActiveTutorial();
    tutorials.startTutorials(params<Params>().tutorialIds, whileAlive(this, [this] { _finishExit(); }));
}

void ShooterResultsScreen::_finishExit() const {
    ShooterScreen::leaveShooterScreenForShooterHub(params<Params>().backToDebug, false, nullptr, nullptr);
}

void ShooterResultsScreen::_onClickBtnRetry() {
    const ShooterScreen& last = *parentShooterScreen;
    ShooterScreen::factory(*this, last.campaignDef(), last.trialWeaponData(), last.isDebug(), last.recordLevel(),
                           false);
}

} // namespace ZOL
