// All shots in flight, in the order of their launch.
#pragma once

#include "battle/sim/ReplayFrame.h"
#include "battle/units/Projectile.h"

#include <memory>
#include <vector>

namespace ZOLBattle {

struct ReplayFrameEvent;

class ProjectileFactory {
public:
    using Projectiles = std::vector<std::unique_ptr<Projectile>>;

    // The class must have projectile parameters; when these scatter the start, two random numbers are drawn.
    Projectile& addProjectile(BattleState& bstate, std::int64_t startFrame, FPVec3 s, const FPVec3& e, Fix64 atkDmg,
                              const std::shared_ptr<const UnitClass>& parentUnitClass,
                              std::uint32_t parentAttackerFlags, std::int32_t parentUnitID, std::int32_t tgtID,
                              bool useParentmodel, bool doContextAttack, bool checkElevBonus, bool doFireFX);
    void doFrame(BattleState& bstate);
    void init(BattleState& bstate); // for a wave: none in flight; ids go on
    const Projectiles& getProjectiles() const { return _projectiles; }

    std::unique_ptr<ProjectileFactory> clone() const;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const ProjectileFactory* v, bool write);
    void onDbgReplayRecordFrame(BattleState& bstate, ReplayFrameEvent& e);

    std::int32_t _nextProjID = 1;
    Projectiles _projectiles;
    std::vector<ReplayNodeSet_Projectiles::ProjAdd> _dbgReplayProjsAdded; // since the last sample
    std::vector<ReplayNodeSet_Projectiles::ProjRemove> _dbgReplayProjsRemoved;

private:
    void retire(BattleState& bstate, std::size_t index);
    void recordAdded(BattleState& bstate, const Projectile& projectile);

    Projectiles _freeProjectiles; // for use again
};

} // namespace ZOLBattle
