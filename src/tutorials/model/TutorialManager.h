// Runs the tutorials: what tutorial.jsn describes, or a file "narrative/ID" of the content server. One of them leads
// the player, others may run beside it. They hear of everything that happens in the game:
//
//     TutorialManager::sendInterest(TutorialInterests::kBuildingPlace, ASObject::make({{"target", "farm"}}));
//
// What they show lies in src/tutorials, and their steps in the libraries that they move.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Joint.h"
#include "core/Listeners.h"
#include "tutorials/model/Tutorial.h"

#include <deque>
#include <functional>
#include <set>

namespace movie {
class DisplayObject;
}

namespace ZOL {

class TutorialManager : public ClientCore::VexoSingleton<TutorialManager> {
public:
    // Flags of a tutorial that others ask for. The first is true where it is absent.
    static constexpr const char *kBlockQuests = "blockQuests", *kBlockUnitMovement = "blockUnitMovement",
                                *kBlockDoubleTapCamMovement = "blockDoubleTapCamMovement",
                                *kManualAnalytics = "manualTutorialAnalytics";
    // Data may set these, and nobody asks for them.
    static constexpr const char *kBlockVillagerPopup = "blockVillagerPopup", *kUseTutorialGoods = "useTutorialGoods",
                                *kBlockRegionMapHome = "blockRegionMapHome", *kRequireWeaponBuy = "requireWeaponBuy";

    std::vector<TutorialPtr> runningTutorials; // in the order in which they began
    TutorialPtr activeTutorial;                // the one that leads the player

    // All definitions, by their ids. Again when the editor tries out others.
    void create(const ObjectRef& definitions) {
        tutDefs = definitions;
        _absent.clear();
    }
    const ObjectRef& definitions() const { return tutDefs; }
    // A new one, ready to run; null when there is none of that id.
    TutorialPtr getTutorial(const std::string& id);

    // Something has happened that a tutorial may wait for. Everybody hears it, the newest one first.
    static void sendInterest(std::string_view name, const ObjectRef& data);

    // False when it has nothing to do, or isn't there: its end is told at once then.
    bool startTutorial(const std::string& id, bool makeActive, const ObjectRef& context = nullptr);
    bool startTutorialRun(const TutorialPtr& tutorial, bool makeActive, const ObjectRef& context);
    bool startCustomTutorial(const TutorialPtr& tute, bool makeActive); // never leads the player
    bool startTutorialFromIndex(const std::string& id, int stateIndex, bool makeActive);
    bool willRunTutorial(const std::string& id);
    // As the active one, behind the one that runs.
    bool queueActiveTutorial(const std::string& id);
    // One after another. `onEnd` is called when all of them have ended: at once when none has anything to do, which
    // also gives false.
    bool startTutorials(const std::vector<std::string>& ids, const std::function<void()>& onEnd = {});
    // The first of a mode's list that has anything to do, as the active one. Its id; "" when none has, or while
    // developers have switched them off.
    std::string startFirst(const ArrayRef& ids, const ObjectRef& context = nullptr);
    void clearActiveQueue() { queuedActiveTutorials.clear(); }

    void destroyActiveTutorial(bool clearActiveQueue = false); // without completing it
    void destroyTutorial(const TutorialPtr& tutorial);
    void destroyTutorial(const std::string& id); // the newest one
    Listeners<const std::string&> onTutorialFinish;

    bool update(); // once a frame; whether any runs

    bool isTutorialActive() const { return activeTutorial && activeTutorial->active; }
    bool isTutorialActive(std::string_view id) const { return isTutorialActive() && activeTutorial->id == id; }
    std::string activeTutorialID() const { return isTutorialActive() ? activeTutorial->id : ""; }

    // Popups wait while all that run want them to.
    bool holdsPopups() const;
    // The one thing that can be pressed now, and whether nothing can without one. The back key does nothing meanwhile.
    std::weak_ptr<movie::DisplayObject> focusedDisplayObj;
    bool focusedDisplayBlockAll = false;

    // Has started the game over, and goes on afterwards where it stands.
    inline static TutorialPtr onBootTutorial;
    bool startOnBootTutorial();

private:
    void flushRunningTutorials();
    ObjectRef definitionOf(const std::string& id);

    ObjectRef tutDefs;
    std::set<std::string> _absent; // asked for, and found nowhere
    std::deque<std::string> queuedActiveTutorials;
};

} // namespace ZOL
