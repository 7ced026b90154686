/*
 * Cuts the nodes that a search has found into parts to be walked in turn: runs of triangles of one
 * graph become corridors, links with two nodes become crossings. Initialize builds the parts
 * afresh and sets back the index of the current one, which then moves on part by part. The parts
 * come from pools and go back there when the list drops them. NeedReseek and GetCurrentEndPoint
 * work on the last part, which has to be a corridor; Initialize sees to that by refusing nodes
 * that don't end in a triangle.
 */
#include "shooter/paths/WalkerPath.h"

#include "core/Errors.h"
#include "core/Log.h"

namespace ZOL {

using namespace QuenCore;
using engine::Vector3;
using navigation::NavNode;
using navigation::Pool;
using navigation::TriangleNode;

WalkerSpecial* WalkerSpecial::Initialize(navigation::NavLink* nodeLink, const NavNode* first) {
    this->nodeLink = nodeLink;
    // Decides which end is which, so it must be known before the ends are set: a walk that comes
    // to the end node gets the link's end as `first` and its start as `second`.
    reverse = nodeLink->startNode() != first;
    this->first = reverse ? nodeLink->end : nodeLink->start;
    second = reverse ? nodeLink->start : nodeLink->end;
    const Vector3 way = second - this->first;
    // The height is dropped before the length is taken: a way of (3, 2, 4) becomes (0.6, 0, 0.8).
    toSecondVec = Vector3{way.x, 0, way.z}.normalized();
    return this;
}

void WalkerPath::Initialize(const QuenABPath& p, bool mergePartEndpoints, FunnelSimplification simplificationMode) {
    if (p.error()) throw ArgumentError("Path has an error");
    if (p.path.empty()) throw ArgumentError("Path traverses no nodes");
    // The points must not be empty, as the first and the last become the exact ends. Without
    // splits the whole path is one leg.
    Initialize(p.path, p.vectorPath.front(), p.vectorPath.back(), mergePartEndpoints, simplificationMode, {});
}

void WalkerPath::Initialize(std::span<NavNode* const> nodes, const Vector3& exactStart, const Vector3& exactEnd,
                            bool mergePartEndpoints, FunnelSimplification simplificationMode,
                            std::span<const Split> splits) {
    // Checked before anything is cleared, so that a path refused here leaves the old parts as they
    // were.
    TriangleNode* final = nodes.empty() ? nullptr : nodes.back()->triangle();
    if (!final) throw ArgumentError("The path isn't in the expected format: it must end in a triangle of the ground");
    parts.clear();
    currentPart = 0;
    _finalNode = final;
    _numSeekChecks = 0;
    skippedFirstFunnel = false;

    const int count = int(nodes.size());
    const auto isOfGraph = [&](int i, int as) { return &nodes[size_t(i)]->graph() == &nodes[size_t(as)]->graph(); };
    size_t split = 0;
    const Split* lastSplit = nullptr; // where the corridor before this one ended
    for (int i = 0; i < count;) {
        NavNode& node = *nodes[size_t(i)];
        if (node.triangle()) {
            // Only the next split is compared, so the splits must be in the order of their
            // indices.
            const auto isSplit = [&](int next) { return split < splits.size() && next == splits[split].index; };
            // `end` is one past the run. With triangles at 0 to 2, a link's two nodes at 3 and 4
            // and a triangle at 5, the corridors are 0 to 2 and 5 to 5, with a crossing between
            // them.
            int end = i + 1;
            while (end < count && nodes[size_t(end)]->triangle() && isOfGraph(end, i) && !isSplit(end)) end++;

            auto funnel = Pool<WalkerFunnel>::take();
            funnel->Initialize(this, node.graph().shared_from_this());
            funnel->funnelSimplificationMode = simplificationMode;
            funnel->isSplitFunnel = end < count && isSplit(end);
            const auto place = [&](int at) { return Vector3(nodes[size_t(at)]->position); };
            // After a split the corridor starts just where the one before it ended, so that the
            // walk has no gap there.
            funnel->exactStart = i == 0      ? exactStart
                                 : lastSplit ? lastSplit->position
                                             : place(mergePartEndpoints ? i - 1 : i);
            funnel->exactEnd = end == count            ? exactEnd
                               : funnel->isSplitFunnel ? splits[split].position
                                                       : place(mergePartEndpoints ? end : end - 1);
            // The ends and the mode have to be set by now, as the corridor is built from them. The
            // last index is included, hence `end - 1`.
            funnel->BuildFunnelCorridor(nodes, i, end - 1);
            lastSplit = funnel->isSplitFunnel ? &splits[split++] : nullptr;
            parts.emplace_back(funnel.release());
            i = end;
        } else if (navigation::NavLink* link = node.link()) {
            lastSplit = nullptr; // the next corridor begins where the link ends
            int more = 0;
            while (i + more + 1 < count && isOfGraph(i + more + 1, i)) more++;
            if (more > 1) {
                throw Error("The way over a link has more than two nodes: " + std::to_string(more));
            }
            // A link with a single node makes no part; it is passed over.
            if (more == 1) {
                auto special = Pool<WalkerSpecial>::take();
                special->Initialize(link, &node);
                parts.emplace_back(special.release());
            }
            i += 1 + more;
        } else {
            Log::Error("Walker path encountered an un-supported node!");
            i++;
        }
    }
    skipTinyFirstFunnel();
}

void WalkerPath::skipTinyFirstFunnel() {
    // A corridor that is the only part is kept, however short, since it holds the goal.
    if (parts.size() < 2) return;
    const auto* first = dynamic_cast<const WalkerFunnel*>(parts.front().get());
    if (!first || !first->IsSingleNodeFunnel()) return;
    const Vector3 way = first->exactEnd - first->exactStart;
    // Squares are compared, without the height: a way of 0.3 by 0.4 counts as 0.25.
    if (way.x * way.x + way.z * way.z >= values.funnelSkipSquared) return;
    currentPart = 1;
    skippedFirstFunnel = true;
}

WalkerFunnel* WalkerPath::lastFunnel() const {
    auto* funnel = parts.empty() ? nullptr : dynamic_cast<WalkerFunnel*>(parts.back().get());
    if (!funnel) throw ArgumentError("The final part isn't a funnel??????");
    return funnel;
}

bool WalkerPath::NeedReseek(const Vector3& currentEndPoint) {
    if (++_numSeekChecks < kSeekCheckInterval) return false;
    _numSeekChecks = 0;
    // A goal that is still in the last triangle needs no search: the corridor's end is moved to
    // it. Without a final node the answer comes before lastFunnel could throw.
    if (!_finalNode || !_finalNode->ContainsPoint(currentEndPoint)) return true;
    lastFunnel()->MoveEndPoint(currentEndPoint);
    return false;
}

Vector3 WalkerPath::GetCurrentEndPoint() const { return lastFunnel()->exactEnd; }

WalkerPathPart* WalkerPath::GetPathAt(int index) const {
    // Null also tells that the walk is over: NextPart stops at the number of parts, one past the
    // last index.
    return index >= 0 && index < int(parts.size()) ? parts[size_t(index)].get() : nullptr;
}

} // namespace ZOL
