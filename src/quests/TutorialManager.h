// The tutorials that run, and what they ask of the rest of the game meanwhile. None is defined yet, so none starts.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "core/Listeners.h"

#include <deque>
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
    // Flags of a tutorial. The first is true where it is absent.
    static constexpr const char *kBlockQuests = "blockQuests", *kBlockUnitMovement = "blockUnitMovement",
                                *kBlockDoubleTapCamMovement = "blockDoubleTapCamMovement";

    struct Tutorial {
        std::string id;
        ObjectRef flags = ASObject::make();
        Listeners<const std::string&, const ObjectRef&> onInterest;
    };
    using TutorialPtr = std::shared_ptr<Tutorial>;
    std::vector<TutorialPtr> runningTutorials; // in the order in which they began
    TutorialPtr activeTutorial;                // the one that leads the player; others run beside it

    // Something has happened that a tutorial may wait for: "buildingPlaced" with {"target": its kind}.
    static void sendInterest(const std::string& name, const ObjectRef& data);

    // False when none has started: its end is told at once then.
    bool startTutorial(const std::string& id, bool makeActive, const ObjectRef& context = nullptr);
    // As the active one, behind the one that runs.
    bool queueActiveTutorial(const std::string& id);
    // One after another. `onEnd` is called when all of them have ended: at once when none has anything to do, which also
    // gives false.
    bool startTutorials(const std::vector<std::string>& ids, const std::function<void()>& onEnd = {});
    void clearActiveQueue() { queuedActiveTutorials.clear(); }
    void destroyActiveTutorial(bool clearQueue = false); // without completing it
    Listeners<const std::string&> onTutorialFinish;

    bool isTutorialActive() const { return activeTutorial != nullptr; }
    bool isTutorialActive(std::string_view id) const { return activeTutorial && activeTutorial->id == id; }

    // Popups wait while all that run want them to.
    bool holdsPopups() const;
    // The one thing that can be pressed now: the back key does nothing meanwhile.
    std::weak_ptr<movie::DisplayObject> focusedDisplayObj;

    inline static std::string onBootTutorial; // to go on with after a restart; empty: none

private:
    std::deque<std::string> queuedActiveTutorials;
};

} // namespace ZOL
