// One card battle on the screen: turns the time between pictures into whole frames of the simulation, and shows each
// state through its views.
#pragma once

#include "battle/sim/BattleSim.h"
#include "battle/view/BattleVisDebug2D.h"

#include <functional>
#include <memory>
#include <vector>

namespace ZOL {

class Battle {
public:
    // Once for each battle that was started: with the simulation when it has ended, with null when it was reset.
    using StoppedCallback = std::function<void(ZOLBattle::BattleSim* sim)>;
    using Actions = ZOLBattle::BattleActionFrame::List;

    Battle(); // with the game data as they are now
    ~Battle() { destroy(); }

    void destroy();
    void reInit();
    void deinit() { _resetVis(false); }
    // Also the models of the map.
    void _resetVis(bool resetDebugModels);

    // ---- the battle
    void setBattleDef(const ZOLBattle::BattleDef& battleDef, const ZOLBattle::BattleData* battleData);
    void resetBattle();
    // With recorded actions a battle is played again. False when one is running, and when it is over at once.
    bool startBattle(const ZOLBattle::BattleRunParams& runParams, const Actions* replayPlayerActions,
                     const Actions* replayLocalActions, StoppedCallback onBattleStopped);
    bool debugReplay(StoppedCallback onBattleStopped); // the battle that has just ended
    bool isRunning() const { return _battleSim->isRunning(); }
    ZOLBattle::BattleSim& getBattleSim() const { return *_battleSim; }

    // ---- frames
    void update();                                    // before the camera moves; nothing while it is paused
    void _updateBattleSim();                          // the simulation alone
    void lateUpdate();                                // after it
    void setPaused(bool paused) { _paused = paused; } // as tutorials do; the player's pause is the screen's
    bool isPaused() const { return _paused; }
    void setTimeScale(float s);
    float getTimeScale() const { return _timeScale; }
    static float convBattleTimeSecs(std::int64_t frames);

    // ---- views
    BattleVisDebug2D* vis2D() const { return _vis2D; } // null once it is destroyed
    void showDeployZone(bool show, bool isAttacker) { eachView(&BattleVis::showDeployZone, show, isAttacker); }
    void setPlayerSide(bool isAttacker) { eachView(&BattleVis::setPlayerSide, isAttacker); }
    void setEditMode(bool edit) { eachView(&BattleVis::setEditMode, edit); }
    void setEditVisLayers(std::int64_t layers) { eachView(&BattleVis::setEditVisLayers, layers); }
    void setDebugLayers(int layers) { eachView(&BattleVis::setDebugLayers, layers); }
    void setSetupWave(int w) { eachView(&BattleVis::setSetupWave, w); }
    void setSetupPathZone(int zone) { eachView(&BattleVis::setSetupPathZone, zone); }
    void setSetupDeployAreaID(int atkAreaID, int opAreaID) {
        eachView(&BattleVis::setSetupDeployAreaID, atkAreaID, opAreaID);
    }
    void setSetupAreaHintID(int areaHintID) { eachView(&BattleVis::setSetupAreaHintID, areaHintID); }

private:
    template<class... P>
    void eachView(void (BattleVis::*call)(P...), std::type_identity_t<P>... arguments) {
        for (const auto& view : _vis) (view.get()->*call)(arguments...);
    }
    void _onBattleStopped(ZOLBattle::BattleSim* sim);

    std::unique_ptr<ZOLBattle::BattleSim> _battleSim;
    std::vector<std::unique_ptr<BattleVis>> _vis;
    BattleVisDebug2D* _vis2D = nullptr; // one of them
    float _accumTime = 0;               // seconds that are no frame yet
    float _timeScale = 1;
    bool _paused = false;
    StoppedCallback _onBattleStoppedCallback;
};

} // namespace ZOL
