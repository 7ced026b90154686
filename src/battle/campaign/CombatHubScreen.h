// The front screen of the card battles, behind the hub's tab: the way to the campaign, to the rivals and to the decks.
#pragma once

#include "core/Joint.h"
#include "core/Reflected.h"
#include "missions/ModeHubScreen.h"

namespace ZOL {

class CombatHubScreen : public ModeHubScreen {
    SCREEN(CombatHubScreen);

public:
    static constexpr const char* kHubMusic = "kMUCAFrontEnd";
    static constexpr float kHubMusicVolume = 0.75f;

    // The events against other players; null while they aren't there.
    inline static Joint<ScreenPtr()> makePvpHub{"CombatHubScreen.makePvpHub"};

    struct Params : ScreenCreationParams {
        std::string opens; // at once: "campaign" or "rivals", where a battle began, or "debug"

        REFLECTED(Params);
    };
    static ScreenPtr factory(const ASObject* params); // null: the front screen itself

    ScreenPtr createMapScreen();
    ScreenPtr createPvpHub();
    void onManageDeckButton();
    void _onDebugButton(); // to any battle, for developers

    void onMovieLoaded() override;
    void onAdded() override;
    void onNavFocusAdded() override;

private:
    Button* _deckButton = nullptr;
};

// The music of all screens around the battles; it goes on from one to the next.
void playCombatHubMusic();

} // namespace ZOL
