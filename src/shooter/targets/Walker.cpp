/*
 * Moves one target over the navigation graphs. moveTo plans one or more legs, past the forced
 * points while the target is alert, and _commitPath joins them into _activePath. In each frame
 * tickStarted comes first, then update, which turns the target and sets desiredVelocity, then
 * AvoidUpdate, which takes the step and keeps it on the ground. _buffer holds the next corners and
 * _wallBuffer the walls nearby; both are refilled on the way. At a link, update hands the target
 * over and stays idle until the link reports back.
 */
#include "shooter/targets/Walker.h"

#include "client/Util.h"
#include "core/Log.h"
#include "core/Scratch.h"
#include "platform/navigation/NavSystem.h"
#include "shooter/level/SMeshLink.h"
#include "shooter/level/SPath.h"
#include "shooter/level/SWaypoint.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/targets/ActiveTarget.h"

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;
using navigation::NearestNode;

namespace {

Vector3 onGround(const Vector3& v) { return {v.x, 0, v.z}; }
Quaternion yaw(float degrees) { return Quaternion::euler(0, degrees, 0); }

} // namespace

Walker::Walker(ActiveTarget& target, const ArrayRef& forcedPathArr)
    : parentTarget(target), shooterManager(target.shooterManager),
      _activePath(*target.shooterManager.defs, target.shooterManager.chance) {
    const TargetDef& def = *target.targetDef;
    radius = def.radius;
    softRadius = def.softRadius;
    height = def.height;
    mass = def.mass;
    priority = def.shovePriority;
    shooterManager.rvoSimulator->AddAgent(this);
    addForcedPaths(forcedPathArr);

    incMainGraphConstrint.graphMask = shooterManager.recastGraph ? shooterManager.recastGraph->mask() : 0;
    incMainGraphConstrint.tagMask = std::uint32_t(def.constraintActionFlags);
    // Copied before the point graph is added: paths may run through both graphs, while their ends
    // and the feet are looked up on the recast graph alone. With masks 1 and 2 the first
    // constraint has 1 and this one 3.
    incLinksConstraint = incMainGraphConstrint;
    if (shooterManager.pointGraph) incLinksConstraint.graphMask |= shooterManager.pointGraph->mask();
    // Reads the target's position, which therefore has to be set before its Walker is made.
    standOnGround();
}

Walker::~Walker() {
    // killWalker has already removed the agent if either flag is set, so it is removed only once.
    if (simulator && !_isKilled && !_killPending) simulator->RemoveAgent(this);
}

void Walker::standOnGround() {
    if (!shooterManager.navSystem) return;
    const Vector3 pos = getPos();
    const NearestNode nearest = shooterManager.navSystem->GetNearest(pos, shooterManager.exclLinksRecastConstraint);
    if (!nearest || !nearest.node->triangle()) return;
    const Vector3 on = nearest.node->triangle()->ClosestPointOnNodeXZ(pos);
    // The nearest triangle gives x and z, the ray gives the height. If the ray meets nothing, the
    // target stays where it was put.
    if (const auto ground = footing(on)) place({on.x, ground->point.y, on.z});
}

void Walker::addForcedPaths(const ArrayRef& pathArr) {
    if (!pathArr) return;
    for (const Value& serialized : *pathArr) {
        const ShooterID id = ShooterID::Factory::Deserialize(serialized);
        const auto& objects = ShooterID::Factory::GetObjectsByID(id, true);
        const auto* path = objects.size() == 1 ? dynamic_cast<const SPath*>(objects.front().get()) : nullptr;
        // A path is replaced by its nodes, so one with three nodes gives three forced points.
        // Anything else keeps its ID and is looked up when the way is planned. Positions stay
        // empty until then.
        if (path)
            for (const SPathNode* node : path->nodes) _forcedPath.push_back({node->logicID, {}});
        else
            _forcedPath.push_back({id, {}});
    }
}

// --- Where it stands

Vector3 Walker::getPos() const { return parentTarget.position(); }
// Turning changes curRot alone, but angles are measured from this product, so fakeRotation counts
// in all of them.
Quaternion Walker::getRot() const { return parentTarget.curRot * fakeRotation; }
void Walker::place(const Vector3& position) { parentTarget.curPos = FixedVector3(position); }

// --- Where it goes

void Walker::moveTo(const Vector3& targetPos) {
    _lastPathEndTestVector.reset();
    _genPaths.clear();
    Vector3 from = getPos();
    // Moves from on to the end of the last forced leg, where the leg below begins. If a leg fails,
    // nothing is committed and _activePath stays the old one.
    if (parentTarget.isAlert() && !planForcedPath(from)) return;
    if (_moveToInternal(from, targetPos, nullptr, false)) _commitPath();
}

// From one forced point to the next. False when there is no way.
bool Walker::planForcedPath(Vector3& from) {
    // A leg to a link ends at the link's start, and the next one begins at its end. isSplit marks
    // a leg whose end is a forced point that leave can tick off.
    const auto go = [&](const Vector3& to, const navigation::NavLink* link, bool isSplit) {
        const bool isThere = _moveToInternal(from, to, link, isSplit);
        from = link ? link->end : to;
        return isThere;
    };
    for (std::size_t i = 0; i < _forcedPath.size();) {
        ForcedPoint& point = _forcedPath[i];
        const auto& objects = ShooterID::Factory::GetObjectsByID(point.id, false);
        ShooterObject* object = objects.size() == 1 ? objects.front().get() : nullptr;
        const auto* waypoint = dynamic_cast<const SWaypoint*>(object);
        if (point.position) {
            const float distance = (getPos() - *point.position).lengthSquared();
            if (waypoint && distance < shooterManager.defs->waypointTagSkipDistSqr) {
                _forcedPath.erase(_forcedPath.begin()); // near enough: those before it count as passed, too
                continue;
            }
            if (!go(*point.position, nullptr, true)) return false;
        } else if (const auto* link = dynamic_cast<const SMeshLink*>(object)) {
            if (!go(link->start, link, false)) return false;
        } else if (waypoint) {
            if (waypoint->type == WaypointType::PathTag) {
                ShooterRandom& random = parentTarget.shooterManager.random;
                // The root spreads the points evenly over the circle: a value of 0.25 gives half
                // the radius, and that inner circle holds a quarter of the area. The point is
                // stored, so later plans lead to the same place.
                const float distance = std::sqrt(random.valueF()) * waypoint->radius;
                const float angle = random.valueF() * 2 * engine::kPi;
                point.position = waypoint->pos + Vector3{std::cos(angle), 0, std::sin(angle)} * distance;
                if (!go(*point.position, nullptr, true)) return false;
            }
        } else if (const auto* node = dynamic_cast<const SPathNode*>(object)) {
            point.position = node->pos;
            if (!go(node->pos, nullptr, true)) return false;
        } else {
            // An ID with no object or with several ends here too, since object is null then. The
            // message comes before the erase, which invalidates point; i stays, because the next
            // entry moves into its place.
            Log::Error("Attempted to force a path with invalid ID " + point.id.ToString());
            _forcedPath.erase(_forcedPath.begin() + std::ptrdiff_t(i));
            continue;
        }
        i++;
    }
    return true;
}

bool Walker::_moveToInternal(const Vector3& initPos, const Vector3& targetPos, const navigation::NavLink* appendLink,
                             bool isSplit) {
    _genPaths.push_back({QuenABPath::Construct(initPos, targetPos, {}, this), isSplit});
    QuenABPath& leg = *_genPaths.back().path;
    // All constraints have to be set before run, which searches with them.
    leg.nnConstraint = incLinksConstraint;
    leg.enabledTags = incLinksConstraint.tagMask;
    leg.startEndConstraint = incMainGraphConstrint;
    leg.run();
    if (leg.error()) {
        Log::Error("Path error occurred: " + leg.errorLog());
        return false;
    }
    constexpr auto kOnNode = UtilStartEndModifier::Exactness::ClosestOnNode;
    UtilStartEndModifier::Apply(&leg, false, kOnNode, kOnNode);
    // Both nodes of the link are added to the leg, so that the joined way leads over it. Nodes and
    // positions are added in pairs to keep the two lists in step.
    if (appendLink && appendLink->startNode()) {
        for (navigation::NavNode* node : {appendLink->startNode(), appendLink->endNode()}) {
            leg.path.push_back(node);
            leg.vectorPath.emplace_back(node->position);
        }
    }
    return true;
}

void Walker::_commitPath() {
    constexpr auto kMode = FunnelSimplification::Iterative;
    if (_genPaths.empty()) {
        Log::Error("Can't generate a funnel without any paths");
        return;
    }
    // A single leg can't be split: moveTo adds the leg to the target last, with isSplit false.
    if (_genPaths.size() == 1) {
        _activePath.Initialize(*_genPaths.front().path, true, kMode);
    } else {
        Scratch<navigation::NavNode*> nodes;
        Scratch<WalkerPath::Split> splits;
        for (const Leg& leg : _genPaths) {
            nodes->insert(nodes->end(), leg.path->path.begin(), leg.path->path.end());
            // A split is the number of nodes so far and the place where its leg ends. Legs of 4, 3
            // and 5 nodes, the first two split, give splits at 4 and 7.
            if (leg.isSplit) splits->push_back({int(nodes->size()), leg.path->vectorPath.back()});
        }
        _activePath.Initialize(*nodes, _genPaths.front().path->vectorPath.front(),
                               _genPaths.back().path->vectorPath.back(), true, kMode, *splits);
    }
    _consumedFirstFunnelNode = false;
    // Makes needTurn use the active allowance. update clears it, so needTurn has to be asked
    // before the next update.
    if (_isMoving) _pathUpdatedWhileMoving = true;
}

bool Walker::updateEndPosition(const Vector3& endPos) {
    if (!_activePath.NeedReseek(endPos)) return false;
    _lastPathEndTestVector.reset();
    return true;
}

bool Walker::canUse(const navigation::NavLink& link) const {
    return static_cast<const SMeshLink&>(link).canUse(parentTarget);
}

// --- Each frame

void Walker::tickStarted(SFix dt) {
    _lastDeltaTime = dt;
    // The kill takes effect one tick after killWalker asked for it.
    if (_killPending) _isKilled = true, _killPending = false;
    if (_cancelMovement) _isMoving = false;
    // Armed in each tick and disarmed by goOn. If no goOn came since the last tick, the line above
    // ends the movement.
    _cancelMovement = true;
    // With wallGetInterval 3 the walls are dropped in the third tick after they were found, and
    // update looks for them anew. An interval of 0 sets no such limit.
    if (_wallBufferClearDelay > 0 && --_wallBufferClearDelay == 0) _wallBuffer.clear();
}

Walker::UpdateResult Walker::update() {
    lastFinishedPathNode = nullptr;
    if (!enabled || _isKilled) return UpdateResult::Idle;
    _pathUpdatedWhileMoving = false;
    if (hasPassedSkippedSplit()) return UpdateResult::MovingFunnelComplete;

    WalkerPathPart* part = _activePath.GetCurrentPart();
    if (!part) return UpdateResult::Moving;
    if (const auto* special = dynamic_cast<const WalkerSpecial*>(part)) {
        avoidEnabled = false;
        immovable = true;
        TraverseSpecial(*special);
        // The link is left behind at once, so when the traversal ends and update runs again, the
        // part after it is already the current one.
        _activePath.NextPart();
        return UpdateResult::Moving;
    }

    // Asked first: who has just passed the corridor's end may stand outside of it.
    auto& funnel = static_cast<WalkerFunnel&>(*part);
    avoidEnabled = true;
    if (hasPassedEnd(funnel)) return leave(funnel);

    const ShooterDefs& defs = *shooterManager.defs;
    const Vector3 position = getPos();
    _buffer.clear();
    const WalkerFunnel::Step step = funnel.Update(position, _buffer, defs.funnelCount);
    if (step.requiresNavClamp)
        if (const auto on = backOntoGround(position)) place(*on);
    if (step.requiresRepath) return UpdateResult::Reseek;
    // Has to come before wayToCorner, which checks these walls, as keepOnGround does later. Where
    // no wall is near, the buffer stays empty and the search is repeated in each update.
    if (_wallBuffer.empty() || step.requiresWallUpdate) {
        _wallBuffer.clear();
        funnel.FindWalls(_wallBuffer, defs.wallGetDist);
        _wallBufferClearDelay = defs.wallGetInterval;
    }
    const Vector3 way = wayToCorner(position);
    // Only with a single corner left does way point straight at the end; with more it points at a
    // bend and would give a wrong direction to compare with.
    if (step.lastCorner && _buffer.size() == 1)
        watchEnd(way);
    else
        _lastPathEndTestVector.reset();
    turnTowards(way);
    return goOn();
}

Walker::UpdateResult Walker::goOn() {
    // The velocity follows the facing, not the way, so it walks in a curve while it turns.
    // turnTowards has to come before this.
    desiredVelocity = getRot() * Vector3::forward * speed;
    _isMoving = true;
    _cancelMovement = false;
    return lastFinishedPathNode ? UpdateResult::MovingFunnelComplete : UpdateResult::Moving;
}

// To the next corner that doesn't lie under its feet, unless a wall stands before that.
Vector3 Walker::wayToCorner(const Vector3& position) const {
    // With funnelSkipSquared 0.25, corners nearer than 0.5 are skipped: of two at 0.2 and 3 the
    // second is taken, unless a wall stands within 0.5 in its direction. The last corner is kept
    // however near it is. _buffer must hold at least one corner.
    const float near = std::sqrt(shooterManager.defs->funnelSkipSquared);
    Vector3 way = onGround(_buffer.front() - position);
    for (std::size_t i = 1; i < _buffer.size() && way.length() < near; i++) {
        const Vector3 next = onGround(_buffer[i] - position);
        if (_isWallCulled(position, next.normalized() * near, _wallBuffer)) break;
        way = next;
    }
    return way;
}

// The way began so near to its first forced point that this is passed already.
bool Walker::hasPassedSkippedSplit() {
    // _commitPath resets the flag, so this can happen once for each committed path.
    if (_consumedFirstFunnelNode || !_activePath.skippedFirstFunnel) return false;
    const auto* first = dynamic_cast<const WalkerFunnel*>(_activePath.GetPathAt(0));
    if (!first || !first->isSplitFunnel || _forcedPath.empty() || !_forcedPath.front().position) return false;
    finishForcedPoint();
    _consumedFirstFunnelNode = true;
    return true;
}

void Walker::finishForcedPoint() {
    lastFinishedPathNode = shooterManager.getPathNode(_forcedPath.front().id);
    _forcedPath.erase(_forcedPath.begin());
}

// Near the end of a corridor it remembers the direction there: once the end lies behind, it is passed.
void Walker::watchEnd(const Vector3& way) {
    const ShooterDefs& defs = *shooterManager.defs;
    const float distance = way.lengthSquared();
    // With limits of 4 and 1 as squares, the direction is renewed at a distance of 1.5 (2.25), but
    // kept at 0.8 (0.64). It has to be kept close by: a direction renewed each time would point at
    // the end even after it was passed.
    if (distance > defs.pathEndGenDistSqr)
        _lastPathEndTestVector.reset();
    else if (!_lastPathEndTestVector || distance > defs.pathStopEndGenDistSqr)
        _lastPathEndTestVector = way.normalized();
}

bool Walker::hasPassedEnd(const WalkerFunnel& funnel) {
    if (!_lastPathEndTestVector) return false;
    const Vector3 way = onGround(funnel.exactEnd - getPos());
    // Compared with the direction of an earlier frame, before watchEnd may replace it. If that was
    // (0, 0, 1) and the end now lies at z -0.1 from here, the product is negative and the end is
    // passed.
    const bool isBehind = dot(*_lastPathEndTestVector, way) <= 0;
    watchEnd(way);
    // An end at a wall is never reached: it is kept a little away from there.
    return isBehind || way.length() < 2 * shooterManager.defs->offNavNudge;
}

Walker::UpdateResult Walker::leave(const WalkerFunnel& funnel) {
    _lastPathEndTestVector.reset();
    // Both values are read before NextPart, after which the funnel is no longer the current part.
    const Vector3 end = funnel.exactEnd;
    const bool isSplit = funnel.isSplitFunnel;
    _activePath.NextPart();
    bool isFar = false;
    // The exact place matters only where the way stops or a link begins; between two corridors it
    // just walks on. Too far off, it isn't pulled there, and at the end of the way a new search is
    // asked for instead.
    if (!_activePath.PartsLeft() || _activePath.IsAtSpecial()) {
        isFar = onGround(end - getPos()).lengthSquared() >= shooterManager.defs->pathEndForceRepathDistSqr;
        if (!isFar) {
            place({end.x, getPos().y, end.z});
            // The jump to the end already was this frame's movement, so AvoidUpdate drops the
            // velocity once.
            _blockVelocity = true;
        }
    }
    if (isSplit && !_forcedPath.empty() && _forcedPath.front().position) finishForcedPoint();
    if (_activePath.PartsLeft()) return goOn();
    if (!isFar) return UpdateResult::Complete;
    _isMoving = false;
    return UpdateResult::ReseekImeddiate;
}

void Walker::TraverseSpecial(const WalkerSpecial& rs) {
    velocity = {};
    auto* link = dynamic_cast<SMeshLink*>(rs.nodeLink);
    if (!link) {
        Log::Error("Unhandled RichSpecial");
        return;
    }
    const auto away = [&](const Vector3& place) { return (place - getPos()).lengthSquared(); };
    // Switched off before the start, so that a callback that comes at once isn't undone. Until it
    // comes, update returns Idle.
    enabled = false;
    // The farther end is the goal, so a link works from either side: 0.3 from first and 4 from
    // second, it goes to second.
    link->startTraversal(*this, away(rs.first) > away(rs.second) ? rs.first : rs.second, [this] { enabled = true; });
    if (!_forcedPath.empty() && _forcedPath.front().id == link->logicID) _forcedPath.erase(_forcedPath.begin());
}

// --- Turning

void Walker::turnTowards(const Vector3& direction) {
    if (direction == Vector3::zero) return;
    _lastDirectionVector = direction.normalized();
    // At 180 degrees a second and 0.02 s it turns by 3.6 at most: of 10 missing degrees it makes
    // up 3.6, of -2 all. The time comes from tickStarted, which has to run first.
    const float most = parentTarget.targetDef->rotSpeed * float(_lastDeltaTime);
    const float missing = Util::deltaAngleSignedY(getRot(), _lastDirectionVector);
    parentTarget.curRot = parentTarget.curRot * yaw(engine::clamp(missing, -most, most));
}

Walker::TurnResult Walker::needTurn() {
    const TargetDef& def = *parentTarget.targetDef;
    if (!_isMoving) return _internalTurnCheck(def.rotAllowance);
    // On the move a turn is considered only for a way that has just changed or before a link;
    // otherwise update turns it as it goes.
    if (_pathUpdatedWhileMoving) return _internalTurnCheck(def.rotActiveAllowance);
    return _activePath.IsAtSpecial() ? _internalTurnCheck(def.rotAllowance) : TurnResult::None;
}

Walker::TurnResult Walker::_internalTurnCheck(float minRotationDegrees) {
    WalkerPathPart* part = _activePath.GetCurrentPart();
    if (!part) return TurnResult::None;
    Vector3 direction;
    if (const auto* special = dynamic_cast<const WalkerSpecial*>(part)) {
        direction = special->toSecondVec;
    } else if (auto* funnel = dynamic_cast<WalkerFunnel*>(part)) {
        constexpr int kCorners = 2;
        _buffer.clear();
        // Corners found from off the ground are of no use: it is put back first, then they are
        // asked for again from there.
        if (funnel->Update(getPos(), _buffer, kCorners).requiresNavClamp) {
            if (const auto on = backOntoGround(getPos())) place(*on);
            _buffer.clear();
            funnel->Update(getPos(), _buffer, kCorners);
        }
        direction = wayToCorner(getPos());
    } else {
        Log::Error("Bad path, expected a special and it wasn't a special");
        return TurnResult::None;
    }
    if (direction == Vector3::zero) return TurnResult::None;
    const float missing = Util::deltaAngleSignedY(getRot(), direction);
    // With 30 degrees allowed, -45 gives AntiClockwise and 20 gives None.
    if (std::abs(missing) <= minRotationDegrees) return TurnResult::None;
    return missing > 0 ? TurnResult::Clockwise : TurnResult::AntiClockwise;
}

// --- Among others

void Walker::onAgentCollision(QrvoAgent& agent) {
    if (auto* other = dynamic_cast<Walker*>(&agent)) _attemptShove(other->parentTarget);
}

bool Walker::_attemptShove(ActiveTarget& target) {
    const auto priorityOf = [](const ActiveTarget& one) { return one.targetDef->shovePriority; };
    if (priorityOf(target) == priorityOf(parentTarget)) return false;
    // The roles depend on the priorities alone, not on who reports the collision: a 3 shoves a 1
    // either way. Equals never shove each other.
    const bool isStronger = priorityOf(target) > priorityOf(parentTarget);
    ActiveTarget& shover = isStronger ? target : parentTarget;
    ActiveTarget& shovee = isStronger ? parentTarget : target;
    if (!shover.canShove() || !shovee.canBeShoved()) return false;
    shovee.gotoShove(shover, {});
    return true;
}

void Walker::AvoidUpdate(SFix dt) {
    if (!avoidEnabled) return;
    lastDesiredVelocity = desiredVelocity;
    const Quaternion rotation = getRot();
    const Vector3 from = getPos();
    const float seconds = float(dt);

    // The block is used up here and holds back only the desired velocity; hardImpulses still push.
    Vector3 step = std::exchange(_blockVelocity, false) ? Vector3() : desiredVelocity * seconds;
    step += hardImpulses * speed * seconds;
    // The line begins a fifth of a step behind the feet, so that a wall right at them is still
    // crossed and noticed.
    Vector3 to = keepOnGround(from - step * 0.2f, from + step);
    // Has to be asked before the height is changed: keepOnGround returns an allowed goal
    // untouched, so any difference means a wall or an edge.
    const bool isAtBorder = !(to == from + step);
    const float climb = heightAt(to) - to.y, most = parentTarget.targetDef->ySpeed * seconds;
    // With ySpeed 2 and 0.02 s, a rise of 0.1 is climbed by 0.04 in this frame. A ySpeed of 0
    // means no limit.
    to.y += most > 0 ? engine::clamp(climb, -most, most) : climb;
    place(to);

    // At a border he follows his way: turned aside, he would run on the spot against it.
    if (_isMoving && !isAtBorder && !(softRotation == Quaternion())) {
        // In longer frames he turns further: he also turns back to his way by more in them.
        constexpr float kUsualFrames = 30; // a second
        const float turn =
            Util::deltaAngleSignedY(Vector3::forward, softRotation * Vector3::forward) * seconds * kUsualFrames;
        // Half as much again as turnTowards may turn, so turning aside can outdo the turn back: at
        // 180 degrees a second and 30 frames, 9 against 6.
        const float mostTurn = parentTarget.targetDef->rotSpeed * seconds * 1.5f;
        parentTarget.curRot = parentTarget.curRot * yaw(engine::clamp(turn, -mostTurn, mostTurn));
    }
    // Cleared after use, so without a new goOn it doesn't walk on in the next frame.
    desiredVelocity = hardImpulses = {};
    softRotation = {};
    parentTarget.lastPos = from;
    parentTarget.lastRot = rotation;
}

// --- On the ground

// Neither through a wall nor off the ground.
Vector3 Walker::keepOnGround(const Vector3& from, const Vector3& to) const {
    const auto isOnGround = [&] {
        if (!shooterManager.navSystem) return true;
        const NearestNode nearest = shooterManager.navSystem->GetNearest(to, incMainGraphConstrint);
        // Without a node nearby the place counts as ground, as it does without a navigation
        // system.
        return !nearest || nearest.node->triangle()->ContainsPoint(to);
    };
    if (!_isWallCulled(from, to - from, _wallBuffer) && isOnGround()) return to;
    // If no ground is found either, the step is taken as wished.
    return backOntoGround(to).value_or(to);
}

// To the nearest place on the ground and a little further. Keeps the height.
std::optional<Vector3> Walker::backOntoGround(const Vector3& position) const {
    if (!shooterManager.navSystem) return std::nullopt;
    const NearestNode nearest = shooterManager.navSystem->GetNearest(position, incMainGraphConstrint);
    if (!nearest) return std::nullopt;
    const Vector3 on = nearest.node->triangle()->ClosestPointOnNodeXZ(position);
    // Where the ground ends at x 4.8 and the nudge is 0.1, a position at 5 becomes 4.7.
    // hasPassedEnd allows for twice this nudge.
    return on + onGround(on - position).normalized() * shooterManager.defs->offNavNudge;
}

float Walker::heightAt(const Vector3& position) const {
    // What the feet would really meet comes first, then the height on the graph, and without both
    // the height stays.
    if (const auto ground = footing(position)) return ground->point.y;
    const NearestNode nearest = shooterManager.navSystem
                                    ? shooterManager.navSystem->GetNearest(position, incMainGraphConstrint)
                                    : NearestNode();
    return nearest ? nearest.point.y : position.y;
}

// What its feet would meet there.
std::optional<engine::RayHit> Walker::footing(const Vector3& position) const {
    constexpr engine::LayerMask kSolid{~(1u << ShooterManager::kBulletLayer | 1u << ShooterManager::kAreaLayer |
                                         1u << ShooterManager::kMultiLayer | 1u << ShooterManager::kIgnoreLayer)};
    // The ray starts half the distance above and ends half below. With 0 given it is 2 long and
    // finds ground from 1 above to 1 below.
    const float given = shooterManager.defs->footSearchDist, distance = given == 0 ? 2 : given;
    return engine::Physics::castRay({position + Vector3::up * (distance / 2), -Vector3::up}, distance, kSolid);
}

// --- Coming and going

void Walker::killWalker() {
    if (_isKilled || _killPending) return;
    _killPending = true;
    // The agent leaves the simulation at once, while update sees the kill only after the next
    // tickStarted.
    if (simulator) simulator->RemoveAgent(this);
}

void Walker::Disable() {
    // A second call would save the values that the first one set, and Enable could no longer
    // restore the real ones.
    if (_beforeDisabled) return;
    _beforeDisabled = {enableMovement, hidePresence};
    enableMovement = false;
    hidePresence = true;
}

void Walker::Enable() {
    if (!_beforeDisabled) return;
    enableMovement = _beforeDisabled->enableMovement;
    hidePresence = _beforeDisabled->hidePresence;
    _beforeDisabled.reset();
}

// --- Whether one gets there at all

bool Walker::canMoveToPos(const ShooterManager& shooterManager, const Target& target, const Vector3& targetPos,
                          float maxDistance) {
    const navigation::NavSystem* system = shooterManager.navSystem.get();
    if (!system) return false;
    const auto nodeAt = [&](const Vector3& place) {
        return system->GetNearest(place, shooterManager.exclLinksRecastConstraint).node;
    };
    const navigation::NavNode *start = nodeAt(target.position()), *goal = nodeAt(targetPos);
    if (!start || !goal) return false;
    // This is the straight distance between the two nodes, not the length of the way, which may be
    // longer.
    if (distance(Vector3(start->position), Vector3(goal->position)) >= maxDistance) return false;
    if (start->originArea == goal->originArea) return true;

    // From area to area over the links that it can take.
    Scratch<const SMeshLink*> taken;
    const auto takeFrom = [&](std::uint32_t area) {
        for (const SMeshLink* link : shooterManager.links) {
            if (!link->closestStartNode || !link->closestEndNode || !link->oneWay) continue;
            if (link->closestStartNode->originArea != area || link->closestEndNode->originArea == area) continue;
            // Each link is taken once, so links that lead in a circle don't keep the search going
            // forever.
            if (link->canUse(target) && std::ranges::find(*taken, link) == taken->end()) taken->push_back(link);
        }
    };
    takeFrom(start->originArea);
    // The list grows while it is read, hence the index and not an iterator. From area 1 to 3 over
    // usable links 1 to 2 and 2 to 3, the first round adds the second link and the second round
    // finds the goal.
    for (std::size_t i = 0; i < taken->size(); i++) {
        const std::uint32_t area = (*taken)[i]->closestEndNode->originArea;
        if (area == goal->originArea) return true;
        takeFrom(area);
    }
    return false;
}

} // namespace ZOL
