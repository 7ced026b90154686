#include "hub/SettingsScreen.h"

#include "client/DebugOptions.h"
#include "client/DeviceSettings.h"
#include "client/Devices.h"
#include "client/Shell.h"
#include "core/KVR.h"
#include "core/Strings.h"
#include "defs/CommonDefs.h"
#include "hub/GameServicesManager.h"
#include "hub/NotificationManager.h"
#include "hub/ReplayKitManager.h"
#include "platform/engine/WhileAlive.h"
#include "platform/movie/Stage.h"
#include "platform/movie/TextField.h"
#include "player/Social.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RegionSelectModal.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(SettingsScreen);
SCREEN_TYPE(CitySettingsScreen);

using movie::MovieClip;

namespace {

std::string text(std::string_view key) { return LocaleManager::text(key); }

} // namespace

// ---- the settings

std::shared_ptr<SettingsScreen> SettingsScreen::factory() {
    return UIUtil::createScreen<SettingsScreen>("UI/Global_Settings.swf:Settings_Global", true);
}

void SettingsScreen::onMovieLoaded() {
    _content = _movie;
    _debugButton = UIUtil::createButton(_content, "old_debug_button", [this] { _oldDebugScreen(); });
    _debugButton->setVisible(DebugOptions::isForDevelopers());
    UIUtil::setUITextMultiline(_content, "label_debug", true);
    const ASObject& environment = KVR::envVars();
    UIUtil::setUIText(_content, "label_debug",
                      UserManager::user->userID() + "\nV." + DeviceSettings::getVersion() + "  -  " +
                          DeviceSettings::getBuildString() + " - " + environment.get("kEnvironment").ToString() + "\n" +
                          environment.get("toc").ToString());
    _changeUserName = UIUtil::createButton(_content, "btn_change_username", [this] { changeName(); });
    volumes = std::make_unique<VolumeBars>(find("audio"));

    const auto custom = [this](const char* name, UIUtil::Click click) {
        return std::make_unique<CustomButton>(find(name), "", [click](bool enabled) {
            if (enabled) click();
        });
    };
    _facebookButton = custom("btn_facebook", [this] { toggleSocialNetwork(); });
    _gameCenterButton = custom("btn_gamecenter", [this] { toggleGameService(); });
    _languageButton = UIUtil::createButton(_content, "btn_language", [this] { chooseLanguage(); });
    _streamingButton = custom("btn_stream", [this] { tellUnavailable(); });

    NotificationManager& notifications = *NotificationManager::instance();
    using State = ButtonToggle::State;
    _notificationButtonToggle = std::make_unique<ButtonToggle>(
        find("btn_notif"), notifications.userNotificationsEnabled() ? State::TOGGLE_LEFT : State::TOGGLE_RIGHT,
        [](State state) { NotificationManager::instance()->setUserNotificationsEnabled(state == State::TOGGLE_LEFT); });

    const auto link = [this](const char* name, const char* label, UIUtil::Click click) {
        links.push_back(UIUtil::createButton(_content, name, text(label), std::move(click)));
    };
    const auto open = [](const char* key) { return [key] { ClientCore::bridge().openUrl(text(key)); }; };
    link("btn_termsofservice", "terms_of_service", open("url_tos"));
    link("btn_helpandsupport", "help_and_support", open("url_help_support"));
    link("btn_privacy", "privacy", open("url_privacy"));
    link("btn_supportmail", "support_button_text", openSupportMail);

    wrapInTemplateModal("", [this] { onBackPressed(); });
    UiEvents::playSound(motalAudio());
    UserManager::setStreaming(0);
    _updateLanguage();
    updateUI();
}

void SettingsScreen::_updateLanguage() {
    UIUtil::wrapInTemplateModalUpdateHeaderText(_movie, text("settings_title"));
    UIUtil::setUIText(_content, "label_facebook", "Facebook");
    UIUtil::setUIText(_content, "label_gamecenter", "Google Play");
    UIUtil::setUIText(_content, "label_language", text("language"));
    UIUtil::setUIText(_content, "label_notif", "Notifications");
    _changeUserName->setText(text("player_info"));
    _languageButton->setText(text(UserManager::getLanguage()));
    _notificationButtonToggle->left().setText(text("state_on"));
    _notificationButtonToggle->right().setText(text("state_off"));
}

void SettingsScreen::updateUI() {
    UIUtil::setUIText(_content, "label_username", UserManager::user->name);

    const bool isLinked = UserManager::instance()->_hasFBAccount();
    _facebookButton->setText(text(isLinked ? "gs_disconnect" : "gs_connect"));
    _facebookButton->setStatus(isLinked ? "active" : "inactive");

    _gameCenterButton->setText(text(!GameServicesManager::authenticated               ? "gs_connect"
                                    : GameServicesManager::canDisconnectFromService() ? "gs_disconnect"
                                                                                      : "gs_connected"));
    _gameCenterButton->setStatus("active");

    const bool canNotify = NotificationManager::instance()->osNotificationsEnabled();
    for (const char* part : {"btn_notif", "label_notif", "sign_notif"}) UIUtil::setUIVisible(_content, part, canNotify);

    const bool isStreaming = ReplayKitManager::isBroadcasting();
    _streamingButton->setText(text(isStreaming ? "stop_streaming" : "start_streaming"));
    _streamingButton->setStatus(isStreaming ? "inactive" : "active");
}

void SettingsScreen::onUpdate(float) { updateUI(); }

void SettingsScreen::onBackPressed() {
    TemplateModalScreen::onBackPressed();
    destroyScreen();
}

// ---- what the buttons do

void SettingsScreen::changeName() {
    const std::weak_ptr<BaseScreen> self = weak_from_this(); // it shows the name anew in every frame
    MainHudTopWrapper::openPlayerInfo(UserManager::user->userID(), {}, [self] {
        if (const ScreenPtr settings = self.lock()) settings->destroyScreen();
    });
}

void SettingsScreen::toggleSocialNetwork() {
    if (UserManager::instance()->_hasFBAccount()) {
        socialNetwork().logOut();
        UserManager::instance()->disconnectFacebook();
        updateUI();
        return;
    }
    _facebookButton->setEnabled(false);
    const std::weak_ptr<BaseScreen> self = weak_from_this();
    socialNetwork().logIn(kFacebookPermissions, [this, self](const device::SocialNetwork::LoginResult& result) {
        if (self.expired() || destroyed()) return;
        _facebookButton->setEnabled(true);
        if (!result.error.empty()) return tellUnavailable();
        if (!result.cancelled) UserManager::instance()->connectFacebook(false);
    });
}

void SettingsScreen::toggleGameService() {
    if (GameServicesManager::authenticated) {
        GameServicesManager::disconnect();
        return;
    }
    const DeferredPtr answer = Deferred::create();
    SyncScreen::showUntil(answer);
    answer->done([](const std::string& profileId) {
        UserManager::instance()->connectService(GameServicesManager::getGameServicesStr(), profileId, true);
    });
    answer->fail(whileAlive(this, [this] { tellUnavailable(); }));
    GameServicesManager::authenticate(true, answer, false);
}

void SettingsScreen::tellUnavailable() {
    UIUtil::InfoPanelFormated(this, "settings_unavailable_heading", "settings_unavailable");
}

void SettingsScreen::chooseLanguage() {
    addChild(RegionSelectModal::factory(
        [](const std::string& code) {
            if (code == UserManager::getLanguage()) return;
            UserManager::setLanguage(code);
            Shell::resetGame();
        },
        true));
}

void SettingsScreen::openSupportMail() {
    const ObjectRef context = DeviceSettings::getPlatformDetails();
    context->put("userID", UserManager::user->userID());
    const auto escaped = [](const std::string& part) { return Strings::escapeData(part, Strings::kKeptInMail); };
    const auto defs = CommonDefs::instance();
    ClientCore::bridge().openUrl("mailto:" + (defs ? defs->supportEmail.str() : "") +
                                 "?subject=" + escaped(text("support_mail_subject")) +
                                 "&body=" + escaped(LocaleManager::text("support_mail_body", context.get())));
}

void SettingsScreen::_oldDebugScreen() {
    const ScreenPtr tools = UIUtil::reflectScreenSlow("DebugScreen", "UI/DebugScreen.swf:DebugScreen", true);
    if (!tools) return;
    getParent()->addChild(tools);
    destroyScreen();
}

// ---- the city's

std::shared_ptr<CitySettingsScreen> CitySettingsScreen::factory() {
    return UIUtil::createScreen<CitySettingsScreen>("UI/Global_Settings.swf:Settings_Pause_CA", true);
}

void CitySettingsScreen::onMovieLoaded() {
    if (const auto audio = UIUtil::findUIElem<MovieClip>(_movie, "audio"))
        volumes = std::make_unique<VolumeBars>(audio);
    wrapInTemplateModal(text("city_pause_header"), [this] { destroyScreen(); });
    UiEvents::playSound(motalAudio());
}

} // namespace ZOL
