#include "ui/NotificationQueueScreen.h"

#include "client/Shell.h"
#include "platform/movie/Layout.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(NotificationQueueScreen);

using movie::MovieClip;

std::shared_ptr<NotificationQueueScreen> NotificationQueueScreen::factory() {
    return UIUtil::createScreen<NotificationQueueScreen>("UI/Popup.swf:NotificationManagerPopup");
}

NotificationQueueScreen* NotificationQueueScreen::getScreen() {
    return ScreenManager::instance()->getFirstScreen<NotificationQueueScreen>();
}

void NotificationQueueScreen::attachMovie(const MovieClipPtr& clip) {
    ScreenManager::instance()->hubScreen->addChild(clip);
}

void NotificationQueueScreen::_resetClip(const MovieClipPtr& clip) {
    clip->looping = false;
    clip->gotoAndStop(1);
    clip->setVisible(false);
    clip->mouseEnabled = false;
}

MovieClipPtr NotificationQueueScreen::makeClip(const char* name) {
    const auto clip = std::make_shared<MovieClip>(std::string("UI/Popup.swf:") + name);
    clip->name = name;
    _resetClip(clip);
    _movie->addChild(clip);
    return clip;
}

void NotificationQueueScreen::onMovieLoaded() {
    keepMovie("UI/Popup.swf");
    UIUtil::setUIVisible(_movie, "vignette", false);
    _movie->mouseEnabled = false;
    singleClip = makeClip("ScreenNotificationGrow");
    for (MovieClipPtr& clip : _clipPool) clip = makeClip("ScreenNotification");
}

movie::Point NotificationQueueScreen::screenSize() const {
    const movie::Layout* layout = _movie ? _movie->layout() : nullptr;
    return layout ? layout->localScreenSize() : movie::Point{};
}

movie::Point NotificationQueueScreen::getDefaultPos() const {
    const movie::Point size = screenSize();
    return {size.x * 0.5f, size.y * 0.4f};
}

void NotificationQueueScreen::keepOnScreen(const MovieClipPtr& clip) const {
    const movie::Rect bounds = clip->bounds(*_movie);
    const float right = screenSize().x;
    if (bounds.x < 0) clip->setX(clip->x() - bounds.x);
    if (bounds.xMax() > right) clip->setX(clip->x() - (bounds.xMax() - right));
}

void NotificationQueueScreen::addNotification(ScreenNotification notification, bool oneAtATime) {
    if (!oneAtATime && _intervalTime > 0) return;
    if (!oneAtATime) _intervalTime = kDefaultIntervalTime;
    if (!_movie) {
        Shell::onFatalError({.message = "Notification Screen movie is null. May have been destroyed elsewhere!"});
        return;
    }
    const auto isFree = [this](const MovieClipPtr& clip) {
        return std::ranges::none_of(_notifications, [&](const auto& other) { return other.movie == clip; });
    };
    const auto pooled = std::ranges::find_if(_clipPool, isFree);
    if (!oneAtATime && pooled == _clipPool.end()) return;
    const MovieClipPtr clip = notification.movie = oneAtATime ? singleClip : *pooled;

    const bool rests =
        oneAtATime && _singleNotif && clip->currentLabel() == movie::Name("idle") && clip->child("notification");
    if (!rests) clip->gotoAndStop(1);
    clip->setPosition(notification.pos.x, notification.pos.y);
    if (!oneAtATime) _movie->addChild(clip); // on top
    keepOnScreen(clip);
    clip->setColorTransform(movie::ColorTransform(notification.color));
    clip->setVisible(true);
    if (!oneAtATime)
        clip->gotoAndPlay(1);
    else if (!rests)
        clip->gotoAndPlay("Grow");
    UIUtil::setUIText(clip, clip->child("notification") ? "notification/txt" : "txt", notification.text);

    if (oneAtATime)
        _singleNotif = std::move(notification);
    else
        _notifications.push_back(std::move(notification));
}

void NotificationQueueScreen::onUpdate(float dt) {
    _intervalTime = std::max(0.0f, _intervalTime - dt);
    const auto move = [dt](ScreenNotification& notification) { // whether it lives on
        notification.lifetime -= dt;
        if (notification.lifetime <= 0) return false;
        notification.movie->setPosition(notification.movie->x() + notification.speed.x,
                                        notification.movie->y() + notification.speed.y);
        return true;
    };
    std::erase_if(_notifications, [&](ScreenNotification& notification) {
        const bool ends = !move(notification);
        if (ends) _resetClip(notification.movie);
        return ends;
    });
    if (!_singleNotif || move(*_singleNotif)) return;
    if (singleClip->isAtLastFrame())
        _singleNotif.reset();
    else if (!singleClip->isPlaying())
        singleClip->gotoAndPlay("shrink");
}

void NotificationQueueScreen::clearNotificationQueue() {
    for (const ScreenNotification& notification : _notifications) _resetClip(notification.movie);
    _notifications.clear();
}

void NotificationQueueScreen::clearOneAtATimeQueue() {
    if (singleClip) _resetClip(singleClip);
    _singleNotif.reset();
}

void NotificationQueueScreen::onDestroy() {
    clearNotificationQueue();
    clearOneAtATimeQueue();
}

} // namespace ZOL
