// Shows a card that the player has just got: its unit on a stage, and what it can do. A tap anywhere goes on.
//     if (const auto reveal = CardNewTypeScreen::factory(card)) addChild(reveal);
#pragma once

#include "cards/screens/RenderBattleUnitToMovieClip.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"
#include "ui/PopupScreen.h"

#include <functional>
#include <optional>

namespace ZOL {

class CardNewTypeScreen : public BaseScreen, public IPopup {
    SCREEN(CardNewTypeScreen);

public:
    using CloseCallBack = std::function<void()>;

    // During a battle it waits with the other popups for the player's return, and the result is null.
    static std::shared_ptr<CardNewTypeScreen> factory(const ZOLCore::CardDefRef& card, CloseCallBack closeCallback = {},
                                                      bool useTestTutorialDefs = false);

    void addDelayedSound(const std::string& soundID, float delay) { _delayedEffects.push_back({soundID, delay}); } // s

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;
    void onDestroy() override;
    void onBackPressed() override { _onClickBtnContinue(); }
    bool isModalScreen() const override { return true; }

private:
    struct CreationParams : ScreenCreationParams {
        ZOLCore::CardDefRef card;
        CloseCallBack closeCallBack;
        bool useTestTutDefs = false;
    };
    static std::shared_ptr<CardNewTypeScreen> _doFactoryCreation(const CreationParams& params);

    void showCard(const ZOLCore::CardDef& card);
    void startTutorial();
    void _onClickBtnContinue();

    std::unique_ptr<RenderBattleUnitToMovieClip> _renderUnit;
    struct DelayedEffect {
        std::string soundName;
        float soundDelay; // s that are left
    };
    std::vector<DelayedEffect> _delayedEffects;
    std::string _tutorial; // ends with this screen
    std::optional<HiddenHud> _hiddenHud;
    bool _hasInit = false;
};

} // namespace ZOL
