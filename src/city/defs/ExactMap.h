// The two forms in city.jsn that records don't read by themselves.
#pragma once

#include "core/ExactReader.h"
#include "core/KeyWatch.h"
#include "defs/CostSet.h"

#include <string_view>

namespace ZOL {

// A map whose numbers must be whole; one that doesn't fit is logged and left out. Empty when the key is missing.
template<class Map>
void readExactMap(const ASObject& json, std::string_view key, Map& map) {
    KeyWatch::key(json, key);
    map = Json::readExactly<Map>(json.get(key)).value_or(Map());
}

// A price that is written as currencies alone: {"cSoftC": 50}.
inline ZOLCore::CurrencySet readCurrencies(const ASObject& json, std::string_view key) {
    KeyWatch::key(json, key);
    const Value& value = json.get(key);
    if (!value.isObject()) return {};
    KeyWatch::record(*value.object(), "CurrencySet", true);
    return ZOLCore::CurrencySet::createFromObject(value.object());
}
inline CostSet readCurrencyCost(const ASObject& json, std::string_view key) {
    return CostSet::createFromCurrency(readCurrencies(json, key));
}

} // namespace ZOL
