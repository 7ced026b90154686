#include "city/villagers/ReliefEventScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ReliefEventScreen);

std::shared_ptr<ReliefEventScreen> ReliefEventScreen::factory(City& city,
                                                              const std::shared_ptr<ReliefActivity>& activity) {
    const auto params = std::make_shared<ReliefEventScreenCreateParams>();
    params->city = &city;
    params->activity = activity;
    return UIUtil::createScreen<ReliefEventScreen>("UI/CS_ReliefEvent.swf:ReliefEvent", true, params);
}

} // namespace ZOL
