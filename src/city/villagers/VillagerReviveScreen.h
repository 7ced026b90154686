// Asks whether a dead villager shall be brought back, and for what price.
#pragma once

#include "city/scene/City.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class VillagerGenActivity;

class VillagerReviveScreen : public TemplateModalScreen {
    SCREEN(VillagerReviveScreen);

public:
    struct VillagerReviveScreenParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
    };
    using Params = VillagerReviveScreenParams;
    static std::shared_ptr<VillagerReviveScreen> factory(City& city, const VillagerPtr& villager);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    City& city() const { return *params<VillagerReviveScreenParams>().city; }
    void onRevivePressed();
    void onRejectPressed();

    VillagerPtr _villager;
    std::shared_ptr<VillagerGenActivity> _genActivity; // the gate's, where he may have died
    std::unique_ptr<Button> _reviveButton, _rejectButton;
    float reviveInputDelayTimer = 0; // s until the buttons work: the finger may still be on its way to something else
};

} // namespace ZOL
