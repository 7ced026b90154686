#include "city/villagers/TrainingScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(TrainingScreen);

std::shared_ptr<TrainingScreen> TrainingScreen::factory(City& city, BuildingUnit& target) {
    const auto params = std::make_shared<TrainingInfoCreateParams>();
    params->city = &city;
    params->target = &target;
    return UIUtil::createScreen<TrainingScreen>("UI/TrainingScreen.swf:TrainingScreen", true, params);
}

} // namespace ZOL
