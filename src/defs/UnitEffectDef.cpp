/*
 * Turns a data value into an effect record that is shared and read-only from then on. A plain text
 * is taken as the effect's name and gets a fixed offset; an object is read property by property,
 * with its flag words translated into bits. Both forms then pass the same lifetime default.
 */
#include "defs/UnitEffectDef.h"

#include "core/Strings.h"
#include "defs/Reader.h"

namespace ZOLCore {

namespace {

std::int32_t parseFlags(const Value& words) {
    std::int32_t flags = 0;
    if (!words.isArray()) return flags;
    for (const Value& word : *words.array()) {
        // Case doesn't matter, and unknown words are ignored.
        if (Strings::toLower(word.text()) == "kill_tracer") flags |= UnitEffectDef::kFlag_DestroyTracerAfterKill;
    }
    return flags;
}

} // namespace

EffectRef UnitEffectDef::parseObj(const Value& baseobj) {
    if (!baseobj.isText() && !baseobj.isObject()) return nullptr;
    auto effect = std::make_shared<UnitEffectDef>();
    if (baseobj.isText()) {
        effect->effectName = baseobj.as<Text>();
        effect->offset = FPVec3(Fix64::Zero, Fix64::Half, Fix64::Zero);
        // The flag must be set by hand here, since only the object form derives it from the
        // offset.
        effect->flags = kFlag_HasOffset;
    } else {
        const Reader read(*baseobj.object());
        effect->effectName = read.text("name");
        effect->bone = read.text("bone");
        effect->soundName = read.text("sound");
        effect->offset = read.vector("offset");
        effect->rotation = read.vector("rotation");
        effect->destOffset = read.vector("destOffset");
        effect->baseSize = read.fixed("baseSize");
        effect->lifetime = read.fixed("lifetime");
        if (effect->offset.MagnitudeSq() > Fix64::Zero) effect->flags |= kFlag_HasOffset;
        effect->flags |= parseFlags(read.get("flags"));
    }
    // Zero can't be asked for: an object with lifetime 0 gets half a second too.
    if (effect->lifetime == Fix64::Zero) effect->lifetime = Fix64::Half;
    return effect;
}

std::string UnitEffectDef::ToString() const {
    if (!effectName.isNull()) return effectName.str();
    if (!soundName.isNull()) return soundName.str();
    return "unnamed effect";
}

} // namespace ZOLCore
