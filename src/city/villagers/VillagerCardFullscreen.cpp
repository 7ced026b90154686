#include "city/villagers/VillagerCardFullscreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(VillagerCardFullscreen);

std::shared_ptr<VillagerCardFullscreen> VillagerCardFullscreen::factory(City& city, const VillagerPtr& villager,
                                                                        onCloseCallback onClose) {
    const auto params = std::make_shared<VillagerFullscreenCreationParams>();
    params->city = &city;
    params->villager = villager;
    params->onClose = std::move(onClose);
    return UIUtil::createScreen<VillagerCardFullscreen>("UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen", false,
                                                        params);
}

} // namespace ZOL
