// What the screens tell the layers beside and above them, and what they need from there. Whoever cares joins in at
// start-up.
#pragma once

#include "core/ASObject.h"
#include "core/Listeners.h"

#include <functional>
#include <string>

namespace ZOL::UiEvents {

using namespace QuenCore;

// Something that a tutorial may wait for: "screenOpen" with {"target": the screen's class}.
extern Listeners<const std::string&, const ObjectRef&> onInterest;
inline void sendInterest(const std::string& interest, std::string_view target) {
    onInterest(interest, ASObject::make({{"target", target}}));
}

// Plays a sound event by its name.
extern std::function<void(const std::string& name)> playSound;
// The same for one that goes on until the returned function is called. Empty when there is none.
extern std::function<std::function<void()>(const std::string& name)> startSound;

// Frees sounds, pictures and models that nothing uses any more.
extern std::function<void()> releaseAssets;

// While a tutorial shows one thing to press, the back key does nothing.
extern std::function<bool()> isBackKeyBlocked;

} // namespace ZOL::UiEvents
