/*
 * Keeps the client's copy of the player's quests, tells listeners what has changed and pays out
 * rewards. Lists from the server arrive at login, as news of counts or in the reply to a collected
 * quest, and they all go through takeQuests, which merges them into questBuckets by id. The
 * questions screens ask are answered from those records together with the definitions in
 * QuestDefs, the inventory and ConditionChecks. collectQuest changes the local state first and
 * tells the server afterwards, so the `collected` flag has to outlast the lists that arrive in
 * between.
 */
#include "quests/Quests.h"

#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "defs/ConditionScopes.h"
#include "defs/TutorialInterests.h"
#include "net/ServerClock.h"
#include "player/ConditionChecks.h"
#include "player/Inventory.h"
#include "player/NewCards.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

namespace {

// Null while nobody is logged in; the handlers in connect rely on that to ignore news that comes
// too early.
Quests* quests() { return UserManager::user ? UserManager::user->quests.get() : nullptr; }

// "{id: [counts]}"
struct Entry {
    std::string id;
    std::vector<std::int64_t> stats;

    // Takes the first pair of the object only. {"q7": [3, 0]} gives the id "q7" and the stats 3
    // and 0; anything but an object leaves both empty, and counts that aren't an array leave the
    // stats empty.
    explicit Entry(const Value& value) {
        if (!value.isObject()) return;
        for (const auto& [quest, counts] : *value.object()) {
            id = quest;
            if (counts.isArray())
                for (const Value& count : *counts.array()) stats.push_back(Convert::toInt64(count));
            break;
        }
    }
};

// Scales a raw count for display and cuts off the fraction: 5 with a factor of 0.5 reads 2. A
// factor of 0 or less means that there is no scaling.
std::int64_t shown(std::int64_t amount, float factor) {
    return factor > 0 ? std::int64_t(float(amount) * factor) : amount;
}

void startTutorial(const std::string& id) {
    if (!id.empty()) TutorialManager::instance()->startTutorial(id, true);
}

} // namespace

// Adds its handlers anew on each call, so a second call would process everything twice.
void Quests::connect() {
    LoadProxy::reader("quests").add([](const ObjectRef& data) {
        // The new definitions are filled before they become the instance, so nobody sees them half
        // read. Quest records hold only ids and look their definition up each time, so they follow
        // the exchange.
        const auto defs = std::make_shared<QuestDefs>();
        defs->setFromJSONObject(*data);
        QuestDefs::setInstance(defs);
    });
    User::onPostInit.add([](User& user) {
        // Each login gets a new object. Replies still on their way for the previous one find their
        // weak pointer expired, see collectQuest.
        user.quests = std::make_shared<Quests>();
        user.quests->initializeQuests(user.serverObj->get("quests"), user.serverObj->get("questsComplete"));
    });
    UserManager::onQuestData.add([](const ASObject& data) {
        if (quests()) quests()->processStatUpdate(data);
    });
    // Conditions get a snapshot, {id: times}, built anew for each question; it is empty without a
    // user.
    ConditionChecks::quests = [] {
        const ObjectRef done = ASObject::make();
        if (quests())
            for (const auto& [id, times] : quests()->questCompleteData) done->put(id, times);
        return Value(done);
    };
}

// ---- what the server says

void Quests::initializeQuests(const Value& questGroups, const Value& questComplete) {
    // What is done is entered before the groups, because updating those already calls
    // onQuestsUpdated, and listeners may ask which quests can be shown. A record that isn't an
    // object counts 0 times.
    if (questComplete.isObject())
        for (const auto& [id, record] : *questComplete.object())
            questCompleteData.put(std::string(id), record.isObject() ? record.object()->getInteger("complete", 0) : 0);
    if (questGroups.isArray()) updateQuestGroups(*questGroups.array(), false);
}

void Quests::updateQuestGroups(const ASArray& questGroups, bool updated) {
    for (const Value& group : questGroups)
        if (group.isObject()) updateQuestGroup(*group.object(), updated);
}

void Quests::updateQuestGroup(const ASObject& questGroup, bool updated) {
    const Value& list = questGroup.get("quests");
    const std::string id = questGroup.get("group").ToString();
    // A missing list is taken as an empty one, which empties the group. The temporary array lives
    // until the end of this statement, long enough for the call.
    takeQuests(id, list.isArray() ? *list.array() : *ASArray::make(), updated);
    // The lookup can't fail here: takeQuests has made the bucket if there was none.
    questBuckets.find(id)->refreshCnt = questGroup.getInteger("refreshCnt", 0);
}

// Each list stands for its whole group: a quest of that group that isn't in it is dropped. The
// moved quests of all groups are gathered, so that listeners hear of them in one call, which comes
// even when none has moved.
void Quests::processStatUpdate(const ASObject& statUpdate) {
    std::vector<QuestPtr> changed;
    for (const auto& [group, list] : statUpdate)
        if (list.isArray())
            std::ranges::move(takeQuests(std::string(group), *list.array(), true), std::back_inserter(changed));
    onStatsUpdated(changed);
}

// Changes no counts; it only announces the open quests that have an unreached condition of this
// type. Finished and collected ones are left out, as there is nothing more to tell about them.
void Quests::localQuestUpdated(std::string_view statType) {
    std::vector<QuestPtr> changed;
    for (const auto& [id, group] : questBuckets)
        std::ranges::copy_if(group.quests, std::back_inserter(changed), [&](const QuestPtr& quest) {
            if (quest->collected || isQuestComplete(*quest)) return false;
            // aimsOf puts one aim for each condition first, in the same order, and the items to
            // hand over behind them. That is why a condition's position in its vector can serve as
            // the index into the aims.
            const std::vector<QuestConditionUIData> aims = aimsOf(*quest);
            const auto& conditions = quest->def()->conditions;
            return std::ranges::any_of(conditions, [&](const QuestCondition& condition) {
                return condition.type == statType && !aims[std::size_t(&condition - conditions.data())].isReached;
            });
        });
    onStatsUpdated(changed);
}

// Records are found by their ids: what the player has collected meanwhile is no longer where the server has it. It
// stays collected until the server has heard so.
std::vector<QuestPtr> Quests::takeQuests(const std::string& groupID, const ASArray& list, bool updated) {
    QuestGroupData* group = questBuckets.find(groupID);
    if (!group) group = &questBuckets.put(groupID, {});
    // The old list is set aside and the group filled again in the order of the new one. Whatever
    // isn't taken over from `before` falls out of the group.
    const std::vector<QuestPtr> before = std::exchange(group->quests, {});
    std::vector<QuestPtr> added, changed;
    for (const Value& value : list) {
        Entry entry(value);
        if (!QuestDefs::instance()->quests.find(entry.id)) continue; // newer than this game
        const auto known = std::ranges::find(before, entry.id, &QuestData::id);
        // A known quest keeps its object, and with it the `collected` flag and the identity that
        // screens and pending replies hold on to.
        QuestPtr quest = known == before.end() ? std::make_shared<QuestData>() : *known;
        if (known == before.end()) added.push_back(quest);
        quest->id = entry.id;
        quest->group = groupID;
        // Must be worked out before the stats are moved below. Vectors compare by their first
        // difference: from [2, 0] to [2, 1] is a move, from [3, 0] to [2, 9] is not. A quest that
        // has just arrived hasn't moved, and a collected one no longer matters.
        const bool hasMoved = quest->stats < entry.stats && known != before.end() && !quest->collected;
        quest->stats = std::move(entry.stats);
        if (hasMoved && questMeetsVisReq(*quest)) changed.push_back(quest);
        group->quests.push_back(std::move(quest));
    }
    // Listeners are called only after this, when the group is whole and its places are right.
    renumber(*group);
    // At login `updated` is false, so the quests the player already had start no tutorials and
    // aren't announced as new.
    if (updated)
        for (const QuestPtr& quest : added) {
            startTutorial(quest->def()->startTutorial);
            onQuestAdded(quest);
        }
    onQuestsUpdated();
    return changed;
}

// Gives the open quests the places 0, 1, 2 and so on. Collected ones are passed over and keep
// their old number: if B of A, B, C is collected, C moves from 2 to 1.
void Quests::renumber(const QuestGroupData& group) {
    std::int32_t place = 0;
    for (const QuestPtr& quest : group.quests)
        if (!quest->collected) quest->idx = place++;
}

// ---- what screens ask

QuestPtr Quests::findOpen(std::string_view questID) const {
    for (const auto& [id, group] : questBuckets)
        for (const QuestPtr& quest : group.quests)
            if (quest->id == questID && !quest->collected) return quest;
    return nullptr;
}

// All the listed quests and all the tests must be met. A leading '!' reverses an entry: "!q3" is
// met as long as q3 has not been completed. An empty entry is always met.
bool Quests::questMeetsVisReq(const QuestData& quest) const {
    const QuestDef* def = quest.def();
    if (!def) return false;
    const auto isMet = [this](const std::string& id) {
        return id.empty() || (id.starts_with('!') ? !hasCompletedQuest(id.substr(1)) : hasCompletedQuest(id));
    };
    return std::ranges::all_of(def->visreq.quest, isMet) && ConditionChecks::meetsRequirements(def->visreq.tests);
}

bool Quests::isQuestComplete(const QuestData& quest) {
    const QuestDef* def = quest.def();
    // Fewer counts than conditions means not complete; the check also keeps the index below within
    // the stats. A collected quest is no longer complete, which stops it from being collected
    // twice.
    if (!def || quest.collected || quest.stats.size() < def->conditions.size()) return false;
    for (std::size_t i = 0; i < def->conditions.size(); i++)
        if (quest.stats[i] < def->conditions[i].val) return false;
    // The price is part of it, so a quest can become incomplete again when the player spends what
    // it asks for.
    return CostSet::isEmpty(def->cost) || UserManager::user->canAffordCostSet(def->cost, false);
}

bool Quests::isQuestCollectable(const QuestData& quest) const {
    return isQuestComplete(quest) && questMeetsVisReq(quest);
}

bool Quests::hasCollectableQuest(QuestType filter) const {
    return std::ranges::any_of(questBuckets, [&](const auto& group) {
        return std::ranges::any_of(group.value.quests, [&](const QuestPtr& quest) {
            // The filter is a set of bits, so several types can be asked for at once. hasOpenQuest
            // compares for equality instead and takes a single type.
            const bool isMeant = filter == QuestType::None || (int(filter) & int(getQuestType(*quest))) != 0;
            return isMeant && isQuestCollectable(*quest);
        });
    });
}

bool Quests::hasOpenQuest(QuestType type) const {
    return std::ranges::any_of(questBuckets, [&](const auto& group) {
        return std::ranges::any_of(group.value.quests, [&](const QuestPtr& quest) {
            return getQuestType(*quest) == type && !quest->collected && questMeetsVisReq(*quest);
        });
    });
}

std::int64_t Quests::getTimeTilDailyQuestReset() {
    constexpr std::int64_t kDay = 86'400;
    // At 90,000 s the day is 3,600 s old, which leaves 82,800. Exactly at the change of day it
    // gives a full 86,400, not 0.
    return kDay - ServerClock::getOffsetNowSecs() % kDay;
}

QuestType Quests::getQuestType(const QuestData& quest) {
    const QuestGroup* group = QuestDefs::instance()->groups.find(quest.group);
    return group ? group->type : QuestType::None;
}

// Splits the visible, uncollected story quests of the city in two: true counts the complete ones,
// false the others. The two results add up to all of them.
std::int32_t Quests::countCityStory(bool isDone) const {
    std::int32_t count = 0;
    for (const auto& [id, group] : questBuckets)
        count += std::int32_t(std::ranges::count_if(group.quests, [&](const QuestPtr& quest) {
            return !quest->collected && quest->def()->category == QuestDef::kCategory_City &&
                   getQuestType(*quest) == QuestType::Story && questMeetsVisReq(*quest) &&
                   isQuestComplete(*quest) == isDone;
        }));
    return count;
}

// Gives the conditions in their order, then the items of the price. helpFor and isQuestComplete
// compare the raw counts instead, not these.
std::vector<Quests::QuestConditionUIData> Quests::aimsOf(const QuestData& quest) {
    std::vector<QuestConditionUIData> aims;
    const QuestDef* def = quest.def();
    for (std::size_t i = 0; def && i < def->conditions.size(); i++) {
        const QuestCondition& condition = def->conditions[i];
        // A condition the server has sent no count for yet stands at 0.
        std::int64_t count = i < quest.stats.size() ? quest.stats[i] : 0, most = condition.val;
        const auto isOfPeople = [](const ConditionChecksTest& test) {
            return test.scope == ConditionChecks::kScopeVillagers;
        };
        if (std::ranges::any_of(condition.tests, isOfPeople)) {
            // A condition with tests on villagers ignores the server's count and its own value.
            // Both numbers are summed from those tests, with the count as it is now, so it can
            // move without news from the server.
            count = most = 0;
            for (const ConditionChecksTest& test : condition.tests) {
                if (!isOfPeople(test)) continue;
                const Value people = ConditionChecks::villagers();
                count += people.isNull() ? 0 : Convert::toInt64(people);
                most += Convert::toInt64(test.val);
            }
        }
        // Capped before it is scaled, so 7 of 5 reads as 5 of 5 and one aim can't make up for
        // another in getQuestProgress.
        count = shown(std::min(count, most), condition.uiValMult);
        most = shown(most, condition.uiValMult);
        aims.push_back({condition.locale, count, most, count == most});
    }
    if (!def) return aims;
    for (const auto& [item, value] : *def->cost.items) {
        // Only items that the inventory has a definition for are listed.
        if (!InventoryDefs::instance()->getItemDef(item)) continue;
        const std::int64_t needed = Convert::toInt64(value), held = UserManager::user->inventory->getItemCount(item);
        aims.push_back({"", std::min(needed, held), needed, held >= needed});
    }
    return aims;
}

// Adds up all aims, so a large one weighs more than a small one: 3 of 10 and 1 of 2 give 4 / 12, a
// third. Without aims it is 0.
float Quests::getQuestProgress(const QuestData& quest) {
    std::int64_t count = 0, most = 0;
    for (const QuestConditionUIData& aim : aimsOf(quest)) {
        count += aim.count;
        most += aim.most;
    }
    return most == 0 ? 0 : float(count) / float(most);
}

std::vector<std::string> Quests::helpFor(const QuestData& quest) {
    std::vector<std::string> tutorials;
    const std::vector<QuestCondition>& conditions = quest.def()->conditions;
    for (std::size_t i = 0; i < conditions.size(); i++)
        if ((i < quest.stats.size() ? quest.stats[i] : 0) < conditions[i].val && !conditions[i].helpTutorialID.empty())
            tutorials.push_back(conditions[i].helpTutorialID);
    return tutorials;
}

// ---- the reward

bool Quests::collectQuest(const QuestPtr& quest, std::function<void(const Reward&)> onReward) {
    if (!isQuestComplete(*quest)) return false;
    // A copy, because listeners and callbacks run before its last use at the end, and the
    // definitions can be exchanged as a whole.
    const QuestDef def = *quest->def();
    const auto* reward = CommonDefs::instance()->rewardDefs.find(def.rewardID);
    // The server is told this number, so it is the place from before the quest leaves the open
    // ones.
    const std::int32_t place = quest->idx;

    // Paid once the check above has passed and before the quest is marked.
    if (!CostSet::isEmpty(def.cost)) UserManager::user->doCostSetTransaction(def.cost);
    quest->collected = true;
    TutorialManager::sendInterest(TutorialInterests::kQuestCollected, nullptr);
    questCompleteData.put(quest->id, questCompleteData[quest->id] + 1);
    // The quests behind it move up at once, so the next one collected already sends a place that
    // leaves this one out.
    renumber(questBuckets[quest->group]);

    const bool isFixed = reward && (*reward)->isFinalRewards();
    const auto give = [isFixed, onReward = std::move(onReward)](const RewardSummary& summary) {
        // Which cards are new has to be found out before the summary is applied; afterwards the
        // player owns them all.
        const Reward given{summary, !isFixed, newCardsIn(summary.allRewards())};
        UserManager::instance()->applyRewardSummary(summary, nullptr);
        if (onReward) onReward(given);
    };
    // Not fatal: without a definition the reward counts as not fixed, and what the server replies
    // is given.
    if (!reward) Log::Error("No rewards for quest: " + quest->id);
    if (isFixed)
        if (const auto summary = UserManager::deterministicExpandRewardSet(**reward, UserManager::user->teamXP()))
            give(*summary);

    Gateway::instance()->callAsUser(
        "quests/completeQuest", {{"groupID", quest->group}, {"questIdx", place}},
        [=, owner = std::weak_ptr(UserManager::user->quests)](GatewayCall&, const Value& result) {
            // Nothing is done when the user's quests have been replaced meanwhile, or when the
            // reply isn't an object.
            const auto self = owner.lock();
            if (!self || !result.isObject()) return;
            const ASObject& reply = *result.object();
            if (reply.hasOwnProperty("fail")) {
                Shell::onFatalError({.message = "failed to complete quest: " + reply.get("fail").ToString()});
                return;
            }
            // Has to come before the group is updated. takeQuests would otherwise find the old
            // record by its id and keep it collected; this way a returning quest gets a new record
            // and is announced as added.
            std::erase(self->questBuckets.find(quest->group)->quests, quest); // it may come again
            if (const Value& group = reply.get("updatedGroup"); group.isObject())
                self->updateQuestGroup(*group.object(), true);
            // A fixed reward was given before the call, so giving it here as well would double it.
            if (!isFixed) give(RewardSummary(reply.get("rewards").object())); // may be none
            if (const Value& relief = reply.get("relief"); relief.isObject()) onRelief(*relief.object());
        });
    startTutorial(def.completeTutorial);
    onQuestsUpdated();
    onQuestCollected(quest);
    return true;
}

} // namespace ZOL
