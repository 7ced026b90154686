// A thing that the battle itself puts on the screen: a marker on a unit or a place, a sign with a text or a clock, or a
// token of won energy, which flies to the bar of the side that has won it.
#pragma once

#include "battle/sim/UIState.h"
#include "platform/movie/MovieClip.h"

#include <memory>

namespace ZOLBattle {
class BattleState;
}

namespace ZOL {

class BattleUIElem {
public:
    // Beside the layer of the battle's things, the energy bars to which tokens may fly.
    BattleUIElem(const ZOLBattle::UIElem& elem, const std::shared_ptr<movie::MovieClip>& layer,
                 const movie::MovieClip& ownEnergy, const movie::MovieClip& otherEnergy);
    ~BattleUIElem() { _root->detach(); }
    BattleUIElem(const BattleUIElem&) = delete;
    BattleUIElem& operator=(const BattleUIElem&) = delete;

    void updatePos(const ZOLBattle::BattleState& state, const ZOLBattle::UIElem& elem, float uiScale);
    bool autoUpdate(float uiScale); // each frame. Whether it has arrived; what is no token always has.

    int _updateID = -1; // the last pass that has seen the record

private:
    void _updatePos(movie::Point global, float scale);

    std::shared_ptr<movie::MovieClip> _root, _timerBar;
    bool _autoUpdateMode;
    movie::Point _from, _way;     // global
    float _share = 0, _speed = 0; // of the way, a second
};

} // namespace ZOL
