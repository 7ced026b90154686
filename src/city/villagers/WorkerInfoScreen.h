// All about one villager: his story, level, rank, health, stats and gear, and what the player can do with him.
#pragma once

#include "city/portraits/VillagerScreenUtil.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/Tooltip.h"
#include "ui/widgets/ProgressBar.h"

namespace ZOL {

class WorkerInfoScreen : public BaseScreen {
    SCREEN(WorkerInfoScreen);

public:
    using onCloseCallback = std::function<void()>;
    struct WorkerInfoCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
        onCloseCallback closeCallback;   // in any case
        std::function<void()> onDismiss; // he has left, or died
    };
    static std::shared_ptr<WorkerInfoScreen> factory(City& city, const VillagerPtr& villager,
                                                     onCloseCallback closeCallback = {},
                                                     std::function<void()> onDismiss = {});

    bool isFullScreen() const override { return true; }
    void onBackPressed() override { destroyScreen(); }
};

} // namespace ZOL
