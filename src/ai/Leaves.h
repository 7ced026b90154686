// The leaves of a behaviour tree: they ask their agent to do what their name says.
#pragma once

#include "ai/BaseAgent.h"
#include "ai/Sentence.h"
#include "core/ASObject.h"

namespace ZOLCore {

class Action3 : public TreeNode {
public:
    using TreeNode::TreeNode;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    void onInitialize() override { agent->actionOnInitialize(name); }
    Status update() override;
    void onTerminate(Status) override { agent->actionOnTerminate(name); }
    Fix64 calculateUtility() override { return agent->actionCalculateUtility(name); } // its priority doesn't count
    Fix64 getExpectedReturn() { return agent->actionGetExpectedReturn(name); }

    // Integers and texts as they are; the elements of a list as key + index, the longest list's length as "SIZE".
    void setParameter(const ASObject& properties);

    LeafIntegers _integers;
    LeafStrings _strings;

private:
    Action3(const Action3& other, BaseAgent* agent)
        : TreeNode(other, agent), _integers(other._integers), _strings(other._strings) {}
};

class Condition : public TreeNode {
public:
    using TreeNode::TreeNode;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    Status update() override;

    void SetSentence(std::string_view aSentence);
    // As above, but "SIZE" is the length of the last list.
    void setParameter(const ASObject& properties);

    Sentence query; // absent in trees made from data
    LeafIntegers _integers;
    LeafStrings _strings;

private:
    Condition(const Condition& other, BaseAgent* agent)
        : TreeNode(other, agent), query(other.query), _integers(other._integers), _strings(other._strings) {}
};

} // namespace ZOLCore
