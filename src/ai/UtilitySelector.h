// A selector that tries its children by falling utility. A child that answers BH_RUNNING isn't ticked again in this
// activation: the next tick goes on with the next best one.
#pragma once

#include "ai/TreeNode.h"

namespace ZOLCore {

class UtilitySelector : public Selector {
public:
    using Selector::Selector;
    std::unique_ptr<TreeNode> clone(BaseAgent* agent) const override;
    void onInitialize() override;
    Status update() override;

    std::vector<Fix64> utility; // by child; an abort leaves it filled, and then nobody is asked anew

private:
    UtilitySelector(const UtilitySelector& other, BaseAgent* agent)
        : Selector(other, agent), utility(other.utility), isorted_children(other.isorted_children) {}
    void sortChildren();

    std::vector<std::size_t> isorted_children; // those still to be tried, the best one last
};

} // namespace ZOLCore
