// The places of those who work in a building: who is there, places that are free, and those that a higher rank of the
// building opens. With a clip for details, a tap on somebody shows all about him there.
//     _header = std::make_shared<CityWorkerHeader>(clip, *this, city, building, nullptr);
//     _header->updateUI();    // every frame
//     _header->clearUI();     // when the screen closes
#pragma once

#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CityWorkerIcons.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/DragObject.h"

#include <array>

namespace ZOL {

class CityWorkerHeader : public DragTarget {
public:
    static constexpr int kMaxVillagerIcons = 4;

    CityWorkerHeader(const Clip& clip, BaseScreen& screen, City& city, BuildingUnit& unit, const Clip& workerList);

    void updateUI();
    void clearUI(); // gives the portraits back

    // In the place that was tapped last: out of it, in it, or in exchange for who is there.
    void assignVillager(const VillagerPtr& villager);

    VillagerPtr villagerCandidate;            // is shown in every open place instead
    std::function<void()> onFreePlacePressed; // somebody is wanted there

private:
    struct Slot {
        Clip clip;
        CityWorkerIcon* icon = nullptr;
    };

    VillagerPtr villagerAt(int index) const;
    bool isOpen(int index) const { return index < _unit->unitDef->maxVillagers; }
    void showVillager(Slot& slot, const VillagerPtr& villager);
    void release(Slot& slot);
    void onMouseDown(int index);
    void onMouseUp();
    void onMouseClick(int index);
    void fillWorkerClip(const Clip& detail, const VillagerPtr& villager) const;

    BaseScreen& _screen;
    City& _city;
    const engine::Ref<BuildingUnit> _unit;
    const Clip _workerList; // or null
    std::vector<Slot> _slots;
    Clip _popup; // tells what opens the place under the finger
    int _assignIndex = 0;
};

} // namespace ZOL
