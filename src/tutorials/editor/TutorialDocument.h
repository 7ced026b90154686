// The tutorials of one file, and what can be done to them. The first one gives the file its name; one of them is
// edited.
#pragma once

#include "tutorials/editor/TutorialTreeNode.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class TutorialDocument {
public:
    using Node = TutorialTreeNodePtr;

    std::vector<Node> tutorials;
    Node edited; // null without any
    bool isModified = false;

    void open(std::vector<Node> all); // edits the first
    // An Error when it can't be read: nothing has changed then.
    void read(std::string_view json);
    std::string text() const { return TutorialTreeNode::GetJSONFromTreeList(tutorials); }
    bool has(std::string_view name) const;
    std::string name() const { return tutorials.empty() ? "" : tutorials.front()->name; } // of the file, too
    void edit(std::string_view name);                                                     // if there is such a tutorial

    // ---- states: the steps of a tutorial or story
    Node states() const; // what holds them; null when there is none
    std::optional<std::size_t> placeOfState(const Node& node) const;

    // ---- changes. Null or false: there was nothing to do.
    Node addState(const Node& selected); // behind that state, else at the end
    Node addChild(const Node& parent);
    // As copy has made it, with another name, placed as above. An Error when the text is none of these.
    Node paste(std::string_view text, const Node& selected);
    static std::string copy(const Node& node) { return TutorialTreeNode::GetJSONFromTreeList({node}); }
    Node duplicate(const Node& state);
    bool swap(const Node& a, const Node& b);
    bool move(const Node& state, int by);
    bool drop(const Node& state, const Node& onto, bool isBelow); // before that one or behind it
    bool remove(const Node& node);

private:
    std::optional<std::size_t> placeBehind(const Node& state) const;
    bool changed() { return isModified = true; }
    Node add(const Node& state, std::optional<std::size_t> place);
};

} // namespace ZOL
