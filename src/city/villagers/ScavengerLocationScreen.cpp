#include "city/villagers/ScavengerLocationScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ScavengerLocationScreen);

std::shared_ptr<ScavengerLocationScreen> ScavengerLocationScreen::factory(City& city, const VillagerPtr& villager,
                                                                          onCloseCallback onClose) {
    const auto params = std::make_shared<ScavengerLocationScreenCreateParams>();
    params->city = &city;
    params->villager = villager;
    params->onClose = std::move(onClose);
    return UIUtil::createScreen<ScavengerLocationScreen>("UI/CS_ScavengeLocation.swf:CS_ScavengeLocation", true,
                                                         params);
}

} // namespace ZOL
