#include "city/villagers/ScavengeCollectScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ScavengeCollectScreen);

std::shared_ptr<ScavengeCollectScreen> ScavengeCollectScreen::factory(City& city, const VillagerPtr& villager) {
    const auto params = std::make_shared<ScavengeCollectScreenCreateParams>();
    params->city = &city;
    params->villager = villager;
    return UIUtil::createScreen<ScavengeCollectScreen>("UI/CS_ScavengeEncounters.swf:CS_ScavengeEncounter", true,
                                                       params);
}

} // namespace ZOL
