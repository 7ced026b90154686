// A visual effect, perhaps with a sound, as units, attacks and cards refer to it.
#pragma once

#include "core/FPVec3.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "core/Value.h"

#include <memory>
#include <string>

namespace ZOLCore {

class UnitEffectDef {
public:
    static constexpr std::int32_t kFlag_HasOffset = 1;
    static constexpr std::int32_t kFlag_DestroyTracerAfterKill = 2;

    // A name or an object; anything else gives null.
    static std::shared_ptr<const UnitEffectDef> parseObj(const Value& baseobj);

    bool hasOffset() const { return flags & kFlag_HasOffset; }
    std::string ToString() const;

    Text effectName;
    Text bone; // of the model to attach to
    std::int32_t flags = 0;
    FPVec3 offset, rotation;
    FPVec3 destOffset; // for effects that travel to a target
    Fix64 baseSize;
    Fix64 lifetime; // seconds
    Text soundName;
};

using EffectRef = std::shared_ptr<const UnitEffectDef>;

} // namespace ZOLCore
