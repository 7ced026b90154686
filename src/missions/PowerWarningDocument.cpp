#include "missions/PowerWarningDocument.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/DataDefs.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterCampaignDef.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using Rating = PowerWarningDocument::PowerWarningState;

// ---- cards

namespace {

void openCardStore() {
    ScreenManager::instance()->destroyAllScreens();
    const auto params = ASObject::make({{"initState", "State_Store"}, {"initSubState", "Store_Combat"}});
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::reflectScreenSlow("HubScreen", "UI/MainHud.swf:MainScreen", true, params.get()));
}

} // namespace

Rating PowerWarningDocumentCombat::calculatePowerWarningState(float recommended, float current) {
    const auto& defs = DataDefs::battles();
    const int power = int(current);
    if (power < int(recommended + defs.powerGateRedThreshold)) return Rating::HIGH;
    return power < int(recommended + defs.powerGateYellowThreshold) ? Rating::MEDIUM : Rating::LOW;
}

std::optional<PowerWarningDocument> PowerWarningDocumentCombat::factory(float recommended, float current,
                                                                        PowerWarningState requiredState) {
    if (calculatePowerWarningState(recommended, current) != Rating::HIGH) return std::nullopt;
    const auto text = [](const char* key) { return LocaleManager::text(key); };
    const int required = int(recommended + DataDefs::data()->battleDefs->powerGateRedThreshold);
    return PowerWarningDocument{
        .state = State::EVOLVE,
        .title = text("power_warning_title"),
        .header = text("power_warning_not_enough_power"),
        .text = text("power_warning_not_enough_power_combat"),
        .dataA = {Rating::HIGH, text("power_warning_current"), Culture::number(int(current))},
        .dataB = {requiredState, text("power_warning_required"), Culture::number(required)},
        .buttonDataA = ButtonData{text("power_warning_get_new_units")},
        .buttonDataB = ButtonData{text("power_warning_upgrade_units")},
        .onButtonA = openCardStore,
    };
}

// ---- weapons

Rating PowerWarningDocumentShooter::getPowerWarningStateFromInfo(const SHPowerGateInfo& powerInfo) {
    return powerInfo.state == PowerGateState::InsufficientAttackPower ? Rating::HIGH
           : powerInfo.state == PowerGateState::LowAttackPower        ? Rating::MEDIUM
                                                                      : Rating::NONE;
}

Rating PowerWarningDocumentShooter::calculatePowerWarningState(const ShooterCampaignDef& campaignDef) {
    return getPowerWarningStateFromInfo(UserManager::shUser()->getPowerGateInfo(campaignDef));
}

PowerWarningDocumentShooter::PowerWarningDocumentShooter(const SHPowerGateInfo& info) {
    const Rating rating = getPowerWarningStateFromInfo(info);
    if (rating == Rating::NONE || !info.targetCampaignDef) {
        Log::Error("Unimplemented power gate state " + std::to_string(int(info.state)));
        return;
    }
    if (!info.weaponData) Log::Error("No weapon data found");
    const auto weapon =
        ASObject::make({{"weaponName", info.weaponData ? LocaleManager::text(info.weaponData->def->name.str()) : ""}});
    const auto localise = [&](const char* key) { return LocaleManager::text(key, weapon.get()); };
    const auto power = [](std::int64_t value) {
        return LocaleManager::text("s_powerwarning_power", {{"power", value}});
    };
    const bool isTooWeak = rating == Rating::HIGH;
    const ShooterCampaignDef& mission = *info.targetCampaignDef;
    state = isTooWeak ? State::EVOLVE : State::LOW;
    title = localise("s_powerwarning_title_warning");
    header = localise(isTooWeak ? "s_powerwarning_header_upgrade_power" : "s_powerwarning_header_low_power");
    text = localise(isTooWeak ? "s_powerwarning_desc_upgrade_weapon" : "s_powerwarning_desc_low_upgrade_weapon");
    dataA = {rating, localise("s_powerwarning_current"), power(info.currentPower)};
    dataB = {Rating::NONE, localise(isTooWeak ? "s_powerwarning_required" : "s_powerwarning_recommended"),
             power(isTooWeak ? mission.powergateHard : mission.powergateSoft)};
    buttonDataA = ButtonData{localise(isTooWeak ? "s_powergate_get_new_gun" : "s_powerwarning_btn_proceed")};
    buttonDataB = ButtonData{localise("s_powerwarning_btn_upgrade_weapon")};
}

} // namespace ZOL
