#include "ui/SyncScreen.h"

#include "ui/ScreenType.h"

namespace ZOL {

SCREEN_TYPE(SyncScreen);

void SyncScreen::onUpdate(float) {
    if (shouldClose && shouldClose()) destroyScreen();
}

void SyncScreen::onDestroy() {
    if (onClose) onClose();
}

} // namespace ZOL
