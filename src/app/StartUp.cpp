#include "app/StartUp.h"

#include "app/HubScreen.h"
#include "app/LoadingScreen.h"
#include "battle/sim/BattleUtils.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Strings.h"
#include "defs/BattleDefs.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "net/UserManager.h"
#include "platform/engine/Files.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL::StartUp {

void connectLayers() {
    movie::MovieLibrary& movies = movie::MovieLibrary::shared();
    // Movies write their keys in any case.
    movies.localise = [](const std::string& key) { return LocaleManager::text(Strings::toLower(Strings::trim(key))); };
    Shell::get().text = [](const std::string& key) { return LocaleManager::text(key); };
    movies.readPackaged = [](const std::string& uri) -> std::optional<std::string> {
        const std::string path = engine::Files::dataFolder() + "/resources/" + uri;
        if (!engine::Files::exists(path)) return std::nullopt;
        return std::string(textOf(engine::Files::read(path)));
    };

    LoadProxy::readers.prepare = [](ZOLCore::DataSet& data) {
        ZOLBattle::BattleUtils::registerBattleTriggers(*data.battleDefs);
        ZOLBattle::BattleUtils::registerUnitModules(*data.unitDefs);
    };
    LoadProxy::readers.decode["locales"] = [](const ObjectRef& texts) { LocaleManager::instance()->init(texts); };
    PopupManager::mayShow = [] { return ScreenManager::instance()->getFirstScreen<HubScreen>() != nullptr; };
}

void openFirstScreen() {
    UserManager::instance()->postInit();
    if (LoadingScreen* loading = ScreenManager::instance()->getFirstScreen<LoadingScreen>()) loading->destroyScreen();
    const auto params = std::make_shared<HubScreen::HubScreenCreateParams>();
    const std::string last = engine::Preferences::getText("gameLaunch");
    params->initState = last == "cs"   ? HubScreen::State_Village
                        : last == "sh" ? HubScreen::State_Shoot
                                       : HubScreen::State_Combat;
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen", true, params));
}

} // namespace ZOL::StartUp
