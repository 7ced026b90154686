// Covers everything while the game waits for the server: until one answer is there, or as UIUtil::showBusyCircle says.
#pragma once

#include "core/Promise.h"
#include "ui/BaseScreen.h"

namespace ZOL {

class SyncScreen : public BaseScreen {
    SCREEN(SyncScreen);

public:
    static void showUntil(const PromisePtr& answered);

    bool isModalScreen() const override { return true; }
    void onUpdate(float dt) override;
    void onDestroy() override;

    using ShouldCloseCallback = std::function<bool()>;
    using OnCloseCallback = std::function<void()>;
    ShouldCloseCallback shouldClose; // asked every frame
    OnCloseCallback onClose;
};

} // namespace ZOL
