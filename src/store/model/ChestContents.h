// What a crate may hold, as its window tells before it is bought.
#pragma once

#include "defs/RewardSet.h"

#include <vector>

namespace ZOL {

bool isMaterial(const RewardSet::ContentItem& item); // for upgrades
// Whatever their counts. Currencies have no id: their kind tells them apart.
inline bool isSameThing(const RewardSet::ContentItem& a, const RewardSet::ContentItem& b) {
    return a.type == b.type && a.id.view() == b.id.view() && a.currency.type == b.currency.type;
}

// What can be drawn from tables, each thing once; and how much comes out at least.
struct ChestContents {
    explicit ChestContents(const ASObject* tables); // table → draws; null: none

    std::vector<RewardSet::ContentItem> things; // in their order, without amounts: only that of all together is certain
    std::int64_t materials = 0, others = 0;     // of tags and parts, of everything else
};

} // namespace ZOL
