#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "net/ConditionChecks.h"
#include "net/User.h"
#include "ui/IconHelper.h"

namespace ZOL::Joints {

void fillCity() {
    HubScreen::openVillage = [](const auto&) { return ClosedModeScreen::factory(HubLoop::City); };
    leaveOut(HubScreen::pressCityAgain);
    MainHudTopWrapper::openMorale = [](BaseScreen&) { tellNotOpen(); };
    leaveOut(MainHudTopWrapper::morale);
    NotificationManager::secondsUntilCityEvent = [](auto) { return -1; };
    leaveOut(User::onCreated);
    leaveOut(User::onInitData);
    leaveOut(User::onPostInit);
    leaveOut(ConditionChecks::villagers);
    leaveOut(IconHelper::lookOfResource);
    leaveOut(IconHelper::lookOfVillager);
    leaveOut(LoadProxy::reader("city"));
    leaveOut(LoadProxy::reader("activities"));
}

} // namespace ZOL::Joints
