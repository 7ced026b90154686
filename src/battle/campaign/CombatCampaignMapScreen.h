// The campaign's missions along their road. A tap on one that is open leads to its briefing.
#pragma once

#include "core/Joint.h"
#include "defs/BattleCampaignDef.h"
#include "missions/MapCommon.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class CombatCampaignMapScreen : public BaseScreen {
    SCREEN(CombatCampaignMapScreen);

public:
    enum class Mode { NORMAL = 0, ELITE = 1, Count = 2 };
    enum class IconState { INVALID = 0, OPEN = 1, LOCKED = 2, COMPLETE = 3, COMPLETE_NEW = 4 };
    static constexpr const char *kPlayerPrefIntTrackIndex = "CombatPvECampaignTrackIndex",
                                *kPlayerPrefIntNameMode = "CombatPvEMode",
                                *kPlayerPrefStringNameDifficulty = "CombatPvEDifficulty";

    struct CombatCampaignMapScreenCreationParams : ScreenCreationParams {
        std::string track;
        Mode mode = Mode::NORMAL;
    };
    using Def = ZOLCore::BattleCampaignDef;

    static ScreenPtr factory(std::string track, Mode mode);
    static bool isCompleted(const Def* def);
    static bool isCompleted(std::string_view missionId);
    static bool isUnlocked(const Def* def);
    static std::string dealSelectStoryOrGrindCampaign(const std::string& campaignID); // what a tap on that one plays

    // Whether the player has that quest and hasn't done it: only then its mission is on the map.
    inline static Joint<bool(const std::string& questID)> isQuestOpen{"CombatCampaignMapScreen.isQuestOpen"};

    void onMovieLoaded() override;
    void updateSkipButton(); // after a change of "forceShowSkipButton" in the preferences
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override { _mapCommon.reset(); }

private:
    static IconState _getMissionState(const Def& def);
    void _updateMap();
    void _updateMissions();
    void _onChangeChapter(int step);
    void _onDifficultyChange(ButtonToggle::State state);
    MapCommon::Clip makeIcon(const Def& def, IconState state, int missionNum);
    void openBriefing(const std::string& missionId);
    void _onSkipButton();
    void showNotice(const std::string& key); // empty: none

    struct MapIcon {
        MovieClipPtr content;
        const Def* def;
        IconState state;
    };
    static void showAttempts(const MapIcon& icon);

    std::vector<MapIcon> _listMapIcon;
    std::unique_ptr<Button> _skipButton; // for developers

    std::unique_ptr<MapCommon> _mapCommon;
    std::unique_ptr<ButtonToggle> _difficultyButton;
    std::unique_ptr<Button> _trackchangeButton_Prev, _trackchangeButton_Next;
    std::size_t _tIndx = 0;
    Mode _trackMode = Mode::NORMAL;
};

} // namespace ZOL
