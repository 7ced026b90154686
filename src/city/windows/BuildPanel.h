// All that can be built in the city, with prices; what can't be built yet says why. A new kind of building is unlocked
// with a first tap.
#pragma once

#include "city/defs/CityUnitDef.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class BuildPanel : public BaseScreen {
    SCREEN(BuildPanel);

public:
    using BuildingSelectedCallback = std::function<void(const CityUnitDef& unitDef)>;
    using BuildingPanelCloseCallback = std::function<void()>;
    struct BuildPanelCreateParams : ScreenCreationParams {
        std::function<bool(const CityUnitDef& unitDef)> hasRoom; // whether the ground has a place for one more
        BuildingSelectedCallback onBuildingSelected;             // before the panel closes
        BuildingPanelCloseCallback onBuildingClosed;             // in any case
    };
    static std::shared_ptr<BuildPanel> factory(std::function<bool(const CityUnitDef& unitDef)> hasRoom,
                                               BuildingSelectedCallback onBuildingSelected,
                                               BuildingPanelCloseCallback onBuildingClosed);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;

private:
    static constexpr float kBotScrollAreaPadding = 200, kItemGap = 15;

    struct BuildingDefItem {
        const CityUnitDef* unitDef;
        MovieClipPtr clip;
        std::shared_ptr<Button> buyButton; // shows the price; the whole entry takes the tap
        bool hasRoom = true, canBuild = false;

        void update();
    };

    void _populateBuildingList();
    void _selectItem(BuildingDefItem& item);
    void onMouseDown();
    void onMouseMove();
    void onMouseUp();

    MovieClipPtr _scrollClip;
    std::unique_ptr<ScrollArea> _scrollArea;
    std::unique_ptr<Button> _closeBtn;
    std::vector<BuildingDefItem> _buildingDefs; // as shown
    BuildingDefItem* _pressedItem = nullptr;    // where the finger went down
    std::weak_ptr<movie::EventDispatcher> _pressedOn;
    float _scrollMouseStartPos = 0;
    bool _scrolled = false; // too far for a tap
};

} // namespace ZOL
