#include "app/LoadingScreen.h"

#include "content/BulkLoader.h"
#include "core/Culture.h"
#include "platform/engine/Device.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(LoadingScreen);

void LoadingScreen::onMovieLoaded() {
    UIUtil::setUIVisible(_movie, "bg", false);
    UIUtil::setUIVisible(_movie, "zombie", false);
    _backgroundAsset = HubKavelBackground::factory(HubKavelBackground::kBackgroundAssetPath_Loading);
    _progressBar = find("progress_bar");
    engine::Device::keepScreenOn(true);
}

void LoadingScreen::onDestroy() {
    _backgroundAsset.reset();
    engine::Device::keepScreenOn(false);
}

void LoadingScreen::onUpdate(float) {
    const auto data = ClientCore::BulkLoader::getLoader("data"), assets = ClientCore::BulkLoader::getLoader("assets");
    const auto progressOf = [](const auto& loader) { return loader->isFinished() ? 1 : loader->weightPercent(); };
    float progress = UserManager::user && UserManager::user->serverObj ? 1 : 0.2f;
    if (data) progress = progressOf(data);
    if (assets) progress = progressOf(assets);

    const auto counts = [](const auto& loader) {
        return std::to_string(loader->itemsLoaded()) + '/' + std::to_string(loader->totalNumberOfItems());
    };
    const std::string dataText = LocaleManager::text("loading_data"),
                      assetsText = LocaleManager::text("loading_assets") + ": ";
    std::string text;
    if (data && (!assets || !assets->isRunning()))
        text = data->totalNumberOfItems() < 1 ? dataText : dataText + ": " + counts(data);
    else if (!data && !assets)
        text = LocaleManager::text("loading_connect");
    else if (assets->isFinished())
        text = assetsText + Culture::percent(1, 0);
    else if (assets->isRunning())
        text = assetsText + counts(assets);
    if (!text.empty()) UIUtil::setUIText(_movie, "textfields/text_low", text);
    UIUtil::setProgressBar(_progressBar, progress);
}

} // namespace ZOL
