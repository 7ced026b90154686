// Asks whether a dead villager shall be brought back, and for what price.
#pragma once

#include "city/activities/VillagerGenActivity.h"
#include "city/scene/City.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class VillagerReviveScreen : public TemplateModalScreen {
    SCREEN(VillagerReviveScreen);

public:
    struct VillagerReviveScreenParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
    };
    static std::shared_ptr<VillagerReviveScreen> factory(City& city, const VillagerPtr& villager);
};

} // namespace ZOL
