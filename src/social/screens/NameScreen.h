// The player chooses his name. What he types is checked at once; the window stays until the server has taken the name.
#pragma once

#include "ui/PopupScreen.h"

namespace ZOL {

class NameScreen : public PopupScreen {
    SCREEN(NameScreen);

public:
    struct CreateParams : PopupCreationParams {
        bool lockClose = false;      // there is no way back
        bool clearNameField = false; // instead of the name that he has

        REFLECTED(CreateParams);
    };
    using Params = CreateParams;
    enum class NameState { UNCHANGED = 0, INVALID = 1, CHECKING = 2, VALID = 3 };

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override;

protected:
    void _onSubmitClick(bool enabled) override;

private:
    void _checkName();
    void _setNameState(NameState state, const std::string& message);
    void onFocusIn() { _nameInputFocused = true; }
    void onFocusOut();
    void onChange();

    MovieClipPtr _nameInput;
    std::shared_ptr<movie::TextField> _nameInputTxt;
    bool _nameInputFocused = false;
    std::string _pendingName;
    NameState _nameState = NameState::UNCHANGED;
};

} // namespace ZOL
