// A building in the scene. It shows whether it has power, is selected, is being moved, built or torn down, and whether
// it works: then its people do too, its model moves and smokes, and a tap collects what is finished.
#pragma once

#include "city/scene/CityGrid.h"
#include "city/scene/CityGridMesh.h"
#include "city/scene/CitySequence.h"
#include "city/scene/SequenceUnit.h"
#include "render/fx/ParticleObject.h"
#include "render/model/ModelAnimInstance.h"

#include <memory>

namespace ZOL {

class GenerationActivity;

class BuildingUnit : public SequenceUnit {
public:
    static constexpr const char *kPoint_Villager = "Point_Villager", *kPoint_Middle = "Point_Middle";
    static constexpr float GRID_HEIGHT_OFFSET = 0.05f;

    void onCreate(const CityUnitData& createData) override;
    void startDestroy() override;
    void destroy(bool instant) override;
    void onUpdate(float dt) override;
    void onUnitBuilt() override;
    void initUnitModels() override;
    void postInitUnitModels() override;
    void destroyUnitModels() override;
    void onActivityUpdated(const ActivityPtr& activity) override;
    void onActivityComplete(const ActivityPtr& activity) override;
    void onActivityTaskStarted(const ActivityPtr& activity) override;
    void beginMove() override;
    void onMovePosition() override;
    void endMove() override;
    void onSelected() override;
    void onDeselected() override;
    void setAdditiveColour(const engine::Color& colour) override;
    Group getUnitGroup() const override { return kUnitGroup_Building; }
    std::string ToString() const override;

    // ---- looks (BuildingUnit.cpp)
    virtual bool powered() const { return cityDef && cityDef->powered; }
    void finishPowerupFlash();
    void createFootprint();
    void setFootprintColor(const engine::Color& color);
    bool hideFootprint();                            // true: it was shown
    bool showFootprint();                            // true: it was hidden
    void createGrid(const engine::Color& gridColor); // seen around its slabs
    void hideGrid();
    void setGridAlpha(float alpha);
    void destroyGrid() { _grid.reset(); }
    void tintBuilding(const engine::Color& color);
    std::shared_ptr<const GridData> getGridData() const; // its own ground plan; null: none
    CityFootprint footprintOnGrid() const;               // valid while the plan is cached
    bool isLocked() const;
    bool shouldShowLock() const;

    // ---- work (BuildingWork.cpp)
    virtual bool hasActivityTask();
    bool playSequence(const char* category, DynamicUnit* villager) {
        return sequenceOwner()->playSequence(category, villager);
    }
    void playWorkerSequence(VillagerUnit& villager); // something to do for somebody who belongs here
    void beginRushEffect();
    void endRushEffect(bool success);
    bool onPreSelect() override; // collects what is finished
    void setVillagersSelectable(bool selectable);
    int getNotificationCount() const;
    std::int64_t getProductionTimeLeft() const; // s; -1: it makes nothing
    void collect(GenerationActivity& production);
    CitySequenceOwner* sequenceOwner() const { return _sequenceOwner.get(); }

    int openRequestCount = 0; // of scripted scenes that keep it open
    bool rushing = false;

protected:
    std::shared_ptr<ModelAnimInstance> _animInstance;

private:
    struct Spot { // where somebody idles
        Vector3 pos;
        Quaternion rot;
    };
    struct States { // what to play while it works, while it rests, and between
        std::string_view active, inactive, toActive, toInactive; // empty: nothing
    };

    void updateSelection(float dt);
    bool updateDemolition(float dt); // false: it is gone
    bool updateDrop(float dt);
    void updateScaffold();
    void updatePower(float dt);
    float lightLevel() const;
    float calculatePulse() const;
    void setMaterialVariation(const char* variation);
    void setMaterialColor(const engine::Color& col, bool force);
    void beginDrop();
    void addMoveUnit(DynamicUnit& unit); // who is carried along while it is moved
    void updateMoveUnits(float floatHeightOffset);
    void liftModel(float height);

    void updateWorkState();
    void updateWorkingAnim(bool works, float dt);
    void updateWorkingEffect(bool works);
    void updateNotification();
    static States statesOf(const ASMap<std::string, std::string>& names);
    void _setupInactiveVillagerPoints();

    engine::Ref<engine::SceneObject> footprint;
    engine::Color footprintColor;
    struct Carried {
        engine::Ref<DynamicUnit> unit;
        Vector3 offset;
    };
    std::vector<Carried> moveUnits;
    std::vector<Spot> _inactiveVillagerPoints;
    std::unique_ptr<CityGridMesh> _grid;
    float _pulseTime = 0;
    SoundPlaybackNodePtr _rushSound;
    bool _selectableVillagers = true;
    bool _visualPowered = true;
    float _visualPowerChangeTime = 1000; // s since then: long ago
    bool _hadActivityTask = false;
    std::unique_ptr<CitySequenceOwner> _sequenceOwner;
    engine::Color _currentMaterialColor;
    ParticleObjectPtr _currentEffect;
    std::string _currentEffectName;
    engine::Ref<engine::SceneObject> _lowPowerEffect;
    // Dropping to the ground, or being torn down; a length of 0: neither.
    float _transitionLength = 0, _transitionTime = 0;
    float _demolishShakeTime = 0, _demolishShakeFrom = 0, _demolishShakeTo = 0;
};

} // namespace ZOL
