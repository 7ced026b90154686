/*
 * Sets up a walking, attacking target from the mission's data, runs its part of each step, and
 * answers mission events, buffs and the loss of its victim. init draws its chances and builds the
 * walker, through which movement, pushing and switching off are passed on. In a step, update and
 * logicUpdate handle timers and pushing, while posUpdate advances the models and turns the first
 * one's motion into a velocity for the walker. The buff methods share one counter and one set of
 * multipliers. verifyCurTarget checks _curTarget, clears a lost victim and hands the reason to a
 * callback.
 */
#include "shooter/targets/ActiveTarget.h"

#include "render/model/GPUSkinRenderer.h"
#include "shooter/targets/MovementSlots.h"
#include "shooter/targets/Walker.h"

namespace ZOL {

using namespace engine;

DESCRIBE_ENUM(WalkState, NAME(None), NAME(Walk), NAME(Run), NAME(FastRun), NAME(LimpLeft), NAME(LimpRight),
              NAME(Strafe), NAME(PatrolFollowingWalk));

// The parameter only picks the overload by its type; its value is never read. Both the entries and
// the table are static, so the returned reference stays valid.
static const EnumTable& enumOf(ActiveTarget::FollowDirectionRelative) {
    using Direction = ActiveTarget::FollowDirectionRelative;
    static constexpr EnumTable::Entry names[] = {{"Custom", std::int64_t(Direction::Custom)},
                                                 {"Left", std::int64_t(Direction::Left)},
                                                 {"Right", std::int64_t(Direction::Right)},
                                                 {"Behind", std::int64_t(Direction::Behind)}};
    static constexpr EnumTable table("FollowDirectionRelative", names);
    return table;
}

ActiveTarget::~ActiveTarget() = default;

// ---- coming. Chance is asked in this order.

void ActiveTarget::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos, const Vector3& rot,
                        ShooterID forcedId) {
    // This has to come first: the lines below read inputData, targetDef and position().
    Target::init(givenID, placed, pos, rot, forcedId);
    const Value& paths = inputData->get("forcedPaths");
    walker = std::make_shared<Walker>(*this, paths.isArray() ? paths.as<ArrayRef>() : ArrayRef());
    _initPos = position();
    readPatrol();
    _runAwayChance = SFix::Parse(inputData->get("runAwayChance"));
    // Drawn whatever the mission is, before the list of missions is looked at. So the number of
    // draws up to here doesn't depend on that list, and later draws from the same generator don't
    // shift.
    _runAwayValue = shooterManager.random.fixValue();
    const auto objective = ShooterMissionType(shooterManager.curMission->objDef->type);
    // In these missions it never flees: canRunAway asks for value < chance, and with a chance of
    // zero even a drawn 0 fails (0 < 0).
    if (std::ranges::find(targetDef->neverRunAwayMissions, objective) != targetDef->neverRunAwayMissions.end())
        _runAwayChance = SFix::Zero;
    _enableMovement = isSet("enableMovement");
    _enableAlertState = isSet("enableAlertState");
    // Only pools with a name are stored. An empty one in the map would count as found in
    // _tryPlayAnimKeysPool and keep the kind's default from being played.
    for (const char* key : {"leadIn", "idle", "alert"})
        if (const Text pool = text(key); !pool.empty()) targetAnimPools[key] = pool.str();
    enabledWaypoints = ShooterID::Factory::DeserializeAll(inputData->get("enabledWaypoints"));
    enabledCoverPoints = ShooterID::Factory::DeserializeAll(inputData->get("enabledCoverPoints"));
    setWalkState(WalkState::Walk);
    // What follows is only for those in chains; the others make no draw for the delay and keep the
    // defaults.
    if (!targetDef->isRestrained) return;
    unrestrainExtraDelay = shooterManager.random.fixRange(range("unrestrainExtraDelay"));
    isRestrainedResting = isSet("isRestrainedResting");
}

void ActiveTarget::readPatrol() {
    // One that feeds doesn't patrol, even when the mission asks for it. All patrol values then
    // keep their defaults, and no following is set up.
    _enablePatrol = isSet("enableParamPatrol") && !targetDef->isFeeding;
    if (!_enablePatrol) return;
    _patrolIdleTime = range("patrolIdleTime");
    _patrolMoveRadius = number("patrolMoveRadius");
    _patrolMaxRadius = number("patrolMaxRadius");
    _patrolMinMovement = number("patrolMinMovement");
    _patrolMoveAngle = range("patrolMoveAngle");
    if (!targetDef->allowPatrolFollowing || !inputData->hasOwnProperty("patrolFollowTarget")) return;
    patrolFollowingInfo = std::make_unique<PatrolFollowingInfo>();
    patrolFollowingEnabled = true;
    patrolFollowingInfo->targetID = ShooterID::Factory::Deserialize(inputData->get("patrolFollowTarget"));
    if (!patrolFollowingInfo->targetID) logErrorTarget("Follow target could not be found");
    // A text that isn't in the table of enumOf gives Custom, for which customDirection is worked
    // out next: forward, turned about the up axis, so an angle of 0 is straight ahead.
    patrolFollowingInfo->direction =
        EnumTable::parseOr(inputData->get("patrolFollowDirection").ToString(), FollowDirectionRelative::Custom);
    patrolFollowingInfo->customDirection =
        Quaternion::aboutAxis(number("patrolFollowCustomAngle"), Vector3::up) * Vector3::forward;
}

// ---- each step

void ActiveTarget::update(SFix dt) {
    // Starts anew in each step. Whoever made it immovable in the step before, such as
    // _occupyActiveSlot, has to do so again, or others can push it.
    setImmovable(_isTraversing);
    Target::update(dt);
    // Asked after Target::update, so that places taken during it count too. While somebody holds a
    // melee place beside this one it must stand firm, or the attacker would lose its distance.
    if (moveSlots->isSlotOccupied(MoveSlotType::Melee)) setImmovable(true);
    if (aliveSfxTimer && aliveSfxTimer->paused && isAlert()) aliveSfxTimer->paused = false;
}

void ActiveTarget::logicUpdate(SFix dt) {
    // The walker gets its step before Target::logicUpdate, and the two timers below move after it,
    // so logic that runs there sees their values from the end of the last step. The cooldown isn't
    // stopped at zero and goes on below it.
    if (walker) walker->tickStarted(dt);
    Target::logicUpdate(dt);
    _lastAttackedTime += dt;
    _shoveCooldownTimer -= dt;
}

void ActiveTarget::posUpdate(SFix dt) {
    if (disabled) return;
    _primaryLooped = false;
    for (std::size_t i = 0; i < models.size(); i++) {
        const ShooterModelPtr model = models[i];
        if (!model->getModel()) continue;
        if (model->update(dt)) _primaryLooped = true;
        if (_isFalling) fall(dt);
        if (_isRagdolled || model->parentTransform()) continue;
        // Only the first model moves the target; more of them would add their motion on top. A
        // step of zero length is left out because followRootMovement divides by dt. The pose is
        // set afterwards, so it already has the new rotation.
        if (i == 0 && walker && dt != SFix::Zero && model->getWorldBone()) followRootMovement(*model, dt);
        model->getModel()->setPose(position(), curRot);
    }
}

// The motion says how fast it goes; those around it may push it off its way. Over a link nobody does.
void ActiveTarget::followRootMovement(ShooterModel& body, SFix dt) {
    Vector3 moved;
    Quaternion turned;
    body.getRootMovement(moved, turned);
    // Turned first, then the movement is taken in the new direction. Normalizing keeps rounding
    // errors from adding up over many steps.
    curRot = (curRot * turned).normalized();
    if (!_isTraversing || !_primaryLooped) {
        // The distance of this step becomes a speed: 0.1 moved in 0.05 s gives 2 per second.
        walker->desiredVelocity = curRot * moved / float(dt);
        return;
    }
    curPos = curPos + FixedVector3(curRot * moved);
    lastPos = position();
    lastRot = curRot;
    if (!_traverseInfo) _isTraversing = false; // no link: it has jumped on somebody, and is there
}

void ActiveTarget::Disable() {
    Target::Disable();
    if (walker) walker->Disable();
    tryEndAllPersistentBuffs(); // who isn't there helps nobody
}

void ActiveTarget::Enable() {
    Target::Enable();
    if (walker) walker->Enable();
}

bool ActiveTarget::isMoving() const { return walker ? walker->isMoving() : Target::isMoving(); }

void ActiveTarget::killWalker() {
    if (walker) walker->killWalker();
}

void ActiveTarget::setImmovable(bool immovable) {
    if (walker) walker->immovable = immovable;
}

// ---- what happens in the mission

void ActiveTarget::onShootEvent(const ShootEvent& e) {
    // The dead take no events at all, not even the poses at the end of a mission.
    if (IsDead()) return;
    Target::onShootEvent(e);
    const auto pose = [this](std::string_view pool) { // until the end
        if (!hasAnimPool(pool)) return;
        playAnimFromPool(pool);
        // Set only when the pool exists; without one it goes on with its own logic.
        _blockUpdate = true;
    };
    switch (e.eventType) {
    case ShootEventType::Alert:
        if (!isAlert()) gotoAlert();
        break;
    case ShootEventType::BuffBegin: beginBuff(*static_cast<const SEventBuffBegin&>(e).buffer); break;
    case ShootEventType::BuffEnd:
        if (--_numBuffs > 0) break;
        resetMultipliers();
        onBuffEnd(*static_cast<const SEventBuffEnd&>(e).buffer);
        break;
    case ShootEventType::StartLeadIn:
        // A lead-in pool is optional. Idle fills in only when no pool is playing at all, so a
        // motion that was already chosen isn't cut off.
        _tryPlayAnimKeysPool("leadIn");
        if (getCurPoolName().empty()) playIdleAnim();
        break;
    case ShootEventType::MissionWon: pose("missionWon"); break;
    case ShootEventType::MissionLost: pose("missionLost"); break;
    default: break;
    }
}

// Either a trigger that names this target, or a list of targets with its id in it. The type is
// checked before each cast, as the casts themselves check nothing.
bool ActiveTarget::isValidUnrestrainEvent(const ShootEvent& e) const {
    if (e.eventType == ShootEventType::Trigger) return static_cast<const SEventTrigger&>(e).names(logicId);
    if (e.eventType != ShootEventType::UnrestrainTargets) return false;
    const auto& ids = static_cast<const SEventUnrestrainTargets&>(e).targetIDs;
    return std::ranges::find(ids, logicId) != ids.end();
}

// ---- helped by others. The first one counts.

void ActiveTarget::beginBuff(Target& buffer) {
    const TargetDef& def = *buffer.targetDef;
    if (&buffer == this || !(targetDef->categoryFlags & def.buffCategories)) return;
    // Further buffers are only counted. With two of them the count goes from 0 to 1, which sets
    // the multipliers, and then to 2, which leaves those of the first in force.
    if (_numBuffs++ != 0) return;
    _moveSpeedMultiplier = def.buffMoveSpeedMultiplier;
    _rotaSpeedMultiplier = def.buffRotaSpeedMultiplier;
    _attackMultiplier = def.buffAttackMultiplier;
    _armourMultiplier = def.buffArmourMultiplier;
    setWalkState(WalkState::FastRun);
    onBuffStart(buffer);
}

void ActiveTarget::resetMultipliers() {
    Target::resetMultipliers();
    _moveSpeedMultiplier = _rotaSpeedMultiplier = _attackMultiplier = SFix::One;
}

void ActiveTarget::onBuffStart(Target&) { tint({1, 0, 0}); }
void ActiveTarget::onBuffEnd(Target&) { tint(Color::white); }

void ActiveTarget::tint(const Color& color) {
    if (ShooterModel* body = getPrimaryModel())
        for (const engine::Ref<GPUSkinRenderer>& renderer : body->modelRenderersGPU())
            if (renderer) renderer->setColorTint(color, false);
}

// ---- calm and alert

bool ActiveTarget::_tryPlayAnimKeysPool(std::string_view key) {
    const auto pool = targetAnimPools.find(key);
    if (pool == targetAnimPools.end()) return false;
    playAnimFromPool(pool->second);
    return true;
}

void ActiveTarget::playIdleAnim() {
    if (!_tryPlayAnimKeysPool("idle")) playAnimFromPool(targetDef->isFeeding ? "feedingIdle" : "idle");
}

// Sound, event and onVisiblyAlerted come once, with the first alert motion. The flag is set last,
// so onVisiblyAlerted still finds isVisiblyAlerted() false; later calls only play the motion.
void ActiveTarget::playAlertAnim() {
    if (!_isVisiblyAlerted) {
        playSoundFromPool("visiblyAlerted");
        shooterManager.addEvent(std::make_shared<SEventVisiblyAlerted>(this));
        onVisiblyAlerted();
    }
    if (!_tryPlayAnimKeysPool("alert")) playAnimFromPool(targetDef->isFeeding ? "feedingAlert" : "alert");
    _isVisiblyAlerted = true;
}

void ActiveTarget::onDefaultSetAlertState(STimer& alertTimer, bool isFirstState) {
    // A timer that ran before, or a kind that begins in this state, skips the wait: the timer is
    // completed and the alert shows at once. Otherwise the wait starts here, and it looks idle
    // meanwhile.
    if (alertTimer.hasStarted() || isFirstState) {
        alertTimer.complete();
        if (!_isVisiblyAlerted) onVisiblyAlerted();
        return;
    }
    alertTimer.reset();
    _stateTimer = alertDuration;
    playIdleAnim();
}

// ---- whom it attacks

bool ActiveTarget::verifyCurTarget(OnLostTargetF onLostTarget) {
    auto reason = LostTargetReason::Unknown;
    if (const BaseTarget* victim = _curTarget) {
        // Not every victim is a Target. For others the cast gives null, and only death can end the
        // attack.
        const auto* other = dynamic_cast<const Target*>(victim);
        if (victim->IsDead())
            reason = LostTargetReason::Died;
        else if (other && other->escaped)
            reason = LostTargetReason::Escaped;
        else if (other && other->disabled)
            reason = LostTargetReason::Disabled;
        else
            return true;
    }
    // Cleared before the callback, which may thus choose a new victim without having it wiped. The
    // result is false even then; without any victim the reason stays Unknown.
    _curTarget = nullptr;
    if (onLostTarget) onLostTarget(reason);
    return false;
}

void ActiveTarget::onLostTarget(LostTargetReason) {
    // One in flight first looks for another way to flee. Only when that fails, and no new victim
    // has been set, does it become alert.
    if (isFleeing && flee()) return;
    if (!_curTarget) gotoAlert();
}

bool ActiveTarget::isTargetInSight(const BaseTarget* target) {
    if (!target) return false;
    const Vector3 from(getHeadPosition()), way = Vector3(target->getHeadPosition()) - from;
    // Both heads at one point: there is no direction for a ray, and nothing can stand between.
    if (way == Vector3::zero) return true;
    const auto hits = shooterManager.getAllHits({from, way}, way.length(), 1u << ShooterManager::kDynamicLayer);
    if (hits.empty()) return true;
    const Target* owner = shooterManager.colliderToTarget[hits.front().collider.get()];
    // Only the front hit decides. Its own body or that of the victim doesn't block the view;
    // another target does, and so does a collider that belongs to no target.
    return owner && (owner == this || owner == target);
}

} // namespace ZOL
