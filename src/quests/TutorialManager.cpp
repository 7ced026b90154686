/*
 * Starts tutorials one after another and tells listeners when each has ended. At present
 * startTutorial reports the end at once and begins nothing, so callers that wait for a tutorial go
 * straight on. The queue, the active tutorial and the running list work together in
 * destroyActiveTutorial, which ends one and moves on to the next.
 */
#include "quests/TutorialManager.h"

#include "core/Convert.h"

#include <algorithm>

namespace ZOL {

bool TutorialManager::startTutorial(const std::string& id, bool /*makeActive*/, const ObjectRef& /*context*/) {
    onTutorialFinish(id);
    return false;
}

bool TutorialManager::queueActiveTutorial(const std::string& id) {
    // Gives what startTutorial gives when nothing is active; a queued one counts as success.
    if (!activeTutorial) return startTutorial(id, true);
    queuedActiveTutorials.push_back(id);
    return true;
}

bool TutorialManager::startTutorials(const std::vector<std::string>& ids, const std::function<void()>& onEnd) {
    bool started = false;
    for (const std::string& id : ids) {
        if (!started)
            started = startTutorial(id, true);
        else
            queueActiveTutorial(id);
    }
    // Holds its own copy of the ids, since the listener below outlives this call.
    const auto isPending = [this, ids] {
        return std::ranges::any_of(ids, [this](const std::string& id) {
            return isTutorialActive(id) || std::ranges::find(queuedActiveTutorials, id) != queuedActiveTutorials.end();
        });
    };
    if (!isPending()) {
        if (onEnd) onEnd();
        return false;
    }
    if (onEnd) {
        // The key exists only after the listener has been added, so the listener shares a holder
        // that is filled afterwards.
        const auto key = std::make_shared<Listeners<const std::string&>::Key>();
        *key = onTutorialFinish.add([this, key, isPending, onEnd](const std::string&) {
            if (isPending()) return;
            // Removed before onEnd is called: a tutorial started there may end at once and would
            // call onEnd again.
            onTutorialFinish.remove(*key);
            onEnd();
        });
    }
    return true;
}

void TutorialManager::destroyActiveTutorial(bool clearQueue) {
    if (clearQueue) clearActiveQueue();
    if (!activeTutorial) return;
    // Cleared before listeners hear of the end, so that isTutorialActive no longer names it.
    const TutorialPtr ended = std::exchange(activeTutorial, nullptr);
    std::erase(runningTutorials, ended);
    onTutorialFinish(ended->id);
    // Goes on until one has really started, as startTutorial may end its tutorial at once.
    while (!activeTutorial && !queuedActiveTutorials.empty()) {
        const std::string next = queuedActiveTutorials.front();
        queuedActiveTutorials.pop_front();
        startTutorial(next, true);
    }
}

void TutorialManager::sendInterest(const std::string& name, const ObjectRef& data) {
    const TutorialManager* tutorials = instance();
    if (!tutorials) return;
    // A copy, since a listener may end tutorials and change the list. The latest to begin hears it
    // first.
    const std::vector<TutorialPtr> running = tutorials->runningTutorials;
    for (auto tutorial = running.rbegin(); tutorial != running.rend(); ++tutorial) (*tutorial)->onInterest(name, data);
}

bool TutorialManager::holdsPopups() const {
    // Without the check for empty, all_of would be true with no tutorial running and popups would
    // wait forever.
    return !runningTutorials.empty() && std::ranges::all_of(runningTutorials, [](const auto& tutorial) {
        const Value& blocks = tutorial->flags->get(kBlockQuests);
        return blocks.isNull() || Convert::toBool(blocks);
    });
}

} // namespace ZOL
