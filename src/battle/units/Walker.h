// Ground movement: along a route over the grid, around other units and blocked cells, over low blockers by a jump.
//
// Walker.cpp has goals and the frame, WalkerAvoidance.cpp how walkers keep apart, WalkerJump.cpp jumps and knock-backs.
#pragma once

#include "battle/units/Mover.h"
#include "battle/units/PathFinder.h"

#include <vector>

namespace ZOLBattle {

class Walker final : public Mover {
public:
    std::int32_t getTypeID() const override { return SeekModuleUtil::kTypeID_Walker; }
    void init(BattleUnit& parent, bool initOutWorld) override;
    void update(BattleState& bstate) override;
    std::unique_ptr<SeekModule> clone(BattleUnit& parent) const override;

    void clearTarget(BattleState& bstate) override;
    bool seekTarget(BattleState& bstate, BattleUnit& target, bool genTargetOffset) override;
    bool seekTarget(BattleState& bstate, const FPVec3& targetPos) override;
    void enablePathHints(bool enable) override { _enablePathHints = enable; }
    BattleUnit* getNextWallTarget(BattleUnitFactory& unitFactory) override;

    void ejectCollision(BattleState& bstate) override;
    void initSoftAvoid(BattleState& bstate) override;

    std::int32_t getJumpState() const override { return _jumpState; }
    bool isJumping() const override { return _jumpState != SeekModuleUtil::kJumpState_None; }
    Fix64 getJumpHeight() const override { return _jumpHeight; }
    void deathJumpFall() override {
        if (isJumping()) _jumpState = SeekModuleUtil::kJumpState_DeathFall;
    }
    void enableKnockBack(bool enable) override { _enableKnock = enable; }
    bool setKnockBack(BattleState& bstate, const KnockBack& knockBack) override;
    bool isKnockBack() const override { return _knockingBack; }

    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Walker* v, bool write);

    Fix64 _atkRange;
    bool _enablePathHints = true;
    PathFinder::Route _path;                // the goal first, the next waypoint last; empty: none
    std::vector<std::int32_t> _wallUnitIDs; // on the route, the nearest one last
    bool _initInCollision = false;          // it stood in a blocked cell when it got its goal
    bool _initOutWorld = false;             // it may still be outside the field
    Fix64 _pushWeight;                      // of pushes while it stands, 0 to 1
    bool _enableKnock = true;
    bool _knockingBack = false;
    Fix64 _maxKnockTime, _maxKnockDist;
    Fix64 _knockDist, _knockTime; // so far
    Fix64 _knockSpd{1};
    FPVec3 _knockDir;
    bool _knockNeg = false; // it is pulled
    std::int32_t _jumpState = SeekModuleUtil::kJumpState_None;
    Fix64 _jumpHeight;
    Fix64 _jumpTimer; // left of the pause after landing

private:
    struct Goal {
        bool valid = false;
        FPVec3 pos;
        bool structure = false; // the target is one
        bool hovers = false;    // the target does, where nobody can stand
    };
    struct Avoidance {
        FPVec3 impulse; // for the next frame
        FPVec3 push;    // at once
        bool goalInCollision = false;
    };
    struct Neighbour;
    struct Pushes; // the sums behind an avoidance

    void dropPath();
    bool inCollision(const BattleState& bstate, const FPVec3& pos, bool outside) const;
    Goal findGoal(BattleState& bstate);
    void updatePushWeight();
    void stand(BattleState& bstate, Fix64 maxSpd);
    void follow(BattleState& bstate, const Goal& goal, Fix64 maxSpd);
    bool isHeldUp(const BattleState& bstate, Fix64 maxSpd) const;
    void findRoute(BattleState& bstate, const FPVec3& start, const Goal& goal, Fix64 maxSpd);
    void step(FPVec3& pos, const FPVec3& waypoint, Fix64 maxSpd);

    // Nothing while the unit jumps. `goalPos` is null for one that stands.
    Avoidance _getSoftAvoidImpulse(BattleState& bstate, const FPVec3& curPos, const FPVec3* goalPos,
                                   Fix64 curMaxSpeedPerFrame);
    void avoidUnits(BattleState& bstate, const FPVec3* goalPos, Pushes& sums);
    void avoidCells(BattleState& bstate, Pushes& sums);
    bool _avoidUnit(Neighbour& near, Pushes& sums);
    static bool _avoidBlock(const FPVec3& blockPos, Pushes& sums);
    void _clampWorldEdge(const BattleState& bstate, FPVec3& pos);

    void updateKnockBack(BattleState& bstate);
    void setJump(bool set, const FPVec3& curPos, const FPVec3& tgtPos);
    void updateJump(const BattleState& bstate);
    void estimateAirTime(const FPVec3& curPos, const FPVec3& tgtPos) const;
};

} // namespace ZOLBattle
