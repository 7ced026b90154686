// Holds a card battle still: volumes, back to the battle, or out of it.
#pragma once

#include "render/VolumeBars.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class BattleScreen;

class CombatPauseScreen : public TemplateModalScreen {
    SCREEN(CombatPauseScreen);

public:
    struct CombatPauseScreenCreationParams : ScreenCreationParams {
        BattleScreen* parentBattleScreen = nullptr; // the window is its child
    };
    static std::shared_ptr<CombatPauseScreen> factory(BattleScreen& battleScreen);

    void onMovieLoaded() override;
    void onBackPressed() override;
    void onDestroy() override;
    void enableForfeit(bool enable);

private:
    void resume();
    void _onForfeitPressed();

    std::unique_ptr<Button> forfeitButton, _resumeButton;
    std::unique_ptr<VolumeBars> _volumes;
};

} // namespace ZOL
