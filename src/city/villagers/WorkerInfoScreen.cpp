#include "city/villagers/WorkerInfoScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(WorkerInfoScreen);

std::shared_ptr<WorkerInfoScreen> WorkerInfoScreen::factory(City& city, const VillagerPtr& villager,
                                                            onCloseCallback closeCallback,
                                                            std::function<void()> onDismiss) {
    const auto params = std::make_shared<WorkerInfoCreateParams>();
    params->city = &city;
    params->villager = villager;
    params->closeCallback = std::move(closeCallback);
    params->onDismiss = std::move(onDismiss);
    return UIUtil::createScreen<WorkerInfoScreen>("UI/ModalWorker.swf:WorkerModal", true, params);
}

} // namespace ZOL
