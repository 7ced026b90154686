// How a unit's shots fly.
#pragma once

#include "defs/UnitEffectDef.h"

#include <optional>

namespace ZOLCore {

class ProjectileParams {
public:
    static constexpr std::int32_t kFlag_Collide = 1;
    static constexpr std::int32_t kFlag_CollideImpact = 2;
    static constexpr std::int32_t kFlag_Arc = 4;
    static constexpr std::int32_t kFlag_FireOffset = 8;

    // None when the unit fires no projectile.
    static std::optional<ProjectileParams> tryCreateFromObject(const ASObject& props);

    std::int32_t flags = 0;
    Fix64 speed;    // of a straight shot
    Fix64 initVelY; // of a ballistic one, which has no straight speed
    Fix64 arc;      // its height
    Fix64 spawnRadius;
    FPVec3 fireOffset;
    EffectRef projEffect;
    bool projTrail = false;
};

// What a projectile does where it hits.
class ProjectileDef {
public:
    static constexpr std::int32_t kFlag_ImpactDamage = 1;
    static constexpr std::int32_t kFlag_PushBack = 2;
    static constexpr std::int32_t kFlag_CamShake = 4;

    void setFromObject(const ASObject& o);

    std::int32_t flags = 0;
};

} // namespace ZOLCore
