// One pellet of a shot on its way, and the points of its path.
#pragma once

#include "core/SFix.h"
#include "platform/engine/physics/Physics.h"
#include "shooter/targets/TargetHitResult.h"

#include <string>
#include <vector>

namespace ZOL {

class Target;
class TargetDef;
class WeaponEquip;

class BulletData {
public:
    // Attack flags: the highest bit is set for critical shots, two bits hold the weapon's place in the player's hands,
    // the others the number of the shot, which all its pellets have in common.
    static constexpr std::int32_t kCritFlag = INT32_MIN, kWeaponOffset = 29, kWeaponMask = 3, kFlagsMask = 0x1FFF'FFFF;

    void InitFromWeaponEquip(const engine::Ray& bRay, const WeaponEquip& equip, BaseTarget* attacker);
    // The caller sets the rest; damage enough to kill anybody, for explosions.
    void InitFromTarget(const engine::Ray& bRay, const TargetDef* def, BaseTarget* attacker);

    void MakeCritical() { attackFlags |= kCritFlag; }
    bool IsCritical() const { return attackFlags < 0; }
    void SetWeaponIndex(std::int32_t index) {
        attackFlags = (attackFlags & ~(kWeaponMask << kWeaponOffset)) | (index & kWeaponMask) << kWeaponOffset;
    }
    std::int32_t GetWeaponIndex() const { return GetWeaponIndex(attackFlags); }
    static std::int32_t GetWeaponIndex(std::int32_t flags) { return flags >> kWeaponOffset & kWeaponMask; }
    void SetFlagData(std::int32_t data) { attackFlags = (attackFlags & ~kFlagsMask) | (data & kFlagsMask); }
    static std::int32_t GetFlagData(std::int32_t flags) { return flags & kFlagsMask; }

    engine::Ray ray; // from where it is now; turned by ricochets
    engine::Vector3 startPos;
    BaseTarget* attacker = nullptr;
    SFix damage;
    QuenCore::Text damageType;
    std::int32_t attackFlags = 0;
    std::int32_t numPenetrations = 0, maxPenetrations = 0; // below 0: no limit
    SFix penetrationPenalty;                               // the share of damage that each costs
    float distanceTravelled = 0, range = 0;
    SFix rangePenalty; // the share lost from the range on
    std::int32_t numRicochets = 0, maxRicochets = 0;
    float ricochetAngle = 0;         // to the surface, at most; degrees
    std::vector<Target*> hitTargets; // each only once
    std::vector<std::string> impactEffects, decals, ricochetDecals;
    float force = 0;
};

struct BulletHitData {
    explicit BulletHitData(const engine::Ray& ray = {}) : ray(ray) {}

    engine::Ray ray; // from this point on
    bool ricochet = false, stopped = false;
    std::optional<engine::RayHit> rayHit;     // what it met here
    std::optional<TargetHitResult> hitResult; // whom; not applied yet
};

} // namespace ZOL
