// The front screen of a mode with missions, behind the hub's tab: the ways on, before a moving picture. Each mode says
// what is there:
//
//     void CombatHubScreen::onMovieLoaded() {
//         initHub({.loop = HubLoop::CombatArmy, .background = ..., .leaderName = ..., .headers = {...}});
//         addButton({"btn_battlemap", "combat_map_button"}, [this] { createMapScreen(); });
//         addShutButtons({{"btn_story", "combat_story_btn"}});
//     }
#pragma once

#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/HubKavelBackground.h"
#include "ui/MainHudTopWrapper.h"

namespace ZOL {

class ModeHubScreen : public BaseScreen {
public:
    void setShowScreen(bool show); // with the picture behind it

    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onBackPressed() override;
    void onDestroy() override;

protected:
    // Part of the clip "buttons", and the key of its text.
    struct Label {
        const char *clip, *key;
    };
    struct Look {
        HubLoop loop;
        MainHudTopWrapper::Look hud;
        const char *background, *leaderName;
        std::vector<Label> headers;
    };
    void initHub(Look look);
    Button& addButton(Label label, std::function<void()> onClick, std::function<void()> onClickDisabled = {});
    void addShutButtons(const std::vector<Label>& labels); // for what this version of the game lacks
    void openInstead(const ScreenPtr& screen);             // the hub is hidden until it closes; null: does nothing

private:
    void letArtMove(bool moves);

    Look _look{};
    std::vector<std::unique_ptr<Button>> _buttons;
    std::unique_ptr<HubKavelBackground> _backgroundAsset;
    MovieClipPtr _art; // what is drawn over it, if anything
    bool _artMoves = true;
    std::function<void()> _updateSpendingEvent; // empty: none runs
};

} // namespace ZOL
