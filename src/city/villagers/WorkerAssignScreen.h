// Who works in a building, and who could. A full workshop gives one of its workers for the new one; who is to be
// healed, to train or to take things apart is asked first what it costs.
#pragma once

#include "city/villagers/VillagerCardScreen.h"

namespace ZOL {

class WorkerAssignScreen : public VillagerCardScreen {
    SCREEN(WorkerAssignScreen);

public:
    using changeBuildingMethod = std::function<void(BuildingUnit& building)>;
    struct WorkerAssignCreateParams : ScreenCreationParams {
        City* city = nullptr;
        BuildingUnit* target = nullptr;
        changeBuildingMethod nextBuilding; // opens this screen for another building; this one has closed then
    };
    using Params = WorkerAssignCreateParams;
    static std::shared_ptr<WorkerAssignScreen> factory(City& city, BuildingUnit& target,
                                                       changeBuildingMethod nextBuilding = {});

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

    void onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) override;
    void selectVillager(CityVillagerCard* card) override;

private:
    enum class BuildingType { Generating, Healing, Training, Recycling, Invalid };
    struct Kind; // of building: what a villager does there

    static const Kind& kindOf(const CityUnitDef& building);
    VillagerFilter& filter() const; // of all buildings of the kind
    void showHeader();
    void placeSelectedArea();
    void _populateLists() override;
    bool isWorkerHere(const Villager& villager) const { return villager.unit == targetUnit->unitGUID; }
    bool isWanted(const Villager& villager) const;
    std::vector<BuildingUnit*> buildingsAlike() const; // this one too
    void changeBuildingButton(bool next);
    void use(const VillagerPtr& villager);
    void confirmTask(const VillagerPtr& villager);
    void setReplaceState(const VillagerPtr& villager);
    void clearReplaceState();
    void replace(const VillagerPtr& worker);

    const Kind* _kind = nullptr;
    std::unique_ptr<Button> _previous, _next;
    MovieClipPtr _assignedArea, _availableArea;
    MovieClipPtr _selectedArea; // where the new one waits for the place of another
    VillagerPtr _replacing;     // he
    std::unique_ptr<CityVillagerCard> _replacingCard;
};

} // namespace ZOL
