// A banner with a title, and maybe a message, that opens, stays for a while and closes by itself.
#pragma once

#include "core/Reflected.h"
#include "ui/BaseScreen.h"

namespace ZOL {

class GenericNotificationScreen : public BaseScreen {
    SCREEN(GenericNotificationScreen);

public:
    static constexpr float sDefaultHoldTime = 3; // s
    enum class State { INVALID = 0, INIT = 1, OPEN = 2, HOLD = 3, CLOSE = 4 };
    struct GenericNotificationCreationParams : ScreenCreationParams {
        std::string title, message; // in the player's language already
        bool hasMessage = false;
        float holdTime = sDefaultHoldTime;

        REFLECTED(GenericNotificationCreationParams);
    };
    using Params = GenericNotificationCreationParams;

    // The caller gives it its place.
    static std::shared_ptr<GenericNotificationScreen> factoryTitleOnly(const std::string& title,
                                                                       float customHoldTime = sDefaultHoldTime);
    static std::shared_ptr<GenericNotificationScreen>
    factoryTitleMessage(const std::string& title, const std::string& message, float customHoldTime = sDefaultHoldTime);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { setState(State::CLOSE); }

private:
    void setState(State state);

    State _state = State::INVALID;
    float _holdCountdown = 0;
};

} // namespace ZOL
