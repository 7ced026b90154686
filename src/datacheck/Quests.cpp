#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/QuestDefs.h"

namespace datacheck {

void checkQuests(DataCheck& data) {
    data.read("quests.jsn", [](ASObject& json) { ZOL::QuestDefs().setFromJSONObject(json); });
    data.check("quests.jsn", {{"groups.*.type|loop|missionCap", {needed()}}, // never listed or opened without
                              {"quests.*.group", {needed(), in("quest group")}},
                              {"quests.*.rewardID", {needed(), in("reward")}},
                              {"quests.*.name|description", {needed(), in("text")}},
                              {"quests.*.character", {symbol("")}},
                              {"quests.*.visreq.quest[*]", {in("quest")}},
                              {"quests.*.conditions", {needed()}},
                              {"quests.*.conditions[*].type", {needed()}},
                              {"quests.*.conditions[*].val", {needed(), above(0)}},
                              {"quests.*.conditions[*].locale", {needed(), in("text")}}});
}

} // namespace datacheck
