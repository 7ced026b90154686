// Which attack runs: a main one first, then those of its cycle, each for its time. What it looks like and whom it hurts
// is the attacker's business (ActiveTargetAttacks.cpp).
#pragma once

#include "shooter/defs/TargetAttackDef.h"

#include <map>

namespace ZOL {

class AttackSequence {
public:
    const TargetAttackDef* main = nullptr;
    const TargetAttackDef* playing = nullptr; // stays when all is over
    const TargetAttackDef* pending = nullptr; // begins with the next step

    void begin(const TargetAttackDef& def);
    void drop() { main = playing = nullptr; }
    const TargetAttackDef* active() const { return playing ? playing : main; }

    bool isLastRoundOver() const { return main->maxCycleLoops > 0 && _rounds >= main->maxCycleLoops; }
    // The name of the cycle's next one; empty when that was all. In the last round the last one is left out.
    std::string_view next();
    std::int32_t rounds() const { return _rounds; }

    void play(const TargetAttackDef& def, SFix duration);
    bool isOver() const { return _time >= _duration; }
    SFix time() const { return _time; } // since it began to play
    std::int32_t step(SFix dt);         // hits: how many of its moments pass
    bool isUsedUp(const TargetAttackDef& def) const;

private:
    std::int32_t hitsUntil(SFix end) const;

    SFix _time, _duration;
    std::size_t _next = 0; // of the cycle
    std::int32_t _rounds = 0;
    std::map<const TargetAttackDef*, std::int32_t> _uses;
};

} // namespace ZOL
