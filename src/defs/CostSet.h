// A price: an amount of currencies and a count of each of some items.
#pragma once

#include "core/ASObject.h"
#include "defs/CurrencySet.h"

namespace ZOL {

class CostSet {
public:
    enum class PurchaseType : std::int32_t { Normal = 0, Instant = 1 };

    // Adds currencies and whole-numbered item counts; counts of another kind are passed over.
    void appendCostSet(const CostSet& add);
    static CostSet createFromCurrency(const ZOLCore::CurrencySet& currency);
    // An item with a count of 0 is still an item.
    static bool isEmpty(const CostSet& cost);
    // Currencies are truncated, item counts rounded (halves to even). Items of which nothing is left fall out.
    static CostSet multiply(const CostSet& cost, float scale);
    static CostSet multiply(const CostSet& cost, std::int64_t scale);

    ZOLCore::CurrencySet cur;
    ObjectRef items = ASObject::make(); // item id → count

    CostSet() = default;
    CostSet(const CostSet& other) : cur(other.cur), items(other.items->shallowClone()) {}
    CostSet(CostSet&&) = default;
    CostSet& operator=(CostSet other) {
        cur = other.cur;
        items = std::move(other.items);
        return *this;
    }

    REFLECTED(CostSet);
};

} // namespace ZOL
