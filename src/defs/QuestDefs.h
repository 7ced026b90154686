// Quests as the data describe them: what is counted, how far, and what it brings. Client and server read the same.
#pragma once

#include "core/ASMap.h"
#include "defs/ConditionChecksTest.h"
#include "defs/CostSet.h"
#include "defs/SharedDefs.h"
#include "defs/StoreDefs.h"

#include <optional>
#include <string>
#include <vector>

namespace ZOL {

enum class QuestType : std::int32_t { None = 0, Story = 1, Daily = 2, Achievement = 4 };
const EnumTable& enumOf(QuestType);

class QuestCondition {
public:
    std::string type;     // what is counted
    std::int64_t val = 0; // how far
    float uiValMult = 0;  // above 0: the player reads the count times this
    std::string locale, helpTutorialID;
    std::vector<ConditionChecksTest> tests; // one of the scope "villagers": he reads how many there are now

    REFLECTED(QuestCondition);
};

// When a quest may be shown.
class QuestPreReq {
public:
    std::vector<std::string> quest; // that must be done; with "!" before it, not yet
    std::vector<ConditionChecksTest> tests;

    REFLECTED(QuestPreReq);
};

// The achievement of the outside game service that tells the same.
class GameServiceAchievementData {
public:
    std::string serviceID, googleServiceID; // on Google's service it has an id of its own
    std::int32_t steps = 0;                 // 0: done at once

    REFLECTED(GameServiceAchievementData);
};

class QuestDef {
public:
    static constexpr const char* kCategory_City = "cs";

    std::string category, group, rewardID, name, description;
    std::string character; // a symbol with his portrait
    bool triggersReviewPopup = false;
    std::int32_t order = 0;
    CostSet cost; // that is handed over for the reward
    std::string startTutorial, resumeTutorial, completeTutorial;
    QuestPreReq visreq;
    std::vector<QuestCondition> conditions;
    std::optional<GameServiceAchievementData> achievementData;

    REFLECTED(QuestDef);
};

class QuestGroup {
public:
    QuestType type = QuestType::None;
    HubLoop loop = HubLoop::Invalid;
    std::int64_t missionCap = 0; // so many are open at a time; of daily ones, so many come each day

    REFLECTED(QuestGroup);
};

class QuestDefs : public SharedDefs<QuestDefs> {
public:
    // What players do, and the server counts: battles and duels, hunts won, raids, trips, full stores of a building,
    // purchases, gems, better cards.
    static constexpr const char* kDeeds[] = {"ca_win",  "ca_duel",   "sh_win",      "raid",       "scavenge",
                                             "harvest", "store_buy", "spend_hardC", "card_evolve"};

    void setFromJSONObject(const ASObject& jsonObj);

    ASMap<std::string, QuestDef> quests;
    ASMap<std::string, QuestGroup> groups;

    REFLECTED(QuestDefs);
};

} // namespace ZOL
