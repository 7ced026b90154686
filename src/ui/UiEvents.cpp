/*
 * Gives the hooks their defaults: sounds stay silent, startSound returns an empty function,
 * nothing is released and the back key isn't blocked.
 */
#include "ui/UiEvents.h"

namespace ZOL::UiEvents {

Listeners<const std::string&, const ObjectRef&> onInterest;
std::function<void(const std::string&)> playSound = [](const std::string&) {};
std::function<std::function<void()>(const std::string&)> startSound = [](const std::string&) {
    return std::function<void()>();
};
std::function<void()> releaseAssets = [] {};
std::function<bool()> isBackKeyBlocked = [] { return false; };

} // namespace ZOL::UiEvents
