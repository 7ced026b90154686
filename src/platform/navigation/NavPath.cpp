/*
 * Runs a search for the cheapest way over the nodes of the active system. Opening a node passes
 * the neighbours that may be entered to relax, which notes cheaper ways and puts them on a heap,
 * from which takeBest draws the next. The records belong to the system and serve one search after
 * the other, so begin has to come first: it gives the search a number that tells its own records
 * from old ones.
 */
#include "platform/navigation/NavPath.h"

#include "core/Errors.h"
#include "platform/navigation/NavSystem.h"
#include "platform/navigation/TriangleNode.h"

#include <algorithm>
#include <chrono>

namespace navigation {

// --- What a search remembers

void PathSearch::begin(std::uint32_t nodeCount) {
    if (records_.size() < nodeCount) records_.resize(nodeCount);
    open_.clear();
    // Records start out with search 0, so 0 can't be a search's number. On wrap-around the old
    // marks are wiped, or they could pass for current ones.
    if (++number_ == 0) { // after very many
        for (PathRecord& record : records_) record.search = 0;
        number_ = 1;
    }
}

void PathSearch::relax(PathRecord& from, NavNode& to, std::uint32_t cost, std::uint32_t traversal,
                       const IntPoint& target) {
    PathRecord& record = this->record(to);
    // Added in 64 bits and capped: 4294967290 so far and a step of 10 give 4294967295, not 4,
    // which would look like a bargain.
    const std::uint64_t sum = std::uint64_t(from.soFar) + cost + traversal;
    const auto soFar = std::uint32_t(std::min<std::uint64_t>(sum, std::numeric_limits<std::uint32_t>::max()));
    if (record.search == number_) {
        if (soFar >= record.soFar) return;
    } else {
        record.search = number_;
        record.node = &to;
        record.rest = (to.position - target).costLength();
    }
    record.parent = &from;
    record.cost = cost;
    record.soFar = soFar;
    open_.push_back({record.total(), record.rest, soFar, &record});
    std::ranges::push_heap(open_, std::less());
}

PathRecord* PathSearch::takeBest() {
    while (!open_.empty()) {
        std::ranges::pop_heap(open_, std::less());
        const Open best = open_.back();
        open_.pop_back();
        // An entry whose soFar differs dates from before the record improved; relax has since
        // pushed a better one, so this one is dropped.
        if (best.soFar == best.record->soFar) return best.record;
    }
    return nullptr;
}

// --- Opening nodes

void TriangleNode::open(NavPath& path, PathRecord& own) {
    PathSearch& search = path.search();
    for (const NavConnection& way : connections) {
        if (!path.canEnter(*way.node)) continue;
        const bool isSpecial = own.hasSpecialCosts || search.record(*way.node).hasSpecialCosts;
        const std::uint32_t cost = isSpecial ? path.GetConnectionSpecialCost(*this, *way.node, way.cost) : way.cost;
        search.relax(own, *way.node, cost, way.node->penalty, path.target());
    }
}

void PointNode::open(NavPath& path, PathRecord& own) {
    for (const NavConnection& way : connections) {
        // Triangles don't ask canCross; a link is asked here, on the step from its one end to the
        // other.
        const NavLink* link = way.node->link();
        if (!path.canEnter(*way.node) || (link && !path.canCross(*link))) continue;
        path.search().relax(own, *way.node, way.cost, way.node->penalty, path.target());
    }
}

// --- Path

void NavPath::Reset() {
    path.clear();
    vectorPath.clear();
    callback = nullptr;
    nnConstraint = {};
    enabledTags = ~0u;
    targetIntPoint = {};
    state_ = State::NotCalculated;
    searchedNodes = 0;
    errorLog_.clear();
}

void NavPath::run() {
    system_ = NavSystem::active();
    if (!system_) return fail("There is no ground to search");
    search_ = &system_->search();
    search_->begin(system_->nodeNumbers());
    try {
        Prepare();
        // Prepare may already have settled the result or failed; then neither the search nor
        // Cleanup takes place.
        if (state_ == State::NotCalculated) {
            Initialize();
            while (state_ == State::NotCalculated) CalculateStep(kNever);
            Cleanup();
        }
    } catch (const QuenCore::Error& error) {
        // Reached from Prepare too, so Cleanup has to cope with a search that wasn't set up.
        Cleanup();
        fail(error.what());
    }
    if (callback) callback(*this);
}

void NavPath::fail(std::string_view message) {
    state_ = State::Error;
    errorLog_ += message;
}

void NavPath::Trace(const PathRecord& last) {
    path.clear();
    vectorPath.clear();
    // Parents lead from the last node back to the start, which has none; hence the reversal.
    for (const PathRecord* record = &last; record; record = record->parent) path.push_back(record->node);
    std::ranges::reverse(path);
    for (const NavNode* node : path) vectorPath.emplace_back(node->position);
}

std::string NavPath::DebugString(LogMode mode) const {
    if (mode == LogMode::None || (mode == LogMode::OnlyErrors && !error())) return "";
    return error() ? "Path failed: " + errorLog_ : "Path of " + std::to_string(path.size()) + " nodes";
}

std::int64_t NavPath::tick() {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    return std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}

} // namespace navigation
