// What a villager went through outside: one scene for each thing that happened, with a log beside it, and in the end
// what he has brought home.
#pragma once

#include "city/portraits/VillagerScreenUtil.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class ScavengeCollectScreen : public BaseScreen {
    SCREEN(ScavengeCollectScreen);

public:
    struct ScavengeCollectScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
    };
    static std::shared_ptr<ScavengeCollectScreen> factory(City& city, const VillagerPtr& villager);

    void onBackPressed() override { destroyScreen(); }
};

} // namespace ZOL
