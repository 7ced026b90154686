/*
 * Tells the player how much of a currency is missing and offers one way to get it: buying it for
 * hard currency, or a visit to the store. isSoldForGems chooses the button. Purchase, store visit
 * and back press end in settle, which closes the window and resolves or rejects the promise once;
 * onDestroy rejects it if nothing has settled it before.
 */
#include "store/InsufficientFundsScreen.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "rules/StoreStock.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(InsufficientFundsScreen);

namespace {

using Currency = CurrencySet::CurrencyType;

std::string nameOf(Currency type) { return LocaleManager::text(CurrencySet::getCurrencyTypeName(type)); }

const char* headingFor(Currency type) {
    if (type == Currency::caEEnergy) return "insufficient_fuel_header";
    if (isTicket(type)) return "insufficient_tickets_header";
    return type == Currency::hardC ? "hard_currency_required_header" : "soft_currency_required_header";
}

} // namespace

std::shared_ptr<InsufficientFundsScreen>
InsufficientFundsScreen::createScreen(const CurrencySet::Currency& currencyRequired) {
    return UIUtil::createScreen<InsufficientFundsScreen>("UI/Modal_InsufficientFunds.swf:Modal_InsufficientFunds", true,
                                                         {.currencyRequired = currencyRequired});
}

// Tickets stay out even if softToHardCurrency has a price for them, and hard currency can't be
// bought with itself; both lead to the store button.
bool InsufficientFundsScreen::isSoldForGems() const {
    return required().type != Currency::hardC && !isTicket(required().type) &&
           CommonDefs::instance()->softToHardCurrency(required());
}

std::int64_t InsufficientFundsScreen::owned() const {
    return UserManager::user->currency
        .getCurrencySet(CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowFrame())
        .getCurrency(required().type)
        .val;
}

std::string InsufficientFundsScreen::message() const {
    const auto& [missing, type] = required();
    if (type == Currency::hardC)
        return LocaleManager::text("hard_currency_required", {{"val", Culture::number(missing)}});
    const std::int64_t current = owned();
    // required() holds the shortfall, so the target is rebuilt from it: 300 owned and 200 missing
    // give 500. cost falls back to 0 where there is no price.
    return LocaleManager::text(isSoldForGems() ? "soft_currency_required" : "tickets_required",
                               {{"currentAmount", Culture::number(current)},
                                {"targetAmount", Culture::number(current + missing)},
                                {"amountDiff", Culture::number(missing)},
                                {"currencyType", nameOf(type)},
                                {"cost", CommonDefs::instance()->softToHardCurrency(required()).value_or(0)}});
}

void InsufficientFundsScreen::onMovieLoaded() {
    // The goal is fixed while the balance is still that of the opening: 300 owned plus 200 missing
    // is 500. hasEnough later compares a fresh balance with it, however the currency was gained.
    _needed = owned() + required().val;
    const Currency type = required().type;
    _buttonHC = UIUtil::createButton(_movie, "btn_hc", LocaleManager::text("currency_popup_buy_soft_button"),
                                     [this] { onSoftClick(); });
    _buttonShop = UIUtil::createButton(_movie, "btn_shop", LocaleManager::text("currency_popup_visit_store_button"),
                                       [this] { onShopClick(); });
    for (Button* button : {_buttonHC.get(), _buttonShop.get()}) button->waitToBeSeen();
    _buttonHC->setVisible(isSoldForGems());
    _buttonShop->setVisible(!isSoldForGems());
    if (isSoldForGems()) {
        const std::int64_t cost = CommonDefs::instance()->softToHardCurrency(required()).value_or(0);
        CurrencySet price;
        price.setCurrency(Currency::hardC, cost);
        _buttonHC->setPrice(cost);
        const bool canPay = UserManager::user->hasEnoughCurrency(price);
        colorPrice(*_buttonHC, canPay);
        if (!canPay) _buttonHC->soundEnabled.clear();
    }
    GlobalUI::putIcon(find("message/icon_anchor"), IconHelper::getCurrencyIcon(type));
    UIUtil::setUITextMultiline(_movie, "message/txt", true);
    UIUtil::setUIText(_movie, "message/txt", message());
    openWindow(LocaleManager::text(headingFor(type), {{"type", nameOf(type)}}));
}

void InsufficientFundsScreen::settle(bool isBought) {
    // The flag is set before destroyScreen, so an onDestroy that this brings about doesn't reject
    // a promise that is to be resolved. It also makes a second call do nothing.
    if (std::exchange(_isSettled, true)) return;
    // destroyScreen may drop the last other reference; this one keeps _dfd usable afterwards.
    const auto alive = shared_from_this();
    if (!destroyed()) destroyScreen();
    if (isBought)
        _dfd->resolve();
    else
        _dfd->reject();
}

void InsufficientFundsScreen::onSoftClick() {
    _buttonHC->setEnabled(false);
    // Who is sent to the store for gems may get there what is missing here.
    UserManager::instance()
        ->purchaseSoftCurrencyWithHard(required().val, required().type)
        ->then(whileAlive(this, [this] { settle(true); }), whileAlive(this, [this] { settle(hasEnough()); }));
}

void InsufficientFundsScreen::onShopClick() {
    const Currency type = required().type;
    const char* group = type == Currency::hardC ? "iap" : isTicket(type) ? "" : "currency";
    // The window is hidden rather than destroyed, since its answer depends on the balance after
    // the visit. When visitStore returns false, the store was open already and onClosed won't
    // report an end, so the promise is rejected at once.
    showScreen(false);
    if (!visitStore(group, whileAlive(this, [this] { settle(hasEnough()); }))) settle(false);
}

void InsufficientFundsScreen::onBackPressed() {
    if (destroyed())
        return Log::Warn("InsufficientFundsScreen called onBackPressed() after screen has already been "
                         "destroyed");
    TemplateModalScreen::onBackPressed();
    // settle checks destroyed(), so the window isn't destroyed twice if the base class has already
    // closed it.
    settle(false);
}

// Also when whatever lies below goes.
void InsufficientFundsScreen::onDestroy() {
    if (!std::exchange(_isSettled, true)) _dfd->reject();
}

} // namespace ZOL
