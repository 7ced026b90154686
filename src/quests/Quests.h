// The player's quests: what is open in each group, how far it has come, what is done. The server counts and decides
// what comes next; this is the client's copy of it.
//     Quests& quests = *UserManager::user->quests;
//     for (const auto& [id, group] : quests.questBuckets) for (const QuestPtr& quest : group.quests) ...
#pragma once

#include "core/Joint.h"
#include "core/Listeners.h"
#include "defs/QuestDefs.h"
#include "defs/RewardSet.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class Quests {
public:
    struct QuestData {
        std::string id, group;
        std::vector<std::int64_t> stats; // a count for each condition
        std::int32_t idx = -1;           // its place among the group's open ones, by which the server knows it
        bool collected = false;

        const QuestDef* def() const { return QuestDefs::instance()->quests.find(id); }
    };
    using QuestPtr = std::shared_ptr<QuestData>;
    struct QuestGroupData {
        std::vector<QuestPtr> quests; // in the server's order
        std::int32_t refreshCnt = 0;  // so many ever
    };

    static void connect(); // with the login, the server's news and the data, once

    Listeners<> onQuestsUpdated; // after anything of the following, too
    Listeners<const QuestPtr&> onQuestAdded, onQuestCollected;
    Listeners<const std::vector<QuestPtr>&> onStatsUpdated; // these have moved on

    // ---- what the server says
    void initializeQuests(const Value& questGroups, const Value& questComplete); // at login
    void updateQuestGroups(const ASArray& questGroups, bool updated); // `updated`: what is new is news for the player
    void updateQuestGroup(const ASObject& questGroup, bool updated);
    void processStatUpdate(const ASObject& statUpdate); // new counts: {group: quests}
    // What the player has just done himself counts for these, before the server says so.
    void localQuestUpdated(std::string_view statType);

    // ---- what screens ask
    bool hasCompletedQuest(std::string_view questID) const { return questCompleteData.find(questID) != nullptr; }
    // The player has it and hasn't collected it. Null otherwise.
    QuestPtr findOpen(std::string_view questID) const;
    bool isOpen(std::string_view questID) const { return findOpen(questID) != nullptr; }
    bool questMeetsVisReq(const QuestData& quest) const; // it may be shown
    static bool isQuestComplete(const QuestData& quest); // and its price is at hand
    bool isQuestCollectable(const QuestData& quest) const;
    bool hasCollectableQuest(QuestType filter) const; // of any of these types; None: of all
    bool hasOpenQuest(QuestType type) const;          // that isn't collected yet
    static QuestType getQuestType(const QuestData& quest);
    static std::int64_t getTimeTilDailyQuestReset(); // s
    // What is still open of the city's story: all of it, or what can be collected.
    std::int32_t countCityStory(bool isDone) const;

    // One thing to do, as the player reads it.
    struct QuestConditionUIData {
        std::string locale; // what it is; empty for something to hand over
        std::int64_t count = 0, most = 0;
        bool isReached = false;
    };
    static std::vector<QuestConditionUIData> aimsOf(const QuestData& quest);
    static float getQuestProgress(const QuestData& quest); // from 0 to 1
    // The tutorials that help with what isn't reached yet.
    static std::vector<std::string> helpFor(const QuestData& quest);

    struct Reward {
        RewardSummary summary;
        bool isDrawn = false;              // by the server
        std::vector<std::string> newCards; // that the player hasn't had before
    };
    // Pays its price, marks it as collected and tells the server. A fixed reward is the player's at once, any other one
    // when the server has drawn it; `onReward` hears of it then. False when it isn't complete.
    bool collectQuest(const QuestPtr& quest, std::function<void(const Reward&)> onReward = {});

    // Some quests bring the city relief: the activity that the server has begun.
    inline static Joint<void(const ASObject& activity)> onRelief{"Quests.onRelief"};

    std::vector<QuestPtr> notices;                      // that the player shall read: see QuestNotificationScreen
    ASMap<std::string, QuestGroupData> questBuckets;    // by group
    ASMap<std::string, std::int32_t> questCompleteData; // how often each was done

private:
    // Those that have moved on.
    std::vector<QuestPtr> takeQuests(const std::string& group, const ASArray& quests, bool updated);
    static void renumber(const QuestGroupData& group);
};
using QuestPtr = Quests::QuestPtr;

} // namespace ZOL
