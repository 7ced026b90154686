#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "net/UserManager.h"
#include "quests/TutorialManager.h"
#include "ui/PopupManager.h"
#include "ui/PopupNotificationScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

namespace ZOL::Joints {

void fillTutorials() {
    UiEvents::onInterest = TutorialManager::sendInterest;
    UserManager::onCookieSet = [](const std::string& cookie) {
        TutorialManager::sendInterest("cookieSet", ASObject::make({{"target", cookie}}));
    };
    // Beside the one that leads the player, if there is one.
    HubScreen::startInterstitial = [](const std::string& id) {
        return TutorialManager::instance()->startTutorial(id, false);
    };
    PopupNotificationScreen::startTutorial = [](const std::string& id) {
        TutorialManager::instance()->startTutorial(id, true);
    };
    UiEvents::isBackKeyBlocked = [] {
        const TutorialManager* tutorials = TutorialManager::instance();
        return tutorials && !tutorials->focusedDisplayObj.expired();
    };
    PopupManager::mayShow = [] {
        return ScreenManager::instance()->getFirstScreen<HubScreen>() && !TutorialManager::instance()->holdsPopups();
    };
    leaveOut(LoadProxy::runsIntro);
    leaveOut(LoadProxy::reader("tutorial"));
    leaveOut(LoadProxy::reader("narrative"));
}

} // namespace ZOL::Joints
