// What the player sees when he collects a quest, wherever he does that.
#pragma once

#include "core/Joint.h"
#include "quests/Quests.h"
#include "ui/BaseScreen.h"

namespace ZOL::QuestRewards {

// Its reward flies to the bars, or bursts out of a crate when the server has drawn it. False when it isn't complete.
bool collect(const QuestPtr& quest);
// The part "collect_btn" of a row that shows a complete quest.
void showCollectButton(const MovieClipPtr& row, std::function<void()> onClick);
// The one that leads to where an open quest is done. It stays quiet for a moment after a quest has been collected: a
// second tap was meant for that one, whose row another quest takes.
void showGoButton(const MovieClipPtr& row, const char* part, std::function<void()> onClick);

// `newCards`: those that he hasn't had before.
inline Joint<ScreenPtr(const RewardSummary& rewards, const std::vector<std::string>& newCards)> makeCrate{
    "QuestRewards.makeCrate"};
inline Joint<void()> flagInventoryFullCheck{"QuestRewards.flagInventoryFullCheck"}; // the city's stores may be full now

// "3/5", a line for each thing that is counted.
std::string getQuestStatsAsString(const Quests::QuestData& quest);
// What there is to do: a line for each.
std::string getConditionsAsString(const QuestDef& quest);

} // namespace ZOL::QuestRewards
