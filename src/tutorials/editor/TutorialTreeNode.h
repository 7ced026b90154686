// A tutorial or story, as its editor holds it: each object and each array of the JSON is a node, and all else that they
// hold are the properties of theirs.
//     {"states": [{"n": "n_end", "time": 0}]}     a node with the child "states", and in that one a node with two
//                                                 properties, which as an element has a made-up name
// Written again, properties come before children: the order of what an object or array holds can change by that.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class TutorialTreeNode;
using TutorialTreeNodePtr = std::shared_ptr<TutorialTreeNode>;

// A member of an object; without a key an element of an array, which may be a whole array.
struct TreeProperty {
    std::optional<std::string> key;
    Value value;
};

class TutorialTreeNode {
public:
    enum class NodeJSONType { None = 0, Object = 1, Array = 2 }; // None is written as an object

    std::string name; // in an object its key
    NodeJSONType nodeType = NodeJSONType::None;
    std::vector<TreeProperty> properties;
    std::vector<TutorialTreeNodePtr> children;
    TutorialTreeNode* parentNode = nullptr;

    // ---- JSON. A member that is null can't be held: that is a FormatError.
    static std::vector<TutorialTreeNodePtr> GetNodesFromASObject(const ASObject& json); // one for each member
    static TutorialTreeNodePtr GetNodeFromASObject(const ASObject& json); // of the first; null: there is none
    // Two of the same name are an ArgumentError.
    static std::string GetJSONFromTreeList(const std::vector<TutorialTreeNodePtr>& list);
    void AddChildObject(const ASObject& members);
    void AddChildArray(const ASArray& elements);
    ObjectRef ToAsObject() const;
    ArrayRef ToAsArray() const;

    static std::string nextId(); // a name that no other node has got

    // ---- the tree
    void AddChild(const TutorialTreeNodePtr& child, std::optional<std::size_t> position = {}); // else behind the others
    void RemoveFromParent();
    void RecursivelySetDepthLevel(int depth);
    int DepthLevel() const { return _depthLevel; }
    TutorialTreeNodePtr ChildForKey(std::string_view key) const;

    // ---- properties
    const Value* find(std::string_view key) const; // the first one; null when there is none
    Value GetPropertyValueForKey(std::string_view key, const Value& defaultValue) const;
    bool PropertiesContainKey(std::string_view key) const { return find(key) != nullptr; }

    // ---- steps of stories, see TutorialEditorLayouts.h
    bool isExpanded = true;
    int layoutType = 0;               // what it is edited as; not written
    bool IsTutorialPopupNode() const; // whether it is one
    bool ConformsToLayout(int layoutType) const;
    // All properties of its kind, those that it lacks with their defaults, in their order. Others stay, before them.
    void ConsolidateLayoutProperties();
    bool isShown(const TreeProperty& property) const; // in the panel
    std::vector<TreeProperty> GetHiddenProperties() const;

    void AddEmptyChild();
    TutorialTreeNodePtr AddPopupChild(std::optional<std::size_t> position = {}); // somebody who speaks
    void ConvertToPopupNode();                                                   // begins a story

private:
    int _depthLevel = 0;
};

} // namespace ZOL
