// What the player suffers, and those who make him look at them first.
#include "defs/TutorialInterests.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/ParticleManager.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"

#include <cmath>

namespace ZOL {

using namespace engine;

namespace {

// They can't do anything to him any more.
bool isGone(const Target& attacker) { return attacker.IsDead() || attacker.escaped || attacker.disabled; }

} // namespace

TargetHitResult ShooterPlayer::GetAttackResult(const AttackInfo& attack) {
    AttackInfo taken = attack;
    if (powerInvincible || shooterManager.missionWon) taken.damage = {}; // a victor isn't hurt any more
    const TargetHitResult result = BaseTarget::GetAttackResult(taken);
    TutorialManager::sendInterest(TutorialInterests::kShooterPlayerHurt, nullptr);
    return result;
}

void ShooterPlayer::OnHit(const TargetHitResult& hitResult) {
    BaseTarget::OnHit(hitResult);
    if (hitResult.damageTaken <= SFix::Zero) return;
    GameAudioManager* audio = GameAudioManager::instance();
    if (curHealth > SFix::Zero && audio) audio->playSoundEvent(shooterManager.defs->playerSfx["onHitFemale"]);
    if (hitResult.attacker) recentAttackers.push_back(hitResult.attacker);
}

void ShooterPlayer::OnDeath(const TargetHitResult& hitResult) {
    const ShooterDefs& defs = *shooterManager.defs;
    if (GameAudioManager* audio = GameAudioManager::instance()) audio->playSoundEvent(defs.playerSfx["onDeathFemale"]);
    myKiller = hitResult.attacker;
    if (const std::string* effect = defs.playerDeathVFX.find(hitResult.damageType.view()))
        ParticleManager::instance()->addEffect(*effect, nullptr, Vector3(curPos), Quaternion::euler(lookDirection),
                                               ParticleCreateFlags::None);
}

// ---- focus attackers: one at a time, the others wait

void ShooterPlayer::NotifyFocusAttack(BaseTarget* attacker) {
    auto* target = dynamic_cast<Target*>(attacker);
    if (!target) return;
    if (lastFocusAttacker || !_nextFocusAttackers.empty()) {
        _nextFocusAttackers.push_back(target);
    } else {
        lastFocusAttacker = target;
        _setFocusAttacker(*target);
    }
}

void ShooterPlayer::startNextFocusAttacker() {
    if (!lastFocusAttacker || !isGone(*lastFocusAttacker)) return;
    lastFocusAttacker = nullptr;
    std::erase_if(_nextFocusAttackers, [](const Target* waiting) { return isGone(*waiting); }); // he has killed them
    if (_nextFocusAttackers.empty()) return;
    lastFocusAttacker = _nextFocusAttackers.front();
    _nextFocusAttackers.pop_front();
    _setFocusAttacker(*lastFocusAttacker);
}

// He looks at him, at a sniper through the scope.
void ShooterPlayer::_setFocusAttacker(Target& attacker) {
    const Vector3 place(attacker.getCenterPosition());
    const bool isSeen = GameCamera::instance()->isWorldPointInView(place);
    const TargetDef& def = *attacker.targetDef;
    const auto pull = [&](const SRange& offset) { // as far as he may look
        const Quaternion towards = _getPullRotation(place, float(offset.min), float(offset.max));
        pullView(Quaternion::euler(inWindow(towards.toEuler())));
    };
    if (def.classType == TargetClass::TargetSniper) {
        if (isSeen && getWeapon() && getWeapon()->currentZoomLevel != 1) return;
        setZoomSlider(_calcWeaponZoom(headPos, attacker, def.pullFovOffset));
        return pull(def.pullDirOffset);
    }
    cancelTimeAbilities();
    if (isSeen) return;
    pull(shooterManager.defs->pullFocusAttackOffset);
    goUnscoped(false);
}

void ShooterPlayer::cancelTimeAbilities() {
    if (IsAbilityActive() && GetAbility() == WeaponEquip::Ability::Insight) getWeapon()->stopAbility();
}

// Not quite at him: the rest is up to the player.
Quaternion ShooterPlayer::_getPullRotation(const Vector3& targetWorldPos, float minOffset, float maxOffset) const {
    const float off = shooterManager.chance.real(), around = shooterManager.chance.real() * 2 * kPi;
    const float offset = minOffset + (maxOffset - minOffset) * off;
    return Quaternion::look(targetWorldPos - headPos) *
           Quaternion::euler(offset * std::cos(around), offset * std::sin(around), 0);
}

// How high the target stands in the view.
float ShooterPlayer::_calculateFov(const Vector3& fromStartPos, const Target& toTarget, float fovOffset) {
    return angle(Vector3(toTarget.getHeadPosition()) - fromStartPos, toTarget.position() - fromStartPos) + fovOffset;
}

float ShooterPlayer::_calcWeaponZoom(const Vector3& fromStartPos, const Target& toTarget, float fovOffset) const {
    if (!getWeapon()) return 0;
    const float view = shooterManager.defs->baseFov, wanted = _calculateFov(fromStartPos, toTarget, fovOffset);
    const float atMost = view / getWeapon()->statsDef()->maxZoom, atLeast = view / getWeapon()->statsDef()->minZoom;
    return 1 - clamp(wanted - atMost, atMost, atLeast) / atLeast;
}

// The weaker he is, the farther away the world sounds.
void ShooterPlayer::_updateLowPass(MixerEffects& effects) const {
    if (IsAbilityActive() && getWeapon()->statsDef()->abilityEnableLpf) return; // which has one of its own
    const Vec2 healths = shooterManager.defs->lpfPlayerHealthRange,
               frequencies = shooterManager.defs->lpfPlayerFrequencyRange;
    const float health = float(curHealth / maxHealth);
    if (health > healths.y) return effects.resetLowPass();
    const float share = health >= healths.x && healths.y > 0 ? (health - healths.x) / healths.y : 0;
    effects.setLowPass(frequencies.x + (frequencies.y - frequencies.x) * share);
}

} // namespace ZOL
