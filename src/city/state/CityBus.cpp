// Who hears of the city's events.
#include "city/state/CityContext.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

bool CityContext::addListener(std::string_view eventName, CityListener listener) {
    std::vector<CityListener>& listeners = _eventListeners[std::string(eventName)];
    for (const CityListener& other : listeners)
        if (other.callback == listener.callback && other.condition == listener.condition) return false;
    listeners.push_back(std::move(listener));
    return true;
}

bool CityContext::removeListener(std::string_view eventName, const std::string& callback) {
    const auto list = _eventListeners.find(eventName);
    if (list == _eventListeners.end()) return false;
    const auto found = std::ranges::find(list->second, callback, &CityListener::callback);
    if (found == list->second.end()) return false;
    list->second.erase(found);
    return true;
}

void CityContext::removeAllEventListeners(std::string_view eventName) {
    if (const auto list = _eventListeners.find(eventName); list != _eventListeners.end()) list->second.clear();
}

void CityContext::deliver(CityEvent& evt, std::string_view condition) {
    TutorialManager::sendInterest(evt.eventName, nullptr);
    const auto list = _eventListeners.find(evt.eventName);
    if (list == _eventListeners.end()) return;
    for (std::size_t i = 0; i < list->second.size() && !evt.isConsumed(); i++) {
        const CityListener& listener = list->second[i];
        if (listener.condition != condition) continue;
        const auto call = listener.call; // it may remove itself
        call(evt);
    }
}

void CityContext::dumpEventListeners() const {
    for (const auto& [eventName, listeners] : _eventListeners)
        for (const CityListener& listener : listeners)
            if (!listener.isExpected) Log::Warn("Leaking event listener " + eventName + " for " + listener.owner);
}

} // namespace ZOL
