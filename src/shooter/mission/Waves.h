// The waves of a mission, one after the other, and the pauses between them. A mission without any is always in its
// last.
#pragma once

#include "core/SFix.h"
#include "shooter/defs/ShooterID.h"

#include <optional>
#include <vector>

namespace ZOL {

class SGroup;

class Waves {
public:
    void add(SGroup& group) { _groups.push_back(&group); }
    void sort();
    const std::vector<SGroup*>& groups() const { return _groups; }

    bool hasBegun() const { return _current >= 0; }
    bool isLast() const { return std::ssize(_groups) == _current + 1; }
    bool hasPassed(ShooterID groupID) const; // also for what is no wave
    SGroup& next() const;                    // not in the last one
    // The next one becomes active; those before it may stay so.
    SGroup& advance();
    bool keepsEarlier = false;

    void pause(SFix time) { _pause = time; }
    bool isPausing() const { return _pause.has_value(); }
    bool endPause(SFix dt); // false as long as it lasts

private:
    std::vector<SGroup*> _groups;
    std::ptrdiff_t _current = -1; // before the first
    std::optional<SFix> _pause;
};

} // namespace ZOL
