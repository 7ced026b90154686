#include "city/villagers/VillagerReviveScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(VillagerReviveScreen);

std::shared_ptr<VillagerReviveScreen> VillagerReviveScreen::factory(City& city, const VillagerPtr& villager) {
    const auto params = std::make_shared<VillagerReviveScreenParams>();
    params->city = &city;
    params->villager = villager;
    return UIUtil::createScreen<VillagerReviveScreen>("UI/Modal_CurrencyConfirm.swf:Modal_CurrencyConfirm", true,
                                                      params);
}

} // namespace ZOL
