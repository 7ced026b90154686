// The battle's only view, in play and in the editor: a model for each unit, projectile and item, effects, deploy zones,
// the map's blockers, and the shapes that the editor and debugging draw over them. It reads the simulation and never
// changes it. A cell of the grid is a metre: x runs across, z away from the attacker.
//
// BattleVisDebug2D.cpp has its life and the things that fight, BattleGround.cpp what lies on the ground below them,
// BattlePicking.cpp how points of the screen and of the field belong together, BattleMapOverlays.cpp and
// BattleUnitShapes.cpp what developers see.
#pragma once

#include "battle/view/BattleLayers.h"
#include "battle/view/BattleVis.h"
#include "battle/view/DeployZoneMesh.h"
#include "battle/view/VisProj2D.h"
#include "battle/view/VisUnit2D.h"
#include "core/FPVec2.h"
#include "platform/engine/Maths.h"

#include <map>

namespace engine {
class Camera;
}

namespace ZOLBattle {
class BattleState;
}

namespace ZOL {

class BattleVisDebug2D final : public BattleVis {
public:
    BattleVisDebug2D();
    ~BattleVisDebug2D() override;

    void reset() override;
    void destroy() override;
    void update(ZOLBattle::BattleSim& battle) override;
    void render(ZOLBattle::BattleSim& battle) override;
    void resetBlockTerrainModels() override;
    void showDeployZone(bool show, bool isAttacker) override;
    void setPlayerSide(bool isAttacker) override { _playsAttacker = isAttacker; }

    void setEditMode(bool edit) override;
    void setSetupWave(int w) override { _setupWave = w; }
    void setSetupPathZone(int zone) override { _setupZone = zone; }
    void setSetupDeployAreaID(int atkAreaID, int opAreaID) override;
    void setSetupAreaHintID(int areaHintID) override { _setupAreaHintID = areaHintID; }
    void setEditVisLayers(std::int64_t visLayers) override { _editVisLayers = visLayers; }
    void setDebugLayers(int layers) override { _debugLayers = layers; }

    VisUnit2D* getVisUnit(const ZOLBattle::BattleUnit* battleUnit) const; // null for none, and before it is seen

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

    // ---- models of the map, also for replays (BattleGround.cpp)
    using Models = std::vector<std::unique_ptr<Model>>;
    struct MapLayers {
        const ZOLBattle::Grid<ZOLBattle::GridNode>& squadGrid;
        const ZOLBattle::Grid<std::uint8_t>& terHeight;
        float terHeightScale; // of one level
    };
    static void createDebugBlockers(const MapLayers& map, ZOLBattle::BattleRandom& visRand, bool createBlockModels,
                                    bool createTerrainModels, Models& blockers, Models& dbgTerrain);
    static void _destroyModelList(Models& models);
    // Below whoever isn't a building, for one frame.
    static void addTeamMark(const UnitClass& c, const engine::Vector3& ground, bool isBlue);

private:
    // One side's cells on the ground.
    struct Zone {
        std::unique_ptr<DeployZoneMesh> mesh;
        std::int64_t lastFrame = -1; // of the cells that the mesh shows
        float alpha = 0, alphaTgt = 0;
    };

    void _clearVisObjects();
    Model* _lookupUnitModel(int unitID) const;
    void _debugRenderUnit2D(ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnit& u, std::int64_t frame);
    std::uint32_t sideAsSeen(std::uint32_t unitFlags) const;
    void _updateVisUnit(ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnit& u, bool showUnit);
    void renderProjectiles(ZOLBattle::BattleState& bstate);
    void _renderProjectile(const ZOLBattle::Projectile& p, ZOLBattle::BattleRandom& visRand);
    void _renderItems(const ZOLBattle::BattleState& bstate);

    void _refreshDeployZone(Zone& zone, const ZOLBattle::BattleState& bstate, bool isAttacker);
    void _setDeployZoneVisibility(bool isAttacker);
    static void _addDropShadow(const ZOLBattle::BattleState& bstate, const engine::Vector3& pos, float radius);
    void _addTeamMark(const ZOLBattle::BattleUnit& u) const;
    void rebuildMapModels(ZOLBattle::BattleState& bstate);

    // ---- for developers, over the map (BattleMapOverlays.cpp)
    static void renderMapGrid(const ZOLBattle::BattleState& bstate);
    void _renderSquadGrid(const ZOLBattle::BattleState& bstate);
    void renderAreaHints(const ZOLBattle::BattleState& bstate) const;
    void _renderPatrols(const ZOLBattle::BattleState& bstate) const;
    // ---- and around what fights (BattleUnitShapes.cpp)
    bool isSelected(const ZOLBattle::BattleUnit& u) const;
    engine::Color shapeColorOf(const ZOLBattle::BattleUnit& u) const;
    void renderUnitShapes(const ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnit& u, bool showUnit) const;
    static void renderRanges(const ZOLBattle::BattleUnit& u, const engine::Vector3& place);
    void renderProjectileShapes(const ZOLBattle::Projectile& p, bool hasView) const;
    static void _renderAOEHits(const ZOLBattle::BattleState& bstate);
    void renderTargetGroups(const ZOLBattle::BattleState& bstate) const;

    bool _playsAttacker = true;
    bool _editMode = false;
    std::int64_t _editVisLayers = EditLayers::kAll;
    int _debugLayers = 0;
    int _setupWave = 0;
    int _setupZone = -1, _setupDeployAtkAreaID = -1, _setupDeployOpAreaID = -1, _setupAreaHintID = -1;

    int _lastUpdatedWave = -1; // the wave of the map's models
    std::map<int, std::unique_ptr<VisUnit2D>> _visUnits;
    std::map<int, std::unique_ptr<VisProj2D>> _visProjs;
    std::int64_t _debugProjFrame = 1; // passes over the projectiles
    std::map<int, std::unique_ptr<VisItem>> _visItems;
    VisParticleSet _visParticles;

    bool _showDeployZoneAtk = false, _showDeployZoneOp = false; // somebody asks for it
    Zone _atkZone, _opZone;
    Models _blockers, _dbgTerrain;
};

} // namespace ZOL
