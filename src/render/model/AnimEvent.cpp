/*
 * Reads one event of a clip from decoded data. Any object gives an event, even one with nothing in
 * it, while other values give null, which callers have to check for. Type and flags may be given
 * as numbers or by name, and the helpers bring both forms together.
 */
#include "render/model/AnimEvent.h"

#include "client/Util.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/NumberText.h"

namespace ZOL {

using engine::Quaternion;

DESCRIBE_ENUM(AnimEventType, NAME(None), NAME(attack), NAME(sound), NAME(effect), NAME(rootStartY), NAME(rootEndY),
              NAME(rootStart), NAME(rootEnd), NAME(rootFinished), NAME(Count));

namespace {

constexpr std::pair<std::string_view, AnimEvent::Flags> kFlagNames[] = {{"PlayOnce", AnimEvent::PlayOnce},
                                                                        {"StopEffect", AnimEvent::StopEffect},
                                                                        {"Detached", AnimEvent::Detached},
                                                                        {"PlayForever", AnimEvent::PlayForever}};

// A number counts as the value in the enum, so 2 is a sound. A text that names no type gives None,
// as does any other kind of value.
AnimEventType typeOf(const Value& given) {
    if (given.isNumber()) return AnimEventType(Convert::toInt32(given));
    return given.isText() ? EnumTable::parseOr(given.text(), AnimEventType::None) : AnimEventType::None;
}

int flagsOf(const ASObject& def) {
    // A "flags" entry, even one of 0, sets "playOnce" aside. Names are added on top: flags of 1
    // with the name "Detached" give 5.
    int flags = def.hasOwnProperty("flags")            ? def.getInteger("flags", 0)
                : Convert::toBool(def.get("playOnce")) ? AnimEvent::PlayOnce
                                                       : 0;
    const Value& names = def.get("flagNames");
    if (!names.isArray()) return flags;
    for (const auto& [name, flag] : kFlagNames)
        if (names.array()->contains(name)) flags |= flag;
    return flags;
}

} // namespace

std::shared_ptr<AnimEvent> AnimEvent::parseObj(const Value& basedef, AnimEventType overridetype) {
    if (!basedef.isObject()) return nullptr;
    const ASObject& def = *basedef.object();
    const auto event = std::make_shared<AnimEvent>();
    event->defStr = def.get("def").ToString();
    event->type = overridetype != AnimEventType::None ? overridetype : typeOf(def.get("type"));
    event->time = def.getFloat("time", 0);
    event->path = def.get("path").ToString();
    // Offset and rotation keep their defaults unless the data hold an array for them.
    if (const ASArray* offset = def.getArray("offset")) event->offset = Util::toVector3(offset);
    if (const ASArray* angles = def.getArray("rot")) event->rotOffset = Quaternion::euler(Util::toVector3(angles));
    event->flags = flagsOf(def);
    event->allowSuffix = Convert::toBool(def.get("allowSuffix"));
    return event;
}

std::string AnimEvent::ToString() const { return NumberText::fillWith("{0} at {1}", type, time); }

} // namespace ZOL
