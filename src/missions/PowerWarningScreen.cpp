#include "missions/PowerWarningScreen.h"

#include "core/Culture.h"
#include "defs/BattleDefs.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(PowerWarningScreen);

using Document = PowerWarningDocument;
using Rating = Document::PowerWarningState;

namespace {

void openCardStore() {
    ScreenManager::instance()->destroyAllScreens();
    const auto params = ASObject::make({{"initState", "State_Store"}, {"initSubState", "Store_Combat"}});
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::reflectScreenSlow("HubScreen", "UI/MainHud.swf:MainScreen", true, params.get()));
}

} // namespace

Rating Document::calculatePowerWarningState(float recommended, float current) {
    const auto& defs = *DataDefs::data()->battleDefs;
    const int power = int(current);
    if (power < int(recommended + defs.powerGateRedThreshold)) return Rating::HIGH;
    return power < int(recommended + defs.powerGateYellowThreshold) ? Rating::MEDIUM : Rating::LOW;
}

Document Document::ofWeapon(bool isTooWeak, const std::string& weaponName, std::int64_t currentPower,
                            std::int64_t askedPower) {
    const auto weapon = ASObject::make({{"weaponName", weaponName}});
    const auto text = [&](const char* key) { return LocaleManager::text(key, weapon.get()); };
    const auto power = [](std::int64_t value) {
        return LocaleManager::text("s_powerwarning_power", ASObject::make({{"power", value}}).get());
    };
    return {.state = isTooWeak ? State::EVOLVE : State::LOW,
            .title = text("s_powerwarning_title_warning"),
            .header = text(isTooWeak ? "s_powerwarning_header_upgrade_power" : "s_powerwarning_header_low_power"),
            .text = text(isTooWeak ? "s_powerwarning_desc_upgrade_weapon" : "s_powerwarning_desc_low_upgrade_weapon"),
            .current = {isTooWeak ? Rating::HIGH : Rating::MEDIUM, text("s_powerwarning_current"), power(currentPower)},
            .required = {Rating::NONE, text(isTooWeak ? "s_powerwarning_required" : "s_powerwarning_recommended"),
                         power(askedPower)},
            .a = {text(isTooWeak ? "s_powergate_get_new_gun" : "s_powerwarning_btn_proceed"), {}},
            .b = {text("s_powerwarning_btn_upgrade_weapon"), {}}};
}

ScreenPtr PowerWarningScreen::factory(PowerWarningDocument document) {
    const auto params = std::make_shared<PowerWarningScreenCreationParams>();
    params->document = std::move(document);
    return UIUtil::createScreen<PowerWarningScreen>("UI/Global_Modal_PowerWarning.swf:Global_Modal_PowerWarning", true,
                                                    params);
}

ScreenPtr PowerWarningScreen::factoryBattle(float recommended, float current) {
    if (Document::calculatePowerWarningState(recommended, current) != Rating::HIGH) return nullptr;
    const auto text = [](const char* key) { return LocaleManager::text(key); };
    const int required = int(recommended + DataDefs::data()->battleDefs->powerGateRedThreshold);
    return factory({.state = Document::State::EVOLVE,
                    .title = text("power_warning_title"),
                    .header = text("power_warning_not_enough_power"),
                    .text = text("power_warning_not_enough_power_combat"),
                    .current = {Rating::HIGH, text("power_warning_current"), Culture::number(int(current))},
                    .required = {Rating::NONE, text("power_warning_required"), Culture::number(required)},
                    .a = {text("power_warning_get_new_units"), openCardStore},
                    .b = {text("power_warning_upgrade_units"), {}}});
}

void PowerWarningScreen::onMovieLoaded() {
    const Document& shown = document();
    UIUtil::setUIText(_movie, "power_txt", shown.header);
    UIUtil::setUIText(_movie, "difficult_txt", shown.text);
    showPower("power_current", shown.current);
    showPower("power_recommended", shown.required);
    switch (shown.state) {
    case Document::State::UPGRADE:
        _movie->gotoAndStop("upgrade");
        offer("upgrade_btn", shown.a);
        break;
    case Document::State::EVOLVE:
        _movie->gotoAndStop("evolve");
        offer("get0_btn", shown.a);
        offer("get1_btn", shown.b);
        break;
    case Document::State::LOW:
        _movie->gotoAndStop("low");
        offer("continue_btn", shown.a);
        offer("upgrade_btn", shown.b);
        break;
    }
    wrapInTemplateModal(shown.title, [this] { onBackPressed(); });
    show();
}

void PowerWarningScreen::showPower(const char* panel, const Document::Power& power) {
    constexpr const char* kFrames[] = {"init", "low", "medium", "high"};
    const MovieClipPtr clip = find(panel);
    if (!clip) return;
    clip->gotoAndStop(kFrames[int(power.powerWarningState)]);
    UIUtil::setUIText(clip, "txt", power.text);
    UIUtil::setUIText(clip, "powernum_txt", power.value);
}

void PowerWarningScreen::offer(const char* button, const Document::Choice& choice) {
    const auto press = [this, onPressed = choice.onPressed] {
        destroyScreen();
        if (onPressed) onPressed();
    };
    _buttons.push_back(UIUtil::createButton(_movie, button, press, {}, choice.text));
    _buttons.back()->setVisible(!choice.text.empty());
}

void PowerWarningScreen::onNavFocusAdded() {
    TemplateModalScreen::onNavFocusAdded();
    if (document().onNavFocus) document().onNavFocus();
}

} // namespace ZOL
