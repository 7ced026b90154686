#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/QuestDefs.h"

#include <algorithm>

namespace datacheck {

namespace {

// City::countFor of the server knows these.
Test countable() {
    return [](const Place& place, DataCheck& data) -> std::string {
        constexpr std::string_view kNumbers[] = {"level", "people", "research"};
        const std::string type = place.value->ToString();
        const std::size_t end = type.find('_');
        const std::string what = type.substr(0, end), of = end == type.npos ? "" : type.substr(end + 1);
        const bool isKnown = std::ranges::find(ZOL::QuestDefs::kDeeds, type) != std::end(ZOL::QuestDefs::kDeeds) ||
                             std::ranges::find(kNumbers, type) != std::end(kNumbers) ||
                             ((what == "have" || what == "rank") && data.has("city unit", of + "_0")) ||
                             (what == "made" && data.has("item", of));
        return isKnown ? "" : "nobody counts \"" + type + '"';
    };
}

} // namespace

void checkQuests(DataCheck& data) {
    data.read("quests.jsn", [](ASObject& json) { ZOL::QuestDefs().setFromJSONObject(json); });
    data.check("quests.jsn", {{"groups.*.type|loop|missionCap", {needed()}}, // never listed or opened without
                              {"quests.*.group", {needed(), in("quest group")}},
                              {"quests.*.rewardID", {needed(), in("reward")}},
                              {"quests.*.name|description", {needed(), in("text")}},
                              {"quests.*.character", {symbol("")}},
                              {"quests.*.visreq.quest[*]", {in("quest")}},
                              {"quests.*.startTutorial|resumeTutorial|completeTutorial", {in("tutorial")}},
                              {"quests.*.conditions", {needed()}},
                              {"quests.*.conditions[*].type", {needed(), countable()}},
                              {"quests.*.conditions[*].helpTutorialID", {in("tutorial")}},
                              {"quests.*.conditions[*].val", {needed(), above(0)}},
                              {"quests.*.conditions[*].locale", {needed(), in("text")}}});
}

} // namespace datacheck
