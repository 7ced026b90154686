/*
 * Holds a target's claim that lapses: occupy() zeroes the count, one update makes it 1, the next
 * 2, which frees it.
 */
#include "shooter/level/AttackPoint.h"

namespace ZOL {

void AttackPoint::occupy(Target* target) {
    _occupyTarget = target;
    _occupied = true;
    _occupyReleaseCount = 0;
}

void AttackPoint::unoccupy() {
    _occupyTarget = nullptr;
    _occupied = false;
    _occupyReleaseCount = 0;
}

void AttackPoint::update(SFix) {
    if (++_occupyReleaseCount > 1) unoccupy();
}

} // namespace ZOL
