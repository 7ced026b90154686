/*
 * Ranks the children by utility on activation, then takes them from the back of the ranking until
 * one runs or succeeds; each is removed before its tick.
 */
#include "ai/UtilitySelector.h"

#include <algorithm>
#include <numeric>

namespace ZOLCore {

std::unique_ptr<TreeNode> UtilitySelector::clone(BaseAgent* forAgent) const {
    return std::unique_ptr<TreeNode>(new UtilitySelector(*this, forAgent));
}

void UtilitySelector::onInitialize() {
    if (utility.empty()) {
        for (const auto& child : children) utility.push_back(child->calculateUtility());
    }
    sortChildren();
}

void UtilitySelector::sortChildren() {
    // Kept utilities may differ in number from the children; the smaller count keeps every index
    // valid in both.
    isorted_children.resize(std::min(utility.size(), children.size()));
    std::iota(isorted_children.begin(), isorted_children.end(), std::size_t{0});
    // Equal ones are tried in the children's order.
    std::ranges::stable_sort(isorted_children,
                             [this](std::size_t a, std::size_t b) { return utility[a] > utility[b]; });
    // Sorting upwards instead would reverse ties: for equal children 0 and 1, this leaves 0 at the
    // back, to be tried first.
    std::ranges::reverse(isorted_children);
}

Status UtilitySelector::update() {
    visitedThisFrame = true;
    while (!isorted_children.empty()) {
        const std::size_t next = isorted_children.back();
        isorted_children.pop_back();
        const Status status = children[next]->tick();
        if (status == BH_RUNNING) return status;
        if (status == BH_SUCCESS) {
            // Emptied so that the next activation asks the children again.
            utility.clear();
            return status;
        }
    }
    utility.clear();
    return BH_FAILURE;
}

} // namespace ZOLCore
