// The hunts along their road. A tap on one that is open leads to its briefing.
#pragma once

#include "core/Reflected.h"
#include "missions/CampaignMapScreen.h"
#include "shooter/defs/ShooterDefs.h"

namespace ZOL {

class ShooterCampaignMapScreen : public CampaignMapScreen {
    SCREEN(ShooterCampaignMapScreen);

public:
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

private:
    Missions roadMissions(const Text& chapter, Mode mode) override;
    void onChapterChosen(int index) override;
    void onModeChosen(Mode mode) override;
    void onIconsCleared() override;
    void onMissionsShown() override;

    // ShooterMapMission.cpp: a mission as the map shows it, and the way on from there.
    Mission missionOf(const Def& def);
    static IconState _getMissionState(const Def& def);
    void openMission(const Def& def, IconState state);

    void askForTrial();
    void _onGetRotatingTrialCampaign(std::int64_t end, const std::string& campaignID);
    void _updateTrialIcon();

    std::shared_ptr<const ShooterDefs> _defs; // the icons refer to its missions
    std::int64_t _trialTimeEndSeconds = 0;    // 0: there is none
    Text _trialWeaponDefID;
    MapIcon* _trialIcon = nullptr;
    bool _tutorialCheckDirty = false;
};

} // namespace ZOL
