// The player's battle vehicle has risen: his hall and his towers are stronger now. A tap goes on, after a moment.
#pragma once

#include "ui/BaseScreen.h"
#include "ui/PopupScreen.h"
#include "ui/widgets/UIFlexLayout.h"

namespace ZOL {

class TowerUpgradeScreen : public BaseScreen, public IPopup {
    SCREEN(TowerUpgradeScreen);

public:
    struct CreationParams : ScreenCreationParams {
        std::int32_t from = 0, to = 0; // levels, counted from 0

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;

    static std::shared_ptr<TowerUpgradeScreen> factory(std::int32_t from, std::int32_t to);

    void onMovieLoaded() override;
    void onUpdate(float dt) override { _screenDelay -= dt; }
    void onBackPressed() override { onClickScreen(); }
    void onDestroy() override;
    bool isModalScreen() const override { return true; }

private:
    void setPromotionText();
    void populateVehicleLevelUp(const char* side, const char* unit, const char* header, const char* portrait);
    void onClickScreen();

    UIFlexLayout _promotion;
    float _screenDelay = 2; // s
};

} // namespace ZOL
