#include "app/joints/Joints.h"
#include "cards/gear/CardFindComponentDocuments.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "net/ConditionChecks.h"
#include "net/LeaderboardManager.h"
#include "net/User.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

namespace ZOL::Joints {

void fillStore() {
    HubScreen::openStore = [](const auto&) { return ClosedModeScreen::factory(HubLoop::Meta, "kMUShop"); };
    leaveOut(HubScreen::hasUnviewedSales);
    leaveOut(CardFindComponentDocumentItem::storeDefs);
    MainHudTopWrapper::openStore = [](BaseScreen&, HubLoop, const char*) { tellNotOpen(); };
    MainHudTopWrapper::openEnergyPopup = [](BaseScreen& parent, auto) {
        UIUtil::InfoPanelFormated(&parent, "energy_returns_header", "energy_returns_body");
    };
    UserData::offerMissingFunds = [](const CurrencySet::Currency& missing) -> PromisePtr {
        const std::string currency = LocaleManager::text(std::string(CurrencySet::getCurrencyTypeName(missing.type)));
        PopupScreen::showMessage(LocaleManager::text("missing_funds_header"),
                                 LocaleManager::text("missing_funds_body",
                                                     {{"amount", std::to_string(missing.val)}, {"currency", currency}}),
                                 {}, PopupScreen::kShowOKButton);
        return Deferred::create()->reject();
    };
    leaveOut(ConditionChecks::storeItem);
    leaveOut(LeaderboardManager::onSpendingMilestones);
    leaveOut(LoadProxy::reader("store"));
}

} // namespace ZOL::Joints
