#include "shooter/defs/ShooterWeaponsStatsDef.h"

#include "core/EnumTable.h"
#include "core/Reflect.h"

namespace ZOL {

DESCRIBE(PowerDef, FIELD(atk), FIELD(def));

DESCRIBE_ENUM(ShooterWeaponsStatsDef::Ability, NAME(None), NAME(Insight), NAME(HighVelocity), NAME(RangeExtend),
              NAME(HipAccuracy), NAME(Berserk), NAME(Count));

DESCRIBE(ShooterWeaponsStatsDef, FIELD(ability), FIELD(abilityTime), FIELD(abilityCooldown), FIELD(abilityPower),
         FIELD(abilityPower2), FIELD(abilityZoomTime), FIELD(abilityExtraZoomAmount), FIELD(abilityEnableLpf),
         FIELD(abilityLpfFreq), FIELD(abilityLpfTransitionTime), FIELD(damageType), FIELD(damage), FIELD(damageDiv),
         FIELD(force), FIELD(bulletID), FIELD(critRate), FIELD(critDamage), FIELD(critForce), FIELD(range),
         FIELD(rangePenalty), FIELD(penetration), FIELD(penetrationPenalty), FIELD(ricochet), FIELD(ricochetAngle),
         FIELD(alert), FIELD(hordeAlert), FIELD(physBullets), FIELD(hipFire), FIELD(hipInaccuracy),
         FIELD(hipInaccuracyBonus), FIELD(hipInaccuracyGrowth), FIELD(hipInaccuracyCool), FIELD(zoomInaccuracy),
         FIELD(zoomInaccuracyBonus), FIELD(zoomInaccuracyGrowth), FIELD(zoomInaccuracyCool), FIELD(equipTime),
         FIELD(holsterTime), FIELD(minZoom), FIELD(maxZoom), FIELD(zoomDelay), FIELD(zoomAnimTime), FIELD(zoomFadeUI),
         FIELD(zoomVisible), FIELD(ironFovMult), FIELD(swaySize), FIELD(swayTimeX), FIELD(swayTimeY), FIELD(swayMultX),
         FIELD(swayMultY), FIELD(recoilMult), FIELD(recoilType), FIELD(recoil), FIELD(kickback), FIELD(kickbackMax),
         FIELD(kickbackHorizontal), FIELD(worldKnock), FIELD(viewKnock), FIELD(scope), FIELD(uiScope), FIELD(ammo),
         FIELD(bulletsPerShot), FIELD(burstCount), FIELD(delayMult), FIELD(burstDelay), FIELD(shootInitDelay),
         FIELD(shootDelay), FIELD(reloadMult), FIELD(reloadTime), FIELD(reloadAmount), FIELD(reloadInTime),
         FIELD(reloadLoopVisTime), FIELD(reloadOutTime), FIELD(activeReloadStart), FIELD(activeReloadEnd),
         FIELD(activeReloadTime), FIELD(activeReloadReward), FIELD(activeReloadPenalty), FIELD(activeReloadJamSkip),
         FIELD(power), FIELD(customFov), FIELD(weaponModels), FIELD(scopeTrailOffset), FIELD(muzzleLightTime),
         FIELD(muzzleFlashHip), FIELD(muzzleFlashScope), FIELD(muzzleFlashBulletCam), FIELD(impactEffects),
         FIELD(decals), FIELD(ricochetDecals), FIELD(fireSounds), FIELD(finalFireSounds), FIELD(weaponAnimId),
         FIELD(handAnimId), FIELD(weaponAnimSoundIDs), FIELD(handAnimSoundIDs), FIELD(ui3dViewTarget));

ShooterWeaponsStatsDef::ShooterWeaponsStatsDef(std::string_view baseStatsID, ObjectRef stats, const ASObject* visuals)
    : id(Text(baseStatsID)), weaponObj(std::move(stats)) {
    Json::reflectJson(*weaponObj, *this);
    Json::reflectJson(visuals, *this);
}

} // namespace ZOL
