// What the screens tell the layers beside and above them, and what they need from there.
#pragma once

#include "core/ASObject.h"
#include "core/Joint.h"

#include <functional>
#include <string>

namespace ZOL::UiEvents {

using namespace QuenCore;

// Something that a tutorial may wait for: "screenOpen" with {"target": the screen's class}.
inline Joint<void(const std::string& interest, const ObjectRef& data)> onInterest{"UiEvents.onInterest"};
inline void sendInterest(const std::string& interest, std::string_view target) {
    onInterest(interest, ASObject::make({{"target", target}}));
}

// Plays a sound event by its name.
inline Joint<void(const std::string& name)> playSound{"UiEvents.playSound"};
// The same for one that goes on until the returned function is called. Empty when there is none.
inline Joint<std::function<void()>(const std::string& name)> startSound{"UiEvents.startSound"};

// Frees sounds, pictures and models that nothing uses any more.
inline Joint<void()> releaseAssets{"UiEvents.releaseAssets"};

// While a tutorial shows one thing to press, the back key does nothing.
inline Joint<bool()> isBackKeyBlocked{"UiEvents.isBackKeyBlocked"};

} // namespace ZOL::UiEvents
