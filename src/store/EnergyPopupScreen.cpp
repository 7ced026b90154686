/*
 * Shows how much of one energy the player has, when more is due, and two ways to refill it: an
 * item from his inventory or hard currency. The rules, items and prices follow from the energy
 * type in the params, by way of currency(). Used items count locally at once and gather in
 * _itemsToConsume, which _doBatchedConsume sends when the timer runs out, when focus is lost or
 * when the screen is destroyed. onUpdate runs that timer and redraws what differs from _shown.
 */
#include "store/EnergyPopupScreen.h"

#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/RewardCard.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(EnergyPopupScreen);

namespace {

using Type = EnergyPopupScreen::EnergyType;
using Currency = CurrencySet::CurrencyType;

constexpr float kTimeToBatchCalls = 1; // s

} // namespace

Currency EnergyPopupScreen::_getCurrencyType(EnergyType energyType) {
    switch (energyType) {
    case Type::SEENERGY: return Currency::sEEnergy;
    case Type::SPENERGY: return Currency::sPEnergy;
    case Type::CAEENERGY: return Currency::caEEnergy;
    case Type::CAPENERGY: return Currency::caPEnergy;
    // Count stands for no energy. energyNow dereferences what EnergyKind::find gives for this
    // currency, so a screen needs one of the four real types.
    default: return Currency::Count;
    }
}

// The loop ends when getFirstScreen finds none, so it relies on destroyScreen taking the screen
// out of that search at once.
std::shared_ptr<EnergyPopupScreen> EnergyPopupScreen::factory(std::int64_t requiredMissionEnergy,
                                                              EnergyType energyType) {
    while (auto* open = ScreenManager::instance()->getFirstScreen<EnergyPopupScreen>()) open->destroyScreen();
    return UIUtil::createScreen<EnergyPopupScreen>("UI/EnergyPopupScreen.swf:EnergyPopup", true,
                                                   Params{{}, requiredMissionEnergy, energyType});
}

std::shared_ptr<EnergyPopupScreen> EnergyPopupScreen::factory(const CostSet& costSet) {
    const CurrencySet owned = UserManager::user->currency.getCurrencySet(CommonDefs::instance()->currencyDef,
                                                                         ServerClock::getOffsetNowSecs());
    // The order decides when several are short: lacking both CAEENERGY and SEENERGY opens the
    // window for CAEENERGY. needed is the full cost, not the shortfall: with 3 owned and a cost of
    // 5 the window gets 5.
    for (const Type type : {Type::CAEENERGY, Type::CAPENERGY, Type::SEENERGY, Type::SPENERGY}) {
        const std::int64_t needed = costSet.cur.getCurrency(_getCurrencyType(type)).val;
        if (owned.getCurrency(_getCurrencyType(type)).val < needed) return factory(needed, type);
    }
    return nullptr;
}

bool EnergyPopupScreen::isPvp() const { return currency() == Currency::sPEnergy || currency() == Currency::caPEnergy; }
bool EnergyPopupScreen::isShooter() const {
    return currency() == Currency::sEEnergy || currency() == Currency::sPEnergy;
}

// ---- what there is

EnergyPopupScreen::Energy EnergyPopupScreen::energyNow() const {
    const ZOLCore::CurrencyDef& rules = CommonDefs::instance()->currencyDef;
    const ZOLCore::EnergyKind& kind = *ZOLCore::EnergyKind::find(currency());
    auto& purse = UserManager::user->currency;
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    const CurrencySet owned = purse.getCurrencySet(rules, now);
    Energy energy{owned.getCurrency(currency()).val, CurrencySet::getEnergyMax(currency(), owned)};
    const std::int64_t last = (purse.*kind.state).time; // 0: it is full
    // The wait is counted from the stored time: with last 1000, a recovery of 300 and now 1100,
    // 200 seconds are left. The floor of 0 covers a moment that has already passed; a full energy
    // keeps 0, which hides the timer.
    if (last > 0 && energy.value < energy.max)
        energy.secondsToNext = std::max<std::int64_t>(0, last + (rules.*kind.rule).recoverySeconds - now);
    return energy;
}

// The same amount goes into the price, the reward card and the purchase, so these have to keep
// using this one source.
std::int64_t EnergyPopupScreen::hardBuyAmount() const {
    const auto shooter = ShooterDefs::instance();
    const auto& battle = DataDefs::battles();
    if (isShooter()) return isPvp() ? shooter->energyPvpHardBuyAmount : shooter->energyHardBuyAmount;
    return isPvp() ? battle.energyPvpHardBuyAmount : battle.energyHardBuyAmount;
}

std::vector<std::string> EnergyPopupScreen::itemList() const {
    const auto& battle = DataDefs::battles();
    if (!isShooter()) return isPvp() ? battle.energyPvpItemList : battle.energyItemList;
    const auto shooter = ShooterDefs::instance();
    // Shooter fights have one list for both energies; findItem sorts out which item gives the
    // wanted one.
    return {shooter->energyItemList.begin(), shooter->energyItemList.end()};
}

EnergyPopupScreen::ItemRef EnergyPopupScreen::findItem() const {
    for (const std::string& name : itemList()) {
        const ItemRef item = InventoryDefs::instance()->getItemDef(name);
        // Names without a definition are passed over, as are items whose reward holds none of this
        // currency.
        if (item && item->reward.cur.getCurrency(currency()).val > 0) return item;
    }
    return nullptr;
}

std::int64_t EnergyPopupScreen::owned() const {
    return _consumeableItemDef && UserManager::user->inventory
               ? UserManager::user->inventory->getItemCount(_consumeableItemDef)
               : 0;
}

// ---- what he sees

void EnergyPopupScreen::onMovieLoaded() {
    // The order matters: the card resources come before the cards in _setFuelIconState, and the
    // item before whatever shows or counts it.
    RewardCard::LoadResources(*_swfResourceLoader);
    _consumeableItemDef = findItem();
    const bool isNeeded = params<Params>().missionEnergyReq > 0;
    const std::string name = LocaleManager::text(CurrencySet::getCurrencyTypeName(currency()));
    openWindow(isNeeded ? LocaleManager::text("energy_popup_heading")
                        : LocaleManager::text("energy_popup_heading_main_hud", {{"currency_name", name}}));

    const MovieClipPtr& window = loadedMovieClip;
    UIUtil::setUIText(window, "header_item/txt", LocaleManager::text("energy_popup_header_item"));
    UIUtil::setUIText(window, "header_fuel/txt", LocaleManager::text("energy_popup_header_fuel"));
    if (isNeeded)
        UIUtil::setUIText(
            window, "txt_contextual",
            LocaleManager::text("energy_popup_required_amount", {{"value", params<Params>().missionEnergyReq}}));
    _setFuelIconState();
    _buttonItem = UIUtil::createButton(window, "btn_item", LocaleManager::text("energy_popup_use_item"),
                                       [this] { _onUseItem(); });
    _buttonHardBuy = UIUtil::createButton(window, "btn_hardbuy", LocaleManager::text("energy_popup_hard_buy"),
                                          [this] { _onHardBuy(); });
    // No value means there is no price for this energy: the button is hidden and its price is 0.
    // _price has to be set before _updateItemOwnedUI, which colours the button by it.
    const auto price = CommonDefs::instance()->softToHardCurrency({hardBuyAmount(), currency()});
    for (Button* button : {_buttonItem.get(), _buttonHardBuy.get()}) button->waitToBeSeen();
    _buttonHardBuy->setVisible(price.has_value());
    _buttonHardBuy->setPrice(price.value_or(0));
    _price.setCurrency(Currency::hardC, price.value_or(0));
    _updateItemOwnedUI();
    _updateDynamicUI();
}

void EnergyPopupScreen::_setFuelIconState() {
    const auto show = [this](const char* slotName, const RewardCard& card, std::int64_t amount) {
        const MovieClipPtr slot = loadedMovieClip->child<movie::MovieClip>(slotName);
        if (!slot) return;
        for (int i = 0; i < slot->childCount(); i++) slot->childAt(i)->setVisible(false);
        RewardCard::SetAmountText(card.Clip(), amount, true);
        slot->addChild(card.Clip());
    };
    show("buy_energy", RewardCard::factory(currency(), hardBuyAmount()), hardBuyAmount());
    // The amount is the energy that one item gives, not how many the player has.
    if (_consumeableItemDef)
        show("owned_energy", RewardCard::factory(*_consumeableItemDef),
             _consumeableItemDef->reward.cur.getCurrency(currency()).val);
    const MovieClipPtr icon = loadedMovieClip->child<movie::MovieClip>("fuel_icon");
    if (!icon) return;
    const auto sign =
        std::make_shared<movie::MovieClip>(isPvp() ? "UI/KestroComponents_shared.swf:Icon_EnergyPVP_GL_shared"
                                                   : "UI/KestroComponents_shared.swf:Icon_EnergyPVE_GL_shared");
    sign->gotoAndStop(isShooter() ? "sh" : "ca");
    icon->addChild(sign);
}

void EnergyPopupScreen::_updateEnergyBarStaticElems(std::int64_t max) {
    const MovieClipPtr bar = loadedMovieClip->child<movie::MovieClip>("energy_progress");
    if (!bar) return;
    // Up to 10 the frame number is the maximum itself, above that a tenth of it, rounded down: 8
    // gives frame 8, while 60 and 65 both give 6.
    if (const auto chunks = bar->child<movie::MovieClip>("chunks"))
        chunks->gotoAndStop(max <= 0 ? 0 : float(max <= 10 ? max : max / 10));
    const std::int64_t needed = params<Params>().missionEnergyReq;
    if (needed > max)
        Log::Error("Required energy " + std::to_string(needed) + " is greater than current max energy " +
                   std::to_string(max));
    // The overlay marks the required share: 15 of 60 fills it to 0.25. Without a requirement (-1
    // or 0), or with one above the maximum, there is nothing to mark; this also keeps a maximum of
    // 0 out of the division.
    const bool isMarked = needed > 0 && needed <= max;
    UIUtil::setUIVisible(bar, "overlay", isMarked);
    if (isMarked) UIUtil::setProgressBar(bar->child<movie::MovieClip>("overlay"), float(needed) / float(max));
    UIUtil::setUIVisible(bar, isPvp() ? "progress_bar_pve" : "progress_bar_pvp", false);
}

// Writes only what has changed: it looks every frame.
void EnergyPopupScreen::_updateDynamicUI() {
    const Energy now = energyNow();
    // _shown starts with -1 in each field, so that the first call, from onMovieLoaded, fills the
    // window in.
    if (now.max != _shown.max) _updateEnergyBarStaticElems(now.max);
    if (now.value != _shown.value || now.max != _shown.max) {
        UIUtil::setUIVisible(loadedMovieClip, "txt_contextual", now.value < params<Params>().missionEnergyReq);
        UIUtil::setUIText(loadedMovieClip, "txt_current_energy",
                          LocaleManager::text("energy_popup_current_energy", {{"val", now.value}, {"max", now.max}}));
        // The share is clamped for a value above the maximum: 70 of 60 gives a full bar. A maximum
        // of 0 gives an empty one instead of a division by zero.
        const float part = now.max > 0 ? std::clamp(float(now.value) / float(now.max), 0.0f, 1.0f) : 0;
        UIUtil::setProgressBar(
            UIUtil::findUIElem<movie::MovieClip>(loadedMovieClip, std::string("energy_progress/progress_bar_") +
                                                                      (isPvp() ? "pvp" : "pve")),
            part);
    }
    if (now.secondsToNext != _shown.secondsToNext) {
        for (const char* part : {"txt_timer", "clock_icon"})
            UIUtil::setUIVisible(loadedMovieClip, part, now.secondsToNext > 0);
        UIUtil::setUIText(
            loadedMovieClip, "txt_timer",
            LocaleManager::text("energy_popup_recover_time", {{"amount", 1}, {"time_remaining", now.secondsToNext}}));
    }
    _shown = now;
}

void EnergyPopupScreen::_updateItemOwnedUI() {
    UIUtil::setUIText(loadedMovieClip, "txt_owned_energy",
                      LocaleManager::text("energy_popup_items_owned", {{"value", owned()}}));
    _buttonItem->setEnabled(owned() > 0);
    colorPrice(*_buttonHardBuy, UserManager::user->hasEnoughCurrency(_price));
}

void EnergyPopupScreen::onUpdate(float dt) {
    if (_timeUntilNextBatchCall > 0 && (_timeUntilNextBatchCall -= dt) <= 0) _doBatchedConsume();
    _updateDynamicUI();
}

// ---- what he does

// Counts at once; the server hears of all that was eaten within a second together.
void EnergyPopupScreen::_onUseItem() {
    User& user = *UserManager::user;
    // The item is taken out first; if that fails, no reward is given and nothing is queued.
    if (!_consumeableItemDef || !user.inventory || !user.inventory->removeItem(_consumeableItemDef, 1)) return;
    UserManager::instance()->applyRewardSet(_consumeableItemDef->reward, nullptr);
    // A running timer is not restarted: items used at 0, 0.4 and 0.9 seconds leave in one call
    // about 1 second after the first.
    if (_timeUntilNextBatchCall <= 0) _timeUntilNextBatchCall = kTimeToBatchCalls;
    const std::string name = _consumeableItemDef->itemNameFull();
    _itemsToConsume->put(name, _itemsToConsume->getLong(name, 0) + 1);
    // Read after the reward is applied, so the sound tells whether the energy is full with this
    // item.
    const Energy now = energyNow();
    UiEvents::playSound(now.value < now.max ? "kUICollect" : "energyFull");
    _updateItemOwnedUI();
}

void EnergyPopupScreen::_doBatchedConsume() {
    // Stopping the timer here means that a send forced by lost focus isn't followed by another
    // from onUpdate for the same items. An empty batch sends nothing, so repeated calls do no
    // harm.
    _timeUntilNextBatchCall = 0;
    if (_itemsToConsume->size() == 0) return;
    // The exchange hands the batch over and leaves a new object behind, so items used later are
    // counted from zero and aren't sent twice.
    UserManager::instance()->consumeItemsBatch(std::exchange(_itemsToConsume, ASObject::make()), true,
                                               isShooter() ? "sh" : "ca");
}

void EnergyPopupScreen::_onHardBuy() {
    _buttonHardBuy->setEnabled(false);
    _buttonItem->setEnabled(false);
    const auto goOn = whileAlive(this, [this] {
        _buttonHardBuy->setEnabled(true);
        // The item button isn't simply enabled: with no items left it must stay off.
        _updateItemOwnedUI();
    });
    // Who comes back from the store without gems goes on from here.
    UserManager::instance()->purchaseSoftCurrencyWithHard(hardBuyAmount(), currency())->then(goOn, goOn);
}

void EnergyPopupScreen::onDestroy() {
    _doBatchedConsume();
    RewardCard::UnloadResources(*_swfResourceLoader);
}

} // namespace ZOL
