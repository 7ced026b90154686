// The push that a hit gives its targets. Whoever receives one copies what it needs: the record goes back to the
// battle state's pool after the hit.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"

namespace ZOLBattle {

class KnockBack {
public:
    void init(const FPVec3& pos, Fix64 force, Fix64 maxDist) {
        _pos = pos;
        _force = force;
        _maxDist = maxDist;
    }

    FPVec3 _pos;  // the targets are pushed away from here
    Fix64 _force; // starting speed; below 0 it pulls
    Fix64 _maxDist;
};

} // namespace ZOLBattle
