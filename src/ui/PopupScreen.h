// A message with up to four buttons, which tells once which answer was given:
//     PopupScreen::showMessage(heading, body, [](unsigned answer) { ... }, PopupScreen::kShowYesButton | ...);
// Simple questions are asked by UIUtil::ConfirmationPanel.
#pragma once

#include "core/Listeners.h"
#include "core/Reflected.h"
#include "ui/TemplateModalScreen.h"

#include <array>

namespace ZOL {

// A screen that can wait in the popups' queue.
class IPopup {
public:
    virtual ~IPopup() = default;
    Listeners<> onClose; // once, when it is destroyed
};

class PopupScreen : public TemplateModalScreen, public IPopup {
    SCREEN(PopupScreen);

public:
    // Each is the bit that shows a button, and the answer that the button gives. Cancel comes from the back key, the
    // close button and the background.
    static constexpr unsigned kShowYesButton = 1, kShowNoButton = 2, kShowCancelButton = 4, kShowOKButton = 8,
                              kShowSubmitButton = 16;
    static constexpr unsigned kActionYes = 1, kActionNo = 2, kActionCancel = 4, kActionOK = 8, kActionSubmit = 16;
    using Response = std::function<void(unsigned answer)>;

    struct PopupCreationParams : ScreenCreationParams {
        std::string heading, body; // in the player's language already
        std::int32_t flags = 0;    // the buttons
        bool bgCancel = true, backButtonClose = true;
        std::string headerAnimationLable = "NO_STAT";
        bool templated = true;           // in the frame of all windows
        std::string headerTextFieldName; // outside of it: where the heading goes
        std::string initialTextboxText;  // of windows that ask for a text
        std::function<void(const std::string&)> onTextEntered;
        std::function<bool(const std::string& entered, const std::string& initial)> textCheck;
        std::function<void()> onSubmitDone;

        REFLECTED(PopupCreationParams);
    };
    using Params = PopupCreationParams;

    // The message as it is, still without a place in the tree.
    static std::shared_ptr<PopupScreen> factory(Params params, bool navScreen = false);
    static std::shared_ptr<PopupScreen> showMessage(const std::string& heading, const std::string& body,
                                                    Response customResponse, unsigned flags);
    void addResponseCallback(Response onResponse) { customResponse = std::move(onResponse); }
    Button* button(unsigned flag) const; // null when the movie lacks it
    virtual void updateBody(const std::string& /*text*/) {}

    void onMovieLoaded() override;
    void onDestroy() override { onClose(); }
    void onBackPressed() override;

protected:
    virtual void _onYesClick(bool /*enabled*/) { _onResponse(kActionYes); }
    virtual void _onNoClick(bool /*enabled*/) { _onResponse(kActionNo); }
    virtual void _onOKClick(bool /*enabled*/) { _onResponse(kActionOK); }
    virtual void _onSubmitClick(bool /*enabled*/) { _onResponse(kActionSubmit); }
    void _onResponse(unsigned answer);

    const PopupCreationParams& popupParams() const { return params<PopupCreationParams>(); }

private:
    std::array<std::unique_ptr<Button>, 4> buttons; // yes, no, OK, submit
    Response customResponse;
};

} // namespace ZOL
