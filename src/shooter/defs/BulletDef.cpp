/*
 * Lists for reflection the fields of bullets, trails and colliders, and reads by hand what needs a
 * rule of its own. ShooterColliderDef::readMore looks at enableHitText, so the listed fields must
 * be filled before it runs.
 */
#include "shooter/defs/BulletDef.h"

#include "core/Convert.h"
#include "core/EnumTable.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/Reader.h"

namespace ZOL {

DESCRIBE_ENUM(BulletType, NAME(Projectile), NAME(Explosion), NAME(GrowingExplosion), NAME(VisualEarlyDamage),
              NAME(VisualLateDamage), NAME(Scripted), NAME(VisualLateDamageTime));
DESCRIBE_ENUM(MovementType, NAME(Linear), NAME(Curve));

Tint Tint::parse(const ASArray& colour) {
    Tint tint;
    float* const parts[] = {&tint.r, &tint.g, &tint.b, &tint.a};
    // Numbers past the fourth are ignored. With three of them, `a` stays 1.
    for (std::int32_t i = 0; i < colour.length() && i < 4; ++i) *parts[i] = Convert::toFloat(colour.get(i));
    return tint;
}

DESCRIBE(TrailDef, FIELD(material), FIELD(speed), FIELD(width), FIELD(headLength), FIELD(length), FIELD(color),
         FIELD(spawnChance));
DESCRIBE(BulletDef, FIELD(damageType), FIELD(models), FIELD(speed), FIELD(impactFX), FIELD(trailDef, Key("trail")),
         FIELD(critTrailDef, Key("critTrail")), FIELD(radius), FIELD(ragdollRadius), FIELD(duration),
         FIELD(explosionForce), FIELD(upwardsExplosionForce), FIELD(isCollidable), FIELD(areaColliders),
         FIELD(blockColliders), FIELD(excludeColliders));
DESCRIBE(ShooterColliderDef, FIELD(enableHitText), FIELD(hitTextLocale), FIELD(hitTextDuration), FIELD(onKillHitSFX),
         FIELD(onHitSFX), FIELD(forceTargetSFX), FIELD(decapitateChance), FIELD(shotType), FIELD(extraShotTypeStats),
         FIELD(color), FIELD(isInternal), FIELD(isBlock));

void BulletDef::readMore(const ZOLCore::Reader& read) {
    // Numbers don't count here.
    const auto named = [&]<class E>(const char* key, E& value) {
        // A text that names no value of E gives the first one, Projectile or Linear. Without a
        // text the member keeps what it had.
        if (const Value& name = read.get(key); name.isText()) value = EnumTable::parseOr(name.text(), E{});
    };
    named("type", type);
    named("movementType", moveType);
}

void ShooterColliderDef::readMore(const ZOLCore::Reader& read) {
    // A locale or duration in the record is dropped when the text is off, so nobody finds half a
    // hit text here.
    if (!enableHitText) {
        hitTextLocale = {};
        hitTextDuration = 0;
    }
    const std::int32_t number = read.whole("layer");
    // Ignore is the last layer, so 0 to 3 pass. With 4 or −1 the layer keeps what it had, Bullet
    // in a new object. A layer added after Ignore needs this bound moved.
    if (number >= 0 && number <= static_cast<std::int32_t>(ColliderLayer::Ignore))
        layer = static_cast<ColliderLayer>(number);
    else
        Log::Error("Invalid value for layer defined of " + std::to_string(number));
}

} // namespace ZOL
