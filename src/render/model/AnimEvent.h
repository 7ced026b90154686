// Something that happens at one moment of an animation clip: a sound, an effect on a bone, or its end.
#pragma once

#include "core/ASObject.h"
#include "core/EnumTable.h"
#include "core/Namespaces.h"
#include "platform/engine/Maths.h"

#include <memory>
#include <string>

namespace ZOL {

// What the data call them. Players of clips start the sounds themselves; whoever owns the model gets the others.
enum class AnimEventType { None, attack, sound, effect, rootStartY, rootEndY, rootStart, rootEnd, rootFinished, Count };
const EnumTable& enumOf(AnimEventType);

class AnimEvent {
public:
    enum Flags : int {
        PlayOnce = 1,   // not in later rounds of a looping clip
        StopEffect = 2, // ends the effect in place of starting it
        Detached = 4,   // the effect stays where it began
        PlayForever = 8 // until somebody stops it
    };

    // Null for anything but an object. `overridetype` counts in place of what the object says, unless it is None.
    static std::shared_ptr<AnimEvent> parseObj(const Value& basedef, AnimEventType overridetype);

    bool has(Flags flag) const { return flags & flag; }
    std::string ToString() const;

    AnimEventType type = AnimEventType::None;
    float time = 0;     // seconds from the clip's start
    std::string defStr; // the sound event or the effect's resource
    std::string path;   // the bone that carries the effect
    engine::Vector3 offset;
    engine::Quaternion rotOffset;
    int flags = 0;
    bool allowSuffix = false; // a variant of the sound may take its place, see ModelAnimInstance::addEventSuffix
};
using AnimEventRef = std::shared_ptr<const AnimEvent>;

// Gets all events that aren't sounds.
class IAnimEventHandler {
public:
    virtual void triggerEvent(const AnimEvent& curEvent) = 0;

protected:
    ~IAnimEventHandler() = default;
};

} // namespace ZOL
