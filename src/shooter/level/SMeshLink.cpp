/*
 * Joins two places by a link of one action and carries walkers across it. init() reads and
 * connects the link, canUse() decides who may take it, and startTraversal() adds a crossing that
 * update() moves on step by step. The target's answers to onTraverse() drive the states: Starting
 * is repeated until it says yes, then Updating until the way is done, then Ending. The cost of the
 * link rises with incrementCost() and sinks back in update().
 */
#include "shooter/level/SMeshLink.h"

#include "client/Util.h"
#include "platform/navigation/NavSystem.h"
#include "shooter/level/LevelData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/Walker.h"

namespace ZOL {

using engine::Vector3;

void SMeshLink::init(const ASObject& data) {
    logicID = registerID(data.get("id"));
    _type = static_cast<TraverseType>(data.getInteger("type", std::int32_t(TraverseType::Animated)));
    _action = static_cast<TraverseAction>(data.getInteger("action", 0));
    if (_action < TraverseAction::Unknown || _action >= TraverseAction::_Count)
        throw ArgumentError("there is no action " + data.get("action").ToString());

    const Value &startNode = data.get("startNode"), &endNode = data.get("endNode");
    if (startNode.isObject() && endNode.isObject()) {
        start = readVector(startNode.object()->get("p"));
        end = readVector(endNode.object()->get("p"));
    } else if (data.hasOwnProperty("start") && data.hasOwnProperty("end")) {
        start = readVector(data.get("start"));
        end = readVector(data.get("end"));
    }
    const Vector3 way = end - start;
    _toVectorXZ = Vector3{way.x, 0, way.z}.normalized();
    filters.Deserialize(data.get("filters"));
    oneWay = true;
    connect();
}

void SMeshLink::onNodeLinksSet() {
    this->startNode()->tag = this->endNode()->tag = std::uint32_t(_action);
    const navigation::NavSystem& ground = *navigation::NavSystem::active();
    closestStartNode = ground.GetNearest(start, shooterManager.exclLinksRecastConstraint).node;
    closestEndNode = ground.GetNearest(end, shooterManager.exclLinksRecastConstraint).node;
}

bool SMeshLink::canUse(const Target& target) const {
    if (_action == TraverseAction::Unknown) return false;
    // Unknown would shift by -1, hence the check above; CrawlUnder, 3, gives 1 << 2 = 4.
    const std::int32_t bit = 1 << (std::int32_t(_action) - 1);
    return (target.targetDef->actionFlags & bit) && filters.canUse(target);
}

// --- Crossings

TraverseInfo::TraverseInfo(SMeshLink& parent, Walker& walker, const Vector3& endTarget)
    : parent(parent), walker(walker), startPos(parent.start), endTarget(endTarget) {}

bool TraverseInfo::updateState(TraverseState s) {
    state = s;
    return walker.parentTarget.onTraverse(s, *this);
}

void TraverseInfo::start() {
    if (parent.type() == TraverseType::Linear) linearDir = (endTarget - walker.getPos()).normalized();
}

void TraverseInfo::end() {
    // This comes first, so the target hears Ended when onComplete has already given the walker
    // back.
    if (onComplete) onComplete();
    updateState(TraverseState::Ended);
}

TraverseInfo& SMeshLink::startTraversal(Walker& walker, const Vector3& end, std::function<void()> onComplete) {
    traversals.push_back(std::make_unique<TraverseInfo>(*this, walker, end));
    TraverseInfo& info = *traversals.back();
    info.onComplete = std::move(onComplete);
    info.updateState(TraverseState::Setup);
    return info;
}

void SMeshLink::update(SFix dt) {
    // Falls by 1 a second and stops at 1: two increments from 1 give 2, gone after one second.
    costFactor = std::max(costFactor - float(dt), 1.0f);
    _updateCost();
    for (std::size_t i = 0; i < traversals.size();) {
        TraverseInfo& info = *traversals[i];
        if (info.paused || !moveOn(info, dt)) {
            i++;
            continue;
        }
        // Taken out of the list first, since onComplete in end() may start another crossing here
        // and so change the list.
        const std::unique_ptr<TraverseInfo> done = std::move(traversals[i]);
        traversals.erase(traversals.begin() + std::ptrdiff_t(i));
        done->end();
    }
}

bool SMeshLink::moveOn(TraverseInfo& info, SFix dt) {
    info.timeAlive += dt;
    // A dead target counts as done, so update() still calls end() and onComplete runs.
    if (info.walker.parentTarget.IsDead()) return true;
    bool isDone = false;
    if (info.state >= TraverseState::Started) {
        isDone = info.updateState(TraverseState::Updating);
    } else if (info.updateState(TraverseState::Starting)) {
        // The answer to Started is not used; Updating is first asked in the next step.
        info.updateState(TraverseState::Started);
        info.start();
    }
    if (!isDone) {
        if (info.state == TraverseState::Starting) return false;
        if (_type == TraverseType::Animated) turnAlong(info);
        if (_type != TraverseType::Linear || !slide(info, dt)) return false;
    }
    // A no keeps the crossing in the list; the next step asks Updating again, as Ending ranks
    // above Started.
    return info.updateState(TraverseState::Ending);
}

void SMeshLink::turnAlong(TraverseInfo& info) const {
    ActiveTarget& target = info.walker.parentTarget;
    const float missing = Util::deltaAngleSignedY(target.curRot, _toVectorXZ);
    // With 90 missing, a rotSpeed of 180 and a step of 0.1 s, the turn is 18; the clamp keeps the
    // last turn from swinging past.
    const float most = target.targetDef->rotSpeed * float(info.walker.getLastDeltaTime());
    target.curRot = target.curRot * engine::Quaternion::euler(0, engine::clamp(missing, -most, most), 0);
}

bool SMeshLink::slide(TraverseInfo& info, SFix dt) {
    constexpr float kMostAccel = 0.4f;
    ActiveTarget& target = info.walker.parentTarget;
    info.vel += info.linearDir * float(dt);
    info.accel = engine::clamp(info.accel + float(dt), -kMostAccel, kMostAccel);
    const Vector3 place = target.position() + info.vel * info.accel;
    // Zero or less means that the end lies at or behind the new place along the slide, so a step
    // too far counts as arrival and is set back to endTarget.
    const bool hasArrived = dot(info.endTarget - place, info.linearDir) <= 0;
    target.curPos = FixedVector3(hasArrived ? info.endTarget : place);
    return hasArrived;
}

// --- What the way costs

void SMeshLink::_updateCost() {
    if (!startNode()) return;
    // At a magnitude of 100 and a factor of 1.5, each connection of both nodes costs 150.
    const auto cost = std::uint32_t(Round::halvesToEven<std::int32_t>(pointCostMagnitude() * costFactor));
    for (navigation::NavNode* node : {startNode(), endNode()})
        for (navigation::NavConnection& way : node->connections) way.cost = cost;
}

void SMeshLink::incrementCost() {
    costFactor += 0.5f;
    _updateCost();
}

} // namespace ZOL
