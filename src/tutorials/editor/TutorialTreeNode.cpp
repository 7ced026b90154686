/*
 * Keeps the editor's tree linked and shapes its nodes into steps of stories. Adding a child sets
 * three things together: the parent's list, the child's way back and the depth of all below it.
 * The list owns the children, while parentNode is a plain pointer. What a step is goes by its "n",
 * and the layout of its layoutType says which properties it has, in which order, and which are
 * shown.
 */
#include "tutorials/editor/TutorialTreeNode.h"

#include "tutorials/editor/TutorialEditorLayouts.h"

#include <algorithm>

namespace ZOL {

using Layouts = TutorialEditorLayouts;

namespace {

// -1 for what the layout doesn't have.
std::ptrdiff_t placeIn(const Layouts::Layout& layout, const TreeProperty& property) {
    const auto member = std::ranges::find(layout, property.key, &Layouts::LayoutData::DefaultKey);
    return member == layout.end() ? -1 : member - layout.begin();
}

} // namespace

// ---- the tree

void TutorialTreeNode::AddChild(const TutorialTreeNodePtr& child, std::optional<std::size_t> position) {
    // A child that still has a parent must leave it through RemoveFromParent first, or it would be
    // in two lists.
    child->RecursivelySetDepthLevel(_depthLevel + 1);
    // A place behind the end means the end: with 3 children, 7 becomes 3.
    const std::size_t place = std::min(position.value_or(children.size()), children.size());
    children.insert(children.begin() + std::ptrdiff_t(place), child);
    child->parentNode = this;
}

// The parent's list may hold the last pointer to this node, so a caller that goes on using it
// needs one of its own.
void TutorialTreeNode::RemoveFromParent() {
    if (TutorialTreeNode* parent = std::exchange(parentNode, nullptr))
        std::erase_if(parent->children, [this](const TutorialTreeNodePtr& child) { return child.get() == this; });
}

void TutorialTreeNode::RecursivelySetDepthLevel(int depth) {
    _depthLevel = depth;
    for (const TutorialTreeNodePtr& child : children) child->RecursivelySetDepthLevel(depth + 1);
}

TutorialTreeNodePtr TutorialTreeNode::ChildForKey(std::string_view key) const {
    const auto child = std::ranges::find(children, key, &TutorialTreeNode::name);
    return child == children.end() ? nullptr : *child;
}

// ---- properties

const Value* TutorialTreeNode::find(std::string_view key) const {
    const auto found = std::ranges::find_if(properties, [key](const auto& property) { return property.key == key; });
    return found == properties.end() ? nullptr : &found->value;
}

// A property that is there but null gives null, not the default.
Value TutorialTreeNode::GetPropertyValueForKey(std::string_view key, const Value& defaultValue) const {
    const Value* value = find(key);
    return value ? *value : defaultValue;
}

// ---- steps of stories

bool TutorialTreeNode::IsTutorialPopupNode() const {
    const Value* kind = find("n");
    return kind && kind->isText() && kind->text().starts_with("n_");
}

bool TutorialTreeNode::ConformsToLayout(int layoutType) const {
    if (layoutType == Layouts::Verbose) return true;
    const Value* kind = find("n");
    return Layouts::LayoutDataForType(layoutType) && kind && kind->isText() &&
           kind->text() == Layouts::layoutTypeStateNames[std::size_t(layoutType)];
}

void TutorialTreeNode::ConsolidateLayoutProperties() {
    const Layouts::Layout* layout = Layouts::LayoutDataForType(layoutType);
    if (!layout) return;
    for (const Layouts::LayoutData& member : *layout) {
        // The old kind goes in any case and the layout's own is put in below: a step that gets
        // another layoutType would else keep its former "n".
        if (member.DefaultKey == "n")
            std::erase_if(properties, [](const auto& property) { return property.key == "n"; });
        if (!PropertiesContainKey(member.DefaultKey)) properties.push_back({member.DefaultKey, member.DefaultValue});
    }
    // What the layout doesn't have gets place -1 and so comes first, in the order it had: with a
    // layout of "n", "time", the properties "time", "x", "n" become "x", "n", "time".
    std::ranges::stable_sort(properties, {},
                             [layout](const TreeProperty& property) { return placeIn(*layout, property); });
}

bool TutorialTreeNode::isShown(const TreeProperty& property) const {
    const Layouts::Layout* layout = Layouts::LayoutDataForType(layoutType);
    if (!layout) return true;
    const std::ptrdiff_t place = placeIn(*layout, property);
    return place >= 0 && (*layout)[std::size_t(place)].isShown;
}

std::vector<TreeProperty> TutorialTreeNode::GetHiddenProperties() const {
    std::vector<TreeProperty> hidden;
    for (const TreeProperty& property : properties)
        if (!isShown(property)) hidden.push_back(property);
    return hidden;
}

void TutorialTreeNode::AddEmptyChild() {
    const auto child = std::make_shared<TutorialTreeNode>();
    // Properties count too, since in an object both are written as its members.
    do child->name = nextId(); // counted from 0 in each start, and files keep such names
    while (ChildForKey(child->name) || PropertiesContainKey(child->name));
    AddChild(child);
}

TutorialTreeNodePtr TutorialTreeNode::AddPopupChild(std::optional<std::size_t> position) {
    const auto step = std::make_shared<TutorialTreeNode>();
    step->name = nextId();
    step->nodeType = NodeJSONType::Object;
    step->layoutType = Layouts::NarrativeCharacter;
    step->ConsolidateLayoutProperties();
    AddChild(step, position);
    return step;
}

void TutorialTreeNode::ConvertToPopupNode() {
    const auto states = std::make_shared<TutorialTreeNode>();
    states->name = "states";
    states->nodeType = NodeJSONType::Array;
    // The step goes in while the array has no parent yet. AddChild below then sets both depths:
    // under a node at 1 they become 2 and 3.
    states->AddPopupChild();
    AddChild(states);
}

} // namespace ZOL
