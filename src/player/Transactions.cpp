// Paying and earning on the client's side.
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "player/User.h"

#include <algorithm>

namespace ZOL {

using ZOLCore::CurrencyData;

Listeners<> UserData::onCurrencyChanged;

bool UserData::hasEnoughCurrency(const CurrencySet& cs) const {
    const ZOLCore::CurrencyDef& rules = CommonDefs::instance()->currencyDef;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    return !CurrencyData::subtract(currency, cs, rules, now).anyLessThanZero(rules, now);
}

bool UserData::hasEnoughItems(const ASObject& items) const {
    for (const auto& [name, count] : items)
        if (!inventory || !Inventory::definitionOf(name) || inventory->getItemCount(name) < items.getLong(name, 0))
            return false;
    return true;
}

bool UserData::canAffordCostSet(const CostSet& costSet, bool ignoreCurrency) const {
    return (ignoreCurrency || hasEnoughCurrency(costSet.cur)) && hasEnoughItems(*costSet.items);
}

PromisePtr UserData::doCurrencyTransaction(const CurrencySet& cs, bool subtract, bool failOnZero) {
    const DeferredPtr done = Deferred::create();
    if (CurrencySet::isZero(cs)) return done->resolve();

    const ZOLCore::CurrencyDef& rules = CommonDefs::instance()->currencyDef;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    CurrencyData result =
        subtract ? CurrencyData::subtract(currency, cs, rules, now) : CurrencyData::add(currency, cs, rules, now);
    if (!failOnZero || !result.anyLessThanZero(rules, now)) {
        currency = result;
        const CurrencySet taken = subtract ? cs : CurrencySet::subtract({}, cs);
        _spent = CurrencySet::add(_spent, CurrencySet::zeroNegative(taken));
        onCurrencyChanged();
        return done->resolve();
    }

    const CurrencySet balances = result.getCurrencySet(rules, now);
    CurrencySet::Currency missing = *std::ranges::find_if(balances.curs, [](const auto& one) { return one.val < 0; });
    missing.val = -missing.val;
    Log::InfoFormat("doCurrencyTransaction with insufficient amount\ncurrent = {0}\nrequired = {1}\ninsufficient = {2}",
                    CurrencySet::toDataObject(currency.getCurrencySet(rules, now)), CurrencySet::toDataObject(cs),
                    missing.val);
    offerMissingFunds(missing)
        ->done(whileAlive(this,
                          [=, this, before = _spent.getCurrency(missing.type).val] {
                              if (_spent.getCurrency(missing.type).val != before) {
                                  done->reject();
                                  return;
                              }
                              doCurrencyTransaction(cs, subtract, failOnZero)
                                  ->then([done] { done->resolve(); }, [done] { done->reject(); });
                          }))
        ->fail([done] { done->reject(); });
    return done;
}

PromisePtr UserData::doCostSetTransaction(const CostSet& costSet, std::function<bool()> isWanted) {
    const DeferredPtr done = Deferred::create();
    const auto hasItems = [=, this] {
        return std::ranges::all_of(costSet.items->keys(), [&](std::string_view name) {
            return inventory && inventory->canRemoveItem(name, costSet.items->getLong(name, 0));
        });
    };
    if (!hasItems()) return done->reject();
    subtractCurrencyTransaction(costSet.cur)
        ->done(whileAlive(this,
                          [=, this] {
                              if (!hasItems() || (isWanted && !isWanted())) {
                                  addCurrencyTransaction(costSet.cur);
                                  done->reject();
                                  return;
                              }
                              for (const auto& [name, count] : *costSet.items)
                                  inventory->removeItem(name, costSet.items->getLong(name, 0));
                              done->resolve();
                          }))
        ->fail([done] { done->reject(); });
    return done;
}

} // namespace ZOL
