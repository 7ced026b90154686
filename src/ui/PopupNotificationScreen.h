// What the server has to say: a header, a text and two buttons, each of which may start a tutorial.
#pragma once

#include "ui/PopupDefs.h"
#include "ui/PopupScreen.h"

namespace ZOL {

class PopupNotificationScreen : public BaseScreen, public IPopup {
    SCREEN(PopupNotificationScreen);

public:
    struct PopupNotificationScreenParams : ScreenCreationParams {
        PopupDefs::PopupDef def;

        REFLECTED(PopupNotificationScreenParams);
    };
    using Params = PopupNotificationScreenParams;

    void onMovieLoaded() override;
    void onDestroy() override { onClose(); }
    void onBackPressed() override { answer(params<Params>().def.dismissAction); }
    bool isModalScreen() const override { return true; }

    inline static Joint<void(const std::string& id)> startTutorial{"PopupNotificationScreen.startTutorial"};

private:
    void answer(const std::string& tutorial);

    std::unique_ptr<Button> _yes, _no, _cancel;
};

} // namespace ZOL
