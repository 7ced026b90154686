// The store, whatever asks for it, and the rewards' summary, which all modes show.
#include "app/Game.h"
#include "app/joints/Joints.h"
#include "cards/gear/CardFindComponentDocuments.h"
#include "city/screen/CityScreen.h"
#include "content/LoadProxy.h"
#include "defs/CommonDefs.h"
#include "hub/HubScreen.h"
#include "missions/PostCombatModalScreenBase.h"
#include "missions/SpendingEvent.h"
#include "player/LeaderboardManager.h"
#include "shooter/play/ShooterScreen.h"
#include "store/EnergyPopupScreen.h"
#include "store/InsufficientFundsScreen.h"
#include "store/model/StoreInfoUtil.h"
#include "store/screens/GachaScreen.h"
#include "store/screens/OfferScreen.h"
#include "store/screens/StoreScreen.h"
#include "store/screens/TieredSpendButton.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"

namespace ZOL::Joints {

namespace {

using Bar = MainHudTopWrapper::ResourceDisplayType;
using Energy = EnergyPopupScreen::EnergyType;

// The store belongs to the mode that he comes from.
HubLoop loopOf(const HubScreen::Opening& opening) {
    using Sub = HubScreen::TabSubState;
    if (opening.subState == Sub::Store_City || opening.previous == HubScreen::State_Village) return HubLoop::City;
    if (opening.subState == Sub::Store_Shooter || opening.previous == HubScreen::State_Shoot) return HubLoop::Shooter;
    return HubLoop::CombatArmy;
}

// An open one shows the section.
bool showInOpenStore(HubLoop loop, const std::string& group) {
    StoreScreen* store = ScreenManager::instance()->getFirstScreen<StoreScreen>();
    if (!store) return false;
    if (loop != HubLoop::Invalid) store->setActiveTab(loop);
    store->scrollToGroup(group, true);
    return true;
}

Energy energyOf(Bar bar) {
    return bar == Bar::SEENERGY    ? Energy::SEENERGY
           : bar == Bar::SPENERGY  ? Energy::SPENERGY
           : bar == Bar::CAPENERGY ? Energy::CAPENERGY
                                   : Energy::CAEENERGY;
}

// Leaves with the hub's tab. A hunt's results have none, and end with whatever closes below them.
void showAboveAll(const ScreenPtr& screen) {
    ScreenManager& screens = *ScreenManager::instance();
    screens.getFirstScreen<HubScreen>() ? screens.addScreenAtNav(screen) : screens.addScreenAtRoot(screen);
}

void fillFunds() {
    UserData::offerMissingFunds = [](const CurrencySet::Currency& missing) -> PromisePtr {
        const auto window = InsufficientFundsScreen::createScreen(missing);
        showAboveAll(window);
        return window->promise();
    };
    InsufficientFundsScreen::visitStore = [](const std::string& group, const std::function<void()>& onClosed) {
        if (showInOpenStore(HubLoop::Invalid, group)) return false;
        const MainHudTopWrapper* bar = MainHudTopWrapper::instance();
        const HubLoop mission = ScreenManager::instance()->guessLoop() == "ca" ? HubLoop::CombatArmy : HubLoop::Shooter;
        const auto store = StoreScreen::factory(bar ? bar->activeLoop : mission, group, false);
        store->onClosed.add(onClosed);
        showAboveAll(store);
        return true;
    };
    MainHudTopWrapper::openEnergyPopup = [](BaseScreen& parent, Bar bar, std::int64_t required) {
        parent.addChild(EnergyPopupScreen::factory(required, energyOf(bar)));
    };
    InAppPurchaseManager::askForTestPayment = [](const std::string& product, const std::string& price,
                                                 const std::function<void(bool)>& answer) {
        // Whoever closes the question doesn't pay either.
        PopupScreen::showMessage(
            LocaleManager::text("test_shop_header"),
            LocaleManager::text("test_shop_body", {{"product", LocaleManager::text(product)}, {"price", price}}),
            [answer](unsigned given) { answer(given == PopupScreen::kActionYes); },
            PopupScreen::kShowYesButton | PopupScreen::kShowNoButton);
    };
}

void fillSummary() {
    PostCombatModalScreenBase::showRewardSummary = [](const RewardSummary& rewards,
                                                      const std::function<void()>& onShown) -> ScreenPtr {
        const RewardSet all = rewards.allRewards();
        const bool isMoneyAlone = all.items->size() + all.cards->size() + all.weapons->size() + all.armor->size() +
                                      all.villagerData->size() ==
                                  0;
        if (isMoneyAlone) return nullptr; // the results tell it in passing
        return GachaScreen::showRewardSummary(rewards, {}, GachaScreen::Chest::Common, onShown);
    };
    CityScreen::showRewardSummary = [](const RewardSummary& rewards) -> ScreenPtr {
        return GachaScreen::showRewardSummary(rewards);
    };
}

void fillOffers() {
    ShooterScreen::offerWeapon = [](const ShooterScreen::WeaponRef& weapon,
                                    const ShooterScreen::CampaignRef& campaign) {
        if (weapon && campaign && campaign->trial)
            ScreenManager::instance()->addScreenAtNav(OfferScreen::factoryWeapon(weapon, campaign));
    };
    ShooterScreen::offerEnergy = [](BaseScreen& parent, const CostSet& price) {
        if (const auto popup = EnergyPopupScreen::factory(price)) parent.addChild(popup);
    };
}

void fillSpendingEvent() {
    announceSpendingEvent = [](const MovieClipPtr& clip, HubLoop loop) -> std::function<void()> {
        const auto button = TieredSpendButton::factory(clip, loop);
        return button ? [button] { button->update(); } : std::function<void()>();
    };
    LeaderboardManager::onSpendingMilestones = [](const std::string& leaderboardID, const ArrayRef& milestoneIDs) {
        PopupManager::instance()->enqueuePopup([=]() -> ScreenPtr {
            return ModalTieredSpendComplete::factory(leaderboardID, milestoneIDs->toList<std::string>());
        });
    };
}

} // namespace

void fillStore() {
    LoadProxy::reader("store").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<StoreDefs>();
        defs->setFromJSONObject(*data);
        StoreDefs::setInstance(defs);
    });
    Store::connect();
    User::onPostInit.add([](User& user) {
        user.store->onChanged.add([] {
            if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>())
                hub->updateCtaStateOnStoreButton();
        });
    });
    Game::updateModes.add([](float dt) {
        if (!CommonDefs::instance() || !UserManager::user || !UserManager::user->store) return; // nobody plays yet
        UserManager::user->store->onUpdate(dt);
    });
    HubScreen::openStore = [](const HubScreen::Opening& opening) -> ScreenPtr {
        return StoreScreen::factory(loopOf(opening), "", true);
    };
    HubScreen::hasUnviewedSales = [] {
        const HubLoop loops[] = {HubLoop::City, HubLoop::CombatArmy, HubLoop::Shooter};
        return std::ranges::any_of(loops, StoreInfoUtil::CheckIfUnviewedStoreSales);
    };
    MainHudTopWrapper::openStore = [](BaseScreen& parent, HubLoop loop, const char* group) {
        if (!showInOpenStore(loop, group)) parent.addChild(StoreScreen::factory(loop, group, false));
    };
    CardFindComponentDocumentItem::storeDefs = [] { return StoreDefs::instance().get(); };
    fillFunds();
    fillSummary();
    fillSpendingEvent();
    fillOffers();
}

} // namespace ZOL::Joints
