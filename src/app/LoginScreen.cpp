#include "app/LoginScreen.h"

#include "app/Game.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(LoginScreen);

void LoginScreen::onMovieLoaded() {
    _movie->gotoAndStop("login");
    if (const auto title = find("title")) title->gotoAndPlay("animated");
    UIUtil::setUIVisible(_movie, "facebook_button", false);
    _play = UIUtil::createButton(_movie, "play_button", LocaleManager::text("login_play"), [this] { onPlayButton(); });
}

void LoginScreen::onPlayButton() {
    destroyScreen();
    Game::instance()->_login();
}

} // namespace ZOL
