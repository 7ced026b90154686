// The player in a mission. He stands still and looks around; what he holds is a list of weapons, of which one is in
// use. Angles are in degrees: x up and down (down is positive), y about the vertical.
//
// ShooterPlayer.cpp has his weapons and each step, ShooterPlayerView.cpp where he looks, ShooterPlayerHits.cpp what he
// suffers, ShooterPlayerKills.cpp what his kills bring.
#pragma once

#include "player/GearData.h"
#include "shooter/player/WeaponEquip.h"
#include "shooter/targets/BaseTarget.h"

#include <deque>

namespace engine {
class Camera;
}

namespace ZOL {

class MixerEffects;
class ShooterObjective;
class Target;

class ShooterPlayer : public BaseTarget {
public:
    static constexpr const char* kTypeName = "ShooterPlayer";

    using WeaponRef = std::shared_ptr<WeaponData>;
    using ArmorRef = std::shared_ptr<ArmorData>;
    using Models = WeaponEquip::Models;

    struct Stats {
        std::int32_t numHeadshots = 0, numSkillshots = 0, numVitalshots = 0, numMultikills = 0;
        SFix healthRecovered;
    };

    explicit ShooterPlayer(ShooterManager& manager);
    ~ShooterPlayer() override;
    // Without weapons he gets the mission's, if that is one.
    void init(const std::vector<std::string>& viewModels, const std::vector<WeaponRef>& weaponDataArray,
              std::vector<ArmorRef> armorData);
    void Destroy();
    static SFix getPlayerHealth(const std::vector<ArmorRef>& armorData);

    void update(SFix dt);
    void visUpdate(SFix dt, engine::Camera& viewCam); // the weapon's camera

    // ---- weapons. A switch takes the time of putting one away and drawing the next.
    std::vector<std::shared_ptr<WeaponEquip>> weapons;
    std::int32_t activeWeaponIndex = 0;
    std::vector<ArmorRef> armor;
    WeaponEquip* getWeapon() const; // null without any
    WeaponEquip* getActiveWeapon() const { return getWeapon(); }
    WeaponEquip* getWeaponAtIndex(std::int32_t index) const;
    void switchWeapon();
    void addDebugWeapon(const WeaponRef& weaponDef);
    const Models& getModels() const { return models; } // his arms

    // ---- what the thumbs ask for. Another weapon and its power wait for the end of a burst.
    void fire();
    void reload();
    void toggleAbility();
    bool canUseAbility() const; // as its button shows: a burst only delays it
    bool waitsForSight() const; // lowered for the next round, it is raised again by itself
    bool IsAbilityActive() const;
    WeaponEquip::Ability GetAbility() const;
    bool canZoom() const;
    bool isScoped() const;

    // ---- the view
    engine::Vector3 lookDirection; // without recoil and sway
    engine::Vector3 headPos;
    bool isFirstPerson = false;
    engine::Vector3 getRotation() const; // as he sees, and shoots
    void setRotation(const engine::Vector3& rotation);
    void setRotDelta(float x, float y); // by a thumb, in this frame: x to the right, y up
    float getTotalRotation() const { return _accumulatedRotation; }
    void objectiveUpdate(const ShooterObjective& objective);
    void restoreViewRestrictions();
    void forceCustomViewRestriction(float angleX, float angleY, float sizeX, float sizeY);
    void setDynamicViewRestriction(Target* target); // the window follows it
    void pullView(const engine::Vector3& direction);
    void pullView(const engine::Quaternion& targetRotation);
    bool canPullView(const engine::Vector3& pullDir, float thresholdAngle) const;
    bool isPulling() const { return _isPulling; }

    // ---- zoom
    void setZoomDelta(float delta);
    void finishPinch();
    void setZoomDeltaAroundPoint(float delta, engine::Vector2 screenPoint);
    void setZoomSlider(float sliderVal);
    void goScoped(bool instant);
    void goUnscoped(bool instant);
    void toggleZoom();
    float getZoomLevel() const;
    float getZoomPercentage() const;
    float getRawZoomPercentage() const;
    float getZoomSliderValue() const;
    bool zoomForceChanged = false; // not by the slider, which has to follow: the screen clears it

    // ---- powers and freezes of lessons
    bool powerAbilityEndless = false, powerAmmoInfinite = false, powerNoCriticals = false, powerAllCriticals = false,
         powerInvincible = false, powerViewCamWorldOffset = false;
    bool controlFreeze = false, viewFreeze = false, shootFreeze = false, abilityFreeze = false, zoomFreeze = false;

    // ---- what happens to him
    std::int32_t getCatFlags() const override { return bitOf(TargetCategories::Player); }
    std::string getTypeID() const override { return "player"; }
    FixedVector3 getCenterPosition() const override { return FixedVector3(headPos); }
    FixedVector3 getHeadPosition() const override { return FixedVector3(headPos); }
    float getRadius() const override { return 1; }
    TargetHitResult GetAttackResult(const AttackInfo& attack) override;
    void OnHit(const TargetHitResult& hitResult) override;
    void OnDeath(const TargetHitResult& hitResult) override;
    void NotifyFocusAttack(BaseTarget* attacker) override;
    void cancelTimeAbilities();
    std::vector<BaseTarget*> recentAttackers; // one for each hit; the screen clears them
    Target* lastFocusAttacker = nullptr;      // whom he has been made to look at
    BaseTarget* myKiller = nullptr;

    // ---- what he achieves
    void NotifyDidKill(const TargetHitResult& hitResult) override;
    void CheckKillingHits(); // medals of each kill
    void KillstreakConsume();
    void OnHitTargetColliderPending(BaseTarget& target, const ShooterColliderDef& colliderDef, bool justKilled);
    void OnHitTargetCollider(BaseTarget&, const ShooterColliderDef&, bool) {}
    void OnMultikill(std::int32_t) { stats.numMultikills++; }
    float getAccuracy() const; // −1: he hasn't fired
    Stats stats;

private:
    void _initWeapon(const WeaponRef& weaponDef);
    WeaponRef missionWeapon() const;
    SFix _weaponUpdate(SFix dt);
    void _doWhatWaited();

    // View
    struct Window {
        engine::Vector3 middle;
        float width = 0, height = 0;
    };
    void _setupSlots(const ShooterObjective& objective);
    void _updateDynamicViewRestriction();
    void updatePull();
    void applyZoomAround();
    void applyDrag();
    engine::Vector3 inWindow(engine::Vector3 look) const;

    // Hits
    void startNextFocusAttacker();
    void _setFocusAttacker(Target& attacker);
    engine::Quaternion _getPullRotation(const engine::Vector3& targetWorldPos, float minOffset, float maxOffset) const;
    static float _calculateFov(const engine::Vector3& fromStartPos, const Target& toTarget, float fovOffset);
    float _calcWeaponZoom(const engine::Vector3& fromStartPos, const Target& toTarget, float fovOffset) const;
    void _updateLowPass(MixerEffects& effects) const;

    Models models;
    bool _wantsOtherWeapon = false, _wantsAbility = false; // asked for between shots
    SFix _lastUpdatedHP;

    Window _restriction; // x up and down, y about the vertical
    Target* _dynamicViewRestriction = nullptr;
    engine::Vector2 _rotDelta;
    float _accumulatedRotation = 0;
    bool _isPulling = false;
    engine::Vector3 _originalLookDirection, _targetLookDirection;
    SFix _curPullTime, _totalPullTime;
    bool _zoomAround = false, _zoomAroundActive = false;
    engine::Quaternion _zoomAroundDirection;
    float _zoomDelta = 0;
    engine::Vector3 previousLookDirection;

    std::deque<Target*> _nextFocusAttackers;

    SFix _lifeSteal, _lifeStealVitalMult, _lifeStealSkillMult;
    std::int32_t _curKillstreak = 0;
    SFix _killstreakTimer = -SFix::One; // −1: none runs
};

} // namespace ZOL
