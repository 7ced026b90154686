// Effects on units and places, and outlines of area attacks for debugging.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/DebugVisAOEHit.h"
#include "battle/sim/ParticleState.h"
#include "defs/BattleDefs.h"

namespace ZOLBattle {

std::int32_t BattleState::addParticleElem(const EffectRef& effect, const BattleUnit& owner, std::int32_t flags) {
    if (!effect->bone.isNull()) flags |= ParticleElem::kFlag_UseUnitBone;
    return _particleState->addElem(effect, owner._idkey, owner._pos, _curFrame, flags);
}

std::int32_t BattleState::addParticleElem(const EffectRef& effect, const FPVec3& pos, std::int32_t flags) {
    return _particleState->addElem(effect, 0, pos, _curFrame, flags);
}

// What isn't set keeps the values of an earlier outline.
DebugVisAOEHit& BattleState::NewDebugAOEHit() {
    std::unique_ptr<DebugVisAOEHit> hit;
    if (_freeVisAOEHits.empty()) {
        hit = std::make_unique<DebugVisAOEHit>();
    } else {
        hit = std::move(_freeVisAOEHits.back());
        _freeVisAOEHits.pop_back();
    }
    hit->time = Fix64(0.1f);
    return *_debugVisAOEHits.emplace_back(std::move(hit));
}

void BattleState::_debugAddAOEHit(const FPVec3& pos, Fix64 radius) {
    DebugVisAOEHit& hit = NewDebugAOEHit();
    hit.flags = DebugVisAOEHit::kFlag_AOE;
    hit.pos = pos;
    hit.radius = radius;
}

void BattleState::_debugAddCapsuleAOEHit(bool roundEnd, const FPVec3& capsP1, const FPVec3& capsP2, Fix64 capsRadius) {
    DebugVisAOEHit& hit = NewDebugAOEHit();
    hit.flags = roundEnd ? DebugVisAOEHit::kFlag_Capsule : DebugVisAOEHit::kFlag_Line;
    hit.pos = capsP1;
    hit.pos2 = capsP2;
    hit.radius = capsRadius;
}

void BattleState::_debugAddConeAOEHit(const FPVec3& coneP1, const FPVec3& coneDir,
                                      std::shared_ptr<const ConeParam> coneParams) {
    DebugVisAOEHit& hit = NewDebugAOEHit();
    hit.flags = DebugVisAOEHit::kFlag_Cone;
    hit.pos = coneP1;
    hit.dir = coneDir;
    hit.coneParams = std::move(coneParams);
}

void BattleState::_updateDebugVisAOEHits() {
    std::erase_if(_debugVisAOEHits, [&](auto& hit) {
        hit->time -= BattleDefs::kFrameTime;
        if (hit->time > Fix64::Zero) return false;
        _freeVisAOEHits.push_back(std::move(hit));
        return true;
    });
}

void BattleState::_clearDebugVisAOEHits() { _debugVisAOEHits.clear(); }

} // namespace ZOLBattle
