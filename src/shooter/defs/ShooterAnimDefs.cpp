#include "shooter/defs/ShooterAnimDefs.h"

#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/Reader.h"

namespace ZOL {

DESCRIBE(ShooterModelDef, FIELD(model), FIELD(isFemale), FIELD(feedTransform), FIELD(parent), FIELD(posOffset),
         FIELD(rotOffset), FIELD(isStatic), FIELD(fixedAnimPool), FIELD(animDefs), FIELD(canDecapitate),
         FIELD(decapEffect), FIELD(decapTransform), FIELD(fullMergeExcl), FIELD(decapitateMergeExcl),
         FIELD(idleSfxDelay), FIELD(seekSfxDelay), FIELD(isSeekSfxLooping), FIELD(aliveSfxDelay),
         FIELD(aliveSfxOnlyAlert), FIELD(namedBones), FIELD(defaultAnimSet));
DESCRIBE(ShooterAnimGroup, FIELD(asset), FIELD(hipPos), FIELD(hipRot), FIELD(scopePos), FIELD(scopeRot),
         FIELD(scopeOffset), FIELD(anims));
DESCRIBE(ShooterWeaponAnimSound, FIELD(targetAnimPool), FIELD(targetAnimName), FIELD(targetAnimDuration), FIELD(sound),
         FIELD(time));

namespace {

// What is no list is left out, with a line in the log.
Pools readPools(const ObjectRef& lists, const std::string& kind) {
    Pools pools;
    if (!lists) return pools;
    for (const auto& [name, list] : *lists) {
        if (!list.isArray())
            Log::Error(kind + ' ' + std::string(name) + " must be an array");
        else if (list.array()->length() > 0)
            pools.put(std::string(name), list.array()->toList<std::string>());
    }
    return pools;
}

} // namespace

DESCRIBE(ShooterAnimSoundDef);

void ShooterAnimSoundDef::readMore(const ZOLCore::Reader& read) {
    anims = readPools(read.object("anims"), "anim");
    sounds = readPools(read.object("sound"), "sound");
}

} // namespace ZOL
