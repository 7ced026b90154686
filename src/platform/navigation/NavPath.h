// A search for the cheapest way. Derived classes say where it begins and ends. It is carried out within the call of
// `run`; afterwards `path` and `vectorPath` hold its nodes and their places.
#pragma once

#include "platform/navigation/NavGraph.h"

#include <functional>
#include <limits>
#include <string>
#include <vector>

namespace navigation {

class NavSystem;

// What a search knows of a node.
class PathRecord {
public:
    NavNode* node = nullptr;
    PathRecord* parent = nullptr;
    std::uint32_t search = 0;          // which one has come here last
    std::uint32_t cost = 0;            // of the last step
    std::uint32_t soFar = 0, rest = 0; // from the start; to the end, at least
    bool hasSpecialCosts = false;      // for its connections the path is asked

    std::uint64_t total() const { return std::uint64_t(soFar) + rest; }
};

// The records of all nodes, used by one search after the other, and the places that it may visit next.
class PathSearch {
public:
    void begin(std::uint32_t nodeCount);

    PathRecord& record(const NavNode& node) { return records_[node.number()]; }
    std::uint32_t number() const { return number_; }

    // Notes a way to the record's node, if it is the best so far.
    void relax(PathRecord& from, NavNode& to, std::uint32_t cost, std::uint32_t traversal, const IntPoint& target);
    PathRecord* takeBest(); // the lowest total; none when nothing is left

private:
    struct Open {
        std::uint64_t total;
        std::uint32_t rest, soFar;
        PathRecord* record;

        // Equal ones in an order that depends on nothing but the graph.
        bool operator<(const Open& other) const {
            if (total != other.total) return total > other.total;
            if (rest != other.rest) return rest > other.rest;
            return record > other.record;
        }
    };

    std::vector<PathRecord> records_; // by the nodes' numbers
    std::vector<Open> open_;          // a heap; a record that got better stands in it again
    std::uint32_t number_ = 0;
};

class NavPath {
public:
    enum class State { NotCalculated, Error, Complete, Partial };
    enum class LogMode { None, OnlyErrors, Heavy };

    virtual ~NavPath() = default;

    void run(); // does nothing without a NavSystem but fail

    State state() const { return state_; }
    bool error() const { return state_ == State::Error; }
    const std::string& errorLog() const { return errorLog_; }

    NavConstraint nnConstraint;      // of the search
    std::uint32_t enabledTags = ~0u; // bit i: nodes of tag i may be entered
    std::function<void(NavPath&)> callback;

    std::vector<NavNode*> path;
    std::vector<engine::Vector3> vectorPath;

    virtual void Reset();
    virtual std::string DebugString(LogMode mode) const;

    // --- For nodes that are opened
    bool canEnter(const NavNode& node) const { return node.walkable && (enabledTags >> (node.tag & 31) & 1); }
    virtual bool canCross(const NavLink&) const { return true; }
    virtual std::uint32_t GetConnectionSpecialCost(const NavNode&, const NavNode&, std::uint32_t currentCost) const {
        return currentCost;
    }
    PathSearch& search() const { return *search_; }
    const IntPoint& target() const { return targetIntPoint; }

protected:
    // `run` calls these in turn, CalculateStep until there is a result.
    virtual void Prepare() = 0;
    virtual void Initialize() = 0;
    virtual void CalculateStep(std::int64_t targetTick) = 0;
    virtual void Cleanup() = 0;

    void fail(std::string_view message);
    void Trace(const PathRecord& last); // the way to it, from the start
    static std::uint32_t traversalCost(const NavNode& node) { return node.penalty; }
    // For long searches: pieces of 100 nanoseconds, UTC.
    static std::int64_t tick();
    static constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();

    NavSystem* system() const { return system_; }

    IntPoint targetIntPoint; // where the search aims
    State state_ = State::NotCalculated;
    int searchedNodes = 0;

private:
    NavSystem* system_ = nullptr;
    PathSearch* search_ = nullptr;
    std::string errorLog_;
};

} // namespace navigation
