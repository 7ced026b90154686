#include "quests/TutorialManager.h"

#include "core/Convert.h"

#include <algorithm>

namespace ZOL {

bool TutorialManager::startTutorial(const std::string& id, bool /*makeActive*/, const ObjectRef& /*context*/) {
    onTutorialFinish(id);
    return false;
}

void TutorialManager::destroyActiveTutorial() {
    if (!runningTutorials.empty()) runningTutorials.pop_back();
}

bool TutorialManager::holdsPopups() const {
    return !runningTutorials.empty() && std::ranges::all_of(runningTutorials, [](const auto& tutorial) {
        const Value& blocks = tutorial->flags->get(kBlockQuests);
        return blocks.isNull() || Convert::toBool(blocks);
    });
}

} // namespace ZOL
