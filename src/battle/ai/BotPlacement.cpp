// Where a computer player puts a card down.
#include "battle/ai/BattleBotUtils.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "core/Sort.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOLBattle {

namespace {

// Turns a kind of place and a target into a point on the field. Rectangles are given for the
// attacker and the left half, then mirrored for the other side or a target on the right; other
// places start at the target and step back towards the own edge until a row allows deployment. The
// attacker's own edge is at row 0, the other side's at the highest row, which decides most signs
// here. Random points use up draws, so the number and order of draws are part of the result.
constexpr Fix64 kEdge{0.1f};

std::int32_t whole(Fix64 number) { return static_cast<std::int32_t>(number); }

struct Rect {
    FPVec2 min, max;
};

// Given for the attacker and the left half of the field: columns, then rows.
Rect _calcDeployMinMax(const BattleState& bstate, bool isAttacker, Fix64 x1, Fix64 x2, Fix64 y1, Fix64 y2,
                       const FPVec3& targetPos) {
    const Fix64 w = bstate._fpGridSizeX, h = bstate._fpGridSizeY;
    Rect rect{{x1, y1}, {x2, y2}};
    // A target in the right half mirrors the columns. On a width of 18, columns 2 to 5 become 13
    // to 16; x1 and x2 change places so that min stays below max.
    if (targetPos.x >= w * Fix64::Half) {
        rect.min.x = w - x2;
        rect.max.x = w - x1;
    }
    // The same for rows: on a height of 32, rows 10 to 12 become 20 to 22 for the other side.
    if (!isAttacker) {
        rect.min.y = h - y2;
        rect.max.y = h - y1;
    }
    return rect;
}

FPVec2 randomPoint(BattleRandom& random, const Rect& rect) {
    // x takes the first draw and y the second. Swapping the two lines would give other points for
    // the same random state.
    const Fix64 x = rect.min.x + random.nextFPFloat() * (rect.max.x - rect.min.x);
    const Fix64 y = rect.min.y + random.nextFPFloat() * (rect.max.y - rect.min.y);
    return {x, y};
}

// The first row from there towards the side's own edge where it may deploy; never row 0.
std::optional<std::int32_t> deployRow(const BattleState& bstate, bool isAttacker, std::int32_t x, std::int32_t row) {
    // The row it starts from is tested too. An attacker who starts at row 0 or below, or the other
    // side at _gridSizeY or above, gets no row at once.
    for (; isAttacker ? row > 0 : row < bstate._gridSizeY; row += isAttacker ? -1 : 1) {
        if (bstate.canDeploy(x, row, isAttacker)) return row;
    }
    return std::nullopt;
}

// ---- any cell of a path zone

FPVec2 placeInPathZone(BattleState& bstate, bool isAttacker, std::int32_t pathZone) {
    const std::int32_t othersGround = isAttacker ? GridNode::kGridFlag_DeployOp : GridNode::kGridFlag_DeployAtk;
    std::vector<FPVec2> cells;
    for (std::int32_t x = 0; x < whole(bstate._fpGridSizeX); ++x) {
        for (std::int32_t y = 0; y < whole(bstate._fpGridSizeY); ++y) {
            // Leaves out cells flagged for the other side alone. canDeploy() is not asked here.
            if (bstate.getPathZone(x, y) == pathZone && !(bstate._squadGrid(x, y).flags & othersGround))
                cells.emplace_back(Fix64(x), Fix64(y));
        }
    }
    // Without a cell the default point is returned and no random number is used up.
    if (cells.empty()) return {};
    // The list is filled column by column, so the same draw picks the same cell as long as this
    // loop order is kept.
    return cells[static_cast<std::size_t>(bstate._random.nextInt(static_cast<std::int32_t>(cells.size())))];
}

// ---- near the target

FPVec2 placeStrike(const BattleState& bstate, bool isAttacker, const FPVec3& tgtPos) {
    const std::int32_t row = whole(tgtPos.z);
    // Two rows short of the target on the own side, kept within the grid: an attacker aiming at
    // row 20 gets 18, and at row 1 gets 0. A strike does not have to pass canDeploy().
    return {tgtPos.x, Fix64(isAttacker ? std::max(row - 2, 0) : std::min(row + 2, bstate._gridSizeY - 1))};
}

FPVec2 placeNear(const BattleState& bstate, bool isAttacker, const FPVec3& tgtPos, std::int32_t firstRow) {
    const auto row = deployRow(bstate, isAttacker, whole(tgtPos.x), firstRow);
    // When no row allows deployment, the target's own row is returned untested.
    return {tgtPos.x, row ? Fix64(*row) : tgtPos.z};
}

// ---- so that it arrives together with the own squad that is furthest back

struct DeployOrderNode {
    // The z of the group's centre, so a position with a fraction and not a row index.
    Fix64 row;
    // The speed of the group's first unit stands for the whole squad.
    Fix64 speed;
};

// Finds the enemy group whose front edge has come closest to the own side. The radius counts: for
// the attacker a group at 21 with radius 4 (front 17) leads one at 20 with radius 1 (front 19).
// The result points into opUnitGroups, so the caller must keep that list alive.
const TargetGroup* leadingGroup(const BattleState& bstate, bool isAttacker,
                                const BattleBotUtils::Groups& opUnitGroups) {
    const TargetGroup* leading = nullptr;
    // Starts outside the field, beyond either edge, so that the first group on it is taken.
    Fix64 best = isAttacker ? bstate._fpGridSizeY + Fix64::One : Fix64::NegOne;
    for (const TargetGroup& group : opUnitGroups) {
        if (group.classifyFlags & UnitClass::kClassifyFlag_IsStrike) continue;
        const Fix64 front = isAttacker ? group.center.z - group.radius : group.center.z + group.radius;
        // Equal fronts do not replace, so the earlier group in the list stays.
        if (isAttacker ? front >= best : front <= best) continue;
        best = front;
        leading = &group;
    }
    return leading;
}

std::optional<DeployOrderNode> lastSquad(const BattleState& bstate, bool isAttacker, std::int32_t pathZone,
                                         const BattleBotUtils::Groups& myUnitGroups) {
    std::vector<DeployOrderNode> squads;
    for (const TargetGroup& group : myUnitGroups) {
        if (group.pathZone != pathZone || (group.classifyFlags & UnitClass::kClassifyFlag_IsStrike)) continue;
        // Reads the first unit without a check, so a group must not be empty. If that unit is
        // gone, the whole group is passed over.
        if (const BattleUnit* unit = bstate._unitFactory->getUnit(group.units.front()))
            squads.push_back({group.center.z, unit->_unitClass->fpMoveSpeed});
    }
    if (squads.empty()) return std::nullopt;
    stableSort(squads, [&](const DeployOrderNode& a, const DeployOrderNode& b) {
        // Sorts the squad nearest to its own edge to the front: lowest z for the attacker, highest
        // for the other side. The sort is stable, so equal rows keep the order of the groups.
        return isAttacker ? a.row.CompareTo(b.row) : b.row.CompareTo(a.row);
    });
    return squads.front();
}

Fix64 _estTimeToReachTarget(Fix64 s, Fix64 e, Fix64 spd) {
    // A squad that does not move would divide by zero; it counts as one unit of time away instead.
    return spd > Fix64::Zero ? Fix64::Abs(e - s) / spd : Fix64::One;
}

Fix64 _estDistToReachTarget(BattleState& bstate, const CardDef* card, Fix64 t) {
    // An unknown card counts as crossing the whole field. The row worked out from that lies at or
    // past the own edge, and _clipDeployPos brings it back in.
    if (!card || card->units.empty()) return bstate._fpGridSizeY;
    const UnitClassIdentifier id(card->units.front(), card->id.evolution, card->id.level, card->id.rarity);
    const auto unit = bstate._dataSet->unitDefs->getUnitDef(id, *bstate._dataSet);
    return unit ? t * unit->fpMoveSpeed : bstate._fpGridSizeY;
}

FPVec2 _clipDeployPos(const BattleState& bstate, bool isAttacker, FPVec2 p) {
    // The row is replaced only when one is found; otherwise the clamp below is all that keeps the
    // point on the field.
    if (const auto row = deployRow(bstate, isAttacker, whole(p.x), whole(p.y))) p.y = Fix64(*row);
    // kEdge keeps the point inside the last column: with a width of 18 the limit is 17.9, which
    // still belongs to cell 17, while 18 would be outside.
    p.x = Fix64::Clamp(p.x, Fix64::Zero, bstate._fpGridSizeX - kEdge);
    p.y = Fix64::Clamp(p.y, Fix64::Zero, bstate._fpGridSizeY - kEdge);
    return p;
}

// ---- in front

FPVec2 placeInFront(const BattleState& bstate, BattleRandom& random, bool isAttacker, const FPVec3& tgtPos) {
    static constexpr std::int32_t kForward = 7;
    Rect rect = _calcDeployMinMax(bstate, isAttacker, Fix64(2), Fix64(5), Fix64(10), Fix64(12), tgtPos);
    for (FPVec2* corner : {&rect.min, &rect.max}) {
        std::int32_t x = 0, y = 0;
        bool clipped = false;
        // Each corner is moved by itself, to the cell that canDeploy() gives for it, before the
        // rectangle is used.
        bstate.canDeploy(whole(corner->x), whole(corner->y), isAttacker, true, x, y, clipped);
        if (clipped) *corner = {Fix64(x), Fix64(y)};
    }
    const std::int32_t middle = whole(rect.min.x) + ((whole(rect.max.x) - whole(rect.min.x)) >> 1);
    const std::int32_t forward = isAttacker ? 1 : -1;
    // The edge nearest to the own side, for both sides: row 10 for the attacker, and row 22 on a
    // height of 32 for the other.
    const std::int32_t front = isAttacker ? whole(rect.min.y) : whole(rect.max.y);
    bool free = true;
    // Tests the rows where the rectangle would land if moved forward by 7, in its middle column:
    // from row 10 these are 17, 18 and 19. One blocked row is enough to keep the rectangle where
    // it is.
    for (std::int32_t rows = kForward; free && rows < kForward + 3; ++rows)
        free = bstate.canDeploy(middle, front + forward * rows, isAttacker);
    if (free) {
        rect.min.y += Fix64(forward * kForward);
        rect.max.y += Fix64(forward * kForward);
    }
    return randomPoint(random, rect);
}

} // namespace

FPVec2 BattleBotUtils::calcPlacePos(BattleState& bstate, BattleRandom& random, bool isAttacker, const FPVec3& tgtPos,
                                    std::int32_t pathZone, PlaceZone placeZone, std::int32_t slotClassifyFlags,
                                    const CardDef* placeCard, const Groups& myUnitGroups, const Groups& opUnitGroups,
                                    MissionType mission) {
    const auto inRect = [&](Fix64 x1, Fix64 x2, Fix64 y1, Fix64 y2) {
        return randomPoint(random, _calcDeployMinMax(bstate, isAttacker, x1, x2, y1, y2, tgtPos));
    };
    // The mission or the zone alone is enough to decide for the path zone. This branch draws from
    // bstate._random, not from the generator passed in.
    if (mission == MissionType::Waves || mission == MissionType::Escort || placeZone == PlaceZone::Waves ||
        placeZone == PlaceZone::Escort)
        return placeInPathZone(bstate, isAttacker, pathZone);
    switch (placeZone) {
    case PlaceZone::SurroundUnit:
        if (slotClassifyFlags & UnitClass::kClassifyFlag_IsStrike) return placeStrike(bstate, isAttacker, tgtPos);
        return placeNear(bstate, isAttacker, tgtPos, whole(tgtPos.z));
    case PlaceZone::AutoBuildUp: {
        const TargetGroup* enemy = leadingGroup(bstate, isAttacker, opUnitGroups);
        // Without an enemy there is nothing to arrive at, so the own squads are not searched.
        const auto squad = enemy ? lastSquad(bstate, isAttacker, pathZone, myUnitGroups) : std::nullopt;
        if (squad) {
            // The new card starts as far from the enemy as it can walk while the squad gets there.
            // Squad at 5 with speed 2, enemy at 25: time 10. A card of speed 1.5 covers 15, so an
            // attacker puts it at row 10. The enemy is taken to stand still.
            const Fix64 time = _estTimeToReachTarget(squad->row, enemy->center.z, squad->speed);
            const Fix64 distance = _estDistToReachTarget(bstate, placeCard, time);
            const Fix64 row = isAttacker ? enemy->center.z - distance : enemy->center.z + distance;
            return _clipDeployPos(bstate, isAttacker, {tgtPos.x, row});
        }
        // No enemy, or no own squad in this path zone: build up at the back.
        [[fallthrough]];
    }
    case PlaceZone::BackBuildUp: return inRect(Fix64(1), Fix64(5), kEdge, Fix64(2));
    case PlaceZone::SideDef: return inRect(Fix64(5.5f), Fix64(7), Fix64(5.5f), Fix64(7.5f));
    default: return placeInFront(bstate, random, isAttacker, tgtPos);
    }
}

FPVec2 BattleBotUtils::strategyPlacePos(BattleState& bstate, bool isAttacker, const FPVec3& tgtPos,
                                        std::int32_t pathZone, PlaceZone placeZone, std::int32_t slotClassifyFlags,
                                        const CardDef* placeCard, const Groups& myUnitGroups,
                                        const Groups& opUnitGroups) {
    // With no mission type, the zone alone can lead to the path zone branch. An area hint is
    // treated as a place around the target.
    return calcPlacePos(bstate, bstate._random, isAttacker, tgtPos, pathZone,
                        placeZone == PlaceZone::AreaHint ? PlaceZone::SurroundUnit : placeZone, slotClassifyFlags,
                        placeCard, myUnitGroups, opUnitGroups, MissionType::None);
}

// Around the own building that is nearest to the target. An error when there is none.
FPVec2 BattleBotUtils::strategyAttackPos(BattleState& bstate, bool isAttacker, const FPVec3& tgtPos,
                                         std::span<const BuildingDeployLocation> attackZones, PlaceZone placeZone) {
    if (attackZones.empty()) throw RangeError("no own building to attack from");
    const BuildingDeployLocation* nearest = &attackZones.front();
    // The squared diagonal of the field, the same measure as the squared distances below, so no
    // root is needed.
    Fix64 best = Fix64::Sq(bstate._fpGridSizeX) + Fix64::Sq(bstate._fpGridSizeY);
    for (const BuildingDeployLocation& zone : attackZones) {
        const Fix64 distance = FPVec3::DistanceSq2D(zone.pos, tgtPos);
        if (distance >= best) continue;
        best = distance;
        nearest = &zone;
    }
    // Zones other than attack and side defence use the build-up square. A square holds the low
    // corner in its first two numbers and the high corner in the last two.
    const auto& square = placeZone == PlaceZone::Attack    ? nearest->offenceSquare
                         : placeZone == PlaceZone::SideDef ? nearest->defenceSquare
                                                           : nearest->buildUpSquare;
    const FPVec2 pos = randomPoint(bstate._random, {{square[0], square[1]}, {square[2], square[3]}});
    std::int32_t x = 0, y = 0;
    bool clipped = false;
    // The square may reach over cells that are closed to this side, so the drawn point is moved to
    // the cell that canDeploy() names.
    bstate.canDeploy(whole(pos.x), whole(pos.y), isAttacker, true, x, y, clipped);
    return clipped ? FPVec2{Fix64(x), Fix64(y)} : pos;
}

FPVec2 BattleBotUtils::strategyDefensePos(const BattleState& bstate, bool isAttacker, const FPVec3& tgtPos,
                                          std::int32_t slotClassifyFlags) {
    static constexpr std::int32_t kRangedDistance = 5;
    if (slotClassifyFlags & UnitClass::kClassifyFlag_IsStrike) return placeStrike(bstate, isAttacker, tgtPos);
    // Ranged cards begin the search 5 rows behind the target on the own side: an attacker aiming
    // at row 20 starts at 15 and goes down. Others start at the target's row.
    const std::int32_t distance = slotClassifyFlags & UnitClass::kClassifyFlag_IsRanged ? kRangedDistance : 0;
    return placeNear(bstate, isAttacker, tgtPos, whole(tgtPos.z) + (isAttacker ? -distance : distance));
}

} // namespace ZOLBattle
