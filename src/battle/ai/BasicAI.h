// The AI of ordinary units: soldiers, vehicles and structures that attack. A state machine: it attacks unless a
// command, a flare, a hit or a jump makes it do something else.
//
// BasicAI.cpp has the states and the frame. What the unit does in them is in BasicAITargets.cpp (attack),
// BasicAICommands.cpp (commands, deployment, death), BasicAIRoutes.cpp (rally points and patrols), BasicAIFlares.cpp
// and BasicAIMotion.cpp (knock-back, jumps, charging and what goes on beside the states).
#pragma once

#include "battle/ai/AIModule.h"
#include "battle/sim/BattleUnitVis.h"

#include <array>

namespace ZOLBattle {

class BattleUnitFactory;
class ParticleElem;
class PatrolDef;
class SpawnQueueGroup;

class BasicAI final : public AIModule {
public:
    enum class State : std::int32_t {
        None = -1,
        Idle,
        PendingDeploy,
        Deploy,
        DormantHall,
        Attack,
        CmdAttackDir,
        ReactivateParentAttackStart,
        ReactivateParentAttack,
        Dying,
        Dead,
        Victory,
        Rally,
        Patrol,
        PatrolPause,
        FlareAttack,
        PostFlarePause,
        // These return to the state before them.
        PickupScrap,
        KnockBack,
        KnockBackRecover,
        Jump,
    };
    static constexpr std::int32_t kTargetRefreshFrames = 30; // between two searches for a target
    static constexpr Fix64 kDormantCheckTime = Fix64::Half;

    BasicAI();
    ~BasicAI() override;

    std::string ToString() const override;
    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_BasicAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void deinit(BattleState& bstate) override;
    void onDeath(BattleState& bstate) override;
    void onChildDeath(BattleUnit& childUnit) override;
    void onDamaged(BattleState& bstate, BattleUnit* attacker, Fix64 atkDmg, bool atkrArmorPen,
                   const KnockBack* knockBack) override;
    void update(BattleState& bstate) override;
    void updateDying(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override;
    bool setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) override;
    void resetCharge(BattleState& bstate) override;
    Value query(BattleUnitQuery queryType, const Value& queryData) override;
    std::int32_t getCurTargetUnitID() const override { return _data._targetID; }
    FPVec3 getCurPosTarget() const override { return FPVec3::Zero; }
    bool isEscortUnit() const override { return _data._escortUnit; }
    Fix64 getAmmoRecharge(std::int32_t& ammo) const override;
    Fix64 getPauseTime() const override { return _data._state == State::PatrolPause ? _data._timer : Fix64::Zero; }
    Fix64 getPauseMaxTime() const override { return _data._patrolPauseMaxTime; }
    float visGetDeployStunTimeRatio() const override;
    std::int32_t debugGetPatrolSetID() const override;
    std::int32_t debugGetDamageDir() const override { return -1; }

    void setJumping(BattleState& bstate);                               // if the state allows it
    bool setKnockBack(BattleState& bstate, const KnockBack& knockBack); // false when refused

    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BasicAI* v, bool write);

    // What a copy takes over as it is.
    struct Data {
        State _state = State::Idle;
        bool _updateHPDecay = false;
        bool _jumpLandDamage = false;     // the landing attack is still due
        std::int32_t _targetID = 0;       // 0 for none, here and below
        std::int32_t _wallTargetID = 0;   // attacked first, while it is in the way
        std::int32_t _refreshFrames = 0;  // until the next search for a target
        bool _forceTargetRefresh = false; // search also while hitting one
        Fix64 _patrolPauseMaxTime;
        Fix64 _timer;     // seconds of the state, up or down
        Fix64 _timer2;    // length of the deployment
        Fix64 _moveDelay; // until the unit goes for a new target; goes on below 0
        FPVec3 _atkTargetDir;
        FPVec3 _reactivateTarget;
        std::int32_t _rallyTargetID = 0;
        std::shared_ptr<const PatrolDef> _patrolDef;
        std::int32_t _nextPatrolNode = 0;
        bool _escortUnit = false; // others protect it on its patrol
        Fix64 _escortOffset;      // 0 to 1: the place beside the escort that it follows
        std::int32_t _flareID = 0;
        std::int32_t _prevFlareID = 0; // not to be followed again
        std::int32_t _flareAttackTargetID = 0;
        bool _initReturnState = false; // return to the state as if entering it
        State _returnState = State::None;
        Fix64 _returnDelay;
        bool _finishAttack = false; // goes on striking while it is knocked back
        // Charging raises them.
        Fix64 _curAtkDmg, _curInitAtkDmg, _curMaxSpeed;
        std::int32_t _chargeEffectID = 0, _chargeEffectStaticID = 0, _chargeFullEffectID = 0;
        bool _autoAttachAtkActive = false;
        std::int32_t _attachAtkFxID = 0;
        Fix64 _attachAtkDelay; // until the next pulse
    };

private:
    using Anim = BattleUnitVis::Anim;
    using Handler = void (BasicAI::*)(BattleState& bstate);
    struct StateRules {
        Handler enter = nullptr;
        Handler update = nullptr;
        bool charges = false;
        bool attacks = true;  // the attack module runs, also when the handler didn't ask it
        bool isPushed = true; // others can push the unit aside
        bool decays = true;   // it loses health over time, if its class does
    };
    static const std::array<StateRules, 20> kStates;
    static const StateRules kNoState;
    static const StateRules& rulesOf(State state) {
        return state == State::None ? kNoState : kStates[static_cast<std::size_t>(state)];
    }
    bool isIn(std::initializer_list<State> states) const;

    // ---- states
    void _setState(BattleState& bstate, State newState);
    void _setReturnState(State returnState, bool initReturnState);
    void _returnToState(BattleState& bstate);
    bool haveReturnState() const { return _data._state >= State::PickupScrap; }

    // ---- shared by the handlers
    const UnitClass& myClass() const;
    void setAnim(const BattleState& bstate, Anim anim) const;
    bool countDown(Fix64& timer) const; // one frame; whether it is over
    void allowMove(BattleState& bstate, bool allowSeek);
    void move(BattleState& bstate, bool allowSeek); // shows whether it runs
    void moveUnless(BattleState& bstate, bool inPlace);
    void attack(BattleState& bstate);
    bool wasPushed() const;
    bool canReach(BattleState& bstate, BattleUnit& u) const;
    std::int32_t searchZone(const BattleState& bstate) const;
    void addEffect(BattleState& bstate, const EffectRef& effect) const;

    // ---- attack
    struct Pursuit {
        BattleUnit* target = nullptr;
        bool engaged = false; // the target is being hit
        bool lost = false;    // it died before it was
    };
    void _setTarget(BattleState& bstate, BattleUnit* u);
    void _setWallTarget(BattleState& bstate, BattleUnit* u, bool checkFlare);
    void _clearAtkTarget(BattleState& bstate, bool finishAttack);
    void onTargetChanged(BattleState& bstate);
    void _initAttackState(BattleState& bstate);
    void _updateAttack(BattleState& bstate);
    Pursuit checkTarget(BattleState& bstate);
    bool isHitting(const BattleUnit& target) const;
    bool followFlare(BattleState& bstate);
    void searchTarget(BattleState& bstate, Pursuit& pursuit);
    bool keepsTarget(const BattleUnit& old, const BattleUnit& found, bool engaged) const;
    BattleUnit* nearestInReach(BattleState& bstate) const;

    // ---- commands and timed states
    void reactivateParentAttack(BattleState& bstate, const ASObject& data);
    void startPatrol(BattleState& bstate, const ASObject& data);
    void endPatrol(BattleState& bstate);
    void switchPatrol(BattleState& bstate, const ASObject& data);
    void takePatrol(std::shared_ptr<const PatrolDef> def, const ASObject& data);
    std::int32_t countWayPoints() const;
    void _initIdle(BattleState& bstate);
    void _initPendingDeployState(BattleState& bstate);
    void _updatePendingDeploy(BattleState& bstate);
    void _initDeployState(BattleState& bstate);
    void _updateDeploy(BattleState& bstate);
    void _onDeployEnd(BattleState& bstate);
    void _initDormantHall(BattleState& bstate);
    void _updateDormantHall(BattleState& bstate);
    void _initCmdAttackDir(BattleState& bstate);
    void _updateCmdAttackDir(BattleState& bstate);
    void _initReactivateParentAttackStart(BattleState& bstate);
    void _updateReactivateParentAttackStart(BattleState& bstate);
    void _initReactivateParentAttack(BattleState& bstate);
    void _updateReactivateParentAttack(BattleState& bstate);
    void _initVictory(BattleState& bstate);
    void _initDying(BattleState& bstate);
    void _initDead(BattleState& bstate);
    Anim deathAnim() const;

    // ---- rally points and patrols
    void _initRally(BattleState& bstate);
    void _updateRallyState(BattleState& bstate);
    bool searchOnTheWay(BattleState& bstate, Pursuit& pursuit);
    void waitAtRallyPoint(BattleState& bstate, BattleUnit& rally);
    void _initPatrolState(BattleState& bstate);
    void _updatePatrolState(BattleState& bstate);
    void _initPatrolPauseState(BattleState& bstate);
    void _updatePatrolPauseState(BattleState& bstate);
    bool _checkLeavePatrol(BattleState& bstate);
    void _checkSendPatrolTrigger(BattleState& bstate) const;
    void nextPatrolNode(BattleState& bstate);

    // ---- flares
    void _initFlareAttackState(BattleState& bstate);
    void _updateFlareAttack(BattleState& bstate);
    bool checkWallTarget(BattleState& bstate, bool hasTarget);
    void attackAroundFlare(BattleState& bstate, const BattleUnit& flare);
    BattleUnit* findTargetAroundFlare(BattleState& bstate) const;
    void _clearFlareTarget(BattleState& bstate);
    void _initPostFlarePauseState(BattleState& bstate);
    void _updatePostFlarePause(BattleState& bstate);
    void _updateEscortTargetOffset(const BattleState& bstate, const BattleUnit& flare) const;

    // ---- motion and what goes on beside the states
    void _updateCharge(BattleState& bstate);
    void chargeDamage(bool moving);
    void chargeSpeed(bool moving);
    void showCharge(BattleState& bstate);
    void _updateChargeVisEffect(BattleState& bstate, Fix64 size) const;
    void _clearChargeVisEffect(BattleState& bstate);
    void _initAutoAttachAtk(BattleState& bstate);
    void _updateAutoAttachAtk(BattleState& bstate);
    void _deinitAutoAttachAtk(BattleState& bstate);
    void _initKnockBack(BattleState& bstate);
    void _updateKnockBack(BattleState& bstate);
    void _initKnockBackRecover(BattleState& bstate);
    void _updateKnockBackRecover(BattleState& bstate);
    void _updateKnockBackAttack(BattleState& bstate);
    void _initJump(BattleState& bstate);
    void _updateJump(BattleState& bstate);
    void landJump(BattleState& bstate);
    void checkScrap(BattleState& bstate);
    bool _checkScrapPickup(BattleState& bstate, State returnState, bool allowDelayPickup);
    void _updatePickupScrap(BattleState& bstate);

    BattleUnit* _parentUnit = nullptr;
    Data _data;
    std::unique_ptr<SpawnQueueGroup> _spawnGroups; // of classes that spawn units
    // Done in this frame already.
    bool _updatedSeeker = false, _updatedAttack = false;
};

} // namespace ZOLBattle
