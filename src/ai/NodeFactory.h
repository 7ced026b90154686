// Makes behaviour trees from their data:
//
//   {"behavior_type": "Sequence", "name": "main", "properties": {...}, "children": [...]}
//
// Without "children", the object's other members are taken for them where they are nodes.
#pragma once

#include "ai/TreeNode.h"
#include "core/Value.h"

#include <memory>
#include <string>

namespace ZOLCore {

class NodeFactory {
public:
    // Null when the data is no node or of an unknown kind (which is logged).
    static std::unique_ptr<TreeNode> create(const std::string& parent_name, const Value& tree_data, BaseAgent* agent);
};

} // namespace ZOLCore
