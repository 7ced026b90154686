/*
 * Reads how a unit's shots fly, and what they do on impact, from its properties into fields and
 * flag bits.
 */
#include "defs/ProjectileParams.h"

#include "defs/Reader.h"

namespace ZOLCore {

std::optional<ProjectileParams> ProjectileParams::tryCreateFromObject(const ASObject& props) {
    const Reader read(props);
    // One positive value is enough: projSpeed 0 with projInitVelY 5 still makes a projectile.
    if (!(read.real("projSpeed") > 0 || read.real("projInitVelY") > 0)) return std::nullopt;

    ProjectileParams params;
    params.initVelY = read.fixed("projInitVelY");
    // The ballistic value wins: with projInitVelY 5, projSpeed isn't even read.
    if (params.initVelY == Fix64::Zero) params.speed = read.fixed("projSpeed");
    params.arc = read.fixed("projArc");
    if (read.flag("projCollide")) params.flags |= kFlag_Collide;
    if (read.flag("projImpact")) params.flags |= kFlag_CollideImpact;
    if (params.arc > Fix64::Zero) params.flags |= kFlag_Arc;
    params.projEffect = read.effect("projEffect");
    params.projTrail = read.flag("projTrail");
    params.spawnRadius = read.fixed("projSpawnRadius");
    if (read.has("projFireOffset")) {
        params.fireOffset = read.vector("projFireOffset");
        // Tells an offset that was given, even a zero one, from none.
        params.flags |= kFlag_FireOffset;
    }
    return params;
}

void ProjectileDef::setFromObject(const ASObject& o) {
    const Reader read(o);
    // Bits are only added, so a second call keeps those of the first.
    if (read.flag("impactDamage")) flags |= kFlag_ImpactDamage;
    if (read.flag("pushBack")) flags |= kFlag_PushBack;
    if (read.flag("camShake")) flags |= kFlag_CamShake;
}

} // namespace ZOLCore
