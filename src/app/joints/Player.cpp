#include "app/AccountChoiceScreen.h"
#include "app/joints/Joints.h"
#include "cards/screens/TeamLevelUpScreen.h"
#include "hub/GameServicesManager.h"
#include "hub/NotificationManager.h"
#include "player/UserManager.h"
#include "ui/PopupDefs.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"

namespace ZOL::Joints {

void fillPlayer() {
    UserManager::gameServiceId = [] { return GameServicesManager::playerId; };
    UserManager::onLogin.add([](const ASObject& reply, bool) {
        if (const Value& popups = reply.get("popups"); popups.isArray()) PopupDefs::instance()->init(*popups.array());
    });
    UserManager::chooseAccount = [](const ObjectRef& current, const ObjectRef& linked, const auto& onChoice) {
        ScreenManager::instance()->addScreenAtRoot(AccountChoiceScreen::factory(current, linked, onChoice));
    };
    UserData::onCurrencyChanged.add([] {
        if (NotificationManager* notifications = NotificationManager::instance())
            for (const int energy :
                 {NotificationManager::COMBAT_ENERGY_FULL, NotificationManager::SHOOTING_ENERGY_FULL})
                notifications->scheduleLocalNotification(energy, true);
    });
    UserManager::showTeamLevelUp = [](const TeamLevel& level, const std::string& popupID) {
        PopupManager::instance()->removeQueuedPopups(popupID); // one that still waits tells of an older level
        PopupManager::instance()->enqueuePopup([level] { return TeamLevelUpScreen::factory(level); }, popupID);
    };
}

} // namespace ZOL::Joints
