// A view of a running battle. `Battle` drives its views through this and nothing else.
#pragma once

#include <cstdint>

namespace ZOLBattle {
class BattleSim;
}

namespace ZOL {

class BattleVis {
public:
    virtual ~BattleVis() = default;

    virtual void reset() = 0; // drops all that was made for a running battle
    virtual void destroy() = 0;
    virtual void update(ZOLBattle::BattleSim& battle) = 0; // after the simulation's step, unless the battle is paused
    virtual void render(ZOLBattle::BattleSim& battle) = 0; // every frame, once the camera has moved
    virtual void resetBlockTerrainModels() = 0;
    virtual void showDeployZone(bool show, bool isAttacker) = 0;
    virtual void setPlayerSide(bool isAttacker) = 0; // which is blue

    // ---- editor and debugging; −1 is none
    virtual void setEditMode(bool edit) = 0;
    virtual void setSetupWave(int w) = 0;
    virtual void setSetupPathZone(int zone) = 0;
    virtual void setSetupDeployAreaID(int atkAreaID, int opAreaID) = 0;
    virtual void setSetupAreaHintID(int areaHintID) = 0;
    virtual void setEditVisLayers(std::int64_t visLayers) = 0;
    virtual void setDebugLayers(int layers) = 0;
};

} // namespace ZOL
