/*
 * A pause menu for a shooter mission that also hands out weapons, kills the enemies, wins or
 * starts the mission again. It works on the ShooterScreen among its ancestors, which onAdded must
 * find before any button is made. The weapon, kill and win actions change the mission and then
 * leave through goOn, which closes the menu and resumes play. The retry button has two roles, and
 * _updateRetryButton decides which one _onRetryClick carries out.
 */
#include "devtools/screens/ShooterDebugScreen.h"

#include "net/SGuid.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/targets/Target.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ShooterDebugScreen);

void ShooterDebugScreen::onAdded() {
    _mission = getFirstAncestor<ShooterScreen>();
    // Without a running mission no buttons are made, so their handlers may use _mission and its
    // mission unchecked.
    if (!_mission || !_mission->mission()) return destroyScreen();
    addButtons();
    // A step of 0 picks the first weapon and shows its name.
    _updateDbgWeapon(0);
    _updateRetryButton();
}

void ShooterDebugScreen::addButtons() {
    const auto add = [this](const char* path, const std::string& label, UIUtil::Click click) {
        UIUtil::keepButton(UIUtil::createButton(_movie, path, label, std::move(click)));
    };
    add("c_top/b_dbg_weapon_select", "DBG - SWITCH WEAPON", [this] { _onDbgWeaponSelect(); });
    add("c_top/b_dbg_weapon_prev", "", [this] { _updateDbgWeapon(-1); });
    add("c_top/b_dbg_weapon_next", "", [this] { _updateDbgWeapon(1); });
    add("c_bot/b_resume", LocaleManager::text("s_pause_resume"), [this] { goOn(); });
    add("c_bot/b_quit", LocaleManager::text("combat_pause_forfeit"), [this] { _onQuitSlick(); });
    add("c_bot/b_dbg_kill", "DBG - Kill Enemies", [this] { _onDbgKill(); });
    add("c_bot/b_dbg_win", "DBG - Win", [this] { _onDbgWin(); });
    // Kept in a member because its label changes, and made before _updateRetryButton writes to it.
    _deployButton = UIUtil::createButton(_movie, "c_bot/b_retry", [this] { _onRetryClick(); });
}

void ShooterDebugScreen::goOn() {
    // The pointer is taken out first, so that nothing of this screen is read once it has been
    // destroyed.
    ShooterScreen* mission = _mission;
    destroyScreen();
    if (mission) mission->resume();
}

void ShooterDebugScreen::_onQuitSlick() {
    ShooterScreen* mission = _mission;
    destroyScreen();
    mission->forfeit();
}

// ---- the mission

void ShooterDebugScreen::_updateDbgWeapon(int by) {
    const auto weapons = ShooterDefs::instance()->weaponDefs.keys();
    const int count = int(weapons.size());
    // Adding count keeps the sum from going negative, so the steps wrap both ways: with 5 weapons,
    // 0 and -1 give 4, and 4 and 1 give 0. Without weapons the index stays 0, since a remainder by
    // 0 is undefined.
    _curWeaponIndex = count == 0 ? 0 : (_curWeaponIndex + by + count) % count;
    _curSelectedWeapon = count == 0 ? "" : std::string(weapons[std::size_t(_curWeaponIndex)]);
    UIUtil::setUIText(_movie, "c_top/t_dbg_weapon", _curSelectedWeapon);
}

void ShooterDebugScreen::_onDbgWeaponSelect() {
    // A new weapon with a GUID of its own and just its kind set. It is initialised and its
    // definitions are built before the player gets it.
    const auto weapon = std::make_shared<WeaponData>(SGuid::newSGuid(SGuid::kTypeWeapon).serverGuid(),
                                                     ASObject::make({{WeaponData::kKind, _curSelectedWeapon}}));
    weapon->postInit();
    weapon->rebuildDefs();
    _mission->mission()->thisPlayer->addDebugWeapon(weapon);
    _mission->enableWeaponSwitchButton();
    goOn();
}

void ShooterDebugScreen::_onDbgKill() {
    // The targets are gathered before the first one dies, so a kill can't disturb the list being
    // walked. Those already dead are left out.
    std::vector<Target*> enemies;
    _mission->mission()->getTargetsByCategory(bitOf(TargetCategories::Enemy), enemies);
    for (Target* enemy : enemies)
        if (!enemy->IsDead()) enemy->Kill();
    goOn();
}

void ShooterDebugScreen::_onDbgWin() {
    _mission->mission()->cheatForceFinishWin();
    goOn();
}

// ---- once more

void ShooterDebugScreen::_updateRetryButton() {
    const ShooterCampaignDef& campaign = *_mission->campaignDef();
    const auto defs = ShooterDefs::instance();
    auto attempts = UserManager::shUser()->getDailyAttempts(campaign);
    // Debug missions count as having all their attempts; this changes the local copy.
    if (_mission->isDebug()) attempts.curAttemptsLeft = attempts.maxAttempts;
    // Only daily missions run out of attempts. With none left, the button sells a reset instead of
    // a start.
    _deployIsReset = attempts.isDaily && attempts.curAttemptsLeft < 1;

    std::string label;
    if (_deployIsReset) {
        // The number of resets so far is the index of the next price: with prices 10 and 20, one
        // reset gives 20. Past the end of the table the label shows 0.
        const auto bought = std::size_t(UserManager::shUser()->missionsData[campaign.id]->dailyRefresh);
        const auto& prices = defs->dailyMissionRefreshHC;
        label = LocaleManager::text("s_mission_deploy_reset_cost",
                                    {{"cost", bought < prices.size() ? prices[bought] : std::int64_t{0}}});
    } else {
        // A debug mission costs no energy and so gets the free label.
        const std::int64_t energy = _mission->isDebug() ? 0 : campaign.cost.cur.sEEnergy().val;
        label = energy == 0 ? LocaleManager::text("s_mission_deploy_energy_free")
                            : LocaleManager::text("s_mission_deploy_energy", {{"energy", energy}});
    }
    _deployButton->setText(label);
    UIUtil::setUIText(_movie, "c_bot/t_retry_heading",
                      LocaleManager::text(_deployIsReset ? "s_mission_deploy_reset" : "s_mission_deploy_retry"));
    UIUtil::setUIVisible(_movie, "c_bot/t_retry_daily", attempts.isDaily);
    UIUtil::setUIText(_movie, "c_bot/t_retry_daily",
                      LocaleManager::text(_deployIsReset ? "s_mission_chances_left_none" : "s_mission_chances_left",
                                          {{"nb", attempts.curAttemptsLeft}, {"total", attempts.maxAttempts}}));
}

void ShooterDebugScreen::_onRetryClick() {
    if (_deployIsReset) {
        // The menu stays open after a reset. The attempts are read again, which sets the label and
        // the role of the next click.
        UserManager::shUser()->resetDailyPVEMissions(_mission->campaignDef()->id);
        return _updateRetryButton();
    }
    // In place of all screens, unless the energy is missing: the offer opens above this one.
    ShooterScreen::factory(*this, _mission->campaignDef(), nullptr, _mission->isDebug(), false, false);
}

} // namespace ZOL
