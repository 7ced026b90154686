// When the store's changing groups are open, and what they may sell then.
#pragma once

#include "core/Chance.h"
#include "defs/StoreDefs.h"

#include <optional>

namespace ZOL {

// One time that a group is open. Seconds since 1970.
struct StoreOpening {
    std::int64_t start = 0, end = 0;

    // The one that runs. None while the group is closed; with `orNext` the next one then, if it opens within a year.
    static std::optional<StoreOpening> at(const StoreGroup& group, std::int64_t now, bool orNext);
};

// When a changing group opens or closes next, so that the store has something else then.
std::int64_t nextStoreChange(const StoreDefs& store, std::int64_t now);

// Special offers sell one thing at a time; ordinary groups change what is on their shelves.
inline bool isSpecialOffer(const StoreGroup& group) { return !group.isFixed && group.specialOrder > 0; }

// Items for one opening, by weight: as many as the group shows, never one beside that whose sale it is.
std::vector<StoreDefs::ItemRef> pickStock(const StoreDefs& store, const StoreGroup& group,
                                          const std::vector<StoreDefs::ItemRef>& candidates, Chance& chance);

// Only the store sells them, where there are but so many: else coins could be made of coins.
bool isTicket(CurrencySet::CurrencyType type);

} // namespace ZOL
