// A line of places that units walk along, pausing at some. A wave has a list of them; squads name theirs by its index.
#pragma once

#include "core/ASObject.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace ZOLBattle {

class BattleSquadDef;

class PatrolDef {
public:
    using List = std::vector<std::shared_ptr<PatrolDef>>; // a running battle shares them with its units

    class Node {
    public:
        Node() = default;
        explicit Node(const FPVec3& pos) : _pos(pos) {}

        FPVec3 _pos;
        Fix64 _pauseSecs;
        std::int32_t _nodeID = -1; // by which triggers name it
        Fix64 _distToPrev;         // these two follow from the positions
        FPVec3 _crossDir = FPVec3::PosZ;
    };

    void decodeObj(std::int32_t id, const ASObject& o);
    ObjectRef encodeObj() const;
    std::shared_ptr<PatrolDef> clone() const { return std::make_shared<PatrolDef>(*this); }
    static List decodeList(const ASArray* a);
    static ArrayRef encodeList(const List& defs);
    static void clearUnusedTail(List& defs); // removes the empty ones at the end

    bool isEmpty() const { return _nodes.empty(); }
    Node* getNode(std::int32_t nodeIdx); // null outside the list
    const Node* getNode(std::int32_t nodeIdx) const;
    Node& addNode(const FPVec3& pos);
    Node& insertNode(const FPVec3& pos);                                 // where it fits into the line
    std::int32_t findClosestNode(const FPVec3& pos, Fix64 radius) const; // −1: none
    std::int32_t delClosestNode(const FPVec3& pos, Fix64 radius);
    // Where on the line the squad begins: −1 for before the first node.
    void assignUnitNode(std::int32_t myPatrolSetIdx, BattleSquadDef& squad) const;
    static Fix64 pointLineSegmentMinDistSq(const FPVec3& p, const FPVec3& s, const FPVec3& e);

    std::int32_t _id = -1; // its place in the wave's list
    std::vector<Node> _nodes;
    Fix64 _exitRadius;

private:
    std::int32_t bestSplit(const FPVec3& point) const;
    void _recalcCachedNodeData();
};

} // namespace ZOLBattle
