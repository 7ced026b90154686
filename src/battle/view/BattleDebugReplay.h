// A recorded battle as it was seen, without the simulation: figures and shots move between the recorded pictures, and
// the state of both hands can be read for the screen.
//     BattleDebugReplay replay(BattleDebugReplay::_createSeq(id, bytes));
//     replay.startPlayback();
//     replay.update();             // every frame
#pragma once

#include "battle/sim/DbgReplaySeq.h"
#include "battle/sim/SlotCard.h"
#include "battle/view/BattleVisDebug2D.h"

#include <map>
#include <memory>
#include <span>
#include <vector>

namespace ZOL {

class BattleDebugReplay {
public:
    using Seq = ZOLBattle::DbgReplaySeq;
    using InitRecord = ZOLBattle::ReplayNodeFrame_BattleInit;

    explicit BattleDebugReplay(std::shared_ptr<Seq> seq) : _curSeq(std::move(seq)) {}
    ~BattleDebugReplay() { destroy(); }
    BattleDebugReplay(const BattleDebugReplay&) = delete;
    BattleDebugReplay& operator=(const BattleDebugReplay&) = delete;

    // Null for a recording that can't be shown: of an old version, damaged, or empty.
    static std::shared_ptr<Seq> _createSeq(const std::string& replayID, QuenCore::ByteView packed);
    static std::shared_ptr<const InitRecord> initRecord(const Seq& seq); // null without one

    void startPlayback(); // from the start
    void update();
    void destroy();
    void setTimeScale(float s) { _timeScale = s; }

    struct ReplayUnit {
        std::shared_ptr<const ZOLCore::UnitClass> _unitClass;
        std::uint32_t _unitFlags = 0; // its side
        engine::Vector3 _pos;
        float _health = -1, _initHealth = 0; // below 0: not seen yet
        std::unique_ptr<VisUnit2D> _visUnit;
    };
    const std::map<int, ReplayUnit>& getReplayUnits() const { return _replayUnits; }

    struct Side {
        float energy = 0;
        std::vector<ZOLBattle::SlotCard> slotCards;
        std::shared_ptr<const ZOLCore::CardDef> nextCard;
    };
    struct ReplayBattleState {
        std::shared_ptr<const InitRecord> _battleInitFrame;
        std::int64_t _curFrame = 0, _maxTimeFrames = 0;
        Side _attacker, _opponent;
        float getBattleDisplayTimeSecs(bool& countDown) const;
    };
    const ReplayBattleState& getBattleState() const { return _replayBattleState; }

private:
    using Event = ZOLBattle::ReplayFrameEvent;
    struct ReplayProj {
        std::shared_ptr<const ZOLCore::UnitClass> _parentUnitClass;
        int _flags = 0;
        std::unique_ptr<VisProj2D> _visProj;
    };
    // What has been recorded and isn't due yet.
    template<class Add, class Remove>
    struct Pending {
        int lastFrame = -1; // whose records are here
        std::vector<Add> added;
        std::vector<Remove> removed;
    };
    using Units = ZOLBattle::ReplayNodeSet_Units;
    using Projectiles = ZOLBattle::ReplayNodeSet_Projectiles;

    void onReplayPlayFrame(const Event& e);
    void _initPlayUnitsFrame();
    void _onPlayBattleFrame(const Event& e);
    void _onPlayUnitsFrame(const Event& e);
    void _onPlayProjsFrame(const Event& e);
    bool addUnit(const Units::UnitAdd& added);
    bool addProjectile(const Projectiles::ProjAdd& added);

    std::shared_ptr<Seq> _curSeq;
    float _accumTime = 0, _timeScale = 1;                                           // seconds that are no frame yet
    std::map<int, std::shared_ptr<const ZOLCore::UnitClass>> _replayUnitTypeIdxMap; // by their number in the recording
    Pending<Units::UnitAdd, Units::UnitRemove> _units;
    Pending<Projectiles::ProjAdd, Projectiles::ProjRemove> _projs;
    std::map<int, ReplayUnit> _replayUnits;
    std::map<int, ReplayProj> _replayProjs;
    ReplayBattleState _replayBattleState;
    BattleVisDebug2D::Models _dbgBlockers, _dbgTerrain;
};

} // namespace ZOL
