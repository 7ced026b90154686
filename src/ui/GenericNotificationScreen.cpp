#include "ui/GenericNotificationScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(GenericNotificationScreen);

DESCRIBE(GenericNotificationScreen::GenericNotificationCreationParams, FIELD(title), FIELD(message), FIELD(hasMessage),
         FIELD(holdTime));

namespace {

constexpr int kOpened = 9, kClosed = 19; // frames of the movie

} // namespace

std::shared_ptr<GenericNotificationScreen> GenericNotificationScreen::factoryTitleOnly(const std::string& title,
                                                                                       float customHoldTime) {
    return UIUtil::createScreen<GenericNotificationScreen>("UI/Popup.swf:GenericNotification01", false,
                                                           {.title = title, .holdTime = customHoldTime});
}

std::shared_ptr<GenericNotificationScreen> GenericNotificationScreen::factoryTitleMessage(const std::string& title,
                                                                                          const std::string& message,
                                                                                          float customHoldTime) {
    return UIUtil::createScreen<GenericNotificationScreen>(
        "UI/Popup.swf:GenericNotification02", false,
        {.title = title, .message = message, .hasMessage = true, .holdTime = customHoldTime});
}

void GenericNotificationScreen::onMovieLoaded() {
    const auto& p = params<GenericNotificationCreationParams>();
    _movie->addFrameScript(kOpened, movie::Listener(life(), [this] { setState(State::HOLD); }));
    _movie->addFrameScript(kClosed, movie::Listener(life(), [this] {
                               if (destroyed()) return;
                               showScreen(false);
                               destroyOnUpdate = true;
                           }));
    UIUtil::setUIText(_movie, "notification_container/title_text", p.title);
    if (p.hasMessage) UIUtil::setUIText(_movie, "notification_container/message_text", p.message);
    setState(State::OPEN);
}

void GenericNotificationScreen::setState(State state) {
    if (state == _state) return;
    _state = state;
    switch (state) {
    case State::INIT: _movie->gotoAndStop("init"); break;
    case State::OPEN: _movie->gotoAndPlay("open"); break;
    case State::HOLD:
        _movie->gotoAndStop("close");
        _holdCountdown = params<GenericNotificationCreationParams>().holdTime;
        break;
    case State::CLOSE: _movie->gotoAndPlay("close"); break;
    case State::INVALID: break;
    }
}

void GenericNotificationScreen::onUpdate(float dt) {
    if (_state == State::HOLD && (_holdCountdown -= dt) < 0) setState(State::CLOSE);
}

} // namespace ZOL
