// A building where one villager at a time trains: who is there, what he would learn, and the button to begin.
#pragma once

#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class TrainingScreen : public BaseScreen {
    SCREEN(TrainingScreen);

public:
    struct TrainingInfoCreateParams : ScreenCreationParams {
        City* city = nullptr;
        BuildingUnit* target = nullptr;
    };
    static std::shared_ptr<TrainingScreen> factory(City& city, BuildingUnit& target);

    BuildingUnit* targetUnit() const { return params<TrainingInfoCreateParams>().target; }
    void onBackPressed() override { destroyScreen(); }
};

} // namespace ZOL
