// The outline of an area attack, shown for a moment when debugging.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>

namespace ZOLCore {
class ConeParam;
}

namespace ZOLBattle {

class DebugVisAOEHit {
public:
    static constexpr std::int32_t kFlag_AOE = 1;
    static constexpr std::int32_t kFlag_Capsule = 2;
    static constexpr std::int32_t kFlag_Line = 4;
    static constexpr std::int32_t kFlag_Cone = 8;

    std::unique_ptr<DebugVisAOEHit> clone() const { return std::make_unique<DebugVisAOEHit>(*this); }

    std::int32_t flags = 0;
    FPVec3 pos;  // the centre, the capsule's first point or the cone's tip
    FPVec3 pos2; // the capsule's second point
    FPVec3 dir;  // of the cone
    Fix64 radius;
    Fix64 time; // seconds left
    std::shared_ptr<const ConeParam> coneParams;
};

} // namespace ZOLBattle
