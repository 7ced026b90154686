// The gate. Whoever has come to live here walks up to one of its points and waits until the player hires him or sends
// him away. Without power it stands open, or stays shut.
#pragma once

#include "city/activities/VillagerGenActivity.h"
#include "city/scene/BuildingUnit.h"

namespace ZOL {

class GateUnit : public BuildingUnit {
public:
    using PowerState = GatePower;

    void onCreate(const CityUnitData& createData) override;
    void onUpdate(float dt) override;
    void initUnitModels() override;
    void onActivityUpdated(const ActivityPtr& activity) override;
    void destroy(bool instant) override;
    bool powered() const override { return _powerState == PowerState::Powered; }
    bool hasActivityTask() override;

    // Brings the figures in line with those who wait. One walks in at a time, unless it has to be at once.
    void checkUpdateVillagers(bool instant);
    // For tutorials, which take over the gate meanwhile.
    void spawnVillagerUnit(const SGuid& villagerID, bool instant);
    void clearVillagerUnits();

    const std::vector<CityUnitRef>& getVillagerQueue() const { return villagerQueue; } // by point; null: free
    bool isGateVisuallyOpen() const;
    BuildingPoint* getPointForVillager(const VillagerUnit& villager);
    void playGateSequence(VillagerUnit& villager);

private:
    bool addVillagerUnit(const VillagerPtr& addVillager, bool instant);
    bool removeVillagerUnit(const SGuid& removeID);
    void onVillagerDecided(VillagerEvent& evt);
    void emptyQueue();

    std::vector<CityUnitRef> villagerQueue;
    std::shared_ptr<VillagerGenActivity> genActivity;
    std::vector<VillagerPtr> manuallySpawnedVillagers;
    float timeToNextSpawn = 0; // s; 0: somebody may come
    PowerState _powerState = PowerState::Powered;
};

} // namespace ZOL
