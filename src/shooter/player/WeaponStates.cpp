// What a weapon does, one state after the other, and what it counts.
#include "core/EnumTable.h"
#include "core/Log.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/mission/BulletData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"

namespace ZOL {

using namespace engine;

namespace {

constexpr SFix kFullKnockTimer = SFix::FromRaw(1500); // s
constexpr std::size_t kUsualPulls = 100, kUsualKills = 20;

} // namespace

WeaponEquip::WeaponEquip(std::shared_ptr<WeaponData> weaponDataParam, ShooterManager& manager, Models playerModels)
    : weaponData(std::move(weaponDataParam)), handModels(std::move(playerModels)), shooterManager(manager) {
    const ShooterMissionDef& mission = *shooterManager.curMission;
    missedBullets.reserve(kUsualPulls);
    killingHits.reserve(kUsualKills);
    curAmmo = def().ammo;
    reserveAmmo = mission.reserveAmmo;
    reserveClip = mission.reserveType == ShooterMissionDef::ReserveType::Clip;
    initSway();
    deriveTimes();
    createModels();
}

void WeaponEquip::deriveTimes() {
    _reloadTime = def().reloadTime * def().reloadMult;
    _reloadInTime = def().reloadInTime * def().reloadMult;
    _reloadLoopVisTime = _reloadTime - def().reloadLoopVisTime * def().reloadMult;
    _reloadOutTime = def().reloadOutTime * def().reloadMult;
    _burstDelay = def().burstDelay * def().delayMult;
    _shootInitDelay = def().shootInitDelay * def().delayMult;
    _shootDelay = def().shootDelay * def().delayMult;
    _alertFill = SFix::guaranteeDiv(def().alert, def().burstCount + 1);
    _hordeFill = SFix::guaranteeDiv(def().hordeAlert, def().burstCount + 1);
}

bool WeaponEquip::has(bool ShooterPlayer::*power) const { return parentPlayer && parentPlayer->*power; }

// ---- drawing it and putting it away

void WeaponEquip::Equip(bool instant) {
    if (_curState != State::Holstered)
        Log::Error("Attempted to equip from invalid state: " + std::string(enumOf(_curState).nameOf(_curState)));
    _enterState(State::Equip);
    if (instant) return _enterState(State::Idle);
    holsterTimer = def().holsterTime;
    playNow("equip", true);
}

void WeaponEquip::Unequip(bool instant) {
    if (!CanHolster() || (IsHolstering() && !instant)) return; // impatience doesn't make it take longer
    currentZoomLevel = 1;
    _enterState(State::Holstering);
    if (instant) return _enterState(State::Holstered);
    holsterTimer = def().holsterTime;
}

// ---- states

void WeaponEquip::_enterState(State newState) {
    if (newState == _curState && newState != State::Idle) return;
    if (newState == State::Idle) {
        if (chamberTimer > SFix::Zero) return _enterState(State::Chamber);
        if (reloadTimer > SFix::Zero && reserveAmmo != 0)
            return _enterState(_reloadInTime > SFix::Zero ? State::ReloadIn : State::Reload);
    }
    _curState = newState;
    switch (newState) {
    case State::Holstered:
        for (const ShooterModelPtr& model : models) model->setVisible(false);
        if (chamberTimer > SFix::Zero) chamberTimer = _shootDelay;
        if (reloadTimer > SFix::Zero) reloadTimer = curAmmo < def().ammo ? _reloadTime : SFix::Zero;
        reloadGood = reloadBad = _activeReloadAnimChange = false;
        if (IsAbilityActive()) stopAbility(); // nobody would end it while the weapon isn't updated
        currentZoomLevel = 1;
        _zoomCatch = 0;
        break;
    case State::Equip:
        for (const ShooterModelPtr& model : models) model->setVisible(true);
        break;
    case State::Idle: crossFade(IsScoped() ? "ironIdle" : "idle"); break;
    case State::ReloadIn:
        reloadTimer = _reloadInTime;
        _cancelReload = false;
        break;
    case State::ReloadLoop:
        crossFade("reloadLoop", _reloadTime);
        reloadTimer = _reloadTime;
        if (_cancelReload && curAmmo >= 1) _enterState(State::ReloadOut);
        break;
    case State::ReloadOut:
        crossFade("reloadOut", _reloadOutTime);
        reloadTimer = _reloadOutTime;
        break;
    default: break;
    }
}

SFix WeaponEquip::Update(SFix dt, bool freeze) {
    SFix left = dt;
    do left = _internalUpdate(left);
    while (left > SFix::Zero && !IsHolstered());
    _updateAbility(dt);
    _updateInaccuracy(dt);
    if (!freeze) {
        _updateSway(dt);
        _updateRecoil(dt);
        _weaponSoundsInfo.update(dt);
        _handSoundsInfo.update(dt);
    }
    _knockTimer = std::max(_knockTimer - dt, SFix::Zero);
    return left;
}

// Spends time in one state. What a state leaves over, the next one gets in the same frame.
SFix WeaponEquip::_internalUpdate(SFix dt) {
    // Those that need both hands and a lowered weapon first wait until it is down.
    const auto lowered = [this, dt](SFix& timer, State next, std::string_view pool, SFix length) {
        const SFix left = _updateZoom(dt, ZoomState::Hip);
        if (left <= SFix::Zero) return SFix::Zero;
        crossFade(pool, length);
        timer -= left;
        return finish(timer, next);
    };
    switch (_curState) {
    case State::Holstered: Log::Error("Should never update while holstered!"); return {};
    case State::Equip: holsterTimer -= dt; return finish(holsterTimer, State::Idle);
    case State::Idle:
        _enterState(State::Idle);
        if (_curState != State::Idle) return dt;
        _updateZoom(dt, ZoomState::RealZoom);
        return {};
    case State::Holstering: return lowered(holsterTimer, State::Holstered, "holster", kOwnLength);
    case State::Fire: return updateFire(dt);
    case State::Chamber: return lowered(chamberTimer, State::Idle, "chamber", _shootDelay);
    case State::Reload: return updateReload(dt);
    case State::ReloadIn: return lowered(reloadTimer, State::ReloadLoop, "reloadIn", _reloadInTime);
    case State::ReloadLoop: return updateReloadLoop(dt);
    case State::ReloadOut: reloadTimer -= dt; return finish(reloadTimer, State::Idle);
    default: Log::Error("Unhandled State: " + std::to_string(std::int32_t(_curState))); return {};
    }
}

// Gives what the timer has run beyond its end, or nothing while it runs.
SFix WeaponEquip::finish(SFix& timer, State next) {
    if (timer > SFix::Zero) return {};
    const SFix left = -std::exchange(timer, SFix::Zero);
    _enterState(next);
    return left;
}

SFix WeaponEquip::updateFire(SFix dt) {
    recoilTimer -= dt;
    if (recoilTimer > SFix::Zero) return {};
    const SFix left = -recoilTimer;
    if (burstsRemaining < 1 || curAmmo < 1) {
        burstsRemaining = 0;
        _burstAnimActive = false;
        _enterState(State::Idle);
        return left;
    }
    _internalFire(Vector3::forward, true);
    return isMissionOver() ? SFix::Zero : left;
}

bool WeaponEquip::isMissionOver() const { return shooterManager.isMissionWon() || shooterManager.isMissionLost(); }

// ---- loading

SFix WeaponEquip::updateReload(SFix dt) {
    const SFix left = _updateZoom(dt, ZoomState::Hip);
    if (left <= SFix::Zero) return {};
    if (!_activeReloadAnimChange) {
        if (reloadGood) {
            _activeReloadAnimChange = true;
        } else if (!reloadBad) {
            crossFade("reload", _reloadTime);
        } else if (reloadTimer < _reloadTime - def().activeReloadEnd + def().activeReloadPenalty) {
            playNow("reloadJam", true);
            eachModel([this](ShooterModel& model) {
                if (!model.hasPrimaryAnim()) return;
                model.setPrimaryAnimTime(def().activeReloadJamSkip);
                model.setPrimaryAnimSpeed(0);
            });
            _activeReloadAnimChange = true;
        }
    }
    reloadTimer -= left;
    if (reloadTimer > SFix::Zero) return {};
    reloadBad = reloadGood = _activeReloadAnimChange = false;
    loadRounds();
    return finish(reloadTimer, State::Idle);
}

// Time that a round leaves over is lost.
SFix WeaponEquip::updateReloadLoop(SFix dt) {
    const SFix before = reloadTimer;
    reloadTimer -= dt;
    const bool isAtEnd = reloadTimer <= SFix::Zero;
    if (_reloadLoopVisTime == _reloadTime ? isAtEnd : before > _reloadLoopVisTime && reloadTimer <= _reloadLoopVisTime)
        loadRounds();
    if (!isAtEnd) return {};
    if ((_cancelReload && curAmmo > 0) || curAmmo >= def().ammo || reserveAmmo == 0)
        _enterState(State::ReloadOut);
    else
        reloadTimer = _reloadTime;
    return {};
}

void WeaponEquip::loadRounds() {
    const std::int32_t missing = def().ammo - curAmmo, amount = def().reloadAmount;
    curAmmo += consumeReserveAmmo(amount > 0 && amount < missing ? amount : missing);
}

std::int32_t WeaponEquip::consumeReserveAmmo(std::int32_t targetConsumption) {
    if (reserveAmmo == kUnlimited) return targetConsumption;
    if (reserveClip) {
        reserveAmmo--;
        return def().ammo;
    }
    const std::int32_t taken = std::min(targetConsumption, reserveAmmo);
    reserveAmmo -= taken;
    return taken;
}

void WeaponEquip::Reload() {
    if (reserveAmmo == 0) return;
    if (IsReloading() && !reloadBad && !reloadGood && _reloadInTime <= SFix::Zero) return pressActiveReload();
    if (curAmmo < def().ammo && reloadTimer <= SFix::Zero) reloadTimer = _reloadTime;
}

// At the right moment it shortens the reload, at a wrong one it jams.
void WeaponEquip::pressActiveReload() {
    if (def().activeReloadTime <= SFix::Zero) return;
    const SFix elapsed = _reloadTime - reloadTimer;
    if (def().activeReloadEnd > SFix::Zero && elapsed >= def().activeReloadEnd) return;
    if (elapsed > def().activeReloadStart && elapsed < def().activeReloadStart + def().activeReloadTime) {
        reloadGood = true;
        if (def().ability == Ability::Insight && !IsAbilityActive()) toggleAbility();
        if (weaponAnims && !hasPool("reloadFast")) stretchReload(reloadTimer - def().activeReloadReward);
        reloadTimer -= def().activeReloadReward;
    } else {
        reloadBad = true;
        if (weaponAnims && !hasPool("reloadJam")) stretchReload(reloadTimer + def().activeReloadPenalty);
        reloadTimer += def().activeReloadPenalty;
    }
}

void WeaponEquip::stretchReload(SFix duration) {
    eachModel([duration](ShooterModel& model) { model.setPrimaryRemainingAnimDuration(float(duration)); });
    _activeReloadAnimChange = true;
}

// ---- shots

bool WeaponEquip::CanFire() {
    if (shooterManager.getCurState() != ShooterManager::State::Active) return false; // nothing would be hit
    if (IsReloading()) _cancelReload = true;
    if (curAmmo == 0 || _curState != State::Idle) return false;
    return IsScoped() || (_curZoomState == ZoomState::Hip && def().hipFire);
}

bool WeaponEquip::Fire(const Vector3& lookDir) {
    if (!CanFire()) {
        const bool isUnloaded = curAmmo == 0 || IsReloading();
        if (GameAudioManager* audio = GameAudioManager::instance(); audio && isUnloaded)
            audio->playSoundEvent("gunEmpty");
        return false;
    }
    _internalFire(lookDir, false);
    if (isActive(Ability::Insight)) stopAbility();
    return true;
}

void WeaponEquip::_internalFire(const Vector3& lookDir, bool isBurstShot) {
    const bool isBerserk = IsAbilityBerserkActive();
    if (!isBerserk) curAmmo--;
    curAmmo = has(&ShooterPlayer::powerAmmoInfinite) ? def().ammo : std::max(curAmmo, 0);

    bool startsBurstAnim = false;
    if (isBurstShot)
        burstsRemaining--;
    else
        pullTrigger(startsBurstAnim);
    shooterManager.alertMeters.hear(_alertFill, _hordeFill);

    const auto hastened = [&](SFix time) { return isBerserk ? time - time * SFix(def().abilityPower2) : time; };
    recoilTimer = hastened(burstsRemaining < 1 ? _shootInitDelay : _burstDelay);
    if (isBerserk || curAmmo > 0) chamberTimer = hastened(_shootDelay);
    _recoilTime = 0;
    _recoilFrom = _recoilVector.x;
    _addKickback();
    _knockTimer = kFullKnockTimer;
    if (curAmmo == 0 && shooterManager.defs->autoReload) reloadTimer = _reloadTime;

    shootPellets(lookDir);
    if (IsScoped())
        _zoomInaccuracyBonus = std::min(_zoomInaccuracyBonus + def().zoomInaccuracyGrowth, def().zoomInaccuracyBonus);
    else
        _hipInaccuracyBonus = std::min(_hipInaccuracyBonus + def().hipInaccuracyGrowth, def().hipInaccuracyBonus);
    showShot(startsBurstAnim);
    _enterState(State::Fire);
}

void WeaponEquip::pullTrigger(bool& startsBurstAnim) {
    _isCritical = def().critRate > 0 && shooterManager.chance.real() < def().critRate;
    _isCritical = (_isCritical || has(&ShooterPlayer::powerAllCriticals)) && !has(&ShooterPlayer::powerNoCriticals);
    stats.shotsFired++;
    stats.criticals += _isCritical;
    missedBullets.push_back(_curBulletIndex++);

    burstsRemaining = def().burstCount;
    startsBurstAnim = burstsRemaining >= 1;
    if (curAmmo < burstsRemaining && !IsAbilityBerserkActive()) {
        burstsRemaining = curAmmo;
        startsBurstAnim = false;
    }
}

void WeaponEquip::shootPellets(const Vector3& lookDir) {
    const SceneObject& camera = *GameCamera::instance()->object();
    const Vector3 from = camera.position();
    const Quaternion view = camera.rotation();
    const float spread = (IsScoped() ? getZoomInaccuracy() : getHipInaccuracy()) / 2;
    for (int i = 0; i < def().bulletsPerShot; i++) {
        const float around = shooterManager.chance.real() * 2 * kPi, off = shooterManager.chance.real() * spread;
        const Quaternion strayed = Quaternion::euler(off * std::cos(around), off * std::sin(around), 0);
        shooterManager.Shoot(*this, {from, view * strayed * Vector3::forward}, lookDir, _isCritical,
                             _curBulletIndex - 1);
    }
    shooterManager.ResolveDeferredBullets();
}

void WeaponEquip::showShot(bool startsBurstAnim) {
    const bool isLastShot = shooterManager.isMissionWon();
    if (GameAudioManager* audio = GameAudioManager::instance())
        audio->playAllSoundEvents(isLastShot ? def().finalFireSounds : def().fireSounds, nullptr);
    _addMuzzleFlashes(isLastShot   ? def().muzzleFlashBulletCam
                      : IsScoped() ? def().muzzleFlashScope
                                   : def().muzzleFlashHip);
    if (!isLastShot) _playMuzzleLight();

    if (_burstAnimActive || (IsScoped() && !def().zoomVisible)) return;
    const std::string_view burst = IsScoped() ? "ironBurstFire" : "burstFire";
    _burstAnimActive = startsBurstAnim && hasPool(burst);
    playNow(_burstAnimActive ? burst : IsScoped() ? "ironFire" : "fire", false);
}

// ---- what it has done. All pellets and all shots of a burst belong to one pull of the trigger.

void WeaponEquip::StatNotifyHit(std::int32_t attackFlags) {
    stats.shotsHit += std::int32_t(std::erase(missedBullets, BulletData::GetFlagData(attackFlags)));
}

void WeaponEquip::StatNotifyKill(const TargetHitResult& killingHitResult) {
    const TargetHitResult& hit = killingHitResult;
    stats.kills++;
    if (parentPlayer && hit.attacker != parentPlayer) parentPlayer->NotifyDidKill(hit);

    // The hit doesn't live as long as the record: its type of damage is that of a definition.
    const auto typeOf = [&hit](const Text& known) {
        return known == hit.damageType ? known.view() : std::string_view();
    };
    KillingHit kill{.attacker = hit.attacker, .damageTaken = hit.damageTaken, .attackFlags = hit.attackFlags};
    if (hit.hitTarget) kill.targetCategories = hit.hitTarget->getCatFlags();
    kill.damageType = typeOf(def().damageType);
    if (kill.damageType.empty() && hit.visBulletDef) kill.damageType = typeOf(hit.visBulletDef->damageType);
    kill.collider = shooterManager.defs->colliders[hit.colliderName()].get();
    killingHits.push_back(kill);
}

DESCRIBE_ENUM(WeaponEquip::State, NAME(Holstered), NAME(Equip), NAME(Idle), NAME(Holstering), NAME(Fire), NAME(Chamber),
              NAME(Reload), NAME(ReloadIn), NAME(ReloadLoop), NAME(ReloadOut), NAME(Count));

} // namespace ZOL
