// The campaign's missions along their road. A tap on one that is open begins it.
#pragma once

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

    void onMovieLoaded() override;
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
    void begin(const std::string& missionId);

    std::unique_ptr<MapCommon> _mapCommon;
    std::unique_ptr<ButtonToggle> _difficultyButton;
    std::unique_ptr<Button> _trackchangeButton_Prev, _trackchangeButton_Next;
    std::size_t _tIndx = 0;
    Mode _trackMode = Mode::NORMAL;
};

} // namespace ZOL
