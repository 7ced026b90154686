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
    static constexpr const char* kswfPath = "UI/MissionsScreen.swf:";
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
    void onDestroy() override;

private:
    // A mission on the map.
    class MapIcon {
    public:
        MapIcon(CombatCampaignMapScreen& mapScreen, const Def& campaignDef, IconState iconState, int missionNum);
        static MapCommon::Clip factory_Marker(const Def& campaignDef); // the player stands there

        void update(); // the attempts left for today, which change at midnight

        const MapCommon::Clip movieClip;
        const Def& campaignDef;
        const IconState iconState;

    private:
        void _setMissionNameandNumber(int missionNum);
        void _setIconType();
        void _setStars();
        int _findBestStarValue() const;
        void _onButtonClick();

        CombatCampaignMapScreen& _mapScreen;
        MapCommon::Clip _iconClip;
        std::unique_ptr<Button> _button;
    };

    static Def::Difficulty Currentdifficulty(Mode mode);
    bool compareModeToDifficulty(Def::Difficulty difficulty) const;
    static IconState _getMissionState(const Def& def);
    static std::string _dealGrindMissionForStory(const Def& def);
    static const Def* nextMission(); // on any track; null: all are won

    const ZOLCore::MissionMapInfo& track() const { return _tMap[_tIndx]; }
    void startTutorial();
    void _showTrack();
    void _updateMap();
    void _updateChapterText();
    void _updateMissions();
    void _onChangeChapter(int step);
    void _onDifficultyChange(ButtonToggle::State state);
    void showNotice(const std::string& key); // empty: none

    const Def* _getCurrentMapMission() const; // the next one to win; null: none
    void _onSkipButton();
    void _debugUnlockCombatArmyMission(const Def& mission);

    std::vector<std::unique_ptr<MapIcon>> _listMapIcon;
    std::unique_ptr<MapCommon> _mapCommon;
    std::unique_ptr<ButtonToggle> _difficultyButton;
    std::unique_ptr<Button> _trackchangeButton_Prev, _trackchangeButton_Next;
    std::unique_ptr<Button> _skipButton;        // for developers
    std::vector<ZOLCore::MissionMapInfo> _tMap; // never empty
    std::size_t _tIndx = 0;
    Mode _trackMode = Mode::NORMAL;
};

} // namespace ZOL
