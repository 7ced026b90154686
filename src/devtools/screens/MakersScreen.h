// A whole screen of the makers: it lies above the hub, as windows do, and leaves the place to the pages that it opens.
#pragma once

#include "ui/BaseScreen.h"

namespace ZOL {

class MakersScreen : public BaseScreen {
public:
    bool isModalScreen() const override { return true; }
    void onBackPressed() override { destroyScreen(); }
    void onChildDestroyed(BaseScreen&) override {
        if (!destroyed()) showScreen(true);
    }

protected:
    // Most pages lie lower than windows.
    void openPage(const ScreenPtr& page) {
        addChild(page);
        showScreen(false);
    }
};

} // namespace ZOL
