/*
 * Leads a walker along a corridor of triangles and tells him the next corners of the shortest way
 * through it. BuildFunnelCorridor stores the triangles and turns the borders between them into
 * portals, the lists left and right. Update then finds the walker's triangle, takes in a
 * neighbouring one if he has stepped out, and has FindNextCorners pull the way tight from his
 * position. Whenever the triangles change, findPortals must run again, because both lists are
 * indexed in step with nodes. Initialize comes first, and OnEnterPool empties the object for its
 * next use.
 */
#include "shooter/paths/WalkerFunnel.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/Scratch.h"
#include "shooter/paths/WalkerPath.h"

namespace ZOL {

using namespace QuenCore;
using engine::Vector3;
using navigation::IntPoint;
using navigation::NavNode;
using navigation::TriangleGraph;
using navigation::TriangleNode;

void WalkerFunnel::Initialize(const WalkerPath* path, std::shared_ptr<navigation::NavGraph> graph) {
    if (!graph) throw ArgumentError("graph");
    // A second call is refused until OnEnterPool has set the graph back to null.
    if (this->graph) {
        throw InvalidOperationError("Trying to initialize an already initialized object. " +
                                    std::to_string(this->graph->index()));
    }
    this->graph = std::move(graph);
    this->path = path;
}

void WalkerFunnel::OnEnterPool() {
    left.clear();
    right.clear();
    nodes.clear();
    graph = nullptr;
    currentNode = 0;
    checkForDestroyedNodesCounter = 0;
}

// --- The corridor

void WalkerFunnel::BuildFunnelCorridor(Nodes nodes, int start, int end) {
    // Taken once per corridor, so corners are pushed equally far in each update.
    _pushCornerFactor = path->chance.real() * path->values.cornerPushFactor;
    _numDynamicSplits = 0;
    // Both ends are drawn into their triangles, so that the first and last stretch stay inside the
    // corridor. The nodes at start and end must therefore be triangles.
    exactStart = nodes[size_t(start)]->triangle()->closestPoint(exactStart);
    exactEnd = nodes[size_t(end)]->triangle()->closestPoint(exactEnd);

    // Must live as long as the span below, which may point into it.
    Scratch<NavNode*> straight;
    const auto* ground = dynamic_cast<const TriangleGraph*>(graph.get());
    if (ground && funnelSimplificationMode != FunnelSimplification::None) {
        const auto simplify = funnelSimplificationMode == FunnelSimplification::Iterative ? SimplifyPathIterative
                              : funnelSimplificationMode == FunnelSimplification::RecursiveBinary
                                  ? SimplifyPathRecursiveBinary
                                  : SimplifyPathRecursiveTrinary;
        simplify(*ground, nodes, start, end, *straight, exactStart, exactEnd);
        nodes = *straight;
    } else {
        // The end is included: 2 to 5 are four nodes.
        nodes = nodes.subspan(size_t(start), size_t(end - start + 1));
    }
    // The parameter hides the member of the same name, hence the explicit this.
    this->nodes.clear();
    for (NavNode* node : nodes) this->nodes.push_back(node->triangle());
    findPortals();
}

// Puts a new triangle in front of the one at splitIndex and drops what came before it. For A B C D
// E and index 3, A and B are erased and C is overwritten, which leaves P D E. At index 0 nothing
// can be overwritten, so the triangle is inserted: P A B C D E.
void WalkerFunnel::UpdateFunnelCorridor(int splitIndex, TriangleNode* prefix) {
    if (splitIndex == 0) {
        nodes.insert(nodes.begin(), prefix);
    } else {
        nodes.erase(nodes.begin(), nodes.begin() + (splitIndex - 1));
        nodes.front() = prefix;
    }
    _numDynamicSplits++;
    findPortals();
}

// The exact start and end stand in both lists as portals without width. The border between
// triangles i and i + 1 is expected at index i + 1, which is how FindNextCorners can begin at a
// triangle's index.
void WalkerFunnel::findPortals() {
    left.assign(1, exactStart);
    right.assign(1, exactStart);
    for (size_t i = 0; i + 1 < nodes.size(); i++) nodes[i]->portal(*nodes[i + 1], left, right);
    left.push_back(exactEnd);
    right.push_back(exactEnd);
}

// Only the last portal moves. The triangles stay as they are, and the new point isn't drawn into
// the last one.
void WalkerFunnel::MoveEndPoint(const Vector3& newEndPoint) {
    exactEnd = newEndPoint;
    left.back() = right.back() = newEndPoint;
}

// --- Where the walker is

WalkerFunnel::Step WalkerFunnel::Update(const Vector3& position, Points& buffer, int numCorners) {
    Step step;
    // The caller still gets a point to go to: the place where the walker already is.
    const auto giveUp = [&] {
        step.requiresRepath = true;
        buffer.push_back(position);
        return step;
    };
    const IntPoint place(position);
    const TriangleNode& current = *nodes[size_t(currentNode)];
    if (current.isDestroyed()) return giveUp();
    if (current.ContainsPoint(place)) {
        constexpr int kUpdatesBetweenChecks = 10;
        // While he stays in his triangle, the whole corridor is checked only on every eleventh
        // update. A destroyed triangle asks for a new path here, but the corners are still worked
        // out.
        if (checkForDestroyedNodesCounter >= kUpdatesBetweenChecks) {
            checkForDestroyedNodesCounter = 0;
            if (std::ranges::any_of(nodes, &TriangleNode::isDestroyed)) step.requiresRepath = true;
        } else {
            checkForDestroyedNodesCounter++;
        }
    } else {
        const Found found = findNearby(place);
        if (found == Found::Destroyed) return giveUp();
        if (found == Found::Nowhere && !takeIn(position, step)) return giveUp();
    }
    currentPosition = position;
    // No corner was found, so his own position keeps the buffer from ending up empty.
    if (!FindNextCorners(position, currentNode, buffer, numCorners, step.lastCorner)) buffer.push_back(position);
    return step;
}

// Two triangles ahead, two behind.
WalkerFunnel::Found WalkerFunnel::findNearby(IntPoint position) {
    const auto lookAt = [&](int i) {
        if (nodes[size_t(i)]->isDestroyed()) return Found::Destroyed;
        if (!nodes[size_t(i)]->ContainsPoint(position)) return Found::Nowhere;
        currentNode = i;
        return Found::InCorridor;
    };
    constexpr int kReach = 3;
    // Triangles ahead are tried first, so where two contain the position he is taken to have moved
    // on. A destroyed one ends the search at once.
    for (int i = currentNode + 1; i < std::min(currentNode + kReach, int(nodes.size())); i++) {
        if (const Found found = lookAt(i); found != Found::Nowhere) return found;
    }
    for (int i = currentNode - 1; i > std::max(currentNode - kReach, 0); i--) {
        if (const Found found = lookAt(i); found != Found::Nowhere) return found;
    }
    return Found::Nowhere;
}

// He has left the corridor: it begins at his triangle from now on, if that lies right beside it.
bool WalkerFunnel::takeIn(const Vector3& position, Step& step) {
    Scratch<NavNode*> searched;
    Search search{._searchIntPos = IntPoint(position),
                  ._maxSearchDepth = path->values.funnelOffSearch,
                  ._searchedNodes = *searched};
    checkForDestroyedNodesCounter = 0;
    // Starts from the end of the corridor, so of equally near triangles the one furthest along
    // stays, and the way back is short.
    for (search.containingIndex = int(nodes.size()) - 1; search.containingIndex >= 0; search.containingIndex--) {
        for (const navigation::NavConnection& way : nodes[size_t(search.containingIndex)]->connections) {
            _searchDelegate(search, *way.node);
        }
    }
    if (!search.closestNode) {
        Log::Warn("Walker Funnel forced a re-path, guarded against nastiness");
        step.requiresNavClamp = true;
        return false;
    }
    // Depth 1 is a direct neighbour of the corridor; anything further out needs a new path. So
    // does a corridor that has been changed funnelMaxUpdates times already.
    if (_numDynamicSplits >= path->values.funnelMaxUpdates || search._matchedSearchDepth > 1) return false;

    // Must be set before UpdateFunnelCorridor, which builds the first portal from it. His triangle
    // is now the first one, so currentNode goes back to 0.
    exactStart = position;
    UpdateFunnelCorridor(search.closestIsNeighbourOf, search.closestNode);
    currentNode = 0;
    step.requiresWallUpdate = true;
    return true;
}

// Goes depth first from one corridor triangle, to _maxSearchDepth at most. _searchedNodes is
// shared by all starting triangles, so a node is expanded only once.
void WalkerFunnel::_searchDelegate(Search& search, NavNode& node) {
    if (std::ranges::find(search._searchedNodes, &node) != search._searchedNodes.end()) {
        // Example: found at depth 2 from triangle 5, then met again as a direct neighbour of
        // triangle 4. 0 + 1 is less than 2, so it now belongs to 4 with depth 1.
        if (search.closestNode == &node && search._searchDepth + 1 < search._matchedSearchDepth) {
            // Nearer to this triangle of the corridor than to the one from which it was found.
            search._matchedSearchDepth = search._searchDepth + 1;
            search.closestIsNeighbourOf = search.containingIndex;
        }
        return;
    }
    search._searchedNodes.push_back(&node);
    search._searchDepth++;
    if (TriangleNode* triangle = node.triangle()) {
        if (triangle->ContainsPoint(search._searchIntPos)) {
            search.closestIsNeighbourOf = search.containingIndex;
            search.closestNode = triangle;
            search._matchedSearchDepth = search._searchDepth;
        } else if (search._searchDepth < search._maxSearchDepth) {
            for (const navigation::NavConnection& way : triangle->connections) _searchDelegate(search, *way.node);
        }
    }
    // Balances the increment above. The early return comes before that increment, so the depth is
    // right on both ways out.
    search._searchDepth--;
}

// --- Where he goes next. The shortest way runs along a rope that is pulled tight through the portals.

namespace {

// Twice the signed area of the triangle seen from above; heights don't count. Negative means that
// c lies right of the line from a to b: for a (0, 0), b (0, 1) and c (1, 1) in x and z it is -1.
float area(const Vector3& a, const Vector3& b, const Vector3& c) {
    return (b.x - a.x) * (c.z - a.z) - (c.x - a.x) * (b.z - a.z);
}
// On the line from l to r, or to its right.
bool isRight(const Vector3& l, const Vector3& r, const Vector3& p) { return area(l, r, p) <= 0; }

} // namespace

// Appends to funnelPath, and what is in there already counts towards numCorners. Returns false
// only if the remaining portals are all the same; lastCorner is set once the end itself was added.
bool WalkerFunnel::FindNextCorners(const Vector3& origin, int startIndex, Points& funnelPath, int numCorners,
                                   bool& lastCorner) const {
    lastCorner = false;
    if (left.size() != right.size()) throw ArgumentError("left and right lists must have equal length");
    if (left.empty()) throw ArgumentError("no diagonals");
    const int count = int(left.size());
    const auto l = [&](int i) -> const Vector3& { return left[size_t(i)]; };
    const auto r = [&](int i) -> const Vector3& { return right[size_t(i)]; };
    const auto goToEnd = [&] {
        funnelPath.push_back(left.back());
        return lastCorner = true;
    };

    int start = startIndex;
    // No border lies between him and the end any more. From here on start + 2 is a valid index,
    // and both loops below keep it so.
    if (count - start < 3) return goToEnd();
    // Skips portals that equal the next one, as they give no side to compare with.
    while (l(start + 1) == l(start + 2) && r(start + 1) == r(start + 2)) {
        if (count - ++start <= 3) return false;
    }

    // Portals that he has reached or passed already.
    const auto isPassed = [&] {
        const Vector3 &a = l(start + 1), &b = r(start + 1);
        constexpr float kOnLine = 1e-7f;
        if (std::abs(area(origin, a, b)) <= kOnLine) return true;
        // A point of the next portal that isn't shared with this one, so it shows which side lies
        // ahead. If he is on that side too, he has passed the portal.
        const Vector3& beyond = l(start + 2) == a ? r(start + 2) : l(start + 2);
        return isRight(a, b, beyond) == isRight(a, b, origin);
    };
    while (isPassed()) {
        if (count - ++start < 3) return goToEnd();
    }

    const int first = start + 1;
    // The funnel opens from the apex to portalLeft and portalRight. Each further portal may narrow
    // it but not widen it.
    Vector3 apex = origin, portalLeft = l(first), portalRight = r(first);
    int leftIndex = first, rightIndex = first;
    for (int i = first + 1; i < count; i++) {
        if (int(funnelPath.size()) >= numCorners) return true;
        if (funnelPath.size() > 2000) {
            Log::Error("Avoiding infinite loop. Remove this check if you have this long paths.");
            break;
        }
        // The right point has moved inwards or stayed in line. As long as it doesn't cross the
        // left side, the funnel narrows to it; a funnel whose side has shrunk to the apex takes
        // any point.
        if (area(apex, portalRight, r(i)) >= 0) {
            if (apex == portalRight || area(apex, portalLeft, r(i)) <= 0) {
                portalRight = r(i);
                rightIndex = i;
            } else {
                // The left side has already closed on the end, so no corner lies in between.
                if (portalLeft == left.back()) return goToEnd();
                funnelPath.push_back(pushed(left, leftIndex, first));
                // The right side crossed the left, so the way bends round the left point. It
                // becomes the new apex, and the scan goes back to the portal after it, because
                // later portals were judged from the old apex. The apex is the true corner, not
                // the pushed one.
                apex = portalRight = portalLeft;
                i = rightIndex = leftIndex;
                continue;
            }
        }
        // The same for the left side, with the signs turned round.
        if (area(apex, portalLeft, l(i)) <= 0) {
            if (apex == portalLeft || area(apex, portalRight, l(i)) >= 0) {
                portalLeft = l(i);
                leftIndex = i;
            } else {
                if (portalRight == left.back()) return goToEnd();
                funnelPath.push_back(pushed(right, rightIndex, first));
                apex = portalLeft = portalRight;
                i = leftIndex = rightIndex;
            }
        }
    }
    // No portal is left to cross the funnel, so the end can be reached straight from the apex.
    return goToEnd();
}

// A corner, a little away from the border.
Vector3 WalkerFunnel::pushed(const Points& side, int corner, int first) const {
    const Vector3& place = side[size_t(corner)];
    // The corner stays in place if the corridor was changed under way and he hasn't passed its
    // first portal.
    if (first == 1 && _numDynamicSplits >= 1) return place;
    int before = corner, after = corner;
    while (before >= 0 && side[size_t(before)] == place) before--;
    while (after < int(side.size()) && side[size_t(after)] == place) after++;
    // There is no different point on one side of the corner, so no direction can be worked out.
    if (before < 0 || after == int(side.size())) return place;
    // Adds the directions away from both neighbouring points of this side. For a corner at (0, 0)
    // with neighbours at (-3, 0) and (0, -2) that is (1, 0) + (0, 1), so a factor of 0.5 moves it
    // to about (0.35, 0.35).
    const Vector3 away = (place - side[size_t(before)]).normalized() + (place - side[size_t(after)]).normalized();
    return place + away.normalized() * _pushCornerFactor;
}

// --- What he must not run into

void WalkerFunnel::FindWalls(int nodeIndex, Points& wallBuffer, Vector3 position, float range) const {
    if (range <= 0) return;
    position.y = 0;
    const int count = int(nodes.size());
    bool goesBack = true, goesOn = true;
    // 0, -1, +1, -2, +2 ...
    for (int offset = 0; goesBack || goesOn; offset = offset < 0 ? -offset : -offset - 1) {
        bool& goes = offset < 0 ? goesBack : goesOn;
        if (!goes) continue;
        const int index = nodeIndex + offset;
        if (index < 0 || index >= count) {
            goes = false;
            continue;
        }
        const TriangleNode& node = *nodes[size_t(index)];
        // What was collected so far stays in the buffer.
        if (node.isDestroyed()) return;
        if ((node.ClosestPointOnNodeXZ(position) - position).lengthSquared() > range * range) {
            goes = false;
            continue;
        }
        for (int edge = 0; edge < TriangleNode::kCorners; edge++) {
            // An edge with a neighbour can be crossed and is no wall, even if that neighbour isn't
            // part of the corridor.
            if (node.neighbour(edge)) continue;
            wallBuffer.push_back(node.corner(edge));
            wallBuffer.push_back(node.corner(TriangleNode::after(edge)));
        }
    }
}

} // namespace ZOL
