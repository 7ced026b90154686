#include "rules/StoreStock.h"

#include <algorithm>
#include <limits>

namespace ZOL {

std::optional<StoreOpening> StoreOpening::at(const StoreGroup& group, std::int64_t now, bool orNext) {
    constexpr std::int64_t kDay = 86400, kYear = 366;
    const TimeWindow& window = group.time;
    const auto opening = [&](std::int64_t time) {
        return StoreOpening{StoreDefs::getDayOpenTime(window, time), StoreDefs::getCloseTime(window, time)};
    };
    // In the closing second the window still counts as open.
    if (StoreDefs::getTimeRemainingSec(window, now) > 0) return opening(now);
    for (std::int64_t day = 0; orNext && day < kYear; ++day) {
        const std::int64_t time = (now / kDay + day) * kDay + window.startHour * 3600;
        if (time > now && StoreDefs::getTimeRemainingSec(window, time) > 0) return opening(time);
    }
    return std::nullopt;
}

std::int64_t nextStoreChange(const StoreDefs& store, std::int64_t now) {
    std::int64_t next = std::numeric_limits<std::int64_t>::max();
    for (const auto& [id, group] : store.groups) {
        if (group->isFixed || group->enabled != 1) continue;
        const auto opening = StoreOpening::at(*group, now, true);
        if (opening) next = std::min(next, opening->start > now ? opening->start : opening->end);
    }
    return next;
}

std::vector<StoreDefs::ItemRef> pickStock(const StoreDefs& store, const StoreGroup& group,
                                          const std::vector<StoreDefs::ItemRef>& candidates, Chance& chance) {
    std::vector<StoreDefs::ItemRef> left = candidates, picked;
    const auto isSaleOf = [&store](const StoreItem& sale, const StoreItem& item) {
        return !sale.itemOverride.empty() && sale.itemOverride == item.id && store.items.find(item.id.view());
    };
    const std::size_t count = std::size_t(std::max<std::int64_t>(1, group.itemsPerRotation));
    while (picked.size() < count && !left.empty()) {
        double all = 0;
        for (const auto& item : left) all += item->weight;
        double at = double(chance.real()) * all;
        const auto next = std::ranges::find_if(left, [&at](const auto& item) { return (at -= item->weight) < 0; });
        const StoreDefs::ItemRef item = next == left.end() ? left.back() : *next;
        picked.push_back(item);
        std::erase_if(left, [&](const StoreDefs::ItemRef& other) {
            return other == item || isSaleOf(*other, *item) || isSaleOf(*item, *other);
        });
    }
    return picked;
}

bool isTicket(CurrencySet::CurrencyType type) {
    using enum CurrencySet::CurrencyType;
    return type == caETicket || type == caPTicket || type == sETicket || type == sPTicket;
}

} // namespace ZOL
