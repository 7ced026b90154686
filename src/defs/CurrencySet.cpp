#include "defs/CurrencySet.h"

#include "core/ASObject.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Round.h"
#include "defs/CurrencyData.h"

#include <algorithm>

namespace ZOLCore {

#define ZOL_NAME(name) #name,
const std::array<const char*, CurrencySet::kCount> CurrencySet::cursName = {ZOL_CURRENCIES(ZOL_NAME)};
#undef ZOL_NAME

namespace {

template<class Change>
CurrencySet changed(CurrencySet set, Change change) {
    for (CurrencySet::Currency& currency : set.curs) currency.val = change(currency);
    return set;
}

} // namespace

CurrencySet::CurrencySet() {
    for (std::size_t i = 0; i < kCount; ++i) curs[i].type = static_cast<CurrencyType>(i);
}

CurrencySet::Currency CurrencySet::fromCurrencyType(CurrencyType type) const {
    return index(type) < kCount ? curs[index(type)] : Currency{};
}

std::string_view CurrencySet::getCurrencyTypeName(CurrencyType type) {
    return index(type) < kCount ? cursName[index(type)] : "";
}

CurrencySet::CurrencyType CurrencySet::typeOfName(std::string_view name) {
    return static_cast<CurrencyType>(std::ranges::find(cursName, name) - cursName.begin());
}

CurrencySet CurrencySet::createFromObject(const ASObject* object, CurrencySet target) {
    if (!object) return target;
    return changed(target,
                   [&](const Currency& currency) { return object->getLong(cursName[index(currency.type)], 0); });
}

ObjectRef CurrencySet::toDataObject(const CurrencySet& set) {
    ObjectRef object = ASObject::make();
    for (const Currency& currency : set.curs) object->put(cursName[index(currency.type)], currency.val);
    return object;
}

CurrencySet CurrencySet::add(const CurrencySet& lhs, const CurrencySet& rhs) {
    return changed(lhs, [&](const Currency& currency) { return currency.val + rhs.getCurrency(currency.type).val; });
}

CurrencySet CurrencySet::subtract(const CurrencySet& lhs, const CurrencySet& rhs) {
    return changed(lhs, [&](const Currency& currency) { return currency.val - rhs.getCurrency(currency.type).val; });
}

CurrencySet CurrencySet::multiply(const CurrencySet& set, float factor) {
    return changed(set, [&](const Currency& currency) {
        return Round::towardZero<std::int64_t>(static_cast<float>(currency.val) * factor);
    });
}

CurrencySet CurrencySet::multiply(const CurrencySet& set, std::int64_t factor) {
    return changed(set, [&](const Currency& currency) { return currency.val * factor; });
}

bool CurrencySet::equals(const CurrencySet& lhs, const CurrencySet& rhs) {
    return std::ranges::equal(lhs.curs, rhs.curs, {}, &Currency::val, &Currency::val);
}

bool CurrencySet::isZero(const CurrencySet& set) {
    return std::ranges::all_of(set.curs, [](const Currency& currency) { return currency.val == 0; });
}

bool CurrencySet::anyLessThanZero(const CurrencySet& set) {
    return std::ranges::any_of(set.curs, [](const Currency& currency) { return currency.val < 0; });
}

CurrencySet CurrencySet::zeroNegative(const CurrencySet& set) {
    return changed(set, [](const Currency& currency) { return std::max<std::int64_t>(0, currency.val); });
}

CurrencySet CurrencySet::calcCurrencyOverflow(const CurrencySet& added, const CurrencySet& base,
                                              const CurrencySet& capacity) {
    return zeroNegative(subtract(add(added, base), capacity));
}

CurrencySet::Currency CurrencySet::getMainCost(bool excludeTeamXP) const {
    Currency largest = curs[0];
    for (const Currency& currency : curs) {
        if (excludeTeamXP && currency.type == CurrencyType::teamXP) continue;
        if (currency.val > largest.val) largest = currency;
    }
    return largest;
}

std::int64_t CurrencySet::getEnergyMax(CurrencyType energyType, const CurrencySet& balances) {
    if (const EnergyKind* kind = EnergyKind::find(energyType)) return balances.getCurrency(kind->max).val;
    Log::Error("Failed to find energy max for " + std::string(getCurrencyTypeName(energyType)));
    return -1;
}

std::string CurrencySet::ToString() const {
    std::string text = "[";
    for (const Currency& currency : curs) {
        if (&currency != &curs.front()) text += ", ";
        text += currency.ToString();
    }
    return text + "]";
}

DESCRIBE(CurrencySet);

} // namespace ZOLCore
