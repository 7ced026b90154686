/*
 * Runs the order and timing of a target's attacks: begin rewinds the cycle, next names the
 * follower, play starts one and step counts its hits. Uses are counted across begins.
 */
#include "shooter/targets/AttackSequence.h"

#include <algorithm>

namespace ZOL {

void AttackSequence::begin(const TargetAttackDef& def) {
    main = &def;
    playing = nullptr;
    _next = 0;
    _rounds = 0;
}

std::string_view AttackSequence::next() {
    // With a cycle of a, b, c and maxCycleLoops 2 this gives a, b, c, a, b, then an empty name.
    const std::string& name = main->cycle[_next];
    if (++_next < main->cycle.size()) return name;
    _next = 0;
    _rounds++;
    return isLastRoundOver() ? std::string_view() : name;
}

void AttackSequence::play(const TargetAttackDef& def, SFix duration) {
    playing = &def;
    _time = SFix::Zero;
    _duration = duration;
    _uses[&def]++;
}

std::int32_t AttackSequence::step(SFix dt) {
    const SFix end = _time + dt;
    const std::int32_t hits = hitsUntil(end);
    _time = end;
    return hits;
}

std::int32_t AttackSequence::hitsUntil(SFix end) const {
    // Moments are shares of the duration: 0.5 of 2 s counts in the step that reaches 1 s, and not
    // again in the next.
    return static_cast<std::int32_t>(std::ranges::count_if(playing->attackTimes, [&](SFix moment) {
        if (moment == SFix::Zero) return _time == SFix::Zero && end > SFix::Zero;
        return _duration != SFix::Zero && _time / _duration < moment && moment <= end / _duration;
    }));
}

bool AttackSequence::isUsedUp(const TargetAttackDef& def) const {
    const auto used = _uses.find(&def);
    return def.maxUseCount > 0 && used != _uses.end() && used->second >= def.maxUseCount;
}

} // namespace ZOL
