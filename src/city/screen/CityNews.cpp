#include "city/screen/CityNews.h"

#include "city/state/CityDefs.h"
#include "quests/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

CityNews::CityNews(MovieClipPtr banner) : _banner(std::move(banner)) {
    if (!_banner) return;
    _banner->setVisible(false);
    _banner->add("mouseDown", {this, &CityNews::onPressed});
}

CityNews::~CityNews() {
    if (_banner) _banner->detach();
}

bool CityNews::isQueued(const CityNotificationDef* def) const {
    return std::ranges::any_of(_notifications, [def](const auto& other) { return other.notificationInfo == def; });
}

void CityNews::queue(const std::string& id, const ObjectRef& context) {
    const CityDefs& defs = *CityDefs::instance();
    const CityNotificationDef* def = defs.getNotificationDef(id);
    if (!def) return;
    if (!def->poolingNotification.empty()) {
        const CityNotificationDef* common = defs.getNotificationDef(def->poolingNotification);
        if (!common || isQueued(common)) return;
        if (isQueued(def)) {
            if (_notifications.front().notificationInfo == def)
                _notificationTime = 0; // the next one has its whole time
            std::erase_if(_notifications, [def](const auto& other) { return other.notificationInfo == def; });
            def = common;
        }
    }
    _notifications.push_back({def, context});
}

// ---- every frame

void CityNews::update(float dt) {
    if (!_banner || _notifications.empty()) return;
    if (_notificationTime <= 0) return showFirst();
    const float left = std::max(_notificationTime - dt, 0.0f),
                stay = float(_notifications.front().notificationInfo->duration);
    const float hidden =
        std::max({(left - stay - kNotifSlideTime) / kNotifSlideTime, 1 - left / kNotifSlideTime, 0.0f});
    _banner->setX(-hidden * _banner->width());
    _notificationTime = left;
    if (left > 0) return;
    _notifications.pop_front();
    if (_notifications.empty())
        _banner->setVisible(false);
    else
        showFirst();
}

void CityNews::showFirst() {
    const auto& [info, context] = _notifications.front();
    _notificationTime = float(info->duration) + 2 * kNotifSlideTime;
    _banner->setVisible(true);
    ScreenManager::instance()->hubScreen->addChild(_banner); // over the city's other parts
    UIUtil::setUIText(_banner, "t_message", LocaleManager::text(info->message, context.get()));
    _banner->setX(-_banner->width());
}

void CityNews::show(bool isShown) {
    if (_banner) _banner->setVisible(isShown && _notificationTime > 0);
}

void CityNews::onPressed() {
    constexpr float kSoon = 0.001f;
    if (_notifications.empty()) return;
    const std::string& tutorial = _notifications.front().notificationInfo->tutorialID;
    if (tutorial.empty())
        _notificationTime = kSoon;
    else
        TutorialManager::instance()->startTutorial(tutorial, true);
}

} // namespace ZOL
