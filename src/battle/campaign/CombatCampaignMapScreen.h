// The campaign's missions along their road. A tap on one that is open leads to its briefing.
#pragma once

#include "core/Joint.h"
#include "missions/CampaignMapScreen.h"

namespace ZOL {

class CombatCampaignMapScreen : public CampaignMapScreen {
    SCREEN(CombatCampaignMapScreen);

public:
    static constexpr const char *kPlayerPrefIntTrackIndex = "CombatPvECampaignTrackIndex",
                                *kPlayerPrefIntNameMode = "CombatPvEMode",
                                *kPlayerPrefStringNameDifficulty = "CombatPvEDifficulty";

    struct CombatCampaignMapScreenCreationParams : ScreenCreationParams {
        std::string track;
        Mode mode = Mode::NORMAL;
    };
    using Def = ZOLCore::BattleCampaignDef;

    static ScreenPtr factory(std::string trackParam, Mode modeParam);
    static bool isCompleted(const Def* def);
    static bool isUnlocked(const Def* def);
    static std::string dealSelectStoryOrGrindCampaign(const std::string& campaignID); // what a tap on that one plays

    // Whether the player has that quest and hasn't done it: only then its mission is on the map.
    inline static Joint<bool(const std::string& questID)> isQuestOpen{"CombatCampaignMapScreen.isQuestOpen"};

    void onMovieLoaded() override;
    void updateSkipButton(); // after a change of "forceShowSkipButton" in the preferences
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }

private:
    Missions roadMissions(const Text& chapter, Mode mode) override;
    Missions questMissions(const Text& chapter, Mode mode) override;
    void onChapterChosen(int index) override;
    void onModeChosen(Mode mode) override;

    static Def::Difficulty Currentdifficulty(Mode mode);
    static IconState _getMissionState(const Def& def);
    static std::string _dealGrindMissionForStory(const Def& def);
    static const Def* nextMission(); // on any track; null: all are won

    // CombatMapMission.cpp: a mission as the map shows it, and the way on from there.
    Mission missionOf(const Def& def);
    void openMission(const Def& def, IconState state);
    static void forgetChoices(); // of a chapter and a mode

    void _onSkipButton();
    void _debugUnlockCombatArmyMission(const Def& mission);

    std::unique_ptr<Button> _skipButton; // for developers
};

} // namespace ZOL
