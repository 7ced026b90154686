// The hand, and what a card shows on the field before it is placed.
#include "battle/client/BattleScreen.h"

namespace ZOL {

void BattleScreen::_showDeployZone(bool show) {
    if (_battle) _battle->showDeployZone(show, _isAttacker());
}

} // namespace ZOL
