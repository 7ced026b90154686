#include "app/joints/Joints.h"
#include "cards/gear/CardFindComponentDocuments.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "net/ConditionChecks.h"
#include "net/LeaderboardManager.h"
#include "net/User.h"

namespace ZOL::Joints {

void fillStore() {
    HubScreen::openStore = [](const auto&) { return ClosedModeScreen::factory(HubLoop::Meta, "kMUShop"); };
    leaveOut(HubScreen::hasUnviewedSales);
    leaveOut(CardFindComponentDocumentItem::storeDefs);
    MainHudTopWrapper::openStore = [](BaseScreen&, HubLoop, const char*) { tellNotOpen(); };
    MainHudTopWrapper::openEnergyPopup = [](BaseScreen&, auto) { tellNotOpen(); };
    UserData::offerMissingFunds = [](const auto&) -> PromisePtr {
        tellNotOpen();
        return Deferred::create()->reject();
    };
    leaveOut(ConditionChecks::storeItem);
    leaveOut(LeaderboardManager::onSpendingMilestones);
    leaveOut(LoadProxy::reader("store"));
}

} // namespace ZOL::Joints
