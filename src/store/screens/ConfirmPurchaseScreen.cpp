#include "store/screens/ConfirmPurchaseScreen.h"

#include "client/Shell.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "player/UpgradeNeeds.h"
#include "player/UserManager.h"
#include "store/model/ChestContents.h"
#include "store/screens/StoreScreen.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/ScreenManager.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;
using Type = RewardSet::RewardType;

namespace {

constexpr const char* kCards = "UI/ComponentsCards_shared.swf";
const std::string kBundleSwf = "UI/Global_StoreModal_FPPInfo.swf:";

// What is in it for certain, each thing once.
std::vector<RewardSet::ContentItem> guaranteedIn(const RewardSet& reward) {
    std::vector<RewardSet::ContentItem> items;
    const auto add = [&items](const RewardSet::ContentItem& item) {
        const auto known = std::ranges::find_if(items, [&item](const auto& other) { return isSameThing(item, other); });
        if (known == items.end())
            items.push_back(item);
        else
            known->count += item.count;
        return true;
    };
    reward.walkContent(CommonDefs::instance()->rewardTables, add, true);
    std::ranges::stable_sort(items, {}, &RewardSet::ContentItem::order);
    return items;
}

// Also what is drawn.
int countThings(const RewardSet& reward) {
    int count = 0;
    const auto add = [&count](const RewardSet::ContentItem&) { return ++count > 0; };
    reward.walkContent(CommonDefs::instance()->rewardTables, add, false);
    return count;
}

const RewardSet& contentOf(const StoreItem& item) {
    static const RewardSet nothing{};
    const auto* content = StoreDefs::instance()->content.find(item.content.view());
    return content ? (*content)->reward : nothing;
}

} // namespace

std::shared_ptr<ConfirmPurchaseScreen> ConfirmPurchaseScreen::factory(const StoreDefs::ItemRef& storeItem,
                                                                      const Store::GroupDataRef& groupData) {
    const RewardSet& reward = contentOf(*storeItem);
    Params question{{}, storeItem->id.str(), guaranteedIn(reward), nullptr, groupData};
    const std::size_t count = question.guaranteedItems.size();
    const auto make = [&question]<class Screen>(const std::string& symbol) -> std::shared_ptr<ConfirmPurchaseScreen> {
        return UIUtil::createScreen<Screen, Params>(symbol, true, std::move(question));
    };
    if (reward.tables->size() > 0) {
        question.gachaTables = reward.tables;
        return make.operator()<ConfirmPurchaseScreenGacha>(kBundleSwf +
                                                           (count > 0 ? "FPP_DNAChestGuaranteed" : "FPP_DNAChest"));
    }
    if (count > 1)
        return make.operator()<ConfirmPurchaseScreenBundle>(kBundleSwf + "FPP_BasicBundle_" +
                                                            (count > 8   ? "2"
                                                             : count > 4 ? "1"
                                                                         : "0"));
    if (const int things = countThings(reward); things != 1) {
        Log::Error("Tried to initialize ConfirmPurchaseScreen_MultiUse with a StoreItem containing " +
                   std::string(things == 0 ? "no items" : "more than one item"));
        return nullptr;
    }
    return make.operator()<ConfirmPurchaseScreen_MultiUse>("UI/Modal_StorePurchaseConfirm.swf:StorePurchase_Item");
}

void ConfirmPurchaseScreen::onMovieLoaded() {
    keepMovie(kCards);
    storeItem = Store::itemFor(storeItemID());
    if (!storeItem) {
        destroyOnUpdate = true;
        return;
    }
    rewardToolTip = std::make_unique<RewardToolTip>(*this);
    openWindow(LocaleManager::text(storeItem->locID.view()));
    fill();
    _onChange = UserManager::user->store->onChanged.add([this] {
        if (!_busy && !isStillTrue()) destroyScreen();
    });
}

// Nobody buys something else than he sees, or for another price.
bool ConfirmPurchaseScreen::isStillTrue() const {
    const Store::GroupDataRef& shown = params<ConfirmPurchaseScreenCreationParams>().storeGroup;
    const auto stock = shown ? UserManager::user->store->groups[shown->group] : nullptr;
    return Store::costsTheSame(*storeItem) && (!shown || (stock && stock->refreshed == shown->refreshed));
}

MovieClipPtr ConfirmPurchaseScreen::part(std::string_view path) const {
    return UIUtil::findUIElem<MovieClip>(loadedMovieClip, path);
}

const RewardSet& ConfirmPurchaseScreen::content() const { return contentOf(*storeItem); }

std::int64_t ConfirmPurchaseScreen::secondsLeft() const {
    const Store::GroupDataRef& stock = params<ConfirmPurchaseScreenCreationParams>().storeGroup;
    const auto group = stock ? StoreDefs::instance()->groups[stock->group] : nullptr;
    return group ? UserManager::user->store->secondsLeft(*group) : -1;
}

void ConfirmPurchaseScreen::onUpdate(float dt) {
    if (rewardToolTip) rewardToolTip->update(dt);
    // What ends in the buyer's hand closes; what he has paid for comes all the same.
    if (secondsLeft() == 0 && !_busy) destroyScreen();
}

void ConfirmPurchaseScreen::onLateUpdate(float) {
    if (rewardToolTip) rewardToolTip->lateUpdate();
}

void ConfirmPurchaseScreen::onDestroy() {
    UserManager::user->store->onChanged.remove(_onChange);
    if (_busy) std::exchange(_busy, nullptr)->destroyScreen();
    Shell::pauseResetCheck = false;
    rewardToolTip.reset();
}

// ---- buying

void ConfirmPurchaseScreen::_setBuyButton(const MovieClipPtr& buttonsClip, const std::string& prefix,
                                          std::int32_t multiplier, const char* label) {
    using Currency = CurrencySet::CurrencyType;
    const CurrencySet::Currency cost = storeItem->cost.cur.getMainCost(false);
    const bool isHard = cost.type == Currency::hardC, isMoney = isSoldForMoney(*storeItem);
    const std::string wanted = prefix + (isMoney ? "IAP_btn" : isHard ? "HC_btn" : "SC_btn");
    for (const char* kind : {"IAP_btn", "HC_btn", "SC_btn"})
        UIUtil::setUIVisible(buttonsClip, prefix + kind, prefix + kind == wanted);
    auto button = UIUtil::createButton(
        buttonsClip, wanted, [this, multiplier] { _purchaseItem(multiplier); }, [this] { tellMissingCoins(); });
    if (label && !isMoney) button->setText(LocaleManager::text(label));
    if (isMoney)
        button->setText(storeItem->iap->storeInfo->get("price_str").ToString());
    else
        button->setPrice(cost.val * multiplier, cost.type == Currency::cSoftC    ? Button::Currency::CS
                                                : cost.type == Currency::sSoftC  ? Button::Currency::SH
                                                : cost.type == Currency::caSoftC ? Button::Currency::CA
                                                                                 : Button::Currency::INVALID);
    const bool canPay = isMoney || UserManager::user->canAffordCostSet(
                                       CostSet::multiply(storeItem->cost, std::int64_t{multiplier}), false);
    if (!isMoney) colorPrice(*button, canPay);
    button->soundEnabled = !canPay ? "" : isHard || isMoney ? "kUIHardCurrencyBuy" : "kUISoftCurrencyBuy";
    button->waitToBeSeen();
    // Who lacks coins is offered them for gems. Here they would cost him more of those than he gets.
    button->setEnabled(canPay || content().cur.hardC().val == 0);
    _buyButtons.push_back(std::move(button));
}

void ConfirmPurchaseScreen::tellMissingCoins() {
    const CurrencySet::Currency cost = storeItem->cost.cur.getMainCost(false);
    const std::string name = LocaleManager::text(CurrencySet::getCurrencyTypeName(cost.type));
    const std::int64_t owned = UserManager::user->currency.getStaticCurrencySet().getCurrency(cost.type).val;
    UIUtil::InfoPanel(this, LocaleManager::text("soft_currency_required_header", {{"type", name}}),
                      LocaleManager::text("store_coins_missing", {{"currentAmount", Culture::number(owned)},
                                                                  {"targetAmount", Culture::number(cost.val)},
                                                                  {"currencyType", name}}));
}

// The busy sign comes when the server has to answer, not before: as long as money is missing, the player has to act.
void ConfirmPurchaseScreen::_purchaseItem(std::int32_t multiplier) {
    for (const auto& button : _buyButtons) button->setInteractive(false); // a second tap buys nothing
    Log::Info("Purchasing Item " + storeItem->id.str());
    Shell::pauseResetCheck = true;
    const StoreScreen* store = ScreenManager::instance()->getFirstScreen<StoreScreen>();
    const PromisePtr purchase = UserManager::user->store->purchaseItem(
        storeItem->group.str(), storeItem->id.str(), store ? store->analyticsLoopStr() : "general", multiplier);
    const auto showBusy = [this] {
        if (!_busy) _busy = UIUtil::showBusyCircle();
    };
    purchase->progress(whileAlive(this, showBusy))
        ->done(whileAlive(this,
                          [this](const std::shared_ptr<Store::PurchaseResult>& bought) {
                              Log::Info("Purchase Successful");
                              const auto alive = shared_from_this();
                              const auto tell = onPurchaseSuccess;
                              destroyScreen();
                              tell(bought->reward, bought->newItems);
                          }))
        ->fail(whileAlive(this, [this](const std::string& why) {
            Log::Info("Purchase failed " + why);
            destroyScreen();
        }));
    if (purchase->isPending() && (purchase->getArgs() || isSoldForMoney(*storeItem))) showBusy();
}

// ---- materials

std::int64_t ConfirmPurchaseScreen::_getAmountNeeded(const ItemDef& itemDef) {
    const UpgradeNeed need = upgradeNeedOf(itemDef);
    const bool isForGear = itemDef.type != InventoryDefs::kType_DNA;
    return isForGear && need.isLocked ? 0 : need.target;
}

} // namespace ZOL
