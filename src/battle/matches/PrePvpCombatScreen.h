// Before a duel: the rival's deck above, the player's below, which he can still change for another one of his.
#pragma once

#include "core/Joint.h"
#include "hub/HiddenHud.h"
#include "rules/MatchInfo.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class PrePvpCombatScreen : public BaseScreen {
    SCREEN(PrePvpCombatScreen);

public:
    using Match = std::shared_ptr<const ZOLBattle::EventMatchInfo>;
    struct CreationParams : ScreenCreationParams {
        Match matchInfo;
    };
    static ScreenPtr factory(Match matchInfo);

    // In place of all screens. The server takes the energy.
    inline static Joint<void(const Match& matchInfo)> startBattle{"PrePvpCombatScreen.startBattle"};

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { destroyScreen(); }

private:
    const Match& match() const { return params<CreationParams>().matchInfo; }
    void _setEnemyDeck();
    void _setFooter();
    void _setPlayerControls();
    void _loadDeck(int idx);
    static void _populateDeckClips(const MovieClipPtr& deckAnchor,
                                   const std::vector<ZOLCore::UnitClassIdentifier>& deck);
    void _onStartBtn();

    std::vector<std::unique_ptr<Button>> _deckPresetButtons;
    std::unique_ptr<Button> _startButton;
    const HiddenHud _hiddenHud;
};

} // namespace ZOL
