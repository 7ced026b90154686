// What flies in the shooter's missions, and what it may hit.
#pragma once

#include "core/ASArray.h"
#include "core/Reflected.h"
#include "core/SFix.h"

#include <string>
#include <vector>

namespace ZOLCore {
class Reader;
}

namespace ZOL {

using namespace QuenCore;

enum class BulletType : std::int32_t {
    Projectile,
    Explosion,
    GrowingExplosion,
    VisualEarlyDamage,
    VisualLateDamage,
    Scripted,
    VisualLateDamageTime,
};
const QuenCore::EnumTable& enumOf(BulletType);

enum class MovementType : std::int32_t { Linear, Curve };
const QuenCore::EnumTable& enumOf(MovementType);

// Opaque black where the data name none.
struct Tint {
    static Tint parse(const ASArray& colour); // missing numbers stay as they are

    float r = 0, g = 0, b = 0, a = 1;
};

class TrailDef {
public:
    Text material;
    float speed = 0, width = 0, headLength = 0, length = 0;
    Tint color;
    SFix spawnChance; // 0: never, 1: with each bullet

    REFLECTED(TrailDef);
};

class BulletDef {
public:
    void readMore(const ZOLCore::Reader& read);

    Text id;
    BulletType type = BulletType::Projectile;
    MovementType moveType = MovementType::Linear;
    Text damageType;
    std::vector<std::string> models;
    float speed = 0;
    Text impactFX;
    TrailDef trailDef, critTrailDef;
    float radius = 0, duration = 0;
    float ragdollRadius = 0, explosionForce = 0, upwardsExplosionForce = 0; // on those who fall
    bool isCollidable = false;
    std::vector<std::string> areaColliders, blockColliders, excludeColliders;

    REFLECTED(BulletDef);
};

// What a hit on the collider of this name means.
class ShooterColliderDef {
public:
    enum ShotType : std::int32_t { kNormalShot, kVitalShot, kSkillShot, kHeadShot };
    enum class ColliderLayer : std::int32_t { Bullet, Multi, Area, Ignore };

    void readMore(const ZOLCore::Reader& read);
    bool IsVitalShot() const { return shotType == kVitalShot; }
    bool IsSkillShot() const { return shotType == kSkillShot; }
    bool IsHeadShot() const { return shotType == kHeadShot; }

    Text id;
    bool enableHitText = false;
    Text hitTextLocale;
    float hitTextDuration = 0;
    std::vector<std::string> onKillHitSFX, onHitSFX;
    bool forceTargetSFX = false;
    float decapitateChance = 0; // of a killing hit
    std::int32_t shotType = kNormalShot;
    std::vector<std::int32_t> extraShotTypeStats;
    Tint color;
    bool isInternal = false, isBlock = false;
    ColliderLayer layer = ColliderLayer::Bullet;

    REFLECTED(ShooterColliderDef);
};

} // namespace ZOL
