// What there is to do today, and what is worth doing at all: two lists of quests. Those that are done stand at the top,
// the others under the part of the game to which they belong.
#pragma once

#include "player/ServerNews.h"
#include "quests/Quests.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

#include <set>

namespace ZOL {

class QuestsScreen : public BaseScreen {
    SCREEN(QuestsScreen);

public:
    // What it lists: achievements and daily quests.
    static constexpr QuestType displayedTypeFilter = QuestType(int(QuestType::Daily) | int(QuestType::Achievement));

    static std::shared_ptr<QuestsScreen> factory();

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onDestroy() override;

private:
    enum class QuestItemType { DailyQuestMed, DailyQuestLrg, Header };
    struct Sections {
        std::vector<QuestPtr> done;
        std::vector<std::pair<const char*, std::vector<QuestPtr>>> open; // by the keys of their headings
    };

    void _setTabState(ButtonToggle::State state);
    void _onQuestsUpdated() { _untilRebuild = std::max(_untilRebuild, 0.f); }
    void _populateScrollArea();
    Sections _groupQuests();
    void add(QuestItemType kind, const QuestPtr& quest, std::any data);
    void addHeader(const char* title);
    void _fillCategoryClip(const MovieClipPtr& clip, const std::string& title) const;
    void _populateBarUpper(const MovieClipPtr& clip, const QuestPtr& quest);
    void _populateBarRewards(const MovieClipPtr& clip, const Quests::QuestData& quest, bool showCards) const;
    static int NumDisplayCardsInSet(const RewardSet& set);
    void _collectButtonClick(const QuestPtr& quest);
    void _incompleteQuestClicked(const QuestPtr& quest);
    void _updateResetBar();

    std::shared_ptr<Quests> _quests;
    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
    std::unique_ptr<ButtonToggle> _buttonToggle;
    std::vector<QuestPtr> _rows; // as they stand in the list; null: a header
    std::set<std::string> _swfsToLoad;
    QuestType _shownType = QuestType::Daily;
    float _untilRebuild = -1;         // s; below 0: the list is right
    std::int64_t _shownTimeLeft = -1; // s
    ServerNews _news;                 // of the next day
};

} // namespace ZOL
