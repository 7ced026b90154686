// A message popup that asks for one text. The caller's check decides when it may be sent:
//     PopupScreen::Params question{.heading = ..., .body = ..., .flags = PopupScreen::kShowSubmitButton};
//     question.textCheck = [](const std::string& entered, const std::string&) { return !entered.empty(); };
//     question.onTextEntered = [](const std::string& name) { ... };
//     addChild(UIUtil::createScreen<TextInputScreen>("UI/Popup.swf:NamePopup", true, std::move(question)));
#pragma once

#include "ui/PopupScreen.h"

namespace ZOL {

class TextInputScreen : public PopupScreen {
    SCREEN(TextInputScreen);

public:
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override;

private:
    std::string entered() const;
    void onFocusIn();
    void onFocusOut() { _nameInputFocused = false; }

    MovieClipPtr _nameInput, _submitButtonClip;
    std::shared_ptr<movie::TextField> _nameInputTxt;
    bool _nameInputFocused = false;
    std::string _initialText; // stands in the entry until it is pressed
};

} // namespace ZOL
