#include "defs/CurrencyData.h"

#include "core/ASObject.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOLCore {

using CurrencyType = CurrencySet::CurrencyType;

const std::array<EnergyKind, 4> EnergyKind::all = {{
    {CurrencyType::caEEnergy, CurrencyType::caEEnergyMax, &CurrencyData::caEEnergy, &CurrencyDef::caEEnergy,
     "caEEnergyTime"},
    {CurrencyType::caPEnergy, CurrencyType::caPEnergyMax, &CurrencyData::caPEnergy, &CurrencyDef::caPEnergy,
     "caPEnergyTime"},
    {CurrencyType::sEEnergy, CurrencyType::sEEnergyMax, &CurrencyData::sEEnergy, &CurrencyDef::sEEnergy,
     "sEEnergyTime"},
    {CurrencyType::sPEnergy, CurrencyType::sPEnergyMax, &CurrencyData::sPEnergy, &CurrencyDef::sPEnergy,
     "sPEnergyTime"},
}};

const EnergyKind* EnergyKind::find(CurrencyType type) {
    const auto found = std::ranges::find(all, type, &EnergyKind::type);
    return found == all.end() ? nullptr : &*found;
}

CurrencyDef CurrencyDef::createFromObject(const ASObject& object, CurrencyDef target) {
    Json::reflectJson(object, target);
    return target;
}

std::int64_t CurrencyData::Energy::getEnergy(CurrencySet& set, CurrencyType type, const CurrencyDef::Energy& rule,
                                             std::int64_t now, const CurrencySet& balances) {
    const std::int64_t max = CurrencySet::getEnergyMax(type, balances);
    std::int64_t amount = set.getCurrency(type).val;
    if (amount >= max || rule.recoverySeconds == 0) return amount;

    constexpr std::int64_t kFarAhead = 3600; // seconds: a clock was wrong when it began
    if (time > now + kFarAhead) time = now;
    const std::int64_t units = (now - time) / rule.recoverySeconds;
    if (units <= 0) return amount;
    if (amount + units < max) {
        amount += units;
        time += units * rule.recoverySeconds; // the unfinished part of a period carries over
    } else {
        amount = max;
        time = 0;
    }
    set.setCurrency(type, amount);
    return amount;
}

void CurrencyData::Energy::setEnergy(std::int64_t amount, CurrencySet& set, CurrencyType type,
                                     const CurrencyDef::Energy& rule, std::int64_t now, const CurrencySet& balances) {
    if (amount == getEnergy(set, type, rule, now, balances)) return;
    set.setCurrency(type, amount);
    if (amount >= CurrencySet::getEnergyMax(type, balances)) {
        time = 0;
    } else if (time == 0) {
        time = now;
    }
}

std::int64_t CurrencyData::Energy::secsToMax(CurrencySet& set, CurrencyType type, const CurrencyDef::Energy& rule,
                                             std::int64_t now, const CurrencySet& balances) {
    const std::int64_t amount = getEnergy(set, type, rule, now, balances);
    return rule.recoverySeconds * (CurrencySet::getEnergyMax(type, balances) - amount);
}

CurrencyData CurrencyData::createFromObject(const ASObject* object, CurrencyData target) {
    if (!object) return target;
    target.cur = CurrencySet::createFromObject(object);
    for (const EnergyKind& kind : EnergyKind::all) (target.*kind.state).time = object->getLong(kind.timeName, 0);
    return target;
}

ObjectRef CurrencyData::toDataObject(const CurrencyData& data) {
    ObjectRef object = CurrencySet::toDataObject(data.cur);
    for (const EnergyKind& kind : EnergyKind::all) object->put(kind.timeName, (data.*kind.state).time);
    return object;
}

CurrencySet CurrencyData::getCurrencySet(const CurrencyDef& rules, std::int64_t now) {
    for (const EnergyKind& kind : EnergyKind::all)
        (this->*kind.state).getEnergy(cur, kind.type, rules.*kind.rule, now, cur);
    return cur;
}

CurrencySet CurrencyData::getStaticCurrencySet() const {
    CurrencySet set = cur;
    for (const EnergyKind& kind : EnergyKind::all) set.setCurrency(kind.type, 0);
    return set;
}

void CurrencyData::setCurrencySet(const CurrencySet& set, const CurrencyDef& rules, std::int64_t now) {
    // The maxima of the balances so far decide, not those of the new set.
    for (const EnergyKind& kind : EnergyKind::all) {
        (this->*kind.state).setEnergy(set.getCurrency(kind.type).val, cur, kind.type, rules.*kind.rule, now, cur);
    }
    cur = set;
}

CurrencyData CurrencyData::add(const CurrencyData& data, const CurrencySet& set, const CurrencyDef& rules,
                               std::int64_t now) {
    CurrencyData sum = data;
    sum.setCurrencySet(CurrencySet::add(sum.getCurrencySet(rules, now), set), rules, now);
    return sum;
}

CurrencyData CurrencyData::subtract(const CurrencyData& data, const CurrencySet& set, const CurrencyDef& rules,
                                    std::int64_t now) {
    CurrencyData rest = data;
    rest.setCurrencySet(CurrencySet::subtract(rest.getCurrencySet(rules, now), set), rules, now);
    return rest;
}

bool CurrencyData::anyLessThanZero(const CurrencyDef& rules, std::int64_t now) {
    return CurrencySet::anyLessThanZero(getCurrencySet(rules, now));
}

std::int64_t CurrencyData::secsToMax(CurrencyType type, CurrencySet balances, const CurrencyDef& rules,
                                     std::int64_t now) {
    const EnergyKind* kind = EnergyKind::find(type);
    return kind ? (this->*kind->state).secsToMax(balances, type, rules.*kind->rule, now, balances) : -1;
}

DESCRIBE(CurrencyDef::Energy, FIELD(recoverySeconds));
DESCRIBE(CurrencyDef, FIELD(caEEnergy), FIELD(caPEnergy), FIELD(sEEnergy), FIELD(sPEnergy));
DESCRIBE(CurrencyData);

} // namespace ZOLCore
