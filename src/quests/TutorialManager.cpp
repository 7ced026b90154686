#include "quests/TutorialManager.h"

#include "core/Convert.h"

#include <algorithm>

namespace ZOL {

bool TutorialManager::startTutorial(const std::string& id, bool /*makeActive*/, const ObjectRef& /*context*/) {
    onTutorialFinish(id);
    return false;
}

bool TutorialManager::queueActiveTutorial(const std::string& id) {
    if (!activeTutorial) return startTutorial(id, true);
    queuedActiveTutorials.push_back(id);
    return true;
}

void TutorialManager::destroyActiveTutorial(bool clearQueue) {
    if (clearQueue) clearActiveQueue();
    if (!activeTutorial) return;
    const TutorialPtr ended = std::exchange(activeTutorial, nullptr);
    std::erase(runningTutorials, ended);
    onTutorialFinish(ended->id);
    while (!activeTutorial && !queuedActiveTutorials.empty()) {
        const std::string next = queuedActiveTutorials.front();
        queuedActiveTutorials.pop_front();
        startTutorial(next, true);
    }
}

void TutorialManager::sendInterest(const std::string& name, const ObjectRef& data) {
    const TutorialManager* tutorials = instance();
    if (!tutorials) return;
    const std::vector<TutorialPtr> running = tutorials->runningTutorials;
    for (auto tutorial = running.rbegin(); tutorial != running.rend(); ++tutorial) (*tutorial)->onInterest(name, data);
}

bool TutorialManager::holdsPopups() const {
    return !runningTutorials.empty() && std::ranges::all_of(runningTutorials, [](const auto& tutorial) {
        const Value& blocks = tutorial->flags->get(kBlockQuests);
        return blocks.isNull() || Convert::toBool(blocks);
    });
}

} // namespace ZOL
