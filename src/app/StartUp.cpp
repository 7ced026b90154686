#include "app/StartUp.h"

#include "app/LoadingScreen.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "net/UserManager.h"
#include "platform/engine/Files.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/ScreenManager.h"

namespace ZOL::StartUp {

void connectLayers() {
    movie::MovieLibrary& movies = movie::MovieLibrary::shared();
    movies.localise = [](const std::string& key) { return Shell::get().text(key); };
    movies.readPackaged = [](const std::string& uri) -> std::optional<std::string> {
        const std::string path = engine::Files::dataFolder() + "/resources/" + uri;
        if (!engine::Files::exists(path)) return std::nullopt;
        return std::string(textOf(engine::Files::read(path)));
    };
}

void openFirstScreen() {
    UserManager::instance()->postInit();
    if (LoadingScreen* loading = ScreenManager::instance()->getFirstScreen<LoadingScreen>()) loading->destroyScreen();
}

} // namespace ZOL::StartUp
