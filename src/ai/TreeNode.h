// The nodes of the behaviour trees by which computer players think. A tick runs a node's update between onInitialize
// and onTerminate; a node that answers BH_RUNNING is continued by the next tick without being initialised again. A
// parent doesn't end children that it stops ticking: they keep their status and go on from there later.
#pragma once

#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOLCore {

class BaseAgent;

enum class Status : std::int32_t {
    BH_INVALID = 0, // not ticked yet
    BH_SUCCESS = 1,
    BH_FAILURE = 2,
    BH_RUNNING = 3,
    BH_SUSPENDED = 4, // only from callbacks; passed on like any other result
    BH_ABORTED = 5,
};
using enum Status;

class TreeNode {
public:
    // The part of the name after its last ":" is the one that callbacks are found by.
    TreeNode(std::string name, BaseAgent* agent);
    virtual ~TreeNode() = default;
    TreeNode& operator=(const TreeNode&) = delete;

    // A copy of the subtree that acts for another agent, with everything it remembers.
    virtual std::unique_ptr<TreeNode> clone(BaseAgent* agent) const;

    Status tick();
    void abort();
    virtual void reset() { current_status = BH_INVALID; }
    virtual void onInitialize() {}
    virtual Status update();
    virtual void onTerminate(Status) {}
    virtual Fix64 calculateUtility() { return priority; }
    virtual void resetVisited() { visitedThisFrame = false; }

    const std::string& getName() const { return name; }
    Status getStatus() const { return current_status; }
    bool isRunning() const { return current_status == BH_RUNNING; }
    bool isTerminated() const { return current_status == BH_SUCCESS || current_status == BH_FAILURE; }

    std::string tree_name; // with the names of all nodes above
    std::string name;
    BaseAgent* agent;
    Fix64 priority = Fix64::One;
    Status current_status = BH_INVALID;
    bool visitedThisFrame = false; // whether the latest tick from outside got here

protected:
    TreeNode(const TreeNode& other, BaseAgent* agent);
};

// ---- leaves

class Runner : public TreeNode {
public:
    using TreeNode::TreeNode;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;
};

// ---- composites

// By itself it succeeds at once without ticking its children.
class Composite : public TreeNode {
public:
    using TreeNode::TreeNode;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Fix64 calculateUtility() override;
    void resetVisited() override;

    void addChild(std::unique_ptr<TreeNode> c) { children.push_back(std::move(c)); }
    std::unique_ptr<TreeNode> removeChild(const TreeNode* c);
    void clearChildren() { children.clear(); }

    std::vector<std::unique_ptr<TreeNode>> children; // in tick order

protected:
    Composite(const Composite& other, BaseAgent* agent);
    // Ticks the children from `first` on until one answers something else than `goOn`, which is then the answer;
    // `stoppedAt` tells where. Without such a child the answer is `goOn`.
    Status tickWhile(Status goOn, std::size_t first, std::size_t& stoppedAt);
};

// The first child that doesn't fail decides.
class Selector : public Composite {
public:
    using Composite::Composite;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;

protected:
    Selector(const Selector& other, BaseAgent* agent) : Composite(other, agent) {}
};

// The first child that doesn't succeed decides.
class Sequence : public Composite {
public:
    using Composite::Composite;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;

protected:
    Sequence(const Sequence& other, BaseAgent* agent) : Composite(other, agent) {}
};

// These two go on at the child that was running.
class MemSelector : public Selector {
public:
    using Selector::Selector;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    void onInitialize() override { running_index = 0; }
    Status update() override;

    std::size_t running_index = 0;

private:
    MemSelector(const MemSelector& other, BaseAgent* agent)
        : Selector(other, agent), running_index(other.running_index) {}
};

class MemSequence : public Sequence {
public:
    using Sequence::Sequence;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    void onInitialize() override { running_index = 0; }
    Status update() override;

    std::size_t running_index = 0;

private:
    MemSequence(const MemSequence& other, BaseAgent* agent)
        : Sequence(other, agent), running_index(other.running_index) {}
};

// A sequence with its conditions in front.
class Filter : public Sequence {
public:
    using Sequence::Sequence;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    void addCondition(std::unique_ptr<TreeNode> c) { children.insert(children.begin(), std::move(c)); }
    void addAction(std::unique_ptr<TreeNode> a) { addChild(std::move(a)); }

private:
    Filter(const Filter& other, BaseAgent* agent) : Sequence(other, agent) {}
};

// Ticks all children that haven't finished. One that has finished keeps counting until the node itself ends.
class Parallel : public Composite {
public:
    enum class Policy : std::int32_t { RequireOne = 0, RequireAll = 1 };

    using Composite::Composite;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;
    void onTerminate(Status) override;

    void setPolicy(Policy forSuccess, Policy forFailure) {
        _successPolicy = forSuccess;
        _failurePolicy = forFailure;
    }

    Policy _successPolicy = Policy::RequireOne, _failurePolicy = Policy::RequireOne;

protected:
    Parallel(const Parallel& other, BaseAgent* agent)
        : Composite(other, agent), _successPolicy(other._successPolicy), _failurePolicy(other._failurePolicy) {}
};

class Monitor : public Parallel {
public:
    using Parallel::Parallel;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    void addCondition(std::unique_ptr<TreeNode> c) { children.insert(children.begin(), std::move(c)); }
    void addAction(std::unique_ptr<TreeNode> a) { addChild(std::move(a)); }

private:
    Monitor(const Monitor& other, BaseAgent* agent) : Parallel(other, agent) {}
};

// ---- decorators

// By itself it succeeds at once without ticking its child.
class Decorator : public TreeNode {
public:
    using TreeNode::TreeNode;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Fix64 calculateUtility() override;
    void resetVisited() override;
    virtual void attachChild(std::unique_ptr<TreeNode> c) { child = std::move(c); }

    std::unique_ptr<TreeNode> child; // data may leave it out: the node then fails

protected:
    Decorator(const Decorator& other, BaseAgent* agent);
};

class Inverter : public Decorator {
public:
    using Decorator::Decorator;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;

private:
    Inverter(const Inverter& other, BaseAgent* agent) : Decorator(other, agent) {}
};

// Ticks its child several times at once. It counts over its whole life, so it works once and fails ever after.
class Repeat : public Decorator {
public:
    using Decorator::Decorator;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;
    void setCount(std::int32_t count) { _limit = count; }

    std::int32_t _limit = 1;
    std::int32_t _counter = 0;

private:
    Repeat(const Repeat& other, BaseAgent* agent)
        : Decorator(other, agent), _limit(other._limit), _counter(other._counter) {}
};

} // namespace ZOLCore
