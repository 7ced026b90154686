#include "city/villagers/BaseNotification.h"

#include "city/state/CityDefs.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

BaseNotification::BaseNotification(const std::shared_ptr<MovieClip>& parent, const char* symbol, float lifetime)
    : _movieClip(std::make_shared<MovieClip>(symbol)),
      _lifetime(lifetime > 0 ? lifetime : cityDefs().levelUpNotificationDuration) {
    _movieClip->mouseEnabled = false;
    parent->addChild(_movieClip);
    _movieClip->gotoAndPlay("open");
}

bool BaseNotification::update(float dt) {
    if (_movieClip->isPlaying()) return true; // its time begins when it is open
    if (_isClosing) return false;
    if ((_lifetime -= dt) > 0) return true;
    _isClosing = true;
    _movieClip->gotoAndPlay("close");
    return true;
}

CityNotification::CityNotification(const std::shared_ptr<MovieClip>& parent, int level, float lifetime)
    : BaseNotification(parent, "UI/CityScreen.swf:CityNotification01", lifetime) {
    UIUtil::setUIText(_movieClip, "notification_container/title_text",
                      LocaleManager::text("user_level_up_notification", {{"level", level}}));
}

} // namespace ZOL
