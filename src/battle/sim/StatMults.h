// A few lasting effects of one kind on a unit, one for each source. The verify stream has them in this order.
#pragma once

#include "core/Namespaces.h"
#include "defs/StatBuf.h"

#include <array>

namespace ZOLBattle {

template<std::size_t kMax>
class StatMults {
public:
    bool empty() const { return count == 0; }
    const StatMult* begin() const { return entries.data(); }
    const StatMult* end() const { return entries.data() + count; }

    // An effect that the source has here already only lasts longer: it keeps its strength. Dropped when all places are
    // taken. Whether it was refreshed.
    bool add(std::int32_t attackerID, Fix64 abs, Fix64 mult, std::int64_t endFrame, std::uint32_t flags) {
        for (std::size_t i = 0; i < count; ++i) {
            if (entries[i]._attackerUnitID != attackerID) continue;
            entries[i]._endFrame = endFrame;
            return true;
        }
        if (count < kMax) entries[count++].init(attackerID, abs, mult, endFrame, flags);
        return false;
    }
    // The last one takes an expired one's place.
    void expire(std::int64_t now) {
        for (std::size_t i = count; i-- > 0;) {
            if (entries[i]._endFrame < now) entries[i] = entries[--count];
        }
    }

    std::array<StatMult, kMax> entries;
    std::size_t count = 0; // live ones, in front
};

} // namespace ZOLBattle
