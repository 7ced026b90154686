// How an attack runs: the main one first, then those of its cycle, each with a motion, sounds, and hits at its moments.
#include "core/Log.h"
#include "shooter/targets/ActiveTarget.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

// ---- starting

bool ActiveTarget::setAttack(const TargetAttackDef* def) {
    if (!def) return logErrorTarget("Cannot set attack, def is null"), false;
    _attack.begin(*def);
    return _cycleToNextAttack();
}

void ActiveTarget::onStartAttacks() {
    if (!_attack.pending) setAttack(_attack.main);
}

// Null when that was all.
const TargetAttackDef* ActiveTarget::nextOfCycle() {
    const TargetAttackDef& main = *_attack.main;
    if (main.cycle.empty()) return nullptr;
    if (_attack.isLastRoundOver())
        return logErrorTarget("Attempted to continue cycling past the end of attacks"), nullptr;
    const std::string name(_attack.next());
    if (name.empty()) return nullptr;
    const TargetAttackDef* next = getAttackByName(name);
    if (!next) logErrorTarget("Attack " + main.name.str() + " has a bad cycle with attack " + name);
    return next;
}

bool ActiveTarget::_cycleToNextAttack() {
    if (!_attack.main) return logErrorTarget("Attempted to cycle without an active attack"), false;
    const TargetAttackDef* next = _attack.playing ? nextOfCycle() : _attack.main;
    if (!next) return false;
    releaseSyncedModel();
    const bool hasAnim = playSyncedAnim(*next) || playAttackAnim(*next);

    const bool isTimed = next->duration != SFix::Zero;
    const SFix duration = isTimed ? next->duration : SFix(getAnimDuration());
    float speed = 1;
    if (isTimed && hasAnim) {
        const std::string anim = getAnimName();
        for (const ShooterModelPtr& model : models) model->setAnimDuration(anim, float(duration));
        speed = models.front()->getAnimSpeed(anim);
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
    _attack.play(*next, duration);
    onSetNextAttack(*next);
    return true;
}

void ActiveTarget::onSetNextAttack(const TargetAttackDef& def) {
    playSoundFromCustomPool(def.onStartSoundPool);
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
    if (next.isPinningAttack) return playPinning(next, {});
    const std::string before = getAnimName();
    const std::string* anim = playAnimFromCustomPool(next.anim, next.name);
    if (anim && *anim == before) // it may have ended, and would stand still
        for (const ShooterModelPtr& model : models) model->playAnim(*anim, next.name, true);
    return anim;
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

ActiveTarget::AttackUpdateRes ActiveTarget::_updateAttackCustom(SFix dt, bool usingMeleeSlot) {
    AttackUpdateRes res;
    if (_attack.pending) setAttack(std::exchange(_attack.pending, nullptr));
    res.activeAttack = _attack.playing;
    if (!res.activeAttack) {
        logErrorTarget("Can't update attacks without an attack running");
        res.cycleFinished = res.allAttacksFinished = true;
        return res;
    }
    if (_attack.isOver()) {
        res.activeAttackFinished = true;
        if (_attack.main->isMeleeAttack) {
            const TargetAttackDef* before = _attack.main;
            const TargetAttackDef* better = usingMeleeSlot
                                                ? _tryGetBetterMeleeAttack()
                                                : getAttackAgainstTarget(_curTarget, true, false, {true, false, false});
            if (better) {
                res.cycleFinished = res.allAttacksFinished = better != before;
                setAttack(better);
                res.activeAttack = better;
                return res;
            }
            if (!_attack.main) { // it doesn't fit any more, and no other does
                res.cycleFinished = res.allAttacksFinished = true;
                return res;
            }
        }
        const std::int32_t rounds = _attack.rounds();
        const bool goesOn = _cycleToNextAttack();
        res.cycleLooped = _attack.rounds() != rounds;
        res.activeAttack = _attack.playing;
        if (!goesOn) {
            res.cycleFinished = res.allAttacksFinished = true;
            return res;
        }
    }
    res.numAttacks = _attack.step(dt);
    if (res.numAttacks > 0) {
        playSoundFromCustomPool(res.activeAttack->onAttackSoundPool);
        if (res.activeAttack->isGroupSpawnAttack) activateGroupSpawns(attackGroupSpawns);
    }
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
    if (!_attack.main) gotoAlert(); // he chooses anew
}

// ---- how strong, how long

SFix ActiveTarget::getAttackDamage(const TargetAttackDef* attack) const {
    if (!attack) return logErrorTarget("Why would you call this with a null attack? Why?"), SFix::Zero;
    SFix damage = attack->damageMult * shooterManager.enemyDamageMult * _attackMultiplier;
    if (const auto& mods = attack->cycleDamageMods; !mods.empty())
        damage *= mods[std::size_t(_attack.rounds()) % mods.size()];
    const auto hits = std::int32_t(attack->attackTimes.size());
    return hits > 1 && attack == _attack.playing ? SFix::guaranteeDiv(damage, hits) : damage;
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
