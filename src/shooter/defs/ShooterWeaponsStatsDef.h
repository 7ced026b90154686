// What a weapon does in play: its built numbers and how it looks and sounds. Times in seconds, angles in degrees.
#pragma once

#include "core/ASObject.h"
#include "core/Reflected.h"
#include "core/SFix.h"
#include "core/Vec3.h"

#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

// A piece's strength: what power gates and scores compare. Screens show `atk`, of armor too.
class PowerDef {
public:
    std::int64_t atk = 0, def = 0;

    REFLECTED(PowerDef);
};

class ShooterWeaponsStatsDef {
public:
    enum class Ability : std::int32_t { None, Insight, HighVelocity, RangeExtend, HipAccuracy, Berserk, Count };

    ShooterWeaponsStatsDef() = default;
    // `visuals` may be null. A stat that it names wins over the built one.
    ShooterWeaponsStatsDef(std::string_view id, ObjectRef stats, const ASObject* visuals);

    Text id;
    ObjectRef weaponObj; // the numbers, from which texts are filled

    Ability ability = Ability::None;
    SFix abilityTime, abilityCooldown;
    float abilityPower = 0, abilityPower2 = 0;
    SFix abilityZoomTime, abilityExtraZoomAmount;
    bool abilityEnableLpf = false;
    float abilityLpfFreq = 0, abilityLpfTransitionTime = 0;

    // The shot.
    Text damageType;
    SFix damage;
    std::int32_t damageDiv = 0;
    float force = 0;
    Text bulletID{""};
    float critRate = 0;
    SFix critDamage;
    float critForce = 0, range = 0;
    SFix rangePenalty;
    std::int32_t penetration = 0;
    SFix penetrationPenalty;
    std::int32_t ricochet = 0;
    float ricochetAngle = 0;
    SFix alert, hordeAlert;
    bool physBullets = false;

    // Aiming, from the hip and through the sight.
    bool hipFire = false;
    float hipInaccuracy = 0, hipInaccuracyBonus = 0, hipInaccuracyGrowth = 0, hipInaccuracyCool = 0;
    float zoomInaccuracy = 0, zoomInaccuracyBonus = 0, zoomInaccuracyGrowth = 0, zoomInaccuracyCool = 0;
    SFix equipTime, holsterTime;
    float minZoom = 0, maxZoom = 0, zoomDelay = 0, zoomAnimTime = 0, zoomFadeUI = 0;
    bool zoomVisible = false;
    float ironFovMult = 1;
    float swaySize = 0, swayTimeX = 0, swayTimeY = 0, swayMultX = 1, swayMultY = 1;
    float recoilMult = 0;
    std::int32_t recoilType = 0;
    float recoil = 0, kickback = 0, kickbackMax = 0, kickbackHorizontal = 0;
    float worldKnock = 1, viewKnock = 1;
    Text scope, uiScope; // the sight's model, and what of the screen it covers

    // Ammunition.
    std::int32_t ammo = 0, bulletsPerShot = 0, burstCount = 0;
    SFix delayMult, burstDelay, shootInitDelay, shootDelay, reloadMult, reloadTime;
    std::int32_t reloadAmount = 0;
    SFix reloadInTime, reloadLoopVisTime, reloadOutTime;
    SFix activeReloadStart, activeReloadEnd, activeReloadTime, activeReloadReward, activeReloadPenalty;
    float activeReloadJamSkip = 0;

    PowerDef power;

    // Looks and sounds.
    float customFov = 0; // 0: the common one
    std::vector<std::string> weaponModels;
    Vec3 scopeTrailOffset;
    float muzzleLightTime = 0;
    std::vector<std::string> muzzleFlashHip, muzzleFlashScope, muzzleFlashBulletCam;
    std::vector<std::string> impactEffects, decals, ricochetDecals;
    std::vector<std::string> fireSounds, finalFireSounds; // the latter once the mission is won
    Text weaponAnimId, handAnimId;
    std::vector<std::string> weaponAnimSoundIDs, handAnimSoundIDs;
    Vec3 ui3dViewTarget; // what the preview turns about

    REFLECTED(ShooterWeaponsStatsDef);
};
const QuenCore::EnumTable& enumOf(ShooterWeaponsStatsDef::Ability);

} // namespace ZOL
