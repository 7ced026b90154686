// Slides in with what there is to say about one building. A touch beside it closes it.
#pragma once

#include "city/windows/CitySectionHeader.h"

namespace ZOL {

class BuildingInfoScreen : public BaseScreen {
    SCREEN(BuildingInfoScreen);

public:
    struct BuildingInfoCreateParams : ScreenCreationParams {
        CityUnitRef target;
        bool openAnimation = true;
        std::function<void()> openNext; // the window of the building that an arrow has selected
    };
    static std::shared_ptr<BuildingInfoScreen> factory(CityUnit& target, bool openAnimation,
                                                       std::function<void()> openNext);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { close(true); }
    void close(bool animated);

private:
    CityUnit* target() const { return params<BuildingInfoCreateParams>().target.get(); }
    bool _isUnitHouse() const;
    void _updateSubheader() const;
    void _onCloseButtonClick();

    std::unique_ptr<CitySectionHeader> _sectionHeader;
    bool _destroying = false; // it is on its way out
};

} // namespace ZOL
