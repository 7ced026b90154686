#include "city/villagers/VillagerNotification.h"

#include "city/state/CityDefs.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

VillagerNotification::VillagerNotification(const std::shared_ptr<MovieClip>& parent, const VillagerPtr& villager,
                                           float lifetime)
    : _movieClip(std::make_shared<MovieClip>(villager->canTrain() ? "UI/CityScreen.swf:WorkerNotification2"
                                                                  : "UI/CityScreen.swf:WorkerNotification1")),
      _lifetime(lifetime > 0 ? lifetime : CityDefs::instance()->levelUpNotificationDuration) {
    _movieClip->mouseEnabled = false;
    parent->addChild(_movieClip);
    UIUtil::setUIText(_movieClip, "notification_container/title_text",
                      LocaleManager::text("worker_level_up_notification",
                                          {{"level", std::to_string(villager->level + 1)}, {"name", villager->name}}));
    UIUtil::setUIText(_movieClip, "notification_container/message_text",
                      LocaleManager::text(villager->canTrain() ? "villager_training_desc" : "worker_level_up_desc"));
    _movieClip->gotoAndPlay("open");
}

bool VillagerNotification::update(float dt) {
    if (_isClosing) return _movieClip->isPlaying();
    if ((_lifetime -= dt) > 0) return true;
    _isClosing = true;
    _movieClip->gotoAndPlay("close");
    return true;
}

} // namespace ZOL
