#include "city/villagers/VillagerNotification.h"

#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

VillagerNotification::VillagerNotification(const std::shared_ptr<movie::MovieClip>& parent, const VillagerPtr& villager,
                                           float lifetime)
    : BaseNotification(parent,
                       villager->canTrain() ? "UI/CityScreen.swf:WorkerNotification2"
                                            : "UI/CityScreen.swf:WorkerNotification1",
                       lifetime) {
    UIUtil::setUIText(_movieClip, "notification_container/title_text",
                      LocaleManager::text("worker_level_up_notification",
                                          {{"level", std::to_string(villager->level + 1)}, {"name", villager->name}}));
    UIUtil::setUIText(_movieClip, "notification_container/message_text",
                      LocaleManager::text(villager->canTrain() ? "villager_training_desc" : "worker_level_up_desc"));
}

} // namespace ZOL
