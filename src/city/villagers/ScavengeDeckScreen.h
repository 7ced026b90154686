// Who is out looking for things, and who could go.
#pragma once

#include "city/villagers/VillagerCardScreen.h"

namespace ZOL {

class ScavengeDeckScreen : public VillagerCardScreen {
    SCREEN(ScavengeDeckScreen);

public:
    struct ScavengeDeckScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
    };
    using Params = ScavengeDeckScreenCreateParams;
    static std::shared_ptr<ScavengeDeckScreen> factory(City& city);

    void onMovieLoaded() override;
    void onDestroy() override;
    bool isFullScreen() const override { return true; }

    void onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) override;
    void selectVillager(CityVillagerCard* card) override;

private:
    void _populateLists() override;
    void openWorkerInfo(const VillagerPtr& villager);
    void askFastComplete(const std::shared_ptr<ScavengeActivity>& trip);

    static VillagerFilter prevFilter; // that of the next one too
    MovieClipPtr _scavengingArea, _availableArea, _emptyStageClip, _scrollArea;
};

} // namespace ZOL
