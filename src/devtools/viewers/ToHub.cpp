#include "devtools/viewers/ToHub.h"

#include "hub/HubScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

void leaveToHub(BaseScreen& screen) {
    screen.destroyScreen();
    ScreenManager& screens = *ScreenManager::instance();
    if (!screens.getFirstScreen<HubScreen>())
        screens.addScreenAtRoot(UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen"));
}

} // namespace ZOL
