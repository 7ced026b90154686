// Where one villager could look for things, how long he would be away, and what danger he would be in.
#pragma once

#include "city/portraits/VillagerScreenUtil.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class ScavengerLocationScreen : public BaseScreen {
    SCREEN(ScavengerLocationScreen);

public:
    using onCloseCallback = std::function<void()>;
    struct ScavengerLocationScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
        onCloseCallback onClose;
    };
    static std::shared_ptr<ScavengerLocationScreen> factory(City& city, const VillagerPtr& villager,
                                                            onCloseCallback onClose = {});

    bool isFullScreen() const override { return true; }
    void onBackPressed() override { destroyScreen(); }
};

} // namespace ZOL
