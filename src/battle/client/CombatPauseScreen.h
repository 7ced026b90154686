// Holds a card battle still.
#pragma once

#include "missions/MissionPauseScreen.h"

namespace ZOL {

class BattleScreen;

class CombatPauseScreen : public MissionPauseScreen {
    SCREEN(CombatPauseScreen);

public:
    struct CombatPauseScreenCreationParams : ScreenCreationParams {
        BattleScreen* parentBattleScreen = nullptr; // the window is its child
    };
    static std::shared_ptr<CombatPauseScreen> factory(BattleScreen& battleScreen);

    void onMovieLoaded() override;
    void onDestroy() override;

protected:
    void resumeMission() override;
    void forfeitMission() override;
    CostSet paidForMission() const override;
};

} // namespace ZOL
