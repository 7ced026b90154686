// What the game does differently from now on, or from its next start on.
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "client/DebugOptions.h"
#include "client/DeviceSettings.h"
#include "client/Shell.h"
#include "core/Chance.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "devtools/screens/DebugScreen.h"
#include "devtools/screens/MissionSelectScreen.h"
#include "hub/NotificationManager.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/TextField.h"
#include "player/AnalyticsManager.h"
#include "player/UserManager.h"
#include "tutorials/TutorialLinks.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"

#include <charconv>

namespace ZOL {

using engine::Preferences::getText;
using movie::MovieClip;

namespace {

constexpr const char* kDebugDataSet = "debugDataSet";

void scheduleNotices() {
    constexpr struct {
        int type;
        float seconds;
        const char* text;
    } kNotices[] = {{1005, 10, "This is the test notification scheduled from the debug screen"},
                    {1006, 15, "This is second"},
                    {1005, 20, "This replaces first"}};
    for (const auto& [type, seconds, text] : kNotices)
        NotificationManager::instance()->scheduleNotification(type, seconds, text, false);
    Log::Info("Notification scheduled.");
}

void reportTutorial() {
    constexpr const char* kLoops[] = {"Combat", "City", "Shooting"};
    AnalyticsManager::sendTutorialComplete(kLoops[Chance::shared().integer(0, 3)]);
}

void resetToPreset(const std::string& preset) {
    Log::Info("option: " + preset);
    TutorialLinks::resetToPreset(preset, true);
    UserManager::user->newCards.clear();
}

} // namespace

void DebugScreen::addSettings() {
    addSwitch("combat_map_skip_button", MissionSelectScreen::skipLabel, [] {
        MissionSelectScreen::debugToggleForceSkipButton();
        if (auto* map = ScreenManager::instance()->getFirstScreen<CombatCampaignMapScreen>()) map->updateSkipButton();
    });
    const auto addOption = [this](const char* name, const std::string& label, const char* option) {
        const auto isOn = [option] { return DebugOptions::getDebugOption(option, false); };
        addSwitch(
            name, [=] { return label + (isOn() ? ": ON" : ": OFF"); },
            [=] { DebugOptions::setDebugOption(option, !isOn()); });
    };
    addOption("tutorial_toggle_button", "Tutorial", DebugOptions::kTutorialEnabled);
    addOption("hit_boxes_button", "Hit boxes", DebugOptions::kShooterHitBoxes);
    addButton("schedule_notification", "schedule_notification_10_secs", scheduleNotices);
    // The others are free for whoever tries something out.
    for (const char* number : {"1", "2", "3", "4"})
        addButton((std::string("test_button_") + number).c_str(), std::string("Test ") + number,
                  *number == '1' ? reportTutorial : UIUtil::Click());
    addButton("ui_test_button", "comp_test_scr", {});
    UIUtil::setButtonDisabledExpensive(UIUtil::findUIElem<MovieClip>(_page, "ui_test_button"), true);

    addPicker({"user_preset", "reset_base", filesIn("resets/", false), resetToPreset});
    addPicker({"localisation_choose", "Change localisation", filesIn("locale/", false),
               [](const std::string& code) {
                   UserManager::setLanguage(code);
                   Shell::resetGame();
               },
               "localisationDebug"});
    addPicker({"funtest_launch",
               "funtest launch",
               {"ca", "cs", "sh"},
               [](const std::string& mode) {
                   engine::Preferences::set("gameLaunch", mode);
                   Shell::resetGame();
               },
               "gameLaunchChoice"});
    addPicker({"environment",
               "set_environment",
               {"ENV_DEV", "ENV_STAGING", "ENV_TEST", "ENV_TEST2", "ENV_PROD"},
               [](const std::string& name) {
                   Log::Info("environment changing to : " + name);
                   KVR::envVars().put("chosenEnvironment", name);
                   Shell::resetGame();
               }});
    UIUtil::setUIText(_page, "t_device_id", "Device: " + DeviceSettings::getDeviceString());
    const std::string forced = getText(DeviceSettings::kPrefKey_ForceCategory);
    UIUtil::setUIText(_page, "t_device_category",
                      "Category: " + DeviceSettings::deviceCategory +
                          (forced.empty() ? "" : "(forced: " + forced + ")"));
    addPicker({"force_category",
               "Force Category",
               {"low", "med", "high", "unforce"},
               [](const std::string& category) {
                   if (category == "unforce")
                       engine::Preferences::remove(DeviceSettings::kPrefKey_ForceCategory);
                   else
                       engine::Preferences::set(DeviceSettings::kPrefKey_ForceCategory, category);
                   DeviceSettings::initSettings();
                   Shell::resetGame();
               },
               "",
               "Force"});
    addDataSet();
    clearPrefsSubmit = UIUtil::createButton(_page, "clearPrefs/submit", "Clear", [this] { clearPreferences(); });
}

void DebugScreen::addDataSet() {
    UIUtil::setUIText(_page, "dataSetHeader", "DataSet change");
    const auto field = textField("dataSetText");
    if (!field) return;
    field->setText(std::to_string(Gateway::instance()->dataSet()));
    const auto say = [field](const char* text, const movie::Color& color) {
        field->format().setColor(color);
        field->setText(text);
    };
    addButton("dataSetSubmit", "Submit", [field, say] {
        const std::string& text = field->text();
        int number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (text.empty() || error != std::errc() || end != text.data() + text.size())
            return say("Must be an int", movie::Color{1, 0.2f, 0.1f, 1});
        say("You did it. Resetting...", movie::Color::white);
        engine::Preferences::set(kDebugDataSet, number);
        Shell::resetGame();
    });
    addButton("dataSetReset", "Reset DataSet", [say] {
        say("Resetted dataSet. Resetting...", movie::Color::white);
        engine::Preferences::remove(kDebugDataSet);
        Shell::resetGame();
    });
}

// The login goes with them: the next start makes a new account.
void DebugScreen::clearPreferences() {
    engine::Preferences::removeAll();
    clearPrefsSubmit->setEnabled(false);
    clearPrefsSubmit->setText("Cleared");
}

} // namespace ZOL
