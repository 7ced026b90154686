#include "shooter/mission/Waves.h"

#include "shooter/level/SGroup.h"

#include <algorithm>

namespace ZOL {

void Waves::sort() {
    std::ranges::stable_sort(_groups, [](const SGroup* a, const SGroup* b) {
        return std::pair(a->waveOrder, a->logicID.idVal) < std::pair(b->waveOrder, b->logicID.idVal);
    });
}

bool Waves::hasPassed(ShooterID groupID) const {
    const auto wave = std::ranges::find(_groups, groupID, &SGroup::logicID);
    return wave == _groups.end() || wave - _groups.begin() < _current;
}

SGroup& Waves::next() const { return *_groups[std::size_t(_current + 1)]; }

SGroup& Waves::advance() {
    _current++;
    for (std::ptrdiff_t i = 0; i < std::ssize(_groups); i++)
        _groups[std::size_t(i)]->isActive = i == _current || (i < _current && keepsEarlier);
    return *_groups[std::size_t(_current)];
}

bool Waves::endPause(SFix dt) {
    *_pause -= dt;
    if (*_pause > SFix::Zero) return false;
    _pause.reset();
    return true;
}

} // namespace ZOL
