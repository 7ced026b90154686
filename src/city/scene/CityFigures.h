// The city's other figures: zombies outside the wall, people with tasks for the player, and extras of scripted scenes.
#pragma once

#include "city/activities/ZombieSpawnActivity.h"
#include "city/scene/DynamicUnit.h"
#include "city/state/CityDefs.h"

namespace ZOL {

class BuildingUnit;

// A tap shoots it.
class ZombieUnit : public DynamicUnit {
public:
    void onCreate(const CityUnitData& createData) override;
    void onUpdate(float dt) override;
    void postInitUnitModels() override;
    bool onPreSelect() override;
    void applyReward();

    std::shared_ptr<ZombieSpawnActivity> activity;

private:
    bool _deathPlaying = false;
};

class NpcUnit : public DynamicUnit {
public:
    void postInitUnitModels() override;
    Group getUnitGroup() const override { return kUnitGroup_Npc; }
    std::string ToString() const override { return npcDef ? npcDef->id : DynamicUnit::ToString(); }

    const NpcDef* npcDef = nullptr;
    engine::Ref<BuildingUnit> building; // where he stands
};

class CityNpcUnit : public NpcUnit {
public:
    void postInitUnitModels() override;
    void onUpdate(float dt) override;
};

// Wears something else until the player has earned his cookie.
class SniperUnit : public CityNpcUnit {
public:
    void onCreate(const CityUnitData& createData) override;
    void onUpdate(float dt) override;
    std::string getModelPath() override;

private:
    bool hasCookie() const;

    bool _hasFinalModel = false;
};

class TempUnit : public DynamicUnit {
public:
    void postInitUnitModels() override;
    Group getUnitGroup() const override { return kUnitGroup_Temp; }
};

} // namespace ZOL
