// A target that walks and attacks: the dead, soldiers, survivors. It gives the means; when to use them is up to the
// state machine of each kind, which runs in logicUpdate.
//
//   ActiveTarget.cpp             events, buffs, whom it attacks
//   ActiveTargetAttacks.cpp      an attack from its start to the last hit
//   ActiveTargetApproach.cpp     which attack, and the place beside the victim for it
//   ActiveTargetWalking.cpp      gaits, ways, patrols, flight
//   ActiveTargetPathActions.cpp  what it does at the nodes of a path
//   ActiveTargetTraversal.cpp    climbing, jumping, falling, being pushed aside
//   ActiveTargetReactions.cpp    flinching, limping, dying
#pragma once

#include "shooter/targets/AttackSequence.h"
#include "shooter/targets/Target.h"
#include "shooter/targets/WalkState.h"

namespace ZOL {

class MoveSlot;
class SPathAction;
class SPathNode;
class SWaypoint;
class Walker;
struct TraverseInfo;
enum class TraverseState : std::int32_t;

class ActiveTarget : public Target {
public:
    static constexpr const char* kTypeName = "ActiveTarget";

    enum class FollowDirectionRelative : std::int32_t { Custom, Left, Right, Behind };
    enum class LostTargetReason : std::int32_t { Unknown, Died, Escaped, Disabled };
    enum class CannotMeleeAttackReason : std::int32_t { Unknown, NoTargetSlot, InvalidSlot, SlotSanityDistFailed };
    enum class MoveResult : std::int32_t {
        Invalid,
        OutOfRange,
        Turning,
        Moving,
        MovingFunnelComplete, // past a node of its path
        Complete,
        AttackReady,
    };

    struct PatrolFollowingInfo {
        ShooterID targetID;
        FollowDirectionRelative direction = FollowDirectionRelative::Custom;
        engine::Vector3 customDirection;
    };

    // How soldiers leave when all are called back.
    struct RetreatInfo {
        RetreatInfo() = default;
        explicit RetreatInfo(const ASObject& jsonObj);
        bool updateDelay(SFix dt); // true once, when it begins

        bool enabled = false, forceFlee = false, attackingEnabled = false, useRetreatMaxAPTime = false;
        ArrayRef forcedPaths;
        STimer delayTimer;
        bool isRetreating = false;
    };

    // What it does at a node of its path.
    struct ActivePathActionInfo {
        void setActive(const SPathAction* a_action, std::int32_t a_actionState);
        void reset();
        static bool isLastAction(const SPathAction* curAction);
        static const SPathAction* getNextAction(const SPathAction* curAction);

        STimer idleTimer;
        Text idleAnim; // a pool
        bool isIdleEventComplete = false, active = false;
        const SPathAction* action = nullptr;
        std::int32_t actionState = 0; // of the kind's states; below 0: none
        const SPathNode* node = nullptr;
        std::int32_t numLoops = 0;
    };

    // What an attack did in a step.
    struct AttackUpdateRes {
        std::int32_t numAttacks = 0; // hits
        bool activeAttackFinished = false, cycleFinished = false, cycleLooped = false, allAttacksFinished = false;
        const TargetAttackDef* activeAttack = nullptr;
    };

    using Target::Target;
    ~ActiveTarget() override;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override;

    std::shared_ptr<Walker> walker;
    WalkState walkState = WalkState::None;
    bool isMoving() const override;
    void killWalker();
    void setImmovable(bool immovable); // others don't push it

    // ---- being alert
    virtual bool isAlert() const { return false; }
    virtual void gotoAlert() {}
    bool canGoAlert() const { return !_isTraversing && _enableAlertState; }
    bool isVisiblyAlerted() const override { return _isVisiblyAlerted; }
    virtual void onVisiblyAlerted() {}
    virtual bool isRetreating() const { return false; }
    bool isValidUnrestrainEvent(const ShootEvent& e) const; // one that takes its chains off

    // ---- whom it attacks
    bool isCurTargetInSight() { return isTargetInSight(_curTarget); }
    bool isTargetInSight(const BaseTarget* target);

    // ---- an attack (Attacks)
    bool setAttack(const TargetAttackDef* def);                                  // false when it can't begin
    void setPendingAttack(const TargetAttackDef* def) { _attack.pending = def; } // begins with the next step
    const TargetAttackDef* getActiveAttack() const { return _attack.active(); }
    void onStartAttacks();
    virtual void onSetNextAttack(const TargetAttackDef& def);
    SFix getAttackDamage(const TargetAttackDef* attack) const; // of one hit
    SFix getAbilityAttackPrepareDuration(const TargetAttackDef& startPrepareAttack) const;

    // ---- the place beside the victim (Approach)
    struct SlotsFor { // what is free
        bool meleeAvailable = true, pinAvailable = true, isPinned = true;
    };
    const TargetAttackDef* getAttackAgainstTarget(const BaseTarget* enemyTarget, bool useMelee, bool useRanged,
                                                  SlotsFor slots, const TargetAttackDef* compareAttack = nullptr);
    bool trySwitchToPinnedAttack();
    MoveResult updateMovementHostile(BaseTarget* target);
    bool isOnOtherFloor(const BaseTarget& target) const; // than the end of its way: it can't get there

    // ---- walking (Walking)
    bool moveTo(const BaseTarget& target) { return moveTo(engine::Vector3(target.curPos)); }
    bool moveTo(const engine::Vector3& pos); // false when it can't get there
    void moveToDirect(const engine::Vector3& pos);
    virtual bool canMoveToPos(const engine::Vector3& pos);
    MoveResult updateMovement(const engine::Vector3& pos) { return _internalUpdateMovement(true, pos, 0, false); }
    MoveResult updateMovement() { return _internalUpdateMovement(false, {}, 0, false); }
    void addForcedPaths(const ArrayRef& pathArr);
    void setFakeWalkerRotation(const engine::Quaternion& rotAdd);
    void setWalkerSpeed(float speed);
    SPathNode* getLastFinishedPathNode() const;
    virtual void setWalkState(WalkState newState);
    SFix getMoveSpeed() const;
    virtual void updateWalkState();
    bool canPatrol() const;
    virtual engine::Vector3 getNextPatrolPoint();
    virtual bool moveToNextPatrolPoint();
    std::unique_ptr<PatrolFollowingInfo> patrolFollowingInfo;
    bool patrolFollowingEnabled = false;
    Target* patrolFollowingTarget();
    std::optional<engine::Vector3> getFollowingPosition();
    virtual bool canRunAway() const { return _runAwayValue < _runAwayChance; }
    SWaypoint* getFleeWaypoint();
    virtual bool flee();
    bool isFleeing = false;
    SWaypoint* fleeWaypoint = nullptr;
    std::vector<ShooterID> enabledWaypoints, enabledCoverPoints; // empty: any

    // ---- at the nodes of a path (PathActions)
    bool tryPerformNextPathAction(ActivePathActionInfo& pathInfo) {
        return tryPerformNextPathAction(pathInfo, pathInfo.action);
    }
    bool tryPerformNextPathAction(ActivePathActionInfo& pathInfo, const SPathAction* action);
    virtual bool tryPerformPathAction(ActivePathActionInfo& pathInfo, const SPathAction& action);
    // True when it goes on for a while, in that state of the kind.
    virtual bool performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop);
    virtual bool canFinishAction(ActivePathActionInfo& pathInfo);
    virtual void onFinishPathActions(ActivePathActionInfo& pathInfo);
    bool handleDefaultPathNodeAction(const SPathAction& action);

    // ---- over links, and pushed aside (Traversal)
    bool onTraverse(TraverseState state, TraverseInfo& info);
    virtual void startTraversal(TraverseInfo& info);
    virtual void endTraversal();
    void playDeathAnim(std::string_view name) override;
    using OnShoveComplete = std::function<void()>;
    virtual bool gotoShove(const BaseTarget& shover, OnShoveComplete onShoveComplete);
    virtual void onGotoShove() {}
    virtual void shoveComplete();
    virtual bool canShove() const;
    virtual bool canBeShoved() const;

    // ---- hit (Reactions)
    void OnHit(const TargetHitResult& hitResult) override;
    void OnDeath(const TargetHitResult& hitResult) override;
    virtual bool tryPerformHitReact(const TargetHitResult& hitResult);
    virtual bool tryPerformEarlyAlertHitReact(const TargetHitResult& hitRes);
    virtual bool tryPerformActionIconHitReact(SHGameComps::UIActionIcon& icon, const TargetHitResult* hitRes);
    virtual void performDeathReact(const TargetHitResult& hitResult);
    std::int32_t tryEndAllPersistentBuffs();

    // ---- each step
    void update(SFix dt) override;
    void logicUpdate(SFix dt) override;
    void posUpdate(SFix dt) override;
    void onShootEvent(const ShootEvent& e) override;
    void Disable() override;
    void Enable() override;
    void resetMultipliers() override;

protected:
    static constexpr SFix kShoveCooldown{2.0f}; // s

    using OnLostTargetF = FunctionRef<void(LostTargetReason)>;
    using OnVerifyMeleeAttackF = FunctionRef<void(CannotMeleeAttackReason)>;

    void onEscape() override { killWalker(); }
    virtual void playIdleAnim();
    virtual void playAlertAnim();
    // When a kind begins to be alert: it takes a while before it shows, but not a second time.
    void onDefaultSetAlertState(STimer& alertTimer, bool isFirstState);

    // The victim, as long as it can be attacked.
    bool verifyCurTarget(OnLostTargetF onLostTarget);
    bool verifyCurTarget() {
        return verifyCurTarget([this](LostTargetReason reason) { onLostTarget(reason); });
    }
    virtual void onLostTarget(LostTargetReason reason);

    bool _cycleToNextAttack();
    void _doAnimSync();
    void releaseSyncedModel();
    AttackUpdateRes _updateAttackCustom(SFix dt, bool usingMeleeSlot);
    AttackUpdateRes _updateAttack(SFix dt);
    AttackUpdateRes _updateNoSlotMeleeAttack(SFix dt);
    // At the place that it holds: it turns to the victim first.
    void startMelee();
    void stepMelee(SFix dt);

    bool _canAttackForSlots(const TargetAttackDef& attack, SlotsFor slots) const;
    bool _canAttack(const BaseTarget& target) const;         // whether it ever could
    bool _isAttackAvailable(const BaseTarget& target) const; // now
    const TargetAttackDef* _tryGetBetterMeleeAttack();
    bool verifyMeleeAttack(OnVerifyMeleeAttackF onCannotMeleeAttack);
    bool verifyMeleeAttack() {
        return verifyMeleeAttack([this](CannotMeleeAttackReason reason) { onCannotMeleeAttack(reason); });
    }
    virtual void onCannotMeleeAttack(CannotMeleeAttackReason) { gotoAlert(); }
    bool _isCurAttackSlotPending() const;
    bool _occupyActiveSlot();
    // While others have all places. True when it may try again.
    void startWaitForSlots();
    bool stepWaitForSlots();

    virtual void onBuffStart(Target& buffer);
    virtual void onBuffEnd(Target& buffer);

    SRange _patrolIdleTime;
    SFix _lastAttackedTime; // s since it was hit
    SFix _moveSpeedMultiplier = SFix::One, _rotaSpeedMultiplier = SFix::One, _attackMultiplier = SFix::One;
    SFix unrestrainExtraDelay;
    bool isRestrainedResting = false;
    bool _enableMovement = false, _enableAlertState = false;
    bool _isVisiblyAlerted = false;
    bool _blockUpdate = false; // the kind's own logic stands still
    engine::Vector3 _targetMovePos;
    MoveSlot* _targetSlot = nullptr; // of the victim

    // ---- over links
    bool _isTraversing = false;
    TraverseInfo* _traverseInfo = nullptr;
    bool _traverseAnimFound = false;
    bool _primaryLooped = false; // its motion came to its end in this step
    bool _isFalling = false;
    FixedVector3 _fallingTarget, _fallingVel;
    void fall(SFix dt);

    // ---- pushed aside
    bool _isShoved = false;
    OnShoveComplete _onShoveComplete;
    SFix _shoveCooldownTimer;

private:
    void readPatrol();
    bool _tryPlayAnimKeysPool(std::string_view key);
    void beginBuff(Target& buffer);
    void tint(const engine::Color& color);
    void followRootMovement(ShooterModel& body, SFix dt);
    const TargetAttackDef* nextOfCycle();
    bool playAttackAnim(const TargetAttackDef& next);
    bool playSyncedAnim(const TargetAttackDef& next);
    bool playPinning(const TargetAttackDef& attack, const std::string& syncedAnim);
    SlotsFor slotsAround(const BaseTarget& target) const;
    SlotsFor slotsHeld() const;
    std::optional<MoveResult> goToHeldSlot();
    MoveResult _internalUpdateMovement(bool livePosUpdate, engine::Vector3 pos, int depth, bool forceReseek);
    bool turnFirst();
    bool isHitLeft(const engine::Vector3& hitPoint) const;
    void decapitate(const TargetHitResult& hitResult);

    // ---- the attack that runs
    AttackSequence _attack;
    bool _attackRotationDone = false;
    BaseTarget* _syncedVictim = nullptr; // whose model takes part in the motion
    std::string _syncedAnimName;
    ShooterModel* _syncedModel() const { return _syncedVictim ? _syncedVictim->getPrimaryModel() : nullptr; }
    bool _syncActive = false;

    bool _enablePatrol = false;
    float _patrolMoveRadius = 0, _patrolMaxRadius = 0, _patrolMinMovement = 0;
    SRange _patrolMoveAngle;
    engine::Vector3 _initPos;
    Target* _patrolFollowingTarget = nullptr;
    SFix _runAwayChance, _runAwayValue;
    std::map<std::string, std::string, std::less<>> targetAnimPools; // the mission's own pools for this one
    std::int32_t _numBuffs = 0;

protected:
    WalkState _forcedWalkState = WalkState::None; // by a path: it keeps this gait
};

} // namespace ZOL
