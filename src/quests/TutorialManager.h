// The tutorials that run, and what they ask of the rest of the game meanwhile. None is defined yet, so none starts.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "core/Listeners.h"

#include <memory>
#include <string>
#include <vector>

namespace movie {
class DisplayObject;
}

namespace ZOL {

using namespace QuenCore;

class TutorialManager : public ClientCore::VexoSingleton<TutorialManager> {
public:
    static constexpr const char* kBlockQuests = "blockQuests"; // a flag, true where it is absent

    struct Tutorial {
        std::string id;
        ObjectRef flags = ASObject::make();
    };
    std::vector<std::shared_ptr<Tutorial>> runningTutorials; // in the order in which they began

    // False when none has started: its end is told at once then.
    bool startTutorial(const std::string& id, bool makeActive, const ObjectRef& context = nullptr);
    // Something has happened that tutorials may wait for.
    static void sendInterest(std::string_view /*name*/, const ObjectRef& /*data*/ = nullptr) {}
    void destroyActiveTutorial(); // without completing it
    Listeners<const std::string&> onTutorialFinish;

    // Popups wait while all that run want them to.
    bool holdsPopups() const;
    // The one thing that can be pressed now: the back key does nothing meanwhile.
    std::weak_ptr<movie::DisplayObject> focusedDisplayObj;

    inline static std::string onBootTutorial; // to go on with after a restart; empty: none
};

} // namespace ZOL
