// What the city works towards: its story's quests, with their aims and rewards.
#pragma once

#include "quests/Quests.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

#include <functional>

namespace ZOL {

class ProjectsScreen : public BaseScreen {
    SCREEN(ProjectsScreen);

public:
    struct ProjectsScreenCreationParams : ScreenCreationParams {
        std::function<void()> closeCallback; // when it is destroyed
    };
    static std::shared_ptr<ProjectsScreen> factory(std::function<void()> closeCallback = {});

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;

    bool scrollAreaEnabled() const { return _scrollArea && _scrollArea->Enabled(); }
    void setScrollAreaEnabled(bool enabled); // tutorials hold the list still

private:
    enum class ProjectItemTypes { Project };

    void _onQuestsUpdated() { _isOutdated = true; }
    void _populateScrollArea();
    void _revealReward(const std::vector<QuestPtr>& projects);
    void _renderProjectItem(const MovieClipPtr& clip, const QuestPtr& quest);
    static void showAims(const MovieClipPtr& clip, const Quests::QuestData& quest);
    static void showRewards(const MovieClipPtr& clip, const Quests::QuestData& quest);
    void _collectQuestClick(const QuestPtr& quest);
    void _infoQuestClicked(const QuestPtr& quest);

    std::shared_ptr<Quests> _quests;
    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
    std::vector<QuestPtr> _shown; // its rows
    float _stillFor = 0;          // s: a second tap on COLLECT mustn't reach the project that moves up
    bool _showsNextReward = true; // when the list is made: at the start, and after each reward
    bool _isOutdated = false;     // to be made anew with the next frame: now one of its buttons may be calling
};

} // namespace ZOL
