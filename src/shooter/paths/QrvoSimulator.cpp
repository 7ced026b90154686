/*
 * Runs the frame for all agents and surveys obstacles when they are added. Update builds the tree
 * anew, lets each moving agent calculate, and only then lets them step. An obstacle gets the
 * border edges of the navigation triangles around it, and sixteen points that tell where a wall
 * cuts it off; agents test against the same walls through _isWallCulled. Agents and obstacles are
 * kept as bare pointers and not owned, so they must be removed before they are destroyed.
 */
#include "shooter/paths/QrvoSimulator.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/Scratch.h"
#include "platform/navigation/NavSystem.h"

namespace ZOL {

using namespace QuenCore;
using engine::Quaternion;
using engine::Vector3;
using navigation::NavNode;
using navigation::TriangleNode;

QrvoAgent* QrvoSimulator::AddAgent(QrvoAgent* agent) {
    if (!agent) throw ArgumentError("Agent must not be null");
    agent->simulator = this;
    agents.push_back(agent);
    return agent;
}

void QrvoSimulator::RemoveAgent(QrvoAgent* agent) {
    if (std::erase(agents, agent) == 0) {
        throw ArgumentError("Critical Bug! This should not happen. Please report this.");
    }
}

void QrvoSimulator::ClearAgents() {
    for (QrvoAgent* agent : agents) agent->simulator = nullptr;
    agents.clear();
}

void QrvoSimulator::Update(SFix dt) {
    BuildQuadtree();
    const size_t count = agents.size();
    for (size_t i = 0; i < count; i++) {
        // Who doesn't move himself is still in the tree, so others go on avoiding him.
        if (!agents[i]->enableMovement) continue;
        agents[i]->CalculateNeighbours();
        agents[i]->CalculateVelocity();
    }
    // A second loop, so that everybody calculates before the first AvoidUpdate and the tree still
    // fits the places.
    for (size_t i = 0; i < count; i++) {
        if (agents[i]->enableMovement) agents[i]->AvoidUpdate(dt);
    }
}

void QrvoSimulator::BuildQuadtree() {
    quadtree.Clear();
    if (agents.empty()) return;
    const Vector3 first = agents.front()->getPos();
    // Starting from an agent and not from 0 keeps the bounds from stretching to the origin. If the
    // first one is hidden, they merely get a little larger.
    float left = first.x, right = first.x, near = first.z, far = first.z;
    for (const QrvoAgent* agent : agents) {
        if (agent->hidePresence) continue;
        const Vector3 place = agent->getPos();
        left = std::min(left, place.x), right = std::max(right, place.x);
        near = std::min(near, place.z), far = std::max(far, place.z);
    }
    quadtree.SetBounds({left, near, right - left, far - near});
    for (QrvoAgent* agent : agents) {
        if (!agent->hidePresence) quadtree.Insert(*agent);
    }
}

// --- Obstacles

void QrvoSimulator::AddCheapObstacle(CheapObstacle& o) {
    if (std::ranges::find(cheapObstacles, &o) != cheapObstacles.end()) {
        Log::Error("Attempted to double add an obstacle");
        return;
    }
    o.id = curObstacleID++;
    // Must come before the points, which are tested against these walls.
    findWalls(o);
    for (int i = 0; i < numObstaclePointSamples; i++) {
        const Vector3 offset =
            Quaternion::euler(0, float(i) * 360 / numObstaclePointSamples, 0) * Vector3{0, 0, o.softRadius};
        // The way leads from the point back to the middle of the obstacle. The points are 22.5
        // degrees apart, and one blocked point is enough to switch the point check on.
        const bool isBlocked = _isWallCulled(o.position + offset, -offset, o.nearbyWalls);
        if (isBlocked) o.doPointCheck = true;
        o.pointTests[size_t(i)] = {o.position + offset, !isBlocked};
    }
    cheapObstacles.push_back(&o);
}

// The borders of all triangles around it. Without any ground there are none.
void QrvoSimulator::findWalls(CheapObstacle& o) const {
    const navigation::NavSystem* system = navigation::NavSystem::active();
    NavNode* home = system ? system->GetNearest(o.position, _ground).node : nullptr;
    if (!home || !home->triangle()) return;

    Scratch<TriangleNode*> used;
    used->push_back(home->triangle());
    // The list grows while it is walked, hence the index. It spreads from triangle to triangle and
    // doesn't go on through one whose position is too far away.
    for (size_t i = 0; i < used->size(); i++) {
        for (const navigation::NavConnection& way : (*used)[i]->connections) {
            TriangleNode* next = way.node->triangle();
            if (!next || std::ranges::find(*used, next) != used->end()) continue;
            if ((o.position - Vector3(next->position)).lengthSquared() <= values.obstacleWallDistSqr) {
                used->push_back(next);
            }
        }
    }
    for (const TriangleNode* node : *used) {
        for (int edge = 0; edge < TriangleNode::kCorners; edge++) {
            // An edge with a neighbour can be walked across; only the others are walls.
            if (node->neighbour(edge)) continue;
            o.nearbyWalls.push_back(node->corner(edge));
            o.nearbyWalls.push_back(node->corner(TriangleNode::after(edge)));
        }
    }
}

std::optional<float> crossing(const Vector3& start, const Vector3& end, const Vector3& wallStart,
                              const Vector3& wallEnd) {
    const Vector3 way = end - start, wall = wallEnd - wallStart, between = start - wallStart;
    const float denominator = wall.z * way.x - wall.x * way.z;
    // Parallel lines don't cross, even when they lie on each other. A way of length 0 ends here as
    // well.
    if (denominator == 0) return std::nullopt;
    const float onWay = (wall.x * between.z - wall.z * between.x) / denominator;
    const float onWall = (way.x * between.z - way.z * between.x) / denominator;
    if (onWay < 0 || onWay > 1 || onWall < 0 || onWall > 1) return std::nullopt;
    // From 0, 0 to 4, 0 against a wall from 1, -1 to 1, 1 the denominator is 8, onWay 0.25 and
    // onWall 0.5, so 0.25 is returned. Touching an end counts.
    return onWay;
}

bool _isWallCulled(const Vector3& myPos, const Vector3& myVelocity, std::span<const Vector3> walls) {
    for (size_t i = 0; i + 1 < walls.size(); i += 2) {
        // Asks whether there is a crossing, not for its value: a share of 0, right at the start,
        // counts too.
        if (crossing(myPos, myPos + myVelocity, walls[i], walls[i + 1])) return true;
    }
    return false;
}

} // namespace ZOL
