// Covers everything while the game waits for the server. See UIUtil::showBusyCircle.
#pragma once

#include "ui/BaseScreen.h"

namespace ZOL {

class SyncScreen : public BaseScreen {
    SCREEN(SyncScreen);

public:
    bool isModalScreen() const override { return true; }
    void onUpdate(float dt) override;
    void onDestroy() override;

    std::function<bool()> shouldClose; // asked every frame
    std::function<void()> onClose;
};

} // namespace ZOL
