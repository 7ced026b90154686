// One weapon in the player's hands: what it does, how it is aimed, and how it looks from behind.
//     weapon->Equip(false);
//     weapon->Update(dt, false);             // in each step, while it is the one in use
//     if (weapon->CanFire()) weapon->Fire(lookDirection);
//
// Its files go by what it does: WeaponStates draws, fires, loads; WeaponZoom aims; WeaponAim lets shots stray and the
// view jump; WeaponAbility has its special power; WeaponLook moves its models and makes its sounds.
#pragma once

#include "platform/engine/Ref.h"
#include "platform/engine/drawing/Light.h"
#include "player/GearData.h"
#include "shooter/mission/TimeScales.h"
#include "shooter/model/ShooterModel.h"
#include "shooter/targets/TargetHitResult.h"

namespace ZOL {

class ShooterManager;
class ShooterPlayer;

class WeaponEquip {
public:
    enum class State : std::int32_t {
        Holstered, // put away: it isn't updated
        Equip,
        Idle, // only from here a shot can start
        Holstering,
        Fire,
        Chamber,  // the next round, after each shot of some
        Reload,   // in one go
        ReloadIn, // or in stages, of which the middle one repeats
        ReloadLoop,
        ReloadOut,
        Count,
    };
    enum class ZoomState : std::int32_t {
        Hip,
        Zooming,
        Scoped,
        RealZoom, // as the player wants it: only asked for
        Count,
    };
    using Ability = ShooterWeaponsStatsDef::Ability;
    using Models = std::vector<ShooterModelPtr>;
    using StatsRef = std::shared_ptr<const ShooterWeaponsStatsDef>;

    WeaponEquip(std::shared_ptr<WeaponData> weaponDataParam, ShooterManager& manager, Models playerModels);
    WeaponEquip(const WeaponEquip&) = delete;
    ~WeaponEquip() { Destroy(); }
    void Destroy();

    const std::shared_ptr<WeaponData> weaponData;
    const StatsRef& statsDef() const { return weaponData->statsDef; }
    ShooterPlayer* parentPlayer = nullptr;
    std::int32_t weaponIndex = 0; // among the player's

    // ---- what it does (WeaponStates)
    void Equip(bool instant);
    void Unequip(bool instant);
    SFix Update(SFix dt, bool freeze); // what is left of the time, once it is put away
    bool Fire(const engine::Vector3& lookDir);
    bool CanFire(); // also ends a staged reload
    void Reload();  // while it reloads: the press at the right moment
    std::int32_t consumeReserveAmmo(std::int32_t targetConsumption);
    State getState() const { return _curState; }
    bool IsHolstered() const { return _curState == State::Holstered; }
    bool IsHolstering() const { return _curState == State::Holstering; }
    bool IsEquipping() const { return _curState == State::Equip; }
    bool IsFiring() const { return _curState == State::Fire; }
    bool IsReloading() const { return _curState >= State::Reload && _curState <= State::ReloadOut; }
    bool CanHolster() const { return _curState != State::Fire && _curState != State::Equip; }

    static constexpr std::int32_t kUnlimited = -1;
    std::int32_t curAmmo = 0;
    std::int32_t reserveAmmo = kUnlimited; // rounds or clips
    bool reserveClip = false;
    std::int32_t burstsRemaining = 0;
    SFix recoilTimer, chamberTimer, holsterTimer;
    SFix reloadTimer; // above 0 while it doesn't reload: it is about to
    bool reloadBad = false, reloadGood = false;

    // ---- aiming (WeaponZoom)
    void DeltaZoom(float rawDelta);
    void ZoomFinished() { _zoomCatch = 0; }
    void SetZoomFromSlider(float sliderVal); // below −0.5 none, up to 0 the least, 1 the most
    void SetZoomByPercentage(float percentageZoom);
    void toggleZoom(); // between none and the least
    void goScoped(bool instant);
    void goUnscoped(bool instant);
    bool IsScoped() const { return _curZoomState == ZoomState::Scoped; }
    bool IsScopeZooming() const { return _curZoomState == ZoomState::Zooming; }
    float getZoomTimer() const; // 0 from the hip, 1 at the eye
    float getScopeAlpha() const;
    float getZoomLevel() const; // of the world's camera
    float getWeaponFov() const;
    engine::Vector3 getCamOffset() const;
    engine::Quaternion getCamRotOffset() const;
    engine::Vector3 getOffset() const;
    engine::Quaternion getRotOffset() const;
    engine::Vector3 getScopeTrailOffset() const;
    engine::Vector3 getCurSway() const;
    float currentZoomLevel = 1; // as the player wants it; 1: none
    SFix zoomTimer;
    bool zoomAnimLock = false; // its clip is moved by hand

    // ---- where shots go (WeaponAim)
    float getHipInaccuracy() const;
    float getZoomInaccuracy() const;
    float getCurInaccuracy() const; // as the screen shows it
    engine::Vector3 getCurRecoil() const;
    float getRecoilTime() const { return _recoilTime; }
    engine::Vector3 getLookDelta() { return std::exchange(_lookDelta, {}); }
    float getViewMult() const;

    // ---- its power (WeaponAbility)
    bool CanUseAbility() const;
    bool MayUseAbility() const; // now, or when the shots under way are over
    bool IsOnItsWayToTheEye() const { return !IsScoped() && currentZoomLevel > 1; }
    bool toggleAbility(); // whether it runs now
    void stopAbility();
    void refreshAbility() { abilityCooldownTimer = {}; }
    bool IsAbilityActive() const { return abilityTimer > SFix::Zero; }
    bool IsAbilityHipAccuracyActive() const { return isActive(Ability::HipAccuracy); }
    bool IsAbilityBerserkActive() const { return isActive(Ability::Berserk); }
    bool CanZoom() const { return !IsAbilityHipAccuracyActive() && !IsAbilityBerserkActive(); }
    SFix abilityTimer, abilityCooldownTimer;
    float abilityInsightMult = 1;

    // ---- looks (WeaponLook)
    const Models& getModels() const { return models; }
    void visUpdate(SFix dt, const engine::Vector3& position, const engine::Quaternion& rotation);
    engine::Vector3 getMuzzleWorldPos() const;
    engine::Vector3 getMuzzleOffset() const { return getMuzzleWorldPos(); }
    engine::Quaternion getMuzzleRotOffset() const;
    Models models, handModels;
    ShooterModelPtr scopeModel;

    // ---- what it has done (WeaponStates)
    void StatNotifyHit(std::int32_t attackFlags);
    void StatNotifyKill(const TargetHitResult& killingHitResult);
    void StatNotifyVitalKill() { stats.vitalKills++; }
    void StatNotifySkillKill() { stats.skillKills++; }
    WeaponStatistics stats;                  // in this mission
    std::vector<std::int32_t> missedBullets; // pulls of the trigger that have hit nothing yet
    std::vector<KillingHit> killingHits;
    std::size_t lastProcessedKillingHit = 0; // how many of them have earned their medals

private:
    using Pool = std::vector<std::string>;

    // Sounds at moments of the clip that plays.
    struct AnimSoundsInfo {
        void updateAnim(std::string_view pool, std::string_view anim, SFix duration);
        void update(SFix dt);

        std::string animPool, animName;
        SFix animTimer;
        SFix animDuration; // −1: the clip's own
        std::vector<const std::vector<ShooterWeaponAnimSound>*> groups;
    };

    const ShooterWeaponsStatsDef& def() const { return *weaponData->statsDef; }

    // WeaponStates
    void deriveTimes();
    void _enterState(State newState);
    SFix _internalUpdate(SFix dt);
    SFix finish(SFix& timer, State next);
    SFix updateFire(SFix dt);
    SFix updateReload(SFix dt);
    SFix updateReloadLoop(SFix dt);
    void loadRounds();
    void pressActiveReload();
    void stretchReload(SFix duration);
    void _internalFire(const engine::Vector3& lookDir, bool isBurstShot);
    void pullTrigger(bool& startsBurstAnim);
    void shootPellets(const engine::Vector3& lookDir);
    void showShot(bool startsBurstAnim);
    bool isMissionOver() const;
    bool has(bool ShooterPlayer::*power) const;

    // WeaponZoom
    void wish(float zoomLevel) { currentZoomLevel = CanZoom() ? zoomLevel : 1; }
    SFix _updateZoom(SFix dt, ZoomState target);
    void hideWhileScoped();
    void scrubZoomAnim(bool isMoving);
    void _updateSway(SFix dt);
    void initSway();
    void initSight();
    void addScope();

    // WeaponAim
    void _updateInaccuracy(SFix dt);
    void _updateRecoil(SFix dt);
    void _addKickback();
    float _getKnockMult() const;

    // WeaponAbility
    bool isActive(Ability kind) const { return IsAbilityActive() && def().ability == kind; }
    void _updateAbility(SFix dt);
    void updateInsight(SFix dt);
    void muffle(bool on) const;

    // WeaponLook
    void createModels();
    void initMuzzle();
    void _playAnim(std::string_view pool, bool instant, SFix targetDuration, bool poolValidate);
    void crossFade(std::string_view pool) { _playAnim(pool, false, kOwnLength, false); }
    void crossFade(std::string_view pool, SFix duration) { _playAnim(pool, false, duration, false); }
    void playNow(std::string_view pool, bool poolValidate) { _playAnim(pool, true, kOwnLength, poolValidate); }
    bool hasPool(std::string_view pool) const { return weaponAnims && weaponAnims->find(pool); }
    template<class Use>
    void eachModel(const Use& use) const {
        for (const ShooterModelPtr& model : models) use(*model);
        for (const ShooterModelPtr& model : handModels) use(*model);
    }
    void _addMuzzleFlashes(const Pool& effects) const;
    void _playMuzzleLight();
    void _loadResourceArray(const Pool& names, bool poolParticles);

    static constexpr SFix kOwnLength = SFix::FromRaw(-10000);

    ShooterManager& shooterManager;
    bool _destroyed = false;
    State _curState = State::Holstered;

    SFix _reloadTime, _reloadInTime, _reloadLoopVisTime, _reloadOutTime;
    bool _cancelReload = false; // a staged one, after the round that goes in
    bool _activeReloadAnimChange = false, _burstAnimActive = false;
    SFix _burstDelay, _shootInitDelay, _shootDelay;
    SFix _alertFill, _hordeFill; // of each shot
    bool _isCritical = false;    // of this pull of the trigger
    std::int32_t _curBulletIndex = 0;

    ZoomState _curZoomState = ZoomState::Hip;
    float _zoomCatch = 0;
    engine::Vector3 _scopeOffset; // lifts the sight to the eye
    engine::Vector3 _swayVector;
    float _swaySize = 1, _swayX = 0, _swaySpeedX = 60, _swayMultX = 1, _swayY = 0, _swaySpeedY = 45, _swayMultY = 1.5f;

    engine::Vector3 _recoilVector, _lookDelta;
    float _recoilTime = -1; // s since the last shot; −1: the view has settled
    float _recoilFrom = 0;  // where the view was then
    float _hipInaccuracyBonus = 0, _zoomInaccuracyBonus = 0;
    SFix _knockTimer;

    TimeScales::CustomTimeRef _focusAbilityCustomTime;
    float _abilityVisualTimer = 0;

    AnimSoundsInfo _weaponSoundsInfo, _handSoundsInfo;
    const ShooterAnimGroup *handAnimGroup = nullptr, *weaponAnimGroup = nullptr;
    const Pools *handAnims = nullptr, *weaponAnims = nullptr;
    engine::Ref<engine::SceneObject> _muzzleJoint;
    engine::Ref<engine::Light> _muzzleLight;
    SFix _muzzleLightTimer;
    std::vector<ResourcePtr> _effects;
};

const QuenCore::EnumTable& enumOf(WeaponEquip::State);

} // namespace ZOL
