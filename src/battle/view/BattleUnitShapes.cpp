// Flat shapes for developers: where units stand and look, how far they reach, what flies and what it hits, and what
// computer players take for a group.
#include "battle/ai/AIModule.h"
#include "battle/ai/BattleBotUtils.h"
#include "battle/ai/GateAI.h"
#include "battle/ai/RallyAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/DebugVisAOEHit.h"
#include "battle/units/Projectile.h"
#include "battle/view/BattleVisDebug2D.h"
#include "client/Util.h"
#include "defs/AttackDef.h"
#include "render/fx/DebugLines.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ZOL {

using engine::Color, engine::Vector3;
using VexoUtil::ToVector3;
using ZOLBattle::BattleState, ZOLBattle::BattleUnit, ZOLBattle::BattleUnitFactory, ZOLBattle::DebugVisAOEHit;
using ZOLBattle::Projectile;

static constexpr float kAboveOverlays = 0.25f; // which lie on the ground

// A radius of zero or less draws nothing, so renderRanges can pass on ranges that a unit lacks.
static void addCircle(const Vector3& center, Fix64 radius, const Color& c, int segments = 16) {
    constexpr float kStartAngle = engine::kPi / 6;
    if (radius > Fix64::Zero) DebugLines::addCircle(center, float(radius), c, segments, kStartAngle, 1, true);
}

static void addQuad(const std::array<Vector3, 4>& corners, const Color& c) {
    DebugLines::addFilledPoly(corners, std::array{c, c, c, c}, DebugLines::kTwoTriangles, true);
}

// ---- units

bool BattleVisDebug2D::isSelected(const BattleUnit& u) const {
    // Goes by squad, so all units of the selected squad match. The first test keeps a negative id,
    // which means no selection, from matching units whose own squad id is negative.
    return _selected.squadDefID >= 0 && u._squadID == _selected.squadDefID;
}

// The first match wins: damage shown as white, then the selection, then the class's own debug
// colour, then the side's.
Color BattleVisDebug2D::shapeColorOf(const BattleUnit& u) const {
    if (u._visData && u._visData->_visDamaged >= 1) return Color::white;
    if (isSelected(u)) return {0.1f, 0.1f, 0.8f, 0.7f};
    if (u._unitClass->dbgColor) return VexoUtil::ToColor(*u._unitClass->dbgColor);
    return BattleUnit::isAttacker(u._flags) ? Color(0.11f, 0.5f, 0.81f, 0.5f) : Color(1, 0.3f, 0.3f, 0.5f);
}

// A building covers its cells. Arrows tell how it stands, and from where a gate takes damage.
static void renderFootprint(const BattleState& bstate, const BattleUnit& u, const Vector3& place, const Color& c) {
    constexpr float kBeyond = 0.5f, kHead = 0.25f;
    const UnitClass& type = *u._unitClass;
    float hx = float(type.footprintW) / 2, hz = float(type.footprintH) / 2;
    // Rotations 2 and 3 have this bit set and swap the sides: a footprint of 3 by 2 has halves 1.5
    // and 1, which become 1 and 1.5.
    if (u._initVisRot & 2) std::swap(hx, hz);
    const std::array corners{place + Vector3(-hx, 0, -hz), place + Vector3(-hx, 0, hz), place + Vector3(hx, 0, hz),
                             place + Vector3(hx, 0, -hz)};
    addQuad(corners, c);
    DebugLines::addLine(corners[0], corners[2], c, c, true);
    DebugLines::addLine(corners[1], corners[3], c, c, true);
    // Scaled by the half size on each axis, so the arrow ends 0.5 beyond the building's edge. With
    // hx 1.5, the way (1, 0, 0) gives a length of 2.
    const auto point = [&](const FPVec3& way, const Color& color) {
        const Vector3 to(float(way.x) * (hx + kBeyond), 0, float(way.z) * (hz + kBeyond));
        DebugLines::addArrow(place, place + to, kHead, color);
    };
    // A negative rotation is raised to 0 before the cast, and the remainder keeps the index inside
    // the table.
    point(BattleUnitFactory::kVisRotDir[std::size_t(std::max(0, u._initVisRot)) % BattleUnitFactory::kVisRotDir.size()],
          Color::white);
    if (!type.isDamageGate) return;
    if (const int dir = u.debugGetDmgDir(); dir >= 0)
        point(BattleUnitFactory::kDmgDir[std::size_t(dir) % BattleUnitFactory::kDmgDir.size()], {1, 0, 1});
    int x1 = 0, z1 = 0, x2 = 0, z2 = 0;
    // Gives null if the unit's AI is of another kind. The bounds are used only if the gate reports
    // some.
    const auto* gate = dynamic_cast<const ZOLBattle::GateAI*>(u._ai.get());
    if (!gate || !gate->getDamageAvoidBounds(x1, z1, x2, z2)) return;
    // The upper bounds are exclusive: 4 to 6 paints cells 4 and 5.
    for (int x = x1; x < x2; x++) {
        for (int z = z1; z < z2; z++) {
            const float h = float(bstate.getTerrainHeightWorld(x, z)), left = float(x), near = float(z);
            addQuad({Vector3(left, h, near), Vector3(left, h, near + 1), Vector3(left + 1, h, near + 1),
                     Vector3(left + 1, h, near)},
                    {1, 0.7f, 0.1f, 0.4f});
        }
    }
}

void BattleVisDebug2D::renderUnitShapes(const BattleState& bstate, const BattleUnit& u, bool showUnit) const {
    const UnitClass& type = *u._unitClass;
    Vector3 place(float(u.getPos().x), kAboveOverlays, float(u.getPos().z));
    // While a squad is dragged its shapes move ahead of the units, whose own positions stay
    // untouched. floor rounds downwards, so -0.5 moves the shape by a whole cell to -1.
    if (_selected.movingSquadDefID >= 0 && u._squadID == _selected.movingSquadDefID) { // by whole cells
        place.x += std::floor(float(_selected.movingSquadDeltaGridPos.x));
        place.z += std::floor(float(_selected.movingSquadDeltaGridPos.y));
    }
    const VisUnit2D* view = getVisUnit(&u);
    // In play the shape stands in for a unit that has no model. In the editor it is drawn along
    // with the model.
    const bool isDrawn = showUnit && (_editMode || !view || !view->model());
    const Color color = shapeColorOf(u);
    // A footprint width other than 0 marks a unit that covers a rectangle. The rest are discs of
    // their radius.
    if (type.footprintW != 0) {
        if (isDrawn) renderFootprint(bstate, u, place, color);
    } else if (isDrawn) {
        const auto disc = [&](const Vector3& center, const Color& c) {
            // dbgShape is the number of corners, with 3 as the fallback for values below 1. The
            // start angle comes from the facing, so the shape turns with the unit.
            DebugLines::addFilledCircle(center, float(type.radius), c, type.dbgShape < 1 ? 3 : type.dbgShape,
                                        std::atan2(float(u.getFacing().z), float(u.getFacing().x)), 1, true);
        };
        // A dark disc set off by 0.3 on both axes serves as the shadow of a flying unit. It is
        // added before the unit's own disc.
        if (type.catFlags & UnitClass::kCatFlag_Air) disc(place - Vector3(0.3f, 0, 0.3f), {0, 0, 0, 0.6f});
        disc(place, color);
    }
    if (!_editMode) return;
    if (isSelected(u)) { // its model may hide the shape
        // Covers the larger of the radius and half the longer side. A radius of 0.5 with a
        // footprint of 4 by 2 gives 2 + 0.6 = 2.6.
        const float reach = std::max(float(type.radius), float(std::max(type.footprintW, type.footprintH)) / 2) + 0.6f;
        DebugLines::addCircle(place, reach, {1, 0.78f, 0.4f, 1}, 32, 0, 1, true);
    }
    // Doesn't depend on showUnit, so ranges can be seen while the unit's own shape is hidden.
    if (_editVisLayers & EditLayers::Unit_AtkRadius) renderRanges(u, place);
    if (showUnit && (_editVisLayers & EditLayers::Patrol) && _selectedPatrolSetID >= 0 &&
        u.debugGetPatrolSetID() == _selectedPatrolSetID)
        addCircle(place, type.radius + Fix64(0.1f), {0, 1, 0, 1}, 6);
}

// The three cases don't exclude each other: a trap with a footprint gets the circles of both.
// Colours tell the ranges apart, and traps use fainter ones.
void BattleVisDebug2D::renderRanges(const BattleUnit& u, const Vector3& place) {
    const UnitClass& type = *u._unitClass;
    const Color attack(1, 1, 0.3f, 1), dead(0.3f, 0.3f, 1, 1);
    if (type.footprintW != 0) {
        addCircle(place, type.atkRange, attack);
        addCircle(place, type.deadRange, dead);
    }
    if (type.catFlags & UnitClass::kCatFlag_Trap) {
        if (!type.attacks.empty()) addCircle(place, type.attacks.front().aoeRadius, {1, 1, 0.3f, 0.5f});
        addCircle(place, type.trigRange, {1, 0.3f, 0.3f, 0.5f});
        addCircle(place, type.visActiveRange, {0.3f, 0.3f, 1, 0.5f});
    }
    if (dynamic_cast<const ZOLBattle::RallyAI*>(u._ai.get())) {
        addCircle(place, type.visRange, {0.3f, 1, 0.3f, 0.5f});
        addCircle(place, type.atkRange, attack);
    }
}

// ---- projectiles

void BattleVisDebug2D::renderProjectileShapes(const Projectile& p, bool hasView) const {
    // Marks where the projectile will end, whether or not it has a view. What follows is only for
    // projectiles without one.
    if (!_editMode && (_debugLayers & DebugLayers::ShowDebugAOE))
        addCircle(ToVector3(p._endPos), p._aoeRadius, {0.3f, 0.5f, 0.8f, 0.8f}, 10);
    if (hasView || !p._projParams) return;
    const Color usual(0.5f, 0.5f, 1, 0.8f);
    const Vector3 place = ToVector3(p._curPos), way = ToVector3(p._vel).normalized();
    if (p._projParams->initVelY > Fix64::Zero) {
        // Grows slightly with height, to hint at it in a flat drawing: 0.402 at a height of 10,
        // and never less than 0.2.
        const float radius = std::max(0.0f, (place.y + 0.1f) * 0.02f) + 0.2f;
        DebugLines::addCircle(place, radius, usual, 8, engine::kPi / 6, 1, true);
    } else if (p._projParams->flags & ZOLCore::ProjectileParams::kFlag_Arc) {
        // A strip on the ground from two units behind the projectile to below it. Each end's half
        // width follows the height there, 0.6 at height 1 and at most 2, so the strip widens
        // towards the higher end.
        const Vector3 back = place - way * 2, side = cross(Vector3::up, way);
        const auto corner = [&](const Vector3& at, float to) {
            const Vector3 edge = at + side * (std::clamp(at.y * 0.5f + 0.1f, 0.0f, 2.0f) * to);
            return Vector3(edge.x, 0, edge.z);
        };
        addQuad({corner(back, -1), corner(place, -1), corner(place, 1), corner(back, 1)}, {1, 0.5f, 0, 0.5f});
    } else {
        // The direction is normalized, so this tail is one unit long at any speed.
        DebugLines::addLine(place, place - way, usual, usual, true);
    }
}

// ---- hits and groups

static void renderDebugCapsule(const Vector3& from, const Vector3& to, float radius, const Color& c, bool drawCaps) {
    DebugLines::addFilledCapsule(from, to, radius, c, c, drawCaps, true);
}

// Open to both sides of its direction.
static void renderDebugCone(const Vector3& tip, const FPVec3& dir, const ZOLCore::ConeParam& cone, const Color& c) {
    // The circle's share is the full angle over a full turn, 2 * half / (2 * pi), which is half /
    // pi. A half angle of 45 degrees gives 0.25, and the arc starts 45 degrees before the
    // direction.
    const auto half = float(cone._coneHalfArcRad);
    const float start = std::atan2(float(dir.z), float(dir.x)) - half;
    DebugLines::addFilledCircle(tip, float(cone._coneLen), c, 20, start, half / engine::kPi, true);
}

void BattleVisDebug2D::_renderAOEHits(const BattleState& bstate) {
    const Color color(0.3f, 0.5f, 1, 0.7f);
    for (const auto& hit : bstate._debugVisAOEHits) {
        const Vector3 place = ToVector3(hit->pos), ground(place.x, 0, place.z);
        const auto radius = float(hit->radius);
        // The flags are tested in this order, so a hit with several gets one shape. Areas are laid
        // at height 0, while capsules, lines and cones keep the height of the hit.
        if (hit->flags & DebugVisAOEHit::kFlag_AOE)
            DebugLines::addFilledCircle(ground, radius, color, 10, engine::kPi / 4, 1, true);
        else if (hit->flags & (DebugVisAOEHit::kFlag_Capsule | DebugVisAOEHit::kFlag_Line))
            renderDebugCapsule(place, ToVector3(hit->pos2), radius, color, hit->flags & DebugVisAOEHit::kFlag_Capsule);
        else if ((hit->flags & DebugVisAOEHit::kFlag_Cone) && hit->coneParams)
            renderDebugCone(place, hit->dir, *hit->coneParams, color);
    }
}

// Groups are worked out anew on each call for a layer that is on, so they follow the current
// state. `moves` is there because the call wants it, and its result isn't used.
void BattleVisDebug2D::renderTargetGroups(const BattleState& bstate) const {
    const auto render = [&](DebugLayers::Bit layer, bool isAttacker, const Color& c) {
        if (!(_debugLayers & layer)) return;
        bool moves = false;
        for (const auto& group : ZOLBattle::BattleBotUtils::findTargetGroups(bstate, isAttacker, false, moves))
            addCircle(ToVector3(group.center) + Vector3(0, kAboveOverlays, 0), group.radius, c, 10);
    };
    // The layer for Op asks with isAttacker true, and the one for Atk with false.
    render(DebugLayers::OpTargetGroups, true, Color::white);
    render(DebugLayers::AtkTargetGroups, false, {1, 0, 0, 1});
}

} // namespace ZOL
