#include "city/screen/CityNews.h"

#include "city/state/CityDefs.h"
#include "city/windows/CityWindows.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

CityNews::CityNews(MovieClipPtr banner) : _notification(std::move(banner)) {
    if (!_notification) return;
    _notification->setVisible(false);
    _notification->add("mouseDown", {this, &CityNews::_onNotificationPressed});
}

CityNews::~CityNews() {
    if (_notification) _notification->detach();
}

bool CityNews::_isNotificationTypeQueued(const CityNotificationDef* def) const {
    return std::ranges::any_of(_notifications, [def](const auto& other) { return other.notificationInfo == def; });
}

void CityNews::_queueNotification(const std::string& id, const ObjectRef& context, std::function<bool()> isSettled) {
    const CityDefs& defs = cityDefs();
    const CityNotificationDef* def = defs.getNotificationDef(id);
    if (!def) return;
    if (!def->poolingNotification.empty()) {
        const CityNotificationDef* common = defs.getNotificationDef(def->poolingNotification);
        if (!common || _isNotificationTypeQueued(common)) return;
        if (_isNotificationTypeQueued(def)) {
            if (_notifications.front().notificationInfo == def)
                _notificationTime = 0; // the next one has its whole time
            std::erase_if(_notifications, [def](const auto& other) { return other.notificationInfo == def; });
            def = common;
        }
    }
    _notifications.push_back({def, context, std::move(isSettled)});
}

// ---- every frame

void CityNews::update(float dt) {
    if (!_notification || _notifications.empty()) return;
    const auto isSettled = [](const Notification& news) { return news.isSettled && news.isSettled(); };
    if (isSettled(_notifications.front())) _notificationTime = 0;
    std::erase_if(_notifications, isSettled);
    if (_notificationTime <= 0) return showFirst();
    const float left = std::max(_notificationTime - dt, 0.0f),
                stay = float(_notifications.front().notificationInfo->duration);
    const float hidden =
        std::max({(left - stay - kNotifSlideTime) / kNotifSlideTime, 1 - left / kNotifSlideTime, 0.0f});
    _notification->setX(hidden * outside());
    _notificationTime = left;
    if (left > 0) return;
    _notifications.pop_front();
    showFirst();
}

void CityNews::showFirst() {
    if (_notifications.empty()) return _notification->setVisible(false);
    const auto& [info, context, isSettled] = _notifications.front();
    _notificationTime = float(info->duration) + 2 * kNotifSlideTime;
    _notification->setVisible(true);
    ScreenManager::instance()->hubScreen->addChild(_notification); // over the city's other parts
    UIUtil::setUIText(_notification, "t_message", LocaleManager::text(info->message, context.get()));
    CityWindows::showSharedIcon(UIUtil::findUIElem<movie::MovieClip>(_notification, "icon_anchor"), info->icon);
    _notification->setX(outside());
}

// Beyond the screen's edge, which on a wide one lies left of the design.
float CityNews::outside() const {
    const auto layer = _notification->parent();
    return (layer ? layer->globalToLocal({0, 0}).x : 0) - _notification->width();
}

void CityNews::show(bool isShown) {
    if (_notification) _notification->setVisible(isShown && _notificationTime > 0);
}

void CityNews::_onNotificationPressed() {
    constexpr float kSoon = 0.001f;
    if (_notifications.empty()) return;
    if (!CityWindows::showWay(_notifications.front().notificationInfo->tutorialID)) _notificationTime = kSoon;
}

} // namespace ZOL
