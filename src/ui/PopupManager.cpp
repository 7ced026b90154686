/*
 * Holds factories in order of arrival and turns them into screens one at a time. The update acts
 * when the permission has changed or _dirty is set, as queueing and closing do. The shown popup is
 * held weakly, so the queue doesn't keep it alive.
 */
#include "ui/PopupManager.h"

#include "platform/engine/WhileAlive.h"
#include "ui/ScreenManager.h"

#include <algorithm>

namespace ZOL {

void PopupManager::enqueuePopup(Factory factoryCallback, std::string callbackID, ScreenParamsPtr cacheScreenParam) {
    if (cacheScreenParam) _cachedScreenParams.push_back(std::move(cacheScreenParam));
    _dirty = true;
    _popupQueue.push_back(
        {std::move(factoryCallback), callbackID.empty() ? kDefaultCallbackID : std::move(callbackID)});
}

void PopupManager::removeQueuedPopups(std::string_view id) {
    std::erase_if(_popupQueue, [id](const PopupPair& popup) { return popup.id == id; });
}

bool PopupManager::hasPopupByID(std::string_view id) const {
    return std::ranges::any_of(_popupQueue, [id](const PopupPair& popup) { return popup.id == id; });
}

bool PopupManager::isAnyWaiting(std::string_view butNot) const {
    return std::ranges::any_of(_popupQueue, [butNot](const PopupPair& popup) { return popup.id != butNot; });
}

void PopupManager::update() { _setActive(mayShow()); }

void PopupManager::_setActive(bool isActive) {
    // _dirty lets a popup queued while the permission stays the same still be noticed.
    if (isActive == _isActive && !_dirty) return;
    _dirty = false;
    _isActive = isActive;
    if (isActive && _activePopup.expired()) _showNextPopup();
}

// The next one comes with the next frame: perhaps all screens are going, and the hub with them.
void PopupManager::_onPopupClosed() {
    _activePopup.reset();
    _dirty = true;
}

void PopupManager::_showNextPopup() {
    _activePopup.reset();
    while (_isActive && !_popupQueue.empty()) {
        // The entry leaves the queue before its factory runs, so hasPopupByID no longer finds it
        // and the factory may change the queue.
        const Factory factory = std::move(_popupQueue.front().factory);
        _popupQueue.pop_front();
        const ScreenPtr screen = factory();
        auto* popup = dynamic_cast<IPopup*>(screen.get());
        if (!popup) {
            // A screen that can't report its closing would block the queue, so it is destroyed and
            // the next entry gets its turn.
            if (screen) screen->destroyScreen();
            continue;
        }
        _activePopup = screen;
        popup->onClose.add(engine::whileAlive(this, [this] { _onPopupClosed(); }));
        _cachedScreenParams.clear();
        ScreenManager::instance()->addScreenAtNav(screen);
        return;
    }
}

} // namespace ZOL
