// Everybody who lives here, after those who wait at the gate. A tap on the dead, or the button of a chosen villager,
// shows him in the city.
#pragma once

#include "city/villagers/VillagerCardScreen.h"

namespace ZOL {

class VillagerPanel : public VillagerCardScreen {
    SCREEN(VillagerPanel);

public:
    using VillagerSelectedCallback = std::function<void(const VillagerPtr& villager)>;
    using VillagerPanelCloseCallback = std::function<void()>;
    struct VillagerPanelCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerSelectedCallback onVillagerSelected; // after the panel has closed
        VillagerPanelCloseCallback onPanelClosed;    // in any case, before
    };
    using Params = VillagerPanelCreateParams;
    static std::shared_ptr<VillagerPanel> factory(City& city, VillagerSelectedCallback onVillagerSelected = {},
                                                  VillagerPanelCloseCallback onPanelClosed = {});

    void onMovieLoaded() override;
    void onDestroy() override;
    bool isFullScreen() const override { return true; }

    void onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) override;
    void selectVillager(CityVillagerCard* card) override;

private:
    void _populateLists() override;
    void _setFilter(VillagerFilter filter);
    void leaveFor(VillagerPtr villager);

    static VillagerFilter prevFilter; // that of the next panel too
    MovieClipPtr _villagerArea;
};

} // namespace ZOL
