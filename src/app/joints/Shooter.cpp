#include "app/HubScreen.h"
#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "net/ConditionChecks.h"
#include "ui/WorldPopupScreen.h"

namespace ZOL::Joints {

void fillShooter() {
    HubScreen::openShooter = [](const auto&) { return ClosedModeScreen::factory(HubLoop::Shooter, "kMUSHHub"); };
    leaveOut(WorldPopupScreen::followTarget);
    leaveOut(ConditionChecks::shooterMissions);
    leaveOut(ConditionChecks::lastShooterMission);
    leaveOut(LoadProxy::reader("shooter"));
    leaveOut(LoadProxy::reader("weapons"));
    leaveOut(LoadProxy::reader("armor"));
}

} // namespace ZOL::Joints
