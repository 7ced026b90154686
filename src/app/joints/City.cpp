#include "app/HubScreen.h"
#include "app/NotificationManager.h"
#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "net/ConditionChecks.h"
#include "net/User.h"

namespace ZOL::Joints {

void fillCity() {
    HubScreen::openVillage = [](const auto&) { return ClosedModeScreen::factory(HubLoop::City, "kMUCSBackground"); };
    leaveOut(HubScreen::pressCityAgain);
    MainHudTopWrapper::openMorale = [](BaseScreen&) { tellNotOpen(); };
    leaveOut(MainHudTopWrapper::morale);
    NotificationManager::secondsUntilCityEvent = [](auto) { return -1; };
    leaveOut(User::onCreated);
    leaveOut(User::onInitData);
    leaveOut(User::onPostInit);
    leaveOut(ConditionChecks::villagers);
    leaveOut(LoadProxy::reader("activities"));
}

} // namespace ZOL::Joints
