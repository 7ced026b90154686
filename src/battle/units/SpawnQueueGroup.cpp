/*
 * Lets a unit spawn others on a timer. A group owns one or more queues, and each goes through its
 * own states: a first delay, a wait for an enemy if it has a trigger range, then spawning. The
 * queues share the group's count of living units and its ammo, so what one spawns can hold up the
 * next. The group's init must come before setupSpawnGroup, which reads the parameters stored
 * there, and updateSpawn then drives everything once a frame.
 */
#include "battle/units/SpawnQueueGroup.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UIState.h"
#include "battle/sim/VerifyRecord.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/SpawnerParams.h"
#include "defs/UnitClass.h"

namespace ZOLBattle {

static const Fix64 kTriggerCheckTime = Fix64::Half;

// ---- one queue

void SpawnQueue::init(const SpawnerParams& sp, const SpawnerQueueDef* def,
                      const std::vector<SpawnerQueueDef>* fixedDefs) {
    // Queues point into the spawner's definitions and don't copy them, so the parameters must
    // outlive the queue.
    _def = def;
    _fixedSpawnGroups.clear();
    _curFixedGroup = 0;
    if (fixedDefs) {
        // The list must not be empty, which setupSpawnGroup sees to. Its first entry gives the
        // trigger range for the whole list.
        _def = &fixedDefs->front();
        for (const SpawnerQueueDef& fixed : *fixedDefs) {
            if (fixed.count > 0) _fixedSpawnGroups.push_back({&fixed, fixed.count});
        }
    }
    _timer = sp.spawnDelay;
    _state = State::InitDelay;
    // Without a delay the next state is entered at once, not an update later.
    if (_timer <= Fix64::Zero) _setPostInitDelayState();
}

void SpawnQueue::_setPostInitDelayState() {
    if (_def->trigRange > Fix64::Zero) {
        // Zero makes the very next update look for an enemy, without waiting for the check time.
        _timer = Fix64::Zero;
        _state = State::TriggerDelay;
    } else {
        startSpawning();
    }
}

void SpawnQueue::startSpawning() {
    _curFixedGroup = 0;
    _state = _fixedSpawnGroups.empty() ? State::Spawn : State::FixedSpawner;
    // The two states count in opposite directions: Spawn counts up to the interval, FixedSpawner
    // down to zero. Both start values therefore mean that a unit is due.
    _timer = _fixedSpawnGroups.empty() ? _def->spd : Fix64::Zero; // the first unit comes at once
}

void SpawnQueue::update(SpawnQueueGroup& sg, BattleUnit& parentUnit, BattleState& bstate) {
    switch (_state) {
    case State::None: break;
    case State::InitDelay:
        _timer -= BattleDefs::kFrameTime;
        if (_timer <= Fix64::Zero) _setPostInitDelayState();
        break;
    case State::TriggerDelay: updateTriggerDelay(*sg._spawnerParams, parentUnit, bstate); break;
    case State::Spawn: updateSpawn(sg, parentUnit, bstate); break;
    case State::FixedSpawner: updateFixedSpawner(sg, parentUnit, bstate); break;
    }
}

void SpawnQueue::updateTriggerDelay(const SpawnerParams& sp, BattleUnit& parentUnit, BattleState& bstate) {
    _timer -= BattleDefs::kFrameTime;
    if (_timer > Fix64::Zero) return;
    // Set before the search, so that a failed one is tried again only after this time and not in
    // each frame.
    _timer = kTriggerCheckTime;
    const UnitClass& parentClass = *parentUnit._unitClass;
    const BattleUnit* enemy = AttackUtil::findClosestAttackTarget(
        bstate, *bstate._unitFactory, parentUnit.getAttackerFlags(), -1, parentClass.prefFlags, parentClass.exclFlags,
        _def->trigRange, Fix64::Zero, parentUnit.getPos(), true, true, false, false);
    // Measured flat between the centres, with both sides squared to spare the root. At range 5, an
    // enemy 3 and 4 away on the two axes gives 25 against 25 and still triggers.
    if (!enemy || FPVec3::DistanceSq2D(enemy->getPos(), parentUnit.getPos()) > Fix64::Sq(_def->trigRange)) return;
    if (!sp.spawnTrigUI.isNull()) {
        const auto frames = static_cast<std::int64_t>(sp.spawnTrigUITime / BattleDefs::kFrameTime);
        bstate._uiState->_addUIElem(UIElem::Type::Default, 0, sp.spawnTrigUI, {}, {}, {}, {}, parentUnit._idkey,
                                    sp.spawnTrigUIOffset, sp.spawnTrigUIScale, bstate._curFrame,
                                    bstate._curFrame + frames);
    }
    startSpawning();
}

void SpawnQueue::updateSpawn(SpawnQueueGroup& sg, BattleUnit& parentUnit, BattleState& bstate) {
    _timer += BattleDefs::kFrameTime;
    // The timer runs on without ammo, so a queue that is due spawns in the same update that
    // refills it.
    if (_timer < _def->spd || sg._spawnAmmo == 0) return;
    const std::int32_t cap = sg._spawnerParams->spawnCap;
    // A cap of 0 means no limit. It is tested before the batch and not for each unit: with a cap
    // of 5, 4 alive and a count of 3, up to 7 can be alive afterwards.
    if (cap != 0 && sg._aliveCount >= cap) {
        _timer = _def->spd; // due as soon as one of them dies
        return;
    }
    _spawnUnits(sg, _def->type, _def->count, parentUnit, bstate);
    _timer = Fix64::Zero;
}

// One unit of each kind in turn. The kind just spawned tells the time until the next.
void SpawnQueue::updateFixedSpawner(SpawnQueueGroup& sg, BattleUnit& parentUnit, BattleState& bstate) {
    _timer -= BattleDefs::kFrameTime;
    // Only ammo holds this queue back; the cap on living units isn't asked.
    if (_timer > Fix64::Zero || sg._spawnAmmo == 0) return;
    FixedSpawnGroup& kind = _fixedSpawnGroups[static_cast<std::size_t>(_curFixedGroup)];
    // Read before the erase below, after which the reference is no longer valid.
    _timer = kind._def->spd;
    if (kind._remainCount >= 1) {
        _spawnUnits(sg, kind._def->type, 1, parentUnit, bstate);
        kind._remainCount--;
    }
    // After an erase the next kind sits at the same index, so only a kind that stays moves the
    // index on. One of A and two of B give A, B, B: A is erased, B takes index 0, and the index
    // wraps back to 0 after the first B.
    if (kind._remainCount < 1)
        _fixedSpawnGroups.erase(_fixedSpawnGroups.begin() + _curFixedGroup);
    else
        _curFixedGroup++;
    if (_fixedSpawnGroups.empty()) _state = State::None;
    if (static_cast<std::size_t>(_curFixedGroup) >= _fixedSpawnGroups.size()) _curFixedGroup = 0;
}

void SpawnQueue::_spawnUnits(SpawnQueueGroup& sg, const Text& typeID, std::int32_t cnt, BattleUnit& parentUnit,
                             BattleState& bstate) {
    const std::uint32_t side = parentUnit.getAttackerFlags();
    FPVec3 pos = parentUnit.getPos();
    // In front of the parent, half a cell beyond its edge: with radius 1.5 the point lies 2 from
    // its centre.
    pos.MulAdd2D(parentUnit.getFacing(), parentUnit._unitClass->radius + Fix64::Half);
    const auto uc =
        bstate.getRBandModUnitDef_DontCallOutsideSim(UnitClassIdentifier::buildFromLegacyId(typeID), side, false);
    // An unknown type costs no ammo, but the callers have already counted this as a turn or do so
    // next.
    if (!uc) return;
    for (BattleUnit* unit :
         bstate.createUnits(-1, -1, side, pos, parentUnit._deployRot, parentUnit._initVisRot, uc, cnt, {}, true, {})) {
        if (!unit) continue;
        unit->setGroupParentID(parentUnit._idkey);
        sg._aliveCount++;
        // Unlimited ammo stays at -1, and a batch larger than the rest stops at 0: with 2 left and
        // 3 units made, all three come.
        if (sg._spawnAmmo > 0) sg._spawnAmmo--;
    }
}

// ---- the group

void SpawnQueueGroup::init(const SpawnerParams& sp) {
    _spawnerParams = &sp;
    _queues.clear();
    _aliveCount = 0;
    // Ammo that could never recharge counts as unlimited too. The value -1 keeps clear of 0, which
    // the queues take as empty.
    const bool unlimited = sp.spawnAmmoCap == 0 || sp.spawnAmmoCharge <= Fix64::Zero;
    _spawnAmmo = unlimited ? -1 : sp.spawnAmmoCap;
}

void SpawnQueueGroup::setupSpawnGroup() {
    const std::vector<SpawnerQueueDef>& defs = _spawnerParams->spawnQueues;
    _queues.clear();
    if (_spawnerParams->spawnFixed) {
        if (defs.empty())
            Log::Warn("a spawner without anything to spawn");
        else
            _queues.emplace_back().init(*_spawnerParams, nullptr, &defs);
        return;
    }
    for (const SpawnerQueueDef& def : defs) _queues.emplace_back().init(*_spawnerParams, &def, nullptr);
}

void SpawnQueueGroup::updateSpawn(BattleState& bstate, BattleUnit& parentUnit) {
    if (_queues.empty()) return;
    // Recharging starts only when the last ammo is gone, and then brings back the full cap at
    // once. It comes before the queues, so they can use it in this update.
    if (_spawnAmmo == 0) {
        _spawnAmmoRecharge += BattleDefs::kFrameTime;
        if (_spawnAmmoRecharge >= _spawnerParams->spawnAmmoCharge) {
            _spawnAmmo = _spawnerParams->spawnAmmoCap;
            _spawnAmmoRecharge = Fix64::Zero;
        }
    }
    for (SpawnQueue& queue : _queues) queue.update(*this, parentUnit, bstate);
}

// ---- the stream

void FixedSpawnGroup::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const FixedSpawnGroup* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    // The definition is a pointer, which says nothing outside this run, so its type's name is
    // written in its place. A null record gives an empty name.
    verify.value(v ? v->_def->type.str() : std::string());
    verify.fields<&FixedSpawnGroup::_remainCount>();
}

void SpawnQueue::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnQueue* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(v ? v->_def->type.str() : std::string());
    // The order of these calls is the order of the bytes, so moving one changes the stream.
    verify.fields<&SpawnQueue::_timer, &SpawnQueue::_state>();
    verify.records<&SpawnQueue::_fixedSpawnGroups>();
    verify.fields<&SpawnQueue::_curFixedGroup>();
}

void SpawnQueueGroup::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnQueueGroup* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.records<&SpawnQueueGroup::_queues>();
    // The counters shared by the queues follow after all of them. The parameters are left out, as
    // they don't change during the battle.
    verify.fields<&SpawnQueueGroup::_aliveCount, &SpawnQueueGroup::_spawnAmmo, &SpawnQueueGroup::_spawnAmmoRecharge>();
}

} // namespace ZOLBattle
