/*
 * Adds the place to a comparison error on its way up through nested records.
 */
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

void failWithin(std::string_view place, const CompareBufferException& error) {
    const std::string inner = error.what();
    // "_units[3]" and "_health: 52 != 40" get a dot between them; "_units" and "[3]" don't.
    const bool joined = place.empty() || inner.empty() || inner.front() == '[' || inner.front() == ':';
    throw CompareBufferException(std::string(place) + (joined ? "" : ".") + inner);
}

} // namespace ZOLBattle
