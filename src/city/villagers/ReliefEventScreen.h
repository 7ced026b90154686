// Others ask for help: what they need, what the city has of it, and what it gets in return.
#pragma once

#include "city/activities/ReliefActivity.h"
#include "city/scene/City.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class ReliefEventScreen : public BaseScreen {
    SCREEN(ReliefEventScreen);

public:
    struct ReliefEventScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
        std::shared_ptr<ReliefActivity> activity;
    };
    static std::shared_ptr<ReliefEventScreen> factory(City& city, const std::shared_ptr<ReliefActivity>& activity);

    bool isFullScreen() const override { return true; }
    void onBackPressed() override { destroyScreen(); }
};

} // namespace ZOL
