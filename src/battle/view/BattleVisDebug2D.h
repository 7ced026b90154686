// The battle's only view, in play and in the editor: a model for each unit, projectile and item, effects, deploy zones,
// the map's blockers, and the shapes that the editor and debugging draw over them. It reads the simulation and never
// changes it. A cell of the grid is a metre: x runs across, z away from the attacker.
//
// BattleVisDebug2D.cpp has its life, BattlePicking.cpp how points of the screen and of the field belong together.
#pragma once

#include "battle/view/BattleVis.h"
#include "core/FPVec2.h"
#include "platform/engine/Maths.h"

namespace engine {
class Camera;
}

namespace ZOLBattle {
class BattleState;
}

namespace ZOL {

class BattleVisDebug2D final : public BattleVis {
public:
    void reset() override;
    void destroy() override;
    void update(ZOLBattle::BattleSim& battle) override;
    void render(ZOLBattle::BattleSim& battle) override;
    void resetBlockTerrainModels() override {}
    void showDeployZone(bool show, bool isAttacker) override;

    void setEditMode(bool edit) override { _editMode = edit; }
    void setSetupWave(int w) override { _setupWave = w; }
    void setSetupPathZone(int zone) override { _setupZone = zone; }
    void setSetupDeployAreaID(int atkAreaID, int opAreaID) override;
    void setSetupAreaHintID(int areaHintID) override { _setupAreaHintID = areaHintID; }
    void setEditVisLayers(std::int64_t visLayers) override { _editVisLayers = visLayers; }
    void setDebugLayers(int layers) override { _debugLayers = layers; }

    // ---- what the editor has chosen and what it drags; −1 is none
    struct Selection {
        int squadDefID = -1, movingSquadDefID = -1;
        QuenCore::FPVec2 movingSquadDeltaGridPos;
        int patrolNodeID = -1, movingNodeID = -1;
        QuenCore::FPVec2 movingNodeDeltaGridPos;
    };
    Selection _selected;
    int _selectedPatrolSetID = -1; // stays when the view is reset

    // ---- picking (BattlePicking.cpp). Points of the screen are pixels from its lower left corner.
    static engine::Vector3 worldToScreen(const engine::Camera& cam, const engine::Vector3& point);
    // On the horizontal plane at that height.
    static engine::Vector3 screenToWorld(const engine::Camera& cam, float x, float y, float h);
    // On the ground, or on what stands up from it in front of that point.
    static engine::Vector3 screenToTerrain(const ZOLBattle::BattleState& bstate, const engine::Camera& cam, float x,
                                           float y);

private:
    bool _editMode = false;
    std::int64_t _editVisLayers = 0xFFFFFFFF;
    int _debugLayers = 0;
    int _setupWave = 0;
    int _setupZone = -1, _setupDeployAtkAreaID = -1, _setupDeployOpAreaID = -1, _setupAreaHintID = -1;
    bool _showDeployZoneAtk = false, _showDeployZoneOp = false;
};

} // namespace ZOL
