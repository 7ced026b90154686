// The hunts along their road. A tap on one that is open leads to its briefing.
#pragma once

#include "core/Reflected.h"
#include "missions/MapCommon.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class ShooterCampaignMapScreen : public BaseScreen {
    SCREEN(ShooterCampaignMapScreen);

public:
    enum class Mode { NORMAL = 0, ELITE = 1, Count = 2 };
    enum class IconState { INVALID = 0, OPEN = 1, LOCKED = 2, COMPLETE = 3, COMPLETE_NEW = 4 };
    static constexpr const char* kswfPath = "UI/MissionsScreen.swf:";
    // What the player has chosen, until the next login.
    static constexpr const char *sPlayerPrefStringNameTrack = "ShooterPvECampaignTrack",
                                *sPlayerPrefStringMode = "ShooterPvECampaignMode";
    using Def = ShooterCampaignDef;

    struct ShooterCampaignMapScreenCreationParams : ScreenCreationParams {
        std::string track;

        REFLECTED(ShooterCampaignMapScreenCreationParams);
    };
    using Params = ShooterCampaignMapScreenCreationParams;
    static ScreenPtr factory(std::string track);
    static std::string getDefaultTrack();
    // What is played when the player asks for that mission.
    static std::string dealSelectStoryOrGrindCampaign(const std::string& campaignID);

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override;
    void onDestroy() override;

private:
    // A mission on the map.
    class MapIcon {
    public:
        MapIcon(ShooterCampaignMapScreen& mapScreen, const Def& campaignDef, IconState iconState, int missionNum);
        static MapCommon::Clip factory_Marker(const Def& campaignDef); // the player stands there

        void _setAttempts(); // left for today, which change at midnight
        void setOverrideText(const std::string& overrideText);
        void setVisible(bool visible);

        const MapCommon::Clip movieClip;
        const Def& campaignDef;
        const IconState iconState;

    private:
        void _setIconType();
        void _setStars();
        void _onButtonClick();

        ShooterCampaignMapScreen& _mapScreen;
        MapCommon::Clip _iconClip;
        std::unique_ptr<Button> _button;
        std::string _shownText;
    };

    static IconState _getMissionState(const Def& def);
    const ZOLCore::MissionMapInfo& track() const { return _tMap[_tIndx]; }
    void _showTrack();
    void _updateMissions();
    MapCommon::Clip addIcon(const Def& def, IconState state, int missionNum);
    void showNotice(const std::string& key); // empty, or without a text: none
    void _onChangeTrack(int step);
    void _onDifficultyChange(ButtonToggle::State state);
    void askForTrial();
    void _onGetRotatingTrialCampaign(std::int64_t end, const std::string& campaignID);
    void _updateTrialIcon();

    std::shared_ptr<const ShooterDefs> _defs; // the icons refer to its missions
    std::vector<std::unique_ptr<MapIcon>> _listMapIcon;
    std::unique_ptr<MapCommon> _mapCommon;
    std::unique_ptr<ButtonToggle> _difficultyButton;
    std::unique_ptr<Button> _trackchangeButton_Prev, _trackchangeButton_Next;
    std::vector<ZOLCore::MissionMapInfo> _tMap; // never empty
    std::size_t _tIndx = 0;
    Mode _trackMode = Mode::NORMAL;
    std::int64_t _trialTimeEndSeconds = 0; // 0: there is none
    MapIcon* _trialIcon = nullptr;
    bool _tutorialCheckDirty = false;
};

} // namespace ZOL
