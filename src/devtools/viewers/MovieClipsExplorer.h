// Outlines clips of the running movies: which is which, and where are they?
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/movie/DisplayContainer.h"
#include "platform/panels/Panels.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

// A clip in the explorer's tree.
class NodeInfo {
public:
    using Node = std::shared_ptr<NodeInfo>;

    explicit NodeInfo(std::string nodeName = "~~No Name~~", bool collapsed = false)
        : name(std::move(nodeName)), showChildren(collapsed) {}

    void AddChild(const Node& child); // null: nothing
    void ClearNode();                 // all below forget their children too
    // Those whose names contain this text, in any case; all others aren't. Empty: none.
    void HighlightByName(const std::string& highlightString);

    const std::vector<Node>& Children() const { return mChildren; }
    NodeInfo* FirstChild() const { return mChildren.empty() ? nullptr : mChildren.front().get(); }
    NodeInfo* LastChild() const { return mChildren.empty() ? nullptr : mChildren.back().get(); }
    int MyIndex() const; // among its parent's children; -1: not there
    int LastSiblingsIndex() const;
    NodeInfo* PrevSibling() const;
    NodeInfo* NextSibling() const;
    NodeInfo* LastSibling() const;

    std::string name, swfPath;
    bool showChildren;
    bool highlight = false;
    std::vector<Node> mChildren;
    NodeInfo* Parent = nullptr;
    std::weak_ptr<movie::DisplayContainer> dispObj;
    static inline std::weak_ptr<NodeInfo> RootNode;
};

class MovieClipsExplorerUI : public engine::Component {
public:
    engine::Color boxColor{1, 235 / 255.0f, 4 / 255.0f, 1};

    static inline engine::Rect drawRect;
    static inline bool highlight = false;
    static inline std::weak_ptr<NodeInfo> selectedNode;

    void visitFields(engine::Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override { _pass = nullptr; }

    // With those below it that are highlighted.
    static void DrawRect(const NodeInfo* nodeInfo);

private:
    void draw() const;

    panels::Panel _pass;
};

} // namespace ZOL
