#include "app/Game.h"
#include "app/joints/Joints.h"
#include "client/Shell.h"
#include "core/Strings.h"
#include "hub/HubScreen.h"
#include "hub/SettingsScreen.h"
#include "platform/engine/Files.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/IconAnimator.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"

namespace ZOL::Joints {

namespace {

void fillMovies() {
    movie::MovieLibrary& movies = movie::MovieLibrary::shared();
    // Movies write their keys in any case.
    movies.localise = [](const std::string& key) { return LocaleManager::text(Strings::toLower(Strings::trim(key))); };
    movies.readPackaged = [](const std::string& uri) -> std::optional<std::string> {
        const std::string path = engine::Files::dataFolder() + "/resources/" + uri;
        if (!engine::Files::exists(path)) return std::nullopt;
        return std::string(textOf(engine::Files::read(path)));
    };
}

} // namespace

void fillScreens() {
    fillMovies();
    Game::updateModes.add([](float) { PopupManager::instance()->update(); });
    Shell::text = [](const std::string& key) { return LocaleManager::text(key); };
    MainHudTopWrapper::makeSettings = [] { return SettingsScreen::factory(); };
    MainHudTopWrapper::moveIcons = [](float dt) { IconAnimator::instance()->update2DIconMovement(dt); };
    ScreenManager::hubMode = []() -> std::optional<std::string> {
        const HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>();
        if (!hub) return {};
        switch (hub->currentTab()) {
        case HubScreen::State_Combat: return "ca";
        case HubScreen::State_Village: return "cs";
        case HubScreen::State_Shoot: return "sh";
        default: return "";
        }
    };
}

} // namespace ZOL::Joints
