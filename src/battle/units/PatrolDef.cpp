/*
 * Loads, saves and edits the lines of nodes that squads patrol, and picks where on a line a squad
 * begins. Stored numbers are raw fixed-point values, so encoding writes back what decoding read.
 * Adding, inserting or deleting a node recomputes each node's distance and sideways direction from
 * the node before it; code that changes _nodes or a position directly leaves those two stale. New
 * nodes and squads are placed by one search, bestSplit.
 */
#include "battle/units/PatrolDef.h"

#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleSquadDef.h"
#include "core/ASArray.h"
#include "core/Convert.h"

#include <algorithm>

namespace ZOLBattle {

// ---- the stored form: raw fixed-point numbers

static Fix64 readRaw(const ASObject& o, const char* key) { return Fix64::FromRaw(Convert::toInt64(o.get(key))); }

void PatrolDef::decodeObj(std::int32_t id, const ASObject& o) {
    const ASArray* nodes = o.get("nodes").array();
    if (!nodes) throw KeyNotFoundError("a patrol without \"nodes\"");
    _id = id;
    _nodes.clear();
    for (const Value& value : *nodes) {
        const ASObject* stored = value.object();
        if (!stored) throw NullReferenceError("null among the nodes of a patrol");
        const Fix64 x = BattleMapDef::checkCoordinate(readRaw(*stored, "x"));
        const Fix64 z = BattleMapDef::checkCoordinate(readRaw(*stored, "z"));
        // Height isn't stored, so a loaded node lies at y zero.
        Node& node = _nodes.emplace_back(FPVec3(x, Fix64::Zero, z));
        node._pauseSecs = readRaw(*stored, "p");
        node._nodeID = stored->getInteger("id", -1);
    }
    _exitRadius = readRaw(o, "e");
    _recalcCachedNodeData();
}

ObjectRef PatrolDef::encodeObj() const {
    const ArrayRef nodes = ASArray::make();
    for (const Node& node : _nodes) {
        const ObjectRef o = ASObject::make(
            {{"x", node._pos.x.RawValue()}, {"z", node._pos.z.RawValue()}, {"p", node._pauseSecs.RawValue()}});
        // A negative id means none and is left out; decodeObj reads the missing key as −1 again.
        if (node._nodeID >= 0) o->put("id", node._nodeID);
        nodes->push(o);
    }
    return ASObject::make({{"nodes", nodes}, {"e", _exitRadius.RawValue()}});
}

PatrolDef::List PatrolDef::decodeList(const ASArray* a) {
    List defs;
    if (!a) return defs;
    for (const Value& value : *a) {
        const ASObject* stored = value.object();
        if (!stored) throw NullReferenceError("null among the patrols");
        // Taken before the push, so the id equals the index in the list.
        const auto id = static_cast<std::int32_t>(defs.size());
        defs.push_back(std::make_shared<PatrolDef>());
        defs.back()->decodeObj(id, *stored);
    }
    return defs;
}

ArrayRef PatrolDef::encodeList(const List& defs) {
    const ArrayRef a = ASArray::make();
    for (const auto& def : defs) a->push(def->encodeObj());
    return a;
}

// Only the end is trimmed because squads name patrols by index: from [A, empty, B, empty] the last
// goes, but the middle one stays so that B keeps index 2.
void PatrolDef::clearUnusedTail(List& defs) {
    while (!defs.empty() && defs.back()->isEmpty()) defs.pop_back();
}

// ---- nodes

const PatrolDef::Node* PatrolDef::getNode(std::int32_t nodeIdx) const {
    const bool there = nodeIdx >= 0 && static_cast<std::size_t>(nodeIdx) < _nodes.size();
    return there ? &_nodes[static_cast<std::size_t>(nodeIdx)] : nullptr;
}

PatrolDef::Node* PatrolDef::getNode(std::int32_t nodeIdx) {
    // as_const picks the const overload; without it this would call itself without end.
    return const_cast<Node*>(std::as_const(*this).getNode(nodeIdx));
}

PatrolDef::Node& PatrolDef::addNode(const FPVec3& pos) {
    _nodes.emplace_back(pos);
    _recalcCachedNodeData();
    return _nodes.back();
}

PatrolDef::Node& PatrolDef::insertNode(const FPVec3& pos) {
    if (_nodes.size() < 2) return addNode(pos);
    // A split of −1 inserts at the very front. With nodes at x 0 and 10, a point at x 4 gets split
    // 0 and lands at index 1.
    const auto node = _nodes.insert(_nodes.begin() + bestSplit(pos) + 1, Node(pos));
    _recalcCachedNodeData();
    return *node;
}

std::int32_t PatrolDef::findClosestNode(const FPVec3& pos, Fix64 radius) const {
    std::int32_t closest = -1;
    Fix64 best = Fix64::MaxValue;
    for (std::size_t i = 0; i < _nodes.size(); ++i) {
        const Fix64 distSq = FPVec3::DistanceSq2D(_nodes[i]._pos, pos);
        // Strict on both counts: a node exactly at the radius isn't found, and of equally near
        // nodes the first wins.
        if (distSq >= best || distSq >= Fix64::Sq(radius)) continue;
        closest = static_cast<std::int32_t>(i);
        best = distSq;
    }
    return closest;
}

std::int32_t PatrolDef::delClosestNode(const FPVec3& pos, Fix64 radius) {
    const std::int32_t closest = findClosestNode(pos, radius);
    if (closest >= 0) _nodes.erase(_nodes.begin() + closest);
    _recalcCachedNodeData();
    return closest;
}

void PatrolDef::assignUnitNode(std::int32_t myPatrolSetIdx, BattleSquadDef& squad) const {
    if (squad._unitTypeCounts.empty()) return;
    squad._patrolSetID = myPatrolSetIdx;
    squad._patrolNodeID = 0;
    // bestSplit needs a line, so shorter patrols keep node 0.
    if (_nodes.size() < 2) return;
    const FPVec3 point(Fix64(squad._posX), Fix64::Zero, Fix64(squad._posY));
    squad._patrolNodeID = bestSplit(point);
}

Fix64 PatrolDef::pointLineSegmentMinDistSq(const FPVec3& p, const FPVec3& s, const FPVec3& e) {
    FPVec3 segment = e, toPoint = p, closest = s;
    segment.Sub(s);
    toPoint.Sub(s);
    const Fix64 lengthSq = segment.MagnitudeSq2D();
    // A segment without length keeps s as the closest point, which avoids dividing by zero. For s
    // (0, 0), e (10, 0) and p (4, 3), along is 40 / 100 = 0.4 and the result 9.
    if (lengthSq != Fix64::Zero) {
        const Fix64 along = Fix64::Clamp(FPVec3::Dot2D(toPoint, segment) / lengthSq, Fix64::Zero, Fix64::One);
        closest.MulAdd2D(segment, along);
    }
    return FPVec3::DistanceSq2D(p, closest);
}

// The node behind which the point fits best into a line of at least two: −1 for before the first.
std::int32_t PatrolDef::bestSplit(const FPVec3& point) const {
    const auto last = static_cast<std::int32_t>(_nodes.size()) - 1;
    std::int32_t split = -1;
    Fix64 best = FPVec3::DistanceSq2D(point, _nodes.front()._pos);
    const auto offer = [&](std::int32_t node, Fix64 distSq) {
        // Ties keep the earlier offer, so the ends must come before the segments. With nodes at x
        // 0 and 10, a point at −3 is 9 from both the first node and the segment and stays at −1;
        // one at 13 stays at 1.
        if (distSq >= best) return;
        best = distSq;
        split = node;
    };
    offer(last, FPVec3::DistanceSq2D(point, _nodes.back()._pos));
    for (std::int32_t i = 0; i < last; ++i)
        offer(i, pointLineSegmentMinDistSq(point, _nodes[static_cast<std::size_t>(i)]._pos,
                                           _nodes[static_cast<std::size_t>(i) + 1]._pos));
    return split;
}

void PatrolDef::_recalcCachedNodeData() {
    if (_nodes.empty()) return;
    _nodes[0]._distToPrev = Fix64::Zero;
    _nodes[0]._crossDir = FPVec3::PosX;
    for (std::size_t i = 1; i < _nodes.size(); ++i) {
        FPVec3 direction = _nodes[i]._pos;
        direction.Sub(_nodes[i - 1]._pos);
        direction.y = Fix64::Zero;
        _nodes[i]._distToPrev = direction.Normalize2D();
        direction.crossProduct(FPVec3::PosY);
        _nodes[i]._crossDir = direction;
    }
    // Nothing leads to the first node, so it borrows the second's direction; a lone node keeps
    // PosX.
    if (_nodes.size() > 1) _nodes[0]._crossDir = _nodes[1]._crossDir;
}

} // namespace ZOLBattle
