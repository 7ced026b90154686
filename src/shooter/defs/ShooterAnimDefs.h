// Which animations and sounds the shooter's targets and weapons have. A pool is a list from which one is drawn.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/Reflected.h"
#include "core/SFix.h"
#include "core/Vec3.h"
#include "shooter/defs/SRange.h"

#include <string>
#include <vector>

namespace ZOLCore {
class Reader;
}

namespace ZOL {

using namespace QuenCore;

using Pools = ASMap<std::string, std::vector<std::string>>;

// One model of a target: a body, a prop, a part attached to the body.
class ShooterModelDef {
public:
    Text id;
    Text model; // its resource
    bool isFemale = false;
    Text feedTransform;        // where a feeding one is placed
    Text parent;               // the bone of the first model that carries it
    Vec3 posOffset, rotOffset; // from there; angles in degrees
    bool isStatic = false;
    Text fixedAnimPool; // whose locator holds an attached model
    std::vector<std::string> animDefs;
    bool canDecapitate = false;
    Text decapEffect, decapTransform;
    ArrayRef fullMergeExcl, decapitateMergeExcl;      // parts that stay out of the merged mesh, before and after
    SRange idleSfxDelay, seekSfxDelay, aliveSfxDelay; // s; aliveSfxDelay 0: none
    bool isSeekSfxLooping = false, aliveSfxOnlyAlert = false;
    ASMap<std::string, std::string> namedBones;
    Text defaultAnimSet;

    REFLECTED(ShooterModelDef);
};

// What a target's model does and says.
class ShooterAnimSoundDef {
public:
    void readMore(const ZOLCore::Reader& read);

    Text id;
    Pools anims, sounds;

    REFLECTED(ShooterAnimSoundDef);
};

// How a group of weapons is held and moves.
class ShooterAnimGroup {
public:
    Text asset;
    Vec3 hipPos, hipRot, scopePos, scopeRot, scopeOffset;
    Pools anims;

    REFLECTED(ShooterAnimGroup);
};

// A sound at a moment of an animation. The moment moves with the length at which the animation is played.
class ShooterWeaponAnimSound {
public:
    Text id;                             // of its group
    Text targetAnimPool, targetAnimName; // without a name: each one of the pool
    SFix targetAnimDuration, time;       // without a duration it never plays
    Text sound;

    REFLECTED(ShooterWeaponAnimSound);
};

} // namespace ZOL
