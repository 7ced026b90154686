#include "tutorials/editor/TutorialDocument.h"

#include "core/Errors.h"
#include "core/Json.h"

#include <algorithm>
#include <utility>

namespace ZOL {

void TutorialDocument::open(std::vector<Node> all) {
    tutorials = std::move(all);
    edited = tutorials.empty() ? nullptr : tutorials.front();
}

void TutorialDocument::read(std::string_view json) {
    const Value file = Json::decode(json);
    if (!file.isObject()) throw FormatError("The file must be an object with tutorials by their names");
    open(TutorialTreeNode::GetNodesFromASObject(*file.object()));
    isModified = false;
}

bool TutorialDocument::has(std::string_view name) const {
    return std::ranges::any_of(tutorials, [name](const Node& tutorial) { return tutorial->name == name; });
}

void TutorialDocument::edit(std::string_view name) {
    const auto found = std::ranges::find(tutorials, name, &TutorialTreeNode::name);
    if (found != tutorials.end()) edited = *found;
}

// ---- states

TutorialDocument::Node TutorialDocument::states() const { return edited ? edited->ChildForKey("states") : nullptr; }

std::optional<std::size_t> TutorialDocument::placeOfState(const Node& node) const {
    const Node all = states();
    if (!all || !node) return std::nullopt;
    const auto found = std::ranges::find(all->children, node);
    return found == all->children.end() ? std::nullopt : std::optional(std::size_t(found - all->children.begin()));
}

std::optional<std::size_t> TutorialDocument::placeBehind(const Node& state) const {
    const auto place = placeOfState(state);
    return place ? std::optional(*place + 1) : std::nullopt;
}

// ---- changes

TutorialDocument::Node TutorialDocument::add(const Node& state, std::optional<std::size_t> place) {
    states()->AddChild(state, place);
    changed();
    return state;
}

TutorialDocument::Node TutorialDocument::addState(const Node& selected) {
    const Node all = states();
    if (!all) return nullptr;
    changed();
    return all->AddPopupChild(placeBehind(selected));
}

TutorialDocument::Node TutorialDocument::addChild(const Node& parent) {
    parent->AddEmptyChild();
    parent->isExpanded = true;
    changed();
    return parent->children.back();
}

TutorialDocument::Node TutorialDocument::paste(std::string_view text, const Node& selected) {
    const Value json = Json::decode(text);
    const Node node = json.isObject() ? TutorialTreeNode::GetNodeFromASObject(*json.object()) : nullptr;
    if (!node) throw FormatError("There is no node in it");
    if (!states()) return nullptr;
    node->name = TutorialTreeNode::nextId();
    return add(node, placeBehind(selected));
}

TutorialDocument::Node TutorialDocument::duplicate(const Node& state) {
    const auto place = placeBehind(state);
    if (!place) return nullptr;
    const auto copy = std::make_shared<TutorialTreeNode>();
    copy->name = TutorialTreeNode::nextId();
    copy->nodeType = state->nodeType;
    copy->AddChildObject(*state->ToAsObject()->copyDeep());
    return add(copy, place);
}

bool TutorialDocument::swap(const Node& a, const Node& b) {
    const auto first = placeOfState(a), second = placeOfState(b);
    if (!first || !second || first == second) return false;
    const Node all = states();
    std::swap(all->children[*first], all->children[*second]);
    return changed();
}

bool TutorialDocument::move(const Node& state, int by) {
    const auto place = placeOfState(state);
    const std::ptrdiff_t wanted = std::ptrdiff_t(place.value_or(0)) + by;
    const Node all = states();
    if (!place || wanted < 0 || std::size_t(wanted) >= all->children.size()) return false;
    return swap(state, all->children[std::size_t(wanted)]);
}

bool TutorialDocument::drop(const Node& state, const Node& onto, bool isBelow) {
    const auto from = placeOfState(state), target = placeOfState(onto);
    if (!from || !target || from == target) return false;
    const std::size_t place = *target + isBelow - (*from < *target + isBelow); // which its own place has left
    if (place == *from) return false;
    const Node all = states();
    state->RemoveFromParent();
    all->AddChild(state, place);
    return changed();
}

bool TutorialDocument::remove(const Node& node) {
    if (std::erase(tutorials, node)) {
        if (edited == node) edited = tutorials.empty() ? nullptr : tutorials.front();
        isModified = !tutorials.empty();
        return true;
    }
    if (!node->parentNode) return false;
    node->RemoveFromParent();
    return changed();
}

} // namespace ZOL
