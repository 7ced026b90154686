#include "defs/CostSet.h"

#include "core/Convert.h"
#include "core/Reflect.h"
#include "core/Round.h"

namespace ZOL {

namespace {

// The items whose scaled count is above 0.
template<class Scale>
ObjectRef scaledItems(const ASObject& items, Scale scale) {
    ObjectRef scaled = ASObject::make();
    for (const auto& [id, count] : items) {
        const std::int64_t amount = scale(Convert::toInt64(count));
        if (amount > 0) scaled->put(id, amount);
    }
    return scaled;
}

} // namespace

void CostSet::appendCostSet(const CostSet& add) {
    cur = CurrencySet::add(cur, add.cur);
    for (const auto& [id, count] : *add.items) {
        if (!count.is<std::int32_t>() && !count.is<std::int64_t>()) continue;
        items->put(id, items->getLong(id, 0) + Convert::toInt64(count));
    }
}

CostSet CostSet::createFromCurrency(const CurrencySet& currency) {
    CostSet cost;
    cost.cur = currency;
    return cost;
}

bool CostSet::isEmpty(const CostSet& cost) { return CurrencySet::isZero(cost.cur) && cost.items->size() == 0; }

CostSet CostSet::multiply(const CostSet& cost, float scale) {
    CostSet scaled = createFromCurrency(CurrencySet::multiply(cost.cur, scale));
    scaled.items = scaledItems(*cost.items, [scale](std::int64_t count) {
        return Round::halvesToEven<std::int64_t>(static_cast<double>(static_cast<float>(count) * scale));
    });
    return scaled;
}

CostSet CostSet::multiply(const CostSet& cost, std::int64_t scale) {
    CostSet scaled = createFromCurrency(CurrencySet::multiply(cost.cur, scale));
    scaled.items = scaledItems(*cost.items, [scale](std::int64_t count) { return count * scale; });
    return scaled;
}

DESCRIBE(CostSet, FIELD(cur), FIELD(items));

} // namespace ZOL
