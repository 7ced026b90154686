/*
 * Launches shots, moves them once a frame and takes them out of flight when they have struck or
 * arrived. A shot lives in one of two lists: addProjectile takes a record from the free list, or
 * makes one, and appends it to those in flight, and retire brings it back. The list in flight
 * keeps the order of launch, and updates, clones, the verify stream and replay samples all go
 * through it in that order. Additions and removals are also logged while a replay is recorded,
 * until the next sample takes them.
 */
#include "battle/units/ProjectileFactory.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/DbgReplaySeq.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

Projectile& ProjectileFactory::addProjectile(BattleState& bstate, std::int64_t startFrame, FPVec3 s, const FPVec3& e,
                                             Fix64 atkDmg, const std::shared_ptr<const UnitClass>& parentUnitClass,
                                             std::uint32_t parentAttackerFlags, std::int32_t parentUnitID,
                                             std::int32_t tgtID, bool useParentmodel, bool doContextAttack,
                                             bool checkElevBonus, bool doFireFX) {
    const Fix64 radius = parentUnitClass->projParams.value().spawnRadius;
    if (radius > Fix64::Zero) {
        // The draw less one half, times the width, shifts the start by up to the radius: with
        // radius 2, a draw of 0.75 gives (0.75 - 0.5) * 4 = 1. The draws come from the battle's
        // own random source, x before z, so another order or an extra draw would change the
        // battle.
        const Fix64 width = Fix64::Two * radius;
        s.x += (bstate._random.nextFPFloat() - Fix64::Half) * width;
        s.z += (bstate._random.nextFPFloat() - Fix64::Half) * width;
    }

    std::unique_ptr<Projectile> record;
    if (_freeProjectiles.empty()) {
        record = std::make_unique<Projectile>();
    } else {
        // A used record still holds the values of its last flight until create has set it up anew.
        record = std::move(_freeProjectiles.back());
        _freeProjectiles.pop_back();
    }
    Projectile& projectile = *record;
    projectile.create(bstate, _nextProjID++, startFrame, s, e, atkDmg, parentUnitClass, parentAttackerFlags,
                      parentUnitID, tgtID, doContextAttack, checkElevBonus, doFireFX);
    // Set after create, so that nothing create writes to the flags can drop it, and before
    // recordAdded, which reads it.
    if (useParentmodel) projectile.setUseParentModel();
    // Only the pointer moves into the list. The shot stays where it is, so the reference given
    // back holds even when the vector grows.
    _projectiles.push_back(std::move(record));
    if (bstate._dbgReplayRecord) recordAdded(bstate, projectile);
    return projectile;
}

void ProjectileFactory::doFrame(BattleState& bstate) {
    // What an impact launches moves in this frame too, unless it was the last projectile's impact.
    bool last = _projectiles.empty();
    for (std::size_t i = 0; !last;) {
        // Asked before the update, which may append shots. With three in flight, a fourth launched
        // by the third's impact waits for the next frame, but one launched by the second's impact
        // still gets its turn.
        last = i + 1 == _projectiles.size();
        Projectile& projectile = *_projectiles[i];
        if (!projectile.updateFrame(bstate)) {
            ++i;
            continue;
        }
        if (bstate._dbgReplayRecord)
            _dbgReplayProjsRemoved.push_back({projectile._projID, static_cast<std::int32_t>(bstate._curFrame)});
        // The index stays, because the next shot has just moved into this place.
        retire(bstate, i);
    }
}

void ProjectileFactory::retire(BattleState& bstate, std::size_t index) {
    // The trail is cleared while the shot still knows its effect. Erasing, rather than swapping in
    // the last one, keeps the order of launch.
    _projectiles[index]->destroy(bstate);
    _freeProjectiles.push_back(std::move(_projectiles[index]));
    _projectiles.erase(_projectiles.begin() + static_cast<std::ptrdiff_t>(index));
}

void ProjectileFactory::init(BattleState& bstate) {
    while (!_projectiles.empty()) retire(bstate, 0);
    // The shots retired above log no removal, and older entries would name shots of the time
    // before.
    _dbgReplayProjsAdded.clear();
    _dbgReplayProjsRemoved.clear();
}

std::unique_ptr<ProjectileFactory> ProjectileFactory::clone() const {
    auto copy = std::make_unique<ProjectileFactory>();
    copy->_nextProjID = _nextProjID;
    // Each shot is copied by value, so both battles can go on apart. The free list isn't copied,
    // as it holds nothing of the battle's state.
    for (const auto& projectile : _projectiles) copy->_projectiles.push_back(std::make_unique<Projectile>(*projectile));
    copy->_dbgReplayProjsAdded = _dbgReplayProjsAdded;
    copy->_dbgReplayProjsRemoved = _dbgReplayProjsRemoved;
    return copy;
}

void ProjectileFactory::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const ProjectileFactory* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(std::int64_t{verify.v ? verify.v->_nextProjID : 0});
    verify.records<&ProjectileFactory::_projectiles>();
}

void ProjectileFactory::recordAdded(BattleState& bstate, const Projectile& projectile) {
    bool added = false;
    const bool usesParentModel = projectile._flags & Projectile::kFlags_DEBUGHACK_UseParentModel;
    _dbgReplayProjsAdded.push_back({
        .id = projectile._projID,
        .time = static_cast<std::int32_t>(bstate._curFrame),
        .parentUnitTypeIdx =
            bstate._unitFactory->getDebgReplayUnitTypeIdx(projectile._parentUnitClass.get(), false, added),
        .flags = usesParentModel ? ReplayNodeSet_Projectiles::kFlag_UseParentModel : 0,
    });
}

void ProjectileFactory::onDbgReplayRecordFrame(BattleState& bstate, ReplayFrameEvent& e) {
    // The logs stay as they are on an initial frame, so their entries go into the next sample.
    if (e.isInitFrame) return;
    auto set = std::make_unique<ReplayNodeSet_Projectiles>();
    for (const auto& projectile : _projectiles) set->nodeFrames.push_back(projectile->onDbgReplayRecordFrame(bstate));
    set->addedNodes = std::exchange(_dbgReplayProjsAdded, {});
    set->removedNodes = std::exchange(_dbgReplayProjsRemoved, {});
    e.curFrame->nodeSets.push_back(std::move(set));
}

} // namespace ZOLBattle
