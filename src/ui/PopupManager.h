// Popups that wait for their moment: they come one at a time, while the hub is open and no tutorial holds them back.
#pragma once

#include "client/VexoSingleton.h"
#include "ui/PopupScreen.h"

#include <list>

namespace ZOL {

class PopupManager : public ClientCore::VexoSingleton<PopupManager> {
public:
    static constexpr const char* kDefaultCallbackID = "__def";
    // Makes the popup when its turn comes; it may think better of it and give null.
    using Factory = std::function<ScreenPtr()>;

    // `cacheScreenParam` lies ready for a later caller to add to, until any popup is shown.
    void enqueuePopup(Factory factoryCallback, std::string callbackID = {}, ScreenParamsPtr cacheScreenParam = nullptr);
    void removeQueuedPopups(std::string_view id); // not the one that is shown
    bool hasPopupByID(std::string_view id) const;
    bool isAnyWaiting(std::string_view butNot = {}) const; // those of that id don't count
    template<class P>
    std::vector<std::shared_ptr<const P>> findAndRemoveCachedParameters() {
        std::vector<std::shared_ptr<const P>> found;
        std::erase_if(_cachedScreenParams, [&found](const ScreenParamsPtr& params) {
            if (typeid(*params) != typeid(P)) return false;
            found.push_back(std::static_pointer_cast<const P>(params));
            return true;
        });
        return found;
    }

    void update(); // every frame

    // Whether popups may come now.
    inline static Joint<bool()> mayShow{"PopupManager.mayShow"};

private:
    struct PopupPair {
        Factory factory;
        std::string id;
    };
    void _setActive(bool isActive);
    void _showNextPopup();
    void _onPopupClosed();

    std::list<PopupPair> _popupQueue;
    std::list<ScreenParamsPtr> _cachedScreenParams;
    std::weak_ptr<BaseScreen> _activePopup;
    bool _isActive = false, _dirty = true;
};

} // namespace ZOL
