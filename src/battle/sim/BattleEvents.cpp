#include "battle/sim/BattleEvents.h"

#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

void BattleEvents::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleEvents* v, bool write) {
    VerifyRecord(b1, b2, v, write).fields<&BattleEvents::unitEventFlags, &BattleEvents::_nextUnitEventFlags>();
}

} // namespace ZOLBattle
