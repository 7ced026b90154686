#include "city/villagers/CityFindComponentScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CityFindComponentScreen);

std::shared_ptr<CityFindComponentScreen> CityFindComponentScreen::factory(City& city, const VillagerPtr& villager,
                                                                          Mode mode) {
    const auto params = std::make_shared<CityFindCreationParams>();
    params->city = &city;
    params->villager = villager;
    params->mode = mode;
    return UIUtil::createScreen<CityFindComponentScreen>(
        "UI/Global_CardModal_FindComponent.swf:Global_CardModal_FindComponent", true, params);
}

} // namespace ZOL
