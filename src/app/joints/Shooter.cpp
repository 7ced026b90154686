#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "net/ConditionChecks.h"
#include "ui/IconHelper.h"
#include "ui/WorldPopupScreen.h"

namespace ZOL::Joints {

void fillShooter() {
    HubScreen::openShooter = [](const auto&) { return ClosedModeScreen::factory(HubLoop::Shooter, "kMUSHHub"); };
    leaveOut(WorldPopupScreen::followTarget);
    leaveOut(ConditionChecks::shooterMissions);
    leaveOut(ConditionChecks::lastShooterMission);
    leaveOut(IconHelper::lookOfWeapon);
    leaveOut(IconHelper::lookOfArmor);
    leaveOut(LoadProxy::reader("shooter"));
    leaveOut(LoadProxy::reader("weapons"));
    leaveOut(LoadProxy::reader("armor"));
}

} // namespace ZOL::Joints
