// What the city works towards: its story's quests, with their aims and rewards.
#pragma once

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
    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
};

} // namespace ZOL
