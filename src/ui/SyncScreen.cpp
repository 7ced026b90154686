/*
 * Polls a predicate each frame and destroys the screen once it holds; showUntil instead destroys a
 * busy sign through a promise.
 */
#include "ui/SyncScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(SyncScreen);

void SyncScreen::showUntil(const PromisePtr& answered) {
    answered->always([sign = UIUtil::showBusyCircle()] { sign->destroyScreen(); });
}

void SyncScreen::onUpdate(float) {
    if (shouldClose && shouldClose()) destroyScreen();
}

void SyncScreen::onDestroy() {
    if (onClose) onClose();
}

} // namespace ZOL
