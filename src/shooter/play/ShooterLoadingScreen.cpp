#include "shooter/play/ShooterLoadingScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ShooterLoadingScreen);

std::shared_ptr<ShooterLoadingScreen> ShooterLoadingScreen::factory() {
    const auto screen = UIUtil::createScreen<ShooterLoadingScreen>("UI/SH_LoadingScreen.swf:SH_LoadingScreen");
    screen->setLoadProgress(0);
    screen->setLoadText("Initializing");
    return screen;
}

void ShooterLoadingScreen::onMovieLoaded() {
    progress_bar = find("progress_bar");
    setHintText("");
}

void ShooterLoadingScreen::setLoadProgress(float percentage) { UIUtil::setProgressBar(progress_bar, percentage); }
void ShooterLoadingScreen::setLoadText(const std::string& loadText) {
    UIUtil::setUIText(_movie, "textfields/text_high", loadText);
}
void ShooterLoadingScreen::setHintText(const std::string& hintText) {
    UIUtil::setUIText(_movie, "textfields/text_low", hintText);
}

} // namespace ZOL
