// Lets the player type into the text fields of the screens: opens the keyboard for the field that gets the focus and
// takes over what is typed. Sits beside the stage.
#pragma once

#include "platform/engine/Component.h"
#include "platform/gestures/ScreenKeyboard.h"
#include "platform/movie/TextField.h"

#include <memory>
#include <string>

namespace ZOL {

class TouchInputHelper : public engine::Component, public movie::DisplayOwner {
public:
    void onStarted() override;
    void onFrame() override;

private:
    void onTouchKeyboardFocusIn(movie::FocusEvent& event);
    void onTouchKeyboardFocusOut();
    void openKeyboard(const movie::TextField& field);
    void takeText(movie::TextField& field);

    std::shared_ptr<gestures::ScreenKeyboard> keyboard;
    std::weak_ptr<movie::TextField> activeInput;
    std::string prevText; // of the keyboard
};

} // namespace ZOL
