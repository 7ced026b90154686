// Where a villager could look for things, how long he would be away, and what danger he would be in.
#pragma once

#include "city/portraits/VillagerModel.h"
#include "city/state/CityEvent.h"
#include "city/villagers/VillagerGear.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

#include <optional>

namespace ZOL {

// The villager is held by shared pointer and the city by raw pointer, so the city has to outlive
// this screen, while the villager stays valid for as long as the screen keeps him.
class ScavengerLocationScreen : public BaseScreen {
    SCREEN(ScavengerLocationScreen);

public:
    struct ScavengerLocationScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
    };
    using Params = ScavengerLocationScreenCreateParams;
    static std::shared_ptr<ScavengerLocationScreen> factory(City& city, const VillagerPtr& villager);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    // A VillagerCardScreen with such a child disposes its cards on every update and stops there,
    // which leaves the portraits to the screen on top.
    bool isFullScreen() const override { return true; }

private:
    enum class ScrollItemTypes { Location };

    // Dereferences `_city` unchecked, and that is null until it has been assigned, so nothing may
    // call this earlier.
    CityContext& context() const { return *_city->getContext(); }
    void listen(bool isOn);
    void _onVillagerDead(VillagerEvent& evt);
    void showStats();
    void showAssignment();
    void _populateLocations();
    void _renderLocationItem(const MovieClipPtr& clip, const ScavengeLocationDef& location);
    void _locationButtonClicked(const ScavengeLocationDef& location);

    City* _city = nullptr;
    VillagerPtr _villager;
    std::unique_ptr<VillagerModel> _model;
    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
    std::unique_ptr<VillagerGear> _gear;
    std::optional<HiddenHud> _hiddenHud;
};

} // namespace ZOL
