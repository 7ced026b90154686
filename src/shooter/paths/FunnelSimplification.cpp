// Makes corridors straighter: where one can see further ahead, the triangles on the line of sight replace those that
// the search has found.
#include "core/Errors.h"
#include "core/Log.h"
#include "shooter/paths/WalkerFunnel.h"

#include "platform/navigation/Closest.h"

namespace ZOL {

using engine::Vector3;
using navigation::NavNode;
using navigation::TriangleGraph;
using navigation::TriangleNode;

namespace {

Vector3 placeOf(const NavNode& node) { return Vector3(node.position); }

std::uint64_t penalties(std::span<NavNode* const> nodes) {
    std::uint64_t sum = 0;
    for (const NavNode* node : nodes) sum += node->penalty;
    return sum;
}

// Whether one sees from place to place and arrives in the triangle. If so, `result` gets those on the way.
bool goStraight(const TriangleGraph& graph, NavNode& from, NavNode& to, std::vector<NavNode*>& result,
                const Vector3& startPoint, const Vector3& endPoint) {
    const size_t before = result.size();
    if (!graph.lineCast(startPoint, endPoint, *from.triangle(), &result)) {
        // A place on an edge lies in two triangles, and the line ends in the first of them.
        if (result.back() != &to && result.back()->leadsTo(to)) result.push_back(&to);
        if (result.back() == &to) return true;
    }
    result.resize(before);
    return false;
}

// One or two triangles, or those that are in sight of each other.
bool needsNoBend(const TriangleGraph& graph, std::span<NavNode* const> nodes, std::vector<NavNode*>& result,
                 const Vector3& startPoint, const Vector3& endPoint) {
    if (nodes.size() > 2) return goStraight(graph, *nodes.front(), *nodes.back(), result, startPoint, endPoint);
    result.insert(result.end(), nodes.begin(), nodes.end());
    return true;
}

float offLine(const NavNode& node, const Vector3& startPoint, const Vector3& endPoint) {
    const Vector3 place = placeOf(node);
    return (navigation::closestOnSegment(place, startPoint, endPoint) - place).lengthSquared();
}

} // namespace

void WalkerFunnel::SimplifyPathIterative(const TriangleGraph& graph, Nodes nodes, int start, int end, NodeList& result,
                                         const Vector3& startPoint, const Vector3& endPoint) {
    if (start > end) throw QuenCore::ArgumentError("start >= end");
    const int firstStart = start;
    const auto node = [&](int i) -> NavNode& { return *nodes[size_t(i)]; };
    for (int rounds = 0; start != end; rounds++) {
        constexpr int kMostRounds = 1000;
        if (rounds > kMostRounds) {
            QuenCore::Log::Error("!!!");
            return;
        }
        // The furthest one in sight.
        const Vector3 from = start == firstStart ? startPoint : placeOf(node(start));
        const auto placeAt = [&](int i) { return i == end ? endPoint : placeOf(node(i)); };
        const TriangleNode& hint = *node(start).triangle();
        int low = start + 1, high = end + 1;
        bool isAnyClear = false;
        while (high > low + 1) {
            const int middle = (low + high) / 2;
            if (graph.lineCast(from, placeAt(middle), hint)) {
                high = middle;
            } else {
                low = middle;
                isAnyClear = true;
            }
        }
        if (!isAnyClear) {
            result.push_back(&node(start++));
            continue;
        }
        // The way there must not cost much more.
        const size_t before = result.size();
        const bool arrives = goStraight(graph, node(start), node(low), result, from, placeAt(low));
        const auto straight = std::span<NavNode* const>(result).subspan(before);
        const auto found = nodes.subspan(size_t(start), size_t(low - start + 1));
        if (!arrives || double(found.size()) * double(penalties(found)) * 1.4 <
                            double(penalties(straight)) * double(straight.size())) {
            result.resize(before);
            result.push_back(&node(start++));
        } else {
            result.pop_back(); // the next round begins with it
            start = low;
        }
    }
    result.push_back(&node(end));
}

void WalkerFunnel::SimplifyPathRecursiveBinary(const TriangleGraph& rcg, Nodes nodes, int start, int end,
                                               NodeList& result, const Vector3& startPoint, const Vector3& endPoint) {
    const auto node = [&](int i) -> const NavNode& { return *nodes[size_t(i)]; };
    if (needsNoBend(rcg, nodes.subspan(size_t(start), size_t(end - start + 1)), result, startPoint, endPoint)) return;

    int split = start + 1;
    for (int i = start + 2; i < end; i++) {
        if (offLine(node(i), startPoint, endPoint) < offLine(node(split), startPoint, endPoint)) split = i;
    }
    const Vector3 middle = placeOf(node(split));
    SimplifyPathRecursiveBinary(rcg, nodes, start, split, result, startPoint, middle);
    result.pop_back(); // the next one begins with it
    SimplifyPathRecursiveBinary(rcg, nodes, split, end, result, middle, endPoint);
}

void WalkerFunnel::SimplifyPathRecursiveTrinary(const TriangleGraph& rcg, Nodes nodes, int start, int end,
                                                NodeList& result, const Vector3& startPoint, const Vector3& endPoint) {
    const auto node = [&](int i) -> const NavNode& { return *nodes[size_t(i)]; };
    if (needsNoBend(rcg, nodes.subspan(size_t(start), size_t(end - start + 1)), result, startPoint, endPoint)) return;

    int far = start + 1; // also when none lies off the line
    float most = 0;
    for (int i = start + 1; i < end - 1; i++) {
        const float off = offLine(node(i), startPoint, endPoint);
        if (off > most) most = off, far = i;
    }
    // At least one step each, so that it comes to an end.
    const int first = std::max((far + start) / 2, start + 1), second = std::max((end + far) / 2, first);
    const Vector3 a = placeOf(node(first)), b = placeOf(node(second));
    SimplifyPathRecursiveTrinary(rcg, nodes, start, first, result, startPoint, a);
    result.pop_back();
    SimplifyPathRecursiveTrinary(rcg, nodes, first, second, result, a, b);
    result.pop_back();
    SimplifyPathRecursiveTrinary(rcg, nodes, second, end, result, b, endPoint);
}

} // namespace ZOL
