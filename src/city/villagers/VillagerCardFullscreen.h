// Presents villagers whom the player has just got, one after the other.
#pragma once

#include "city/portraits/VillagerModel.h"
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
    using Params = VillagerFullscreenCreationParams;
    static std::shared_ptr<VillagerCardFullscreen> factory(City& city, const VillagerPtr& villager,
                                                           onCloseCallback onClose = {});

    void queueVillager(const VillagerPtr& villager) { _queue.push_back(villager); } // after the others

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override { onContentClick(); }
    bool isModalScreen() const override { return true; }

private:
    void initVillager(const Villager& villager);
    void cleanupVillager();
    void onContentClick();

    MovieClipPtr _contentClip;
    std::deque<VillagerPtr> _queue;
    std::unique_ptr<VillagerModel> _model;
    engine::Ref<VillagerUnit> _createdUnit; // for somebody who hasn't come to the city yet
};

} // namespace ZOL
