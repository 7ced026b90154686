// A building where one villager at a time trains: who is there, what he would be after it, and the button to begin.
#pragma once

#include "city/activities/VillagerTasks.h"
#include "city/villagers/CityWorkerHeader.h"
#include "city/windows/CitySectionHeader.h"
#include "core/Listeners.h"

namespace ZOL {

class TrainingScreen : public BaseScreen {
    SCREEN(TrainingScreen);

public:
    struct TrainingInfoCreateParams : ScreenCreationParams {
        City* city = nullptr;
        BuildingUnit* target = nullptr;
        std::function<void()> openNext; // the window of the building that an arrow has selected
    };
    using Params = TrainingInfoCreateParams;
    static std::shared_ptr<TrainingScreen> factory(City& city, BuildingUnit& target,
                                                   std::function<void()> openNext = {});

    BuildingUnit* targetUnit() const { return _target.get(); }

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override { destroyScreen(); }

private:
    void chooseStudent();
    VillagerPtr student() const; // who is in the building, or null
    void _populateStats(const VillagerPtr& villager);
    void _updateProgressBar();
    void _onTrainingCommenced();

    City* _city = nullptr;
    engine::Ref<BuildingUnit> _target;
    std::shared_ptr<TrainingActivity> _activity;
    std::unique_ptr<CitySectionHeader> _sectionHeader;
    std::shared_ptr<CityWorkerHeader> _dragTarget;
    std::unique_ptr<Button> _upgradeButton;
    VillagerPtr _shown; // whose stats stand there
    Listeners<>::Key _worldInteract{};
};

} // namespace ZOL
