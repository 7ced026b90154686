#include "app/HubScreen.h"
#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "quests/TutorialManager.h"
#include "ui/PopupManager.h"
#include "ui/PopupNotificationScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

namespace ZOL::Joints {

void fillTutorials() {
    UiEvents::onInterest = TutorialManager::sendInterest;
    const auto start = [](const std::string& id) { return TutorialManager::instance()->startTutorial(id, true); };
    HubScreen::startInterstitial = start;
    PopupNotificationScreen::startTutorial = start;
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
