#include "battle/sim/BattleState.h"
#include "battle/sim/KnockBack.h"
#include "defs/UnitClass.h"

namespace ZOLBattle {

std::unique_ptr<KnockBack> BattleState::createKnockBack(Fix64 /*atkDmg*/, const FPVec3& pos,
                                                        const KnockBackDef& kbDef) {
    std::unique_ptr<KnockBack> knockBack;
    if (_tmpKnockBackParams.empty()) {
        knockBack = std::make_unique<KnockBack>();
    } else {
        knockBack = std::move(_tmpKnockBackParams.back());
        _tmpKnockBackParams.pop_back();
    }
    knockBack->init(pos, kbDef.knockBackForce, kbDef.knockBackDist);
    return knockBack;
}

std::unique_ptr<KnockBack> BattleState::createKnockBackCheckCharge(Fix64 atkDmg, const FPVec3& pos, const UnitClass& uc,
                                                                   const KnockBackDef& kbDef) {
    if (kbDef.chargeKnockBack && atkDmg < uc.maxChargeDmg) return nullptr;
    return createKnockBack(atkDmg, pos, kbDef);
}

void BattleState::freeKnockBackParam(std::unique_ptr<KnockBack> p) {
    if (p) _tmpKnockBackParams.push_back(std::move(p));
}

} // namespace ZOLBattle
