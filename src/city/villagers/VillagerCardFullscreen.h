// Presents villagers whom the player has just got, one after the other.
#pragma once

#include "city/portraits/VillagerScreenUtil.h"
#include "ui/BaseScreen.h"

#include <deque>

namespace ZOL {

class VillagerCardFullscreen : public BaseScreen {
    SCREEN(VillagerCardFullscreen);

public:
    using onCloseCallback = std::function<void()>;
    struct VillagerFullscreenCreationParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
        onCloseCallback onClose;
    };
    static std::shared_ptr<VillagerCardFullscreen> factory(City& city, const VillagerPtr& villager,
                                                           onCloseCallback onClose = {});

    void queueVillager(const VillagerPtr& villager) { _queue.push_back(villager); } // after the others
    bool isModalScreen() const override { return true; }

private:
    std::deque<VillagerPtr> _queue;
};

} // namespace ZOL
