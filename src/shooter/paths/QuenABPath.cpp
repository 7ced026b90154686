/*
 * Runs a best-first search between two points over the navigation graph and answers questions
 * about the way it found. Prepare moves both points onto nearby nodes, Initialize opens the start
 * node, and CalculateStep goes on opening the best record until the end node is taken, nothing is
 * left or its time is up. In that last case the state stays NotCalculated and currentR holds the
 * place to go on from. Cleanup takes back the marks that Initialize put on the two end records.
 * UtilStartEndModifier works on the resulting vectorPath and sets its first and last points.
 */
#include "shooter/paths/QuenABPath.h"

#include "core/Errors.h"
#include "platform/navigation/Closest.h"
#include "platform/navigation/NavSystem.h"

namespace ZOL {

using namespace QuenCore;
using engine::Vector3;
using navigation::IntPoint;
using navigation::NavNode;
using navigation::PathRecord;

navigation::Pooled<QuenABPath> QuenABPath::Construct(const Vector3& start, const Vector3& end, Callback callback,
                                                     const LinkUser* target) {
    auto path = navigation::Pool<QuenABPath>::take();
    // A pooled object may still hold its last search. Reset has to come before Setup, as it would
    // wipe the points stored there. It also switches calculatePartial off, so whoever wants
    // partial ways sets that on the result.
    path->Reset();
    path->Setup(start, end, std::move(callback), target);
    return path;
}

void QuenABPath::Setup(const Vector3& start, const Vector3& end, Callback callbackDelegate, const LinkUser* target) {
    callback = std::move(callbackDelegate);
    filterTarget = target;
    UpdateStartEnd(start, end);
}

void QuenABPath::UpdateStartEnd(const Vector3& start, const Vector3& end) {
    originalStartPoint = startPoint = start;
    originalEndPoint = endPoint = end;
    startIntPoint = IntPoint(start);
    targetIntPoint = IntPoint(end);
}

void QuenABPath::Reset() {
    NavPath::Reset();
    startNode = endNode = nullptr;
    currentR = partialBestTarget = nullptr;
    originalStartPoint = originalEndPoint = startPoint = endPoint = {};
    startIntPoint = {};
    calculatePartial = false;
}

// --- The search

void QuenABPath::Prepare() {
    nnConstraint.tagMask = enabledTags;
    const navigation::NearestNode start = system()->GetNearest(startPoint, startEndConstraint);
    const navigation::NearestNode end = system()->GetNearest(endPoint, startEndConstraint);
    startNode = start.node, endNode = end.node;
    // Only the working copies move; originalStartPoint and originalEndPoint keep what was asked
    // for. The integer points must follow, since the cost estimates are taken from them.
    if (start) startPoint = start.point, startIntPoint = IntPoint(startPoint);
    if (end) endPoint = end.point, targetIntPoint = IntPoint(endPoint);

    if (!start && !end) return fail("Couldn't find close nodes to the start point or the end point");
    if (!start) return fail("Couldn't find a close node to the start point");
    if (!end) return fail("Couldn't find a close node to the end point");
    // Both nodes are known to exist from here on, so they can be dereferenced.
    if (!startNode->walkable) return fail("The node closest to the start point is not walkable");
    if (!endNode->walkable) return fail("The node closest to the end point is not walkable");
}

void QuenABPath::Initialize() {
    PathRecord& start = search().record(*startNode);
    // Both ends are marked because their connections are crossed only in part, see
    // GetConnectionSpecialCost.
    start.hasSpecialCosts = search().record(*endNode).hasSpecialCosts = true;
    start.node = startNode;
    start.parent = nullptr;
    start.search = search().number();
    start.cost = 0;
    start.soFar = traversalCost(*startNode);
    start.rest = (startNode->position - targetIntPoint).costLength();
    if (CompletePathIfStartIsValidTarget()) return;

    // CalculateStep compares against this record without a null check, so it must be set before
    // the first step.
    partialBestTarget = &start;
    open(start);
    currentR = search().takeBest();
    if (currentR) return;
    // The start node led nowhere. With calculatePartial the result is the start node alone,
    // otherwise an error.
    if (!calculatePartial) return fail("No open points, the start node didn't open any nodes");
    state_ = State::Partial;
    Trace(start);
}

// With both ends on one node there is nothing to search: the way is traced from the start record,
// which therefore must be filled in before this call.
bool QuenABPath::CompletePathIfStartIsValidTarget() {
    if (startNode != endNode) return false;
    Trace(search().record(*startNode));
    state_ = State::Complete;
    return true;
}

void QuenABPath::open(PathRecord& record) {
    searchedNodes++;
    record.node->open(*this, record);
}

// Can be called again after it ran out of time: currentR, partialBestTarget and the open records
// carry the search over. It needs a non-null currentR, which Initialize provides whenever it
// leaves the state at NotCalculated.
void QuenABPath::CalculateStep(std::int64_t targetTick) {
    constexpr int kStepsBetweenLooks = 500, kMostNodes = 1'000'000;
    for (int counter = 0; state_ == State::NotCalculated; counter++) {
        // Tested when the end node is taken as the best one, not when it is first reached, because
        // a cheaper way to it may still turn up until then.
        if (currentR->node == endNode) {
            state_ = State::Complete;
            break;
        }
        // Remembers the record with the smallest estimated rest, for a partial result. Of equal
        // ones the earlier stays.
        if (currentR->rest < partialBestTarget->rest) partialBestTarget = currentR;
        open(*currentR);
        currentR = search().takeBest();
        if (!currentR) {
            if (!calculatePartial) return fail("Searched whole area but could not find target");
            state_ = State::Partial;
            break;
        }
        // The clock and the node limit are looked at only about every 500 steps, so a call can
        // overrun targetTick a little, and the limit can be passed by some nodes before it throws.
        if (counter > kStepsBetweenLooks) {
            if (targetTick != kNever && tick() >= targetTick) return;
            if (searchedNodes > kMostNodes) {
                throw Error("Probable infinite loop. Over 1,000,000 nodes searched");
            }
            counter = 0;
        }
    }
    Trace(state_ == State::Complete ? *currentR : *partialBestTarget);
}

void QuenABPath::Cleanup() {
    for (const NavNode* node : {startNode, endNode}) {
        // Either node is null when Prepare found nothing near that end.
        if (node) search().record(*node).hasSpecialCosts = false;
    }
}

// Scales the cost by how much of the connection is really walked, measured from the exact point
// instead of the node's position. With 1000 between the nodes, a current cost of 2000 and 400 from
// the exact point to the other node, the result is 800. Connections that touch neither end keep
// their cost.
std::uint32_t QuenABPath::GetConnectionSpecialCost(const NavNode& a, const NavNode& b,
                                                   std::uint32_t currentCost) const {
    IntPoint from, to;
    if (&a == startNode) {
        from = startIntPoint;
        to = &b == endNode ? targetIntPoint : b.position;
    } else if (&b == startNode) {
        from = startIntPoint;
        to = &a == endNode ? targetIntPoint : a.position;
    } else if (&a == endNode) {
        from = targetIntPoint;
        to = b.position;
    } else if (&b == endNode) {
        from = targetIntPoint;
        to = a.position;
    } else {
        return currentCost;
    }
    const std::uint32_t whole = (a.position - b.position).costLength();
    // Nodes at the same position would mean a division by zero.
    if (whole == 0) return currentCost;
    return std::uint32_t(
        Round::towardZero<std::int64_t>((from - to).costLength() * (double(currentCost) / double(whole))));
}

// --- Questions about the result

Vector3 QuenABPath::GetMovementVector(const Vector3& point) const {
    if (vectorPath.empty()) return {};
    if (vectorPath.size() == 1) return vectorPath[0] - point;
    float least = std::numeric_limits<float>::infinity();
    size_t next = 1;
    for (size_t i = 1; i < vectorPath.size(); i++) {
        const Vector3 closest = navigation::closestOnSegment(point, vectorPath[i - 1], vectorPath[i]);
        const float distance = (closest - point).lengthSquared();
        // Remembers the far end of the nearest segment. On a way (0,0,0), (10,0,0), (10,0,10) the
        // point (4,0,1) is nearest to the first segment, so the result is (6,0,-1).
        if (distance < least) least = distance, next = i;
    }
    return vectorPath[next] - point;
}

std::string QuenABPath::DebugString(LogMode logMode) const {
    if (logMode == LogMode::None || (logMode == LogMode::OnlyErrors && !error())) return "";
    const auto place = [](const Vector3& p) {
        return "(" + std::to_string(p.x) + ", " + std::to_string(p.y) + ", " + std::to_string(p.z) + ")";
    };
    std::string text = NavPath::DebugString(logMode);
    if (logMode == LogMode::Heavy && !error()) text += "\nSearch Iterations " + std::to_string(searchedNodes);
    if (endNode) {
        const PathRecord& record = search().record(*endNode);
        text += "\nEnd Node\n\tG: " + std::to_string(record.soFar) + "\n\tH: " + std::to_string(record.rest) +
                "\n\tF: " + std::to_string(record.total()) + "\n\tPoint: " + place(endPoint) +
                "\n\tGraph: " + std::to_string(endNode->graph().index());
    }
    return text + "\nStart Node\n\tPoint: " + place(startPoint) +
           "\n\tGraph: " + (startNode ? std::to_string(startNode->graph().index()) : "< null startNode >");
}

// --- The exact ends

void UtilStartEndModifier::Apply(QuenABPath* p, bool addPoints, Exactness exactStartPoint, Exactness exactEndPoint) {
    if (!p || p->vectorPath.empty()) return;
    std::vector<Vector3>& points = p->vectorPath;
    // Start and end each overwrite a point below; with a single one the end would replace the
    // start.
    if (points.size() == 1 && !addPoints) points.push_back(points.front());

    // Both are worked out before a point is replaced or added, so a mode that throws leaves the
    // ends unset. Points A B C become S B E, or S A B C E with addPoints; an end that snaps to its
    // node is replaced in either case.
    const Vector3 start = Snap(*p, exactStartPoint, true), end = Snap(*p, exactEndPoint, false);
    if (addPoints && exactStartPoint != Exactness::SnapToNode) {
        points.insert(points.begin(), start);
    } else {
        points.front() = start;
    }
    if (addPoints && exactEndPoint != Exactness::SnapToNode) {
        points.push_back(end);
    } else {
        points.back() = end;
    }
}

Vector3 UtilStartEndModifier::Snap(const QuenABPath& path, Exactness mode, bool start) {
    switch (mode) {
    case Exactness::SnapToNode: return Vector3((start ? path.path.front() : path.path.back())->position);
    // These are the points as Prepare moved them, not the ones asked for.
    case Exactness::ClosestOnNode: return start ? path.startPoint : path.endPoint;
    case Exactness::Original:
    case Exactness::Interpolate:
    case Exactness::NodeConnection: throw ArgumentError("Unsupported mode, what exactly are you doing?");
    }
    throw ArgumentError("Invalid mode");
}

} // namespace ZOL
