// How an attack runs: the main one first, then those of its cycle, each with a motion, sounds, and hits at its moments.
#include "core/Log.h"
#include "shooter/targets/ActiveTarget.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

// ---- starting

bool ActiveTarget::setAttack(const TargetAttackDef* def) {
    if (!def) return logErrorTarget("Cannot set attack, def is null"), false;
    _curAttack = def;
    _curCycleAttack = nullptr;
    _numCycleLoops = _cycleIdx = 0;
    return _cycleToNextAttack();
}

void ActiveTarget::onStartAttacks() {
    if (!_pendingAttack) setAttack(_curAttack);
}

bool ActiveTarget::hasAttackCycleFinished() const {
    return _curAttack && _curAttack->maxCycleLoops > 0 && _numCycleLoops >= _curAttack->maxCycleLoops;
}

// Null when that was all. In the last round the last one of the cycle is left out.
const TargetAttackDef* ActiveTarget::nextOfCycle() {
    if (_curAttack->cycle.empty()) return nullptr;
    if (hasAttackCycleFinished())
        return logErrorTarget("Attempted to continue cycling past the end of attacks"), nullptr;
    const std::string& name = _curAttack->cycle[std::size_t(_cycleIdx)];
    const TargetAttackDef* next = getAttackByName(name);
    if (!next) {
        logErrorTarget("Attack " + _curAttack->name.str() + " has a bad cycle with attack " + name);
        return nullptr;
    }
    if (++_cycleIdx < std::int32_t(_curAttack->cycle.size())) return next;
    _cycleIdx = 0;
    _numCycleLoops++;
    return hasAttackCycleFinished() ? nullptr : next;
}

bool ActiveTarget::_cycleToNextAttack() {
    if (!_curAttack) return logErrorTarget("Attempted to cycle without an active attack"), false;
    const TargetAttackDef* next = _curCycleAttack ? nextOfCycle() : _curAttack;
    if (!next) return false;
    releaseSyncedModel();
    const bool hasAnim = playSyncedAnim(*next) || playAttackAnim(*next);

    _curAttackTimer = SFix::Zero;
    float speed = 1;
    if (next->duration != SFix::Zero) {
        _curAttackDuration = next->duration;
        if (hasAnim) {
            const std::string anim = getAnimName();
            for (const ShooterModelPtr& model : models) model->setAnimDuration(anim, float(next->duration));
            speed = models.front()->getAnimSpeed(anim);
        }
    } else {
        _curAttackDuration = SFix(getAnimDuration());
    }
    if (ShooterModel* synced = _syncedModel()) synced->setAnimSpeed(_syncedAnimName, speed);
    _doAnimSync();

    if (next->isFocusAttack) {
        const auto tell = [this](const std::vector<std::string>& sounds) {
            return [this, &sounds](ShooterManager::CustomTime&) { playSoundFromCustomPool(sounds); };
        };
        shooterManager.setFocusAttack(this, _curTarget, *next, tell(next->onStartFocusAttackSoundPool),
                                      tell(next->onExitFocusAttackSoundPool));
    }
    _curCycleAttack = next;
    onSetNextAttack(*next);
    return true;
}

void ActiveTarget::onSetNextAttack(const TargetAttackDef& def) {
    playSoundFromCustomPool(def.onStartSoundPool);
    _attackUseCounts[&def]++;
    if (def.isBuff) shooterManager.addEvent(std::make_shared<SEventBuffBegin>(this), true);
}

// ---- its motion

// One that jumps on its victim: the way there is the clip's.
bool ActiveTarget::playPinning(const TargetAttackDef& attack, const std::string& syncedAnim) {
    const Vector3 way = _curTarget ? Vector3(_curTarget->curPos) - position() : Vector3();
    constexpr Axes kAhead{false, false, true};
    _isTraversing = true;
    return syncedAnim.empty() ? playRootMoveAnim(attack.name, kAhead, way, attack.anim)
                              : playRootMoveAnimDirect(syncedAnim, kAhead, way);
}

bool ActiveTarget::playAttackAnim(const TargetAttackDef& next) {
    if (next.anim.empty()) return false;
    return next.isPinningAttack ? playPinning(next, {}) : playAnimFromCustomPool(next.anim, next.name) != nullptr;
}

// A motion that it shares with the victim.
bool ActiveTarget::playSyncedAnim(const TargetAttackDef& next) {
    if (!next.DoAnimSync() || !_curTarget || models.empty()) return false;
    const std::string victim = _curTarget->getTypeID();
    const auto* pair = shooterManager.defs->tryGetTargetSyncedAnimPair(next.animSyncID, victim);
    if (!pair) {
        logErrorTarget("Missing anim sync pair for " + next.animSyncID.str() + ", " + victim);
        return false;
    }
    if (next.isPinningAttack)
        playPinning(next, pair->thisAnim);
    else
        playAnim(pair->thisAnim);
    _syncedAnimName = pair->otherAnim;
    _syncedVictim = _curTarget;
    return true;
}

void ActiveTarget::releaseSyncedModel() {
    if (ShooterModel* synced = _syncedModel()) synced->Unsteal(this);
    _syncedVictim = nullptr;
    _syncedAnimName.clear();
    _syncActive = false;
}

// The victim joins in so late that both end together.
void ActiveTarget::_doAnimSync() {
    ShooterModel *synced = _syncedModel(), *body = getPrimaryModel();
    if (!synced || !body) return;
    if (!_syncActive) {
        const float left = body->getPrimaryAnimDuration() - body->getPrimaryAnimNormalizedTime(),
                    late = synced->getAnimDuration(_syncedAnimName) - left;
        if (late < 0) return;
        synced->playAnimCrossFade(_syncedAnimName, {});
        if (late > 0) synced->setPrimaryAnimTime(late * synced->getAnimSpeed(_syncedAnimName));
        _syncActive = true;
    }
    synced->Steal(this);
}

// ---- each step

// How many of its moments lie between the two times.
std::int32_t ActiveTarget::hitsBetween(const TargetAttackDef& attack, SFix from, SFix to) const {
    return std::int32_t(std::ranges::count_if(attack.attackTimes, [&](SFix moment) {
        if (moment == SFix::Zero) return from == SFix::Zero && to > SFix::Zero;
        if (_curAttackDuration == SFix::Zero) return false;
        return from / _curAttackDuration < moment && moment <= to / _curAttackDuration;
    }));
}

ActiveTarget::AttackUpdateRes ActiveTarget::_updateAttackCustom(SFix dt, bool usingMeleeSlot) {
    AttackUpdateRes res;
    if (_pendingAttack) setAttack(std::exchange(_pendingAttack, nullptr));
    res.activeAttack = _curCycleAttack;
    if (!res.activeAttack) {
        logErrorTarget("Can't update attacks without an attack running");
        res.cycleFinished = res.allAttacksFinished = true;
        return res;
    }
    if (_curAttackTimer >= _curAttackDuration) {
        res.activeAttackFinished = true;
        if (_curAttack->isMeleeAttack) {
            const TargetAttackDef* before = _curAttack;
            const TargetAttackDef* better = usingMeleeSlot
                                                ? _tryGetBetterMeleeAttack()
                                                : getAttackAgainstTarget(_curTarget, true, false, {true, false, false});
            if (better) {
                res.cycleFinished = res.allAttacksFinished = better != before;
                setAttack(better);
                res.activeAttack = better;
                return res;
            }
            if (!_curAttack) { // it doesn't fit any more, and no other does
                _curCycleAttack = nullptr;
                res.cycleFinished = res.allAttacksFinished = true;
                return res;
            }
        }
        const std::int32_t loops = _numCycleLoops;
        const bool goesOn = _cycleToNextAttack();
        res.cycleLooped = _numCycleLoops != loops;
        res.activeAttack = _curCycleAttack;
        if (!goesOn) {
            res.cycleFinished = res.allAttacksFinished = true;
            return res;
        }
    }
    const SFix next = _curAttackTimer + dt;
    res.numAttacks = hitsBetween(*_curCycleAttack, _curAttackTimer, next);
    if (res.numAttacks > 0) {
        playSoundFromCustomPool(_curCycleAttack->onAttackSoundPool);
        if (_curCycleAttack->isGroupSpawnAttack) activateGroupSpawns(attackGroupSpawns);
    }
    _curAttackTimer = next;
    _doAnimSync();
    return res;
}

ActiveTarget::AttackUpdateRes ActiveTarget::_updateAttack(SFix dt) {
    const AttackUpdateRes res = _updateAttackCustom(dt, true);
    BaseTarget* victim = _curTarget;
    if (victim && res.numAttacks > 0 && res.activeAttack->damageMult != SFix::Zero)
        for (std::int32_t i = 0; i < res.numAttacks; i++)
            victim->Attack({.damage = getAttackDamage(res.activeAttack),
                            .damageType = res.activeAttack->damageType,
                            .attacker = this});
    return res;
}

ActiveTarget::AttackUpdateRes ActiveTarget::_updateNoSlotMeleeAttack(SFix dt) {
    const AttackUpdateRes res = _updateAttackCustom(dt, false);
    BaseTarget* victim = _curTarget;
    for (std::int32_t i = 0; victim && i < res.numAttacks; i++)
        victim->Attack({.damage = getAttackDamage(res.activeAttack), .attacker = this});
    return res;
}

void ActiveTarget::startMelee() {
    _occupyActiveSlot();
    onStartAttacks();
    _updateAttack(SFix::Zero);
    _attackRotationDone = false;
}

void ActiveTarget::stepMelee(SFix dt) {
    if (!verifyCurTarget() || !verifyMeleeAttack()) return;
    _occupyActiveSlot();
    if (!_attackRotationDone) _attackRotationDone = rotateTowardsTarget(_curTarget, dt);
    _updateAttack(dt);
    if (!_curAttack) gotoAlert(); // he chooses anew
}

// ---- how strong, how long

SFix ActiveTarget::getAttackDamage(const TargetAttackDef* attack) const {
    if (!attack) return logErrorTarget("Why would you call this with a null attack? Why?"), SFix::Zero;
    SFix damage = attack->damageMult * shooterManager.enemyDamageMult * _attackMultiplier;
    if (const auto& mods = attack->cycleDamageMods; !mods.empty())
        damage *= mods[std::size_t(_numCycleLoops) % mods.size()];
    const auto hits = std::int32_t(attack->attackTimes.size());
    return hits > 1 && attack == _curCycleAttack ? SFix::guaranteeDiv(damage, hits) : damage;
}

SFix ActiveTarget::getAbilityAttackPrepareDuration(const TargetAttackDef& startPrepareAttack) const {
    SFix whole = startPrepareAttack.getTargetDuration(*this);
    for (const std::string& name : startPrepareAttack.cycle) {
        const TargetAttackDef* attack = getAttackByName(name);
        if (!attack) {
            Log::Error("Failed to find cycle attack " + name);
            continue;
        }
        if (!attack->isAbilityPrepareAttack) break;
        whole += attack->getTargetDuration(*this);
    }
    return whole;
}

} // namespace ZOL
