/*
 * Runs behaviour trees: tick() wraps a node's update(), which in composites and decorators ticks
 * children in turn and turns their statuses into its own. The status kept in each node decides
 * whether the next tick initialises it or continues it. Cloning copies a subtree node by node for
 * another agent, including statuses, positions and counters.
 */
#include "ai/TreeNode.h"

#include <algorithm>

namespace ZOLCore {

// Without a colon rfind gives npos, and adding 1 wraps to 0, so the whole name is kept; "a:b:c"
// gives "c". The name is cut from tree_name, which must therefore stay declared before it.
TreeNode::TreeNode(std::string fullName, BaseAgent* agent)
    : tree_name(std::move(fullName)), name(tree_name.substr(tree_name.rfind(':') + 1)), agent(agent) {}

TreeNode::TreeNode(const TreeNode& other, BaseAgent* agent)
    : tree_name(other.tree_name), name(other.name), agent(agent), priority(other.priority),
      current_status(other.current_status) {}

// The copying constructors are the classes' own, hence no make_unique.
#define ZOL_CLONE(Class)                                                                                               \
    std::unique_ptr<TreeNode> Class::clone(BaseAgent* forAgent) const {                                                \
        return std::unique_ptr<TreeNode>(new Class(*this, forAgent));                                                  \
    }
ZOL_CLONE(TreeNode)
ZOL_CLONE(Composite)
ZOL_CLONE(Selector)
ZOL_CLONE(Sequence)
ZOL_CLONE(MemSelector)
ZOL_CLONE(MemSequence)
ZOL_CLONE(Filter)
ZOL_CLONE(Parallel)
ZOL_CLONE(Monitor)
ZOL_CLONE(Decorator)
ZOL_CLONE(Inverter)
ZOL_CLONE(Repeat)
#undef ZOL_CLONE

Status TreeNode::tick() {
    // After an abort or reset the status is no longer BH_RUNNING, so the next tick starts afresh.
    if (current_status != BH_RUNNING) onInitialize();
    // Clears the whole subtree before update() marks what it reaches; children passed over this
    // time would otherwise keep an old mark.
    resetVisited();
    current_status = update();
    if (current_status != BH_RUNNING) onTerminate(current_status);
    return current_status;
}

void TreeNode::abort() {
    // Runs while current_status still holds the old value, and also for a node that wasn't
    // running.
    onTerminate(BH_ABORTED);
    current_status = BH_ABORTED;
}

Status TreeNode::update() {
    visitedThisFrame = true;
    return BH_SUCCESS;
}

// Uses the public constructor, so state beyond the names and agent is carried over by hand; a new
// field must be added here too.
std::unique_ptr<TreeNode> Runner::clone(BaseAgent* forAgent) const {
    auto copy = std::make_unique<Runner>(tree_name, forAgent);
    copy->priority = priority;
    copy->current_status = current_status;
    return copy;
}

Status Runner::update() {
    visitedThisFrame = true;
    return BH_RUNNING;
}

Composite::Composite(const Composite& other, BaseAgent* agent) : TreeNode(other, agent) {
    for (const auto& child : other.children) children.push_back(child->clone(agent));
}

// Hands ownership to the caller, or returns null when c isn't a direct child.
std::unique_ptr<TreeNode> Composite::removeChild(const TreeNode* c) {
    const auto found = std::ranges::find(children, c, &std::unique_ptr<TreeNode>::get);
    if (found == children.end()) return nullptr;
    std::unique_ptr<TreeNode> removed = std::move(*found);
    children.erase(found);
    return removed;
}

Fix64 Composite::calculateUtility() {
    if (children.empty()) return Fix64::Zero;
    Fix64 sum;
    for (const auto& child : children) sum += child->calculateUtility();
    // The mean of the children's utilities scaled by priority: 2 and 4 with priority 1 give 3. The
    // check above keeps the divisor from being zero.
    return sum * priority / Fix64(children.size());
}

void Composite::resetVisited() {
    visitedThisFrame = false;
    for (const auto& child : children) child->resetVisited();
}

Status Composite::tickWhile(Status goOn, std::size_t first, std::size_t& stoppedAt) {
    visitedThisFrame = true;
    // When no child stops the loop, stoppedAt ends as children.size().
    for (stoppedAt = first; stoppedAt < children.size(); ++stoppedAt) {
        const Status status = children[stoppedAt]->tick();
        if (status != goOn) return status;
    }
    return goOn;
}

Status Selector::update() {
    std::size_t stoppedAt;
    return tickWhile(BH_FAILURE, 0, stoppedAt);
}

Status Sequence::update() {
    std::size_t stoppedAt;
    return tickWhile(BH_SUCCESS, 0, stoppedAt);
}

Status MemSelector::update() {
    std::size_t stoppedAt;
    const Status status = tickWhile(BH_FAILURE, running_index, stoppedAt);
    // If child 0 fails and child 1 runs, 1 is stored and the next tick begins there. Other results
    // needn't store anything, as onInitialize() sets the index to 0 before the next fresh start.
    if (status == BH_RUNNING) running_index = stoppedAt;
    return status;
}

Status MemSequence::update() {
    std::size_t stoppedAt;
    const Status status = tickWhile(BH_SUCCESS, running_index, stoppedAt);
    if (status == BH_RUNNING) running_index = stoppedAt;
    return status;
}

Status Parallel::update() {
    visitedThisFrame = true;
    std::size_t successes = 0, failures = 0;
    for (const auto& child : children) {
        // A finished child isn't ticked again, but its kept status is counted on every tick.
        if (!child->isTerminated()) child->tick();
        successes += child->getStatus() == BH_SUCCESS;
        failures += child->getStatus() == BH_FAILURE;
    }
    // The order settles ties: with RequireOne for both, a success and a failure in the same tick
    // give BH_SUCCESS.
    if (successes > 0 && _successPolicy == Policy::RequireOne) return BH_SUCCESS;
    if (failures > 0 && _failurePolicy == Policy::RequireOne) return BH_FAILURE;
    if (_failurePolicy == Policy::RequireAll && failures == children.size()) return BH_FAILURE;
    if (_successPolicy == Policy::RequireAll && successes == children.size()) return BH_SUCCESS;
    return BH_RUNNING;
}

void Parallel::onTerminate(Status) {
    for (const auto& child : children) {
        if (child->isRunning()) {
            child->abort();
        } else {
            // Forgets the finished status; update() would otherwise skip this child in the next
            // activation and count its old result.
            child->reset();
        }
    }
}

Decorator::Decorator(const Decorator& other, BaseAgent* agent)
    : TreeNode(other, agent), child(other.child ? other.child->clone(agent) : nullptr) {}

Fix64 Decorator::calculateUtility() { return child ? child->calculateUtility() * priority : Fix64::Zero; }

void Decorator::resetVisited() {
    visitedThisFrame = false;
    if (child) child->resetVisited();
}

Status Inverter::update() {
    visitedThisFrame = true;
    if (!child) return BH_FAILURE;
    const Status status = child->tick();
    // Anything but success and failure, such as BH_RUNNING, passes through unchanged.
    return status == BH_SUCCESS ? BH_FAILURE : status == BH_FAILURE ? BH_SUCCESS : status;
}

// With _limit 3, three successes within one tick give BH_SUCCESS. _counter outlasts the tick:
// after two successes and a failure, the next tick needs only one more success.
Status Repeat::update() {
    visitedThisFrame = true;
    while (child && _counter < _limit) {
        const Status status = child->tick();
        if (status == BH_FAILURE || status == BH_RUNNING) return BH_FAILURE;
        if (++_counter == _limit) return BH_SUCCESS;
        child->reset();
    }
    return BH_FAILURE;
}

} // namespace ZOLCore
