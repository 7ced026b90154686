// How walkers keep apart decides where everybody is, to the last bit. So the walker, which leaves out what can't
// matter, is compared with the rules followed one by one.
#include "battle/sim/UnitHash.h"
#include "battle/units/Walker.h"
#include "defs/BattleTiming.h"
#include "tests/battle/Fighter.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

using namespace ZOLBattle;

namespace {

using G = GridNode;

// The rules in their plain form, as the yardstick for the walker. It reads the battle and changes
// nothing in it; what the walker should do to itself and to others ends up in the public fields.
// An object is good for one run, since sums, count and seen units aren't cleared.
class PlainAvoidance {
public:
    // The position is the one after this frame's step, not where the unit still stands in the
    // state.
    PlainAvoidance(BattleState& state, const BattleUnit& me, const FPVec3& pos, const FPVec3& facing,
                   const FPVec3& goal, Fix64 speed)
        : state_(state), me_(me), pos_(pos), velDir_(facing), goal_(goal), isMoving_(speed > Fix64::Zero) {}

    // Units come first, then cells: a unit dealt with as a circle is marked as seen, and its cells
    // are then skipped instead of counting again as blocks. The sums are scaled at the very end,
    // when the count is known.
    void run(Fix64 maxStep) {
        const Fix64 r = me_._unitClass->radius;
        // Own radius plus 1, rounded up: a radius of 1 gives 2, one of 1.5 gives 3. The other
        // unit's radius isn't part of it, so with two radii of 1 a neighbour 2.5 away is skipped
        // here, although avoidUnit would reach out to 3.
        const Fix64 reach = Fix64::Max(Fix64::One, Fix64::Ceiling(r + Fix64::One));
        const auto nearby = state_._unitFactory->_unitHash->findUnitsByMoveType(pos_, reach, false);
        for (const BattleUnit* u : nearby) {
            if (u->_idkey == me_._idkey || u->_unitClass->nocollide) continue;
            if (FPVec3::DistanceSq2D(u->_pos, pos_) >= Fix64::Sq(reach) || seen_.contains(u->_idkey)) continue;
            // A unit that caused no steering isn't marked as seen, so its cells may still act as
            // blocks. One that caused two kinds of steering still raises the count by one.
            if (avoidUnit(*u, true) < 1) continue;
            seen_.insert(u->_idkey);
            count_++;
        }
        avoidCells(static_cast<std::int32_t>(reach));

        // The impulse is an average over what was avoided; with nothing counted there would be a
        // division by zero.
        if (count_ >= 1) {
            impulse.Mul(maxStep / Fix64(count_));
            impulse.Mul(Fix64::HalfSq);
        }
        // Blocks push with full force, units with a part of it. If there is a push from blocks,
        // the other two shrink by how far they point against it: the factor (dot + 1) / 2 is 1 for
        // the same direction, a half at right angles and 0 for the opposite one, so nobody is
        // driven into a wall. The directions are taken from copies, which keeps the lengths of the
        // sums.
        push = blockPush_;
        unitPush_.Mul2D(Fix64::HalfSq);
        FPVec3 n = blockPush_;
        if (n.Normalize2D() > Fix64::Zero) {
            FPVec3 un = unitPush_, im = impulse;
            un.Normalize();
            im.Normalize();
            unitPush_.Mul2D((FPVec3::Dot2D(n, un) + Fix64::One) * Fix64::Half);
            impulse.Mul2D((FPVec3::Dot2D(n, im) + Fix64::One) * Fix64::Half);
        }
        push.Add(unitPush_);
    }

    FPVec3 impulse, push;
    std::set<std::int32_t> pushed; // whom this one pushes
    // Set when the unit stands on a cell that carries the id of another unit not yet dealt with.
    bool isPushed = false;

private:
    // Returns how many kinds of steering the unit caused, 0 to 2. A push alone returns 0, so
    // overlapping someone while walking away from them moves the unit without touching the count.
    int avoidUnit(const BattleUnit& u, bool checkGoal) {
        const Fix64 sumR = u._unitClass->radius + me_._unitClass->radius, extR = sumR + Fix64::One;
        FPVec3 d(pos_.x - u._pos.x, Fix64::Zero, pos_.z - u._pos.z);
        const Fix64 lenSq = d.MagnitudeSq();
        if (lenSq >= Fix64::Sq(extR)) return 0;
        // Keeps its initial value if both stand on the same spot. There is no direction to part in
        // then, so sideways to the walk is taken. That is at right angles to the velocity, so
        // steer does nothing and the push alone separates them.
        Fix64 len;
        if (lenSq > Fix64::Zero)
            len = d.Normalize();
        else
            d = across();
        int result = 0;
        // The other one stands at the goal, so heading straight on would be in vain. The walker is
        // led past it on the side whose flank is nearer to the goal; a tie goes to the subtracted
        // side.
        if (checkGoal && FPVec3::DistanceSq2D(u._pos, goal_) < Fix64::Sq(extR) && isMoving_) {
            const FPVec3 side(d.z, Fix64::Zero, -d.x);
            FPVec3 p1 = u._pos, p2 = u._pos;
            p1.MulAdd2D(side, sumR);
            p2.MulSub2D(side, sumR);
            const Fix64 k = BattleTiming::kFrameTime * Fix64(120);
            if (FPVec3::DistanceSq2D(p1, goal_) < FPVec3::DistanceSq2D(p2, goal_))
                impulse.MulAdd2D(side, k);
            else
                impulse.MulSub2D(side, k);
            result = 1;
        }
        // At most 1: a unit of mass 1 moves one of mass 3 with a third of the force, while a
        // heavier or equal one uses all of it.
        const Fix64 mass = u._unitClass->mass, massRatio = mass / Fix64::Max(mass, me_._unitClass->mass);
        if (len < sumR) {
            // What has no seeker, such as a building, can push but isn't noted as pushed.
            if (u._seeker) pushed.insert(u._idkey);
            unitPush_.MulAdd(d, Fix64::Min(sumR - len, Fix64::HalfSq) * massRatio);
        }
        return steer(d, (extR - len) * massRatio) ? result + 1 : result;
    }

    void avoidCells(std::int32_t reach) {
        const std::int32_t ownWall = me_.checkFlags(BattleUnit::Flag_Attacker)   ? G::kGridFlag_WallAtk
                                     : me_.checkFlags(BattleUnit::Flag_Opponent) ? G::kGridFlag_WallOp
                                                                                 : 0;
        const auto cx = static_cast<std::int32_t>(pos_.x), cz = static_cast<std::int32_t>(pos_.z);
        // A position may lie exactly on the far border, since the clamp after a move allows it: 7
        // on a field of 7 would be a column too many and becomes 6. The unclamped cell still
        // centres the search below.
        const std::int32_t ownX = std::clamp(cx, 0, state_._gridSizeX - 1);
        const std::int32_t ownZ = std::clamp(cz, 0, state_._gridSizeY - 1);
        const std::int32_t height = state_._terHeight(ownX, ownZ), flags = state_._squadGrid(ownX, ownZ).flags;
        const std::int32_t under = flags & G::kGridFlagMask_UnitID;
        // Here the unit is counted and marked whatever avoidUnit returns, and the goal is left out
        // of it.
        if (under != 0 && !seen_.contains(under)) {
            const BattleUnit* u = state_._unitFactory->getUnit(under);
            if (u && u != &me_) {
                avoidUnit(*u, false);
                isPushed = true;
                seen_.insert(under);
                count_++;
            }
        }
        // The end is exclusive: a reach of 2 gives 5 cells a side before clipping.
        std::int32_t sx = cx - reach, ex = cx + reach + 1, sz = cz - reach, ez = cz + reach + 1;
        state_._clipCoordsInclusive(sx, sz, ex, ez);
        for (std::int32_t x = sx; x < ex; ++x) {
            for (std::int32_t z = sz; z < ez; ++z) {
                const std::int32_t cell = state_._squadGrid(x, z).flags, id = cell & G::kGridFlagMask_UnitID;
                if (id != 0 && seen_.contains(id)) continue;
                // The order matters. A step in height blocks unless a ramp is at either end of it,
                // and a gate then overrides both answers: it is open to its own side even if
                // flagged unwalkable, and closed to others, neutral units included.
                bool isBlock = cell & G::kGridFlagMask_Blocked;
                if (!isBlock)
                    isBlock = state_._terHeight(x, z) != height && !(cell & G::kGridFlagMask_Ramp) &&
                              !(flags & G::kGridFlagMask_Ramp);
                if (cell & G::kGridFlag_Gate) isBlock = (cell & G::kGridFlagMask_Walls) != ownWall;
                if (isBlock) count_ += avoidBlock({Fix64(x) + Fix64::Half, Fix64::Zero, Fix64(z) + Fix64::Half});
            }
        }
    }

    // A block counts as a circle and the walker as one of 0.525, whatever its class says: contact
    // begins at 1.025 and steering at 2.025. Unlike with units, the push has no cap. Exactly on
    // the centre there is no direction, hence no effect.
    bool avoidBlock(const FPVec3& block) {
        const Fix64 sumR = Fix64(0.525f) + Fix64::Half, extR = sumR + Fix64::One;
        FPVec3 d(pos_.x - block.x, Fix64::Zero, pos_.z - block.z);
        const Fix64 lenSq = d.MagnitudeSq();
        if (lenSq <= Fix64::Zero || lenSq >= Fix64::Sq(extR)) return false;
        const Fix64 len = d.Normalize();
        if (len < sumR) blockPush_.MulAdd(d, sumR - len);
        return steer(d, extR - len);
    }

    // d points from the obstacle to the walker, so a product of zero or more means it isn't
    // getting closer. Otherwise it is turned by d plus its direction, the more so the straighter
    // it walks in. Head-on those two cancel out, and below -0.98 the way across is used instead.
    bool steer(const FPVec3& d, Fix64 weight) {
        const Fix64 dd = FPVec3::Dot(d, velDir_);
        if (dd >= Fix64::Zero) return false;
        FPVec3 dir = d;
        dir.Add(velDir_);
        impulse.MulAdd(dd < Fix64(-0.98f) ? across() : dir, -dd * weight);
        return true;
    }
    FPVec3 across() const { return {velDir_.z, Fix64::Zero, -velDir_.x}; }

    BattleState& state_;
    const BattleUnit& me_;
    const FPVec3 pos_, velDir_, goal_;
    const bool isMoving_;
    FPVec3 unitPush_, blockPush_;
    std::set<std::int32_t> seen_;
    int count_ = 0;
};

} // namespace

TEST(WalkerAvoidance, IsWhatTheRulesSay) {
    std::mt19937 random(3);
    // Plain remainders rather than the library's distributions, whose results differ between
    // implementations; the generator itself is fixed by the standard. A failing round thus comes
    // back everywhere.
    const auto upTo = [&](int n) { return static_cast<int>(random() % static_cast<unsigned>(n)); };
    const auto place = [&](int size) { return Fix64(size) * Fix64::FromRaw(static_cast<std::int64_t>(random())); };
    constexpr std::uint32_t kSides[] = {Field::kAttacker, Field::kOpponent, Field::kNeutral};
    int steered = 0, pushed = 0, onStructures = 0;
    for (int round = 0; round < 400; ++round) {
        constexpr int kSize = 7; // crowded
        Field field(kSize, kSize);
        constexpr int kCells[] = {G::kGridFlag_Unwalkable, G::kGridFlag_RampPosX, G::kGridFlag_RampBlocker,
                                  G::kGridFlag_Gate | G::kGridFlag_WallAtk,
                                  G::kGridFlag_Gate | G::kGridFlag_WallOp | G::kGridFlag_Unwalkable};
        // This assignment replaces all flags of a cell, including the id of a unit standing there,
        // so it has to come before units are added.
        for (int i = upTo(12); i > 0; --i)
            field.state._squadGrid(upTo(kSize), upTo(kSize)).flags = kCells[upTo(std::size(kCells))];
        if (upTo(2)) field.add(building(2, 2), Field::kOpponent, 1 + upTo(kSize - 2), 1 + upTo(kSize - 2));
        for (int i = round % 4 == 0 ? 5 : 0; i > 0; --i) field.state._terHeight(upTo(kSize), upTo(kSize)) = 1;

        std::vector<BattleUnit*> units;
        for (int i = 0; i < 8; ++i) {
            const auto uc = fighter();
            uc->radius = Fix64(1 + upTo(4)) * Fix64::HalfSq;
            uc->mass = Fix64(1 + upTo(3));
            uc->nocollide = upTo(8) == 0;
            BattleUnit& u = field.add(uc, kSides[upTo(3)], upTo(kSize), upTo(kSize));
            // About one in six stands exactly on the unit before it, which brings up the case of
            // distance zero.
            const bool together = i > 0 && upTo(6) == 0;
            u.setPos(field.state, together ? units.back()->_pos : FPVec3(place(kSize), Fix64::Zero, place(kSize)));
            units.push_back(&u);
        }
        // Units move one after the other and stay moved, so later ones meet the new positions of
        // earlier ones.
        for (BattleUnit* u : units) {
            auto& walker = static_cast<Walker&>(*u->_seeker);
            const FPVec3 goal(place(kSize), Fix64::Zero, place(kSize)), start = u->_pos;
            const Fix64 maxStep = u->calcModMoveSpd(u->_unitClass->fpMoveSpeed) * BattleTiming::kFrameTime;
            FPVec3 way(goal.x - start.x, Fix64::Zero, goal.z - start.z), pos = start;
            // Step and facing have to be rounded as the walker rounds them, since the comparison
            // is exact. That is why the facing comes from the difference of the positions and not
            // from the way itself.
            way.Mul(Fix64::One / way.Magnitude2D());
            pos.MulAdd(way, maxStep);
            // Within one step of the goal the walker would arrive instead of avoiding anybody.
            if (FPVec3::DistanceSq2D(start, goal) <= Fix64::Sq(maxStep)) continue;
            FPVec3 facing(pos.x - start.x, Fix64::Zero, pos.z - start.z);
            facing.Normalize2D();

            // This must run before the walker's update, which moves the unit and marks others as
            // pushed in the state read here.
            PlainAvoidance expected(field.state, *u, pos, facing, goal, maxStep);
            expected.run(maxStep);
            pos.Add(expected.push);
            pos.x = Fix64::Clamp(pos.x, Fix64::Zero, Fix64(kSize));
            pos.z = Fix64::Clamp(pos.z, Fix64::Zero, Fix64(kSize));

            // Marks and impulse left by earlier units would be taken for the work of this one.
            for (BattleUnit* other : units) static_cast<Walker&>(*other->_seeker)._pushed = false;
            walker._initOutWorld = false;
            walker._impulse = {};
            walker.seekTarget(field.state, goal);
            walker._path.assign(1, {});
            walker._path[0].pos = goal; // straight on
            walker.setUpdateFlags(field.state, true, true);
            walker.update(field.state);
            ASSERT_EQ(walker._impulse, expected.impulse) << "round " << round << ", unit " << u->_idkey;
            ASSERT_EQ(FPVec3(u->_pos.x, Fix64::Zero, u->_pos.z), FPVec3(pos.x, Fix64::Zero, pos.z)) << round;
            for (BattleUnit* other : units) {
                // For the walker itself the mark means that it stood on a structure, for the
                // others that it ran into them.
                const bool wanted = other == u ? expected.isPushed : expected.pushed.contains(other->_idkey);
                ASSERT_EQ(other->_seeker->wasPushed(), wanted) << "round " << round;
            }
            steered += expected.impulse != FPVec3::Zero;
            pushed += !expected.pushed.empty();
            onStructures += expected.isPushed;
        }
    }
    EXPECT_GT(steered, 1000); // the fields had something of everything
    EXPECT_GT(pushed, 500);
    EXPECT_GT(onStructures, 50);
}
