#include "app/joints/Joints.h"
#include "cards/gear/CardFindComponentDocuments.h"
#include "content/LoadProxy.h"
#include "defs/CommonDefs.h"
#include "hub/HubScreen.h"
#include "net/ConditionChecks.h"
#include "net/LeaderboardManager.h"
#include "net/User.h"
#include "net/UserManager.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"

#include <algorithm>

namespace ZOL::Joints {

namespace {

using ZOLCore::CurrencySet;
using Bar = MainHudTopWrapper::ResourceDisplayType;

CurrencySet::CurrencyType currencyOf(Bar energy) {
    switch (energy) {
    case Bar::SEENERGY: return CurrencySet::CurrencyType::sEEnergy;
    case Bar::SPENERGY: return CurrencySet::CurrencyType::sPEnergy;
    case Bar::CAPENERGY: return CurrencySet::CurrencyType::caPEnergy;
    default: return CurrencySet::CurrencyType::caEEnergy;
    }
}

// None can be bought: the player reads when he can fight again.
void tellWhenEnergyIsBack(BaseScreen&, Bar bar, std::int64_t) {
    const CurrencySet::CurrencyType type = currencyOf(bar);
    const ZOLCore::EnergyKind& kind = *ZOLCore::EnergyKind::find(type);
    const ZOLCore::CurrencyDef& rules = CommonDefs::instance()->currencyDef;
    auto& purse = UserManager::user->currency;
    const std::int64_t now = Gateway::getOffsetNowMS() / 1000, period = (rules.*kind.rule).recoverySeconds;
    const CurrencySet owned = purse.getCurrencySet(rules, now);
    const std::int64_t value = owned.getCurrency(type).val, total = CurrencySet::getEnergyMax(type, owned);
    const std::int64_t next = std::max<std::int64_t>(0, (purse.*kind.state).time + period - now);
    const auto inWords = [](std::int64_t seconds) { return UIUtil::formatActivityTime(float(seconds)); };
    const ObjectRef numbers = ASObject::make({{"value", value},
                                              {"total", total},
                                              {"next", inWords(next)},
                                              {"full", inWords(next + (total - value - 1) * period)}});
    PopupScreen::showMessage(LocaleManager::text(CurrencySet::getCurrencyTypeName(type)),
                             LocaleManager::text(value < total ? "energy_missing" : "energy_full", numbers.get()), {},
                             PopupScreen::kShowOKButton);
}

} // namespace

void fillStore() {
    HubScreen::openStore = [](const auto&) { return ClosedModeScreen::factory(HubLoop::Meta, "kMUShop"); };
    leaveOut(HubScreen::hasUnviewedSales);
    leaveOut(CardFindComponentDocumentItem::storeDefs);
    MainHudTopWrapper::openStore = [](BaseScreen&, HubLoop, const char*) { tellNotOpen(); };
    MainHudTopWrapper::openEnergyPopup = tellWhenEnergyIsBack;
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
