// The states of an ordinary unit and the order of its frame.
#include "battle/ai/BasicAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/AttackModule.h"
#include "battle/units/PatrolDef.h"
#include "battle/units/SeekModule.h"
#include "battle/units/SpawnQueueGroup.h"
#include "core/NumberText.h"
#include "defs/BattleTiming.h"

#include <algorithm>

namespace ZOLBattle {

const std::array<BasicAI::StateRules, 20> BasicAI::kStates = {{
    // Idle
    {.enter = &BasicAI::_initIdle, .decays = false},
    // PendingDeploy
    {&BasicAI::_initPendingDeployState, &BasicAI::_updatePendingDeploy, false, false, false, false},
    // Deploy
    {&BasicAI::_initDeployState, &BasicAI::_updateDeploy, false, false, true, false},
    // DormantHall
    {&BasicAI::_initDormantHall, &BasicAI::_updateDormantHall, false, false},
    // Attack
    {&BasicAI::_initAttackState, &BasicAI::_updateAttack, true},
    // CmdAttackDir
    {&BasicAI::_initCmdAttackDir, &BasicAI::_updateCmdAttackDir, true},
    // ReactivateParentAttackStart
    {&BasicAI::_initReactivateParentAttackStart, &BasicAI::_updateReactivateParentAttackStart},
    // ReactivateParentAttack
    {&BasicAI::_initReactivateParentAttack, &BasicAI::_updateReactivateParentAttack},
    // Dying
    {.enter = &BasicAI::_initDying, .decays = false},
    // Dead
    {.enter = &BasicAI::_initDead, .attacks = false, .decays = false},
    // Victory
    {.enter = &BasicAI::_initVictory, .attacks = false, .isPushed = false, .decays = false},
    // Rally
    {&BasicAI::_initRally, &BasicAI::_updateRallyState, true},
    // Patrol
    {&BasicAI::_initPatrolState, &BasicAI::_updatePatrolState, true},
    // PatrolPause
    {&BasicAI::_initPatrolPauseState, &BasicAI::_updatePatrolPauseState},
    // FlareAttack
    {&BasicAI::_initFlareAttackState, &BasicAI::_updateFlareAttack, true},
    // PostFlarePause
    {&BasicAI::_initPostFlarePauseState, &BasicAI::_updatePostFlarePause},
    // PickupScrap
    {nullptr, &BasicAI::_updatePickupScrap, false, false, false},
    // KnockBack
    {&BasicAI::_initKnockBack, &BasicAI::_updateKnockBack, false, false, false},
    // KnockBackRecover
    {&BasicAI::_initKnockBackRecover, &BasicAI::_updateKnockBackRecover, false, false, false},
    // Jump
    {&BasicAI::_initJump, &BasicAI::_updateJump, false, false},
}};
const BasicAI::StateRules BasicAI::kNoState;

BasicAI::BasicAI() = default;
BasicAI::~BasicAI() = default;

// ---- life

void BasicAI::init(BattleState& /*bstate*/, BattleUnit& parent) {
    _parentUnit = &parent;
    _data._state = State::Attack; // not entered: the command to deploy follows
    const UnitClass& uc = myClass();
    _data._curAtkDmg = uc.mainAttack().fpAttack;
    _data._curInitAtkDmg = uc.initAttackDmg;
    _data._curMaxSpeed = uc.fpMoveSpeed;
    if (uc.spawnerParams) {
        _spawnGroups = std::make_unique<SpawnQueueGroup>();
        _spawnGroups->init(*uc.spawnerParams);
    }
}

void BasicAI::deinit(BattleState& bstate) {
    if (_data._escortUnit) bstate._unitFactory->_unlinkFlareUnit(*_parentUnit);
    _clearChargeVisEffect(bstate);
    _deinitAutoAttachAtk(bstate);
}

void BasicAI::onDeath(BattleState& bstate) {
    _deinitAutoAttachAtk(bstate);
    _setState(bstate, myClass().deathTime > Fix64::Zero ? State::Dying : State::Dead);
}

void BasicAI::onChildDeath(BattleUnit& childUnit) {
    if (_spawnGroups) _spawnGroups->onChildDeath(childUnit);
}

std::unique_ptr<AIModule> BasicAI::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<BasicAI>();
    copy->_parentUnit = &parent;
    copy->_data = _data;
    if (_spawnGroups) copy->_spawnGroups = _spawnGroups->clone();
    return copy;
}

// ---- states

void BasicAI::_setState(BattleState& bstate, State newState) {
    if (newState == State::Attack && !_parentUnit->_attackModule) newState = State::Idle;
    _data._state = newState;
    _data._updateHPDecay = rulesOf(newState).decays && myClass().hpDecay > Fix64::Zero;
    if (const Handler enter = rulesOf(newState).enter) (this->*enter)(bstate);
}

void BasicAI::_setReturnState(State returnState, bool initReturnState) {
    _data._returnState = returnState;
    _data._initReturnState = initReturnState;
}

void BasicAI::_returnToState(BattleState& bstate) {
    if (_data._initReturnState)
        _setState(bstate, _data._returnState);
    else
        _data._state = _data._returnState;
    _setReturnState(State::None, false);
}

bool BasicAI::isIn(std::initializer_list<State> states) const {
    return std::ranges::find(states, _data._state) != states.end();
}

// ---- frame

void BasicAI::update(BattleState& bstate) {
    BattleUnit& unit = *_parentUnit;
    // The unit stands still unless a step below lets it move.
    if (unit._seeker) unit._seeker->setUpdateFlags(bstate, false, false);
    if (_spawnGroups) _spawnGroups->updateSpawn(bstate, unit);
    _updatedSeeker = _updatedAttack = false;

    const StateRules& rules = rulesOf(_data._state); // also when the handler changes the state
    if (rules.update) (this->*rules.update)(bstate);
    if (_data._updateHPDecay) unit.updateHPDecay(bstate);
    if (rules.isPushed && !_updatedSeeker && wasPushed()) allowMove(bstate, false);
    if (rules.attacks && !_updatedAttack) attack(bstate);
    _data._moveDelay -= BattleTiming::kFrameTime;

    if (unit._seeker && unit._seeker->isJumping()) setJumping(bstate);
    checkScrap(bstate);
    if (rules.charges) _updateCharge(bstate);
    if (unit._curStun) setAnim(bstate, Anim::Stun);
    if (myClass().dieOnNoAmmo && unit._attackModule && unit._attackModule->getAmmo() == 0)
        unit._setDead(bstate, 0, BattleUnit::DeathCause::OutOfAmmo);
    if (_data._autoAttachAtkActive) _updateAutoAttachAtk(bstate);
}

void BasicAI::setJumping(BattleState& bstate) {
    if (!isIn({State::Idle, State::Attack, State::CmdAttackDir, State::Rally, State::Patrol, State::FlareAttack}))
        return;
    _setReturnState(_data._state, false);
    _setState(bstate, State::Jump);
}

// ---- shared by the handlers

const UnitClass& BasicAI::myClass() const { return *_parentUnit->_unitClass; }

void BasicAI::setAnim(const BattleState& bstate, Anim anim) const {
    _parentUnit->_visData->setAnim(anim, bstate._curFrame, 0);
}

bool BasicAI::countDown(Fix64& timer) const {
    timer -= BattleTiming::kFrameTime;
    return timer <= Fix64::Zero;
}

void BasicAI::allowMove(BattleState& bstate, bool allowSeek) {
    _parentUnit->_seeker->setUpdateFlags(bstate, true, allowSeek);
    _updatedSeeker = true;
}

void BasicAI::move(BattleState& bstate, bool allowSeek) {
    constexpr Fix64 kMoveAnimThreshSq = Fix64::FromRaw(42949);
    allowMove(bstate, allowSeek);
    if (_parentUnit->_deltaPos.MagnitudeSq2D() > kMoveAnimThreshSq) setAnim(bstate, Anim::Run);
}

// A unit in its place moves only when it is pushed; others also wait until they may go for a new target.
void BasicAI::moveUnless(BattleState& bstate, bool inPlace) {
    if (!_parentUnit->_seeker) return;
    if (wasPushed() || (!inPlace && _data._moveDelay <= Fix64::Zero)) move(bstate, !inPlace);
}

void BasicAI::attack(BattleState& bstate) {
    if (!_parentUnit->_attackModule) return;
    _parentUnit->_attackModule->update(bstate, true);
    _updatedAttack = true;
}

bool BasicAI::wasPushed() const { return _parentUnit->_seeker && _parentUnit->_seeker->wasPushed(); }

bool BasicAI::canReach(BattleState& bstate, BattleUnit& u) const {
    return _parentUnit->_attackModule && _parentUnit->_attackModule->isInRange(bstate, u, false, false, true);
}

// Structures don't care in which zone their targets are.
std::int32_t BasicAI::searchZone(const BattleState& bstate) const {
    return myClass().catFlags & UnitClass::kCatFlag_Structure ? -1 : _parentUnit->calcPathZone(bstate);
}

void BasicAI::addEffect(BattleState& bstate, const EffectRef& effect) const {
    if (effect) bstate.addParticleElem(effect, *_parentUnit, 0);
}

// ---- questions

Value BasicAI::query(BattleUnitQuery queryType, const Value& /*queryData*/) {
    if (queryType != BattleUnitQuery::EscortComplete) return {};
    return _data._escortUnit && _data._state == State::Victory;
}

Fix64 BasicAI::getAmmoRecharge(std::int32_t& ammo) const {
    ammo = -1;
    return Fix64::NegOne;
}

float BasicAI::visGetDeployStunTimeRatio() const {
    if (_data._state != State::Deploy || _data._timer2 <= Fix64::Zero) return 1;
    return static_cast<float>(static_cast<double>(_data._timer.RawValue()) /
                              static_cast<double>(_data._timer2.RawValue()));
}

std::int32_t BasicAI::debugGetPatrolSetID() const { return _data._patrolDef ? _data._patrolDef->_id : -1; }

std::string BasicAI::ToString() const {
    static constexpr std::array<const char*, 21> kNames = {"None",
                                                           "Idle",
                                                           "PendingDeploy",
                                                           "Deploy",
                                                           "DormantHall",
                                                           "Attack",
                                                           "CmdAttackDir",
                                                           "ReactivateParentAttackStart",
                                                           "ReactivateParentAttack",
                                                           "Dying",
                                                           "Dead",
                                                           "Victory",
                                                           "Rally",
                                                           "Patrol",
                                                           "PatrolPause",
                                                           "FlareAttack",
                                                           "PostFlarePause",
                                                           "PickupScrap",
                                                           "KnockBack",
                                                           "KnockBackRecover",
                                                           "Jump"};
    return NumberText::fillWith("{0} {1:0.0}", kNames[static_cast<std::size_t>(_data._state) + 1],
                                static_cast<float>(_data._timer));
}

// ---- verify stream

void BasicAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BasicAI* v, bool write) {
    const BasicAI* ai = write ? v : nullptr;
    const VerifyRecord verify(b1, b2, ai ? &ai->_data : nullptr, write);
    verify.value(ai ? ai->_parentUnit->_idkey : 0);
    verify.fields<&Data::_state, &Data::_updateHPDecay, &Data::_jumpLandDamage, &Data::_targetID, &Data::_wallTargetID,
                  &Data::_refreshFrames, &Data::_forceTargetRefresh, &Data::_patrolPauseMaxTime, &Data::_timer,
                  &Data::_timer2, &Data::_moveDelay, &Data::_atkTargetDir, &Data::_reactivateTarget,
                  &Data::_rallyTargetID>();
    verify.value(ai && ai->_data._patrolDef ? ai->_data._patrolDef->_id : 0);
    verify.fields<&Data::_nextPatrolNode, &Data::_escortUnit, &Data::_escortOffset, &Data::_flareID,
                  &Data::_prevFlareID, &Data::_flareAttackTargetID, &Data::_initReturnState, &Data::_returnState,
                  &Data::_returnDelay, &Data::_finishAttack, &Data::_curAtkDmg, &Data::_curInitAtkDmg,
                  &Data::_curMaxSpeed, &Data::_chargeEffectID, &Data::_chargeEffectStaticID, &Data::_chargeFullEffectID,
                  &Data::_autoAttachAtkActive, &Data::_attachAtkFxID, &Data::_attachAtkDelay>();
    if (verify.value(ai && ai->_spawnGroups))
        SpawnQueueGroup::WriteVerifyBytes(b1, b2, ai ? ai->_spawnGroups.get() : nullptr, write);
}

} // namespace ZOLBattle
