// The tree of the tutorial that is edited, a row for each node. For stories there is a shorter form: what happens in
// each step, in one line. Steps can be moved with the mouse while Shift is held.
#pragma once

#include "tutorials/editor/CustomDropdown.h"
#include "tutorials/editor/TutorialTreeNode.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

class TutorialEditor;

class TutorialTreeView {
public:
    explicit TutorialTreeView(TutorialEditor& editor);

    struct TutorialTreeNodeFoldout {
        TutorialTreeNodePtr node;
        std::string label;
        bool isPopup = false;  // a step of a story
        std::string hint = {}; // what it holds, for nodes whose names say nothing
    };
    const std::vector<TutorialTreeNodeFoldout>& foldouts() const { return _foldouts; }
    static std::string summary(const TutorialTreeNode& step); // what happens in it

    enum Mode { kPopupEditor = 0, kVerbose = 1 };
    bool isVerbose() const { return LayoutDropDown.value == kVerbose; }
    void setMode(Mode mode);

    void UpdateTree(); // after any change; the same row stays chosen
    void showAnew() {  // after another tutorial was opened
        _selection.reset();
        UpdateTree();
    }
    void FoldoutHighlighted(std::size_t row);
    void select(std::ptrdiff_t row); // and scrolls there; nothing where there is no such row

    void draw(); // the rows, and their keys
    void drawMode();
    void drawEdits(); // buttons for what can be done to the chosen node
    std::string selectionText() const;

private:
    void addFoldouts(const TutorialTreeNodePtr& node);
    void addPopupFoldouts(const TutorialTreeNodePtr& chosen);

    // ---- the selection
    TutorialTreeNodePtr selected() const;
    bool isPopupSelected() const;
    void showChange(const TutorialTreeNodePtr& node); // and chooses it; null: nothing has changed
    void MoveControlUp() {
        if (_selection) select(std::ptrdiff_t(*_selection) - 1);
    }
    void MoveControlDown() {
        if (_selection) select(std::ptrdiff_t(*_selection) + 1);
    }
    void setExpanded(std::size_t row, bool expanded);
    void completeSwap();

    // ---- what is done to it
    void AddNewNode();
    void SaveNodeToClipboard();
    void PasteNodeFromClipboard();
    void DidTapDuplicateNode();
    void DidTapSwapNodes();
    void moveNode(int by);
    void DidTapDeleteNode();
    void ShowDeleteTutorialPopup();

    // ---- drawing
    void takeKeys();
    void drawRow(std::size_t row, float height);
    static void drawLabel(const TutorialTreeNodeFoldout& foldout, bool isSelected);
    static void drawSign(const TutorialTreeNodeFoldout& foldout, float height);
    void onLabelClick(std::size_t row);
    void dragNDrop(std::size_t row);
    template<class Action>
    void button(const char* caption, bool isEnabled, Action action);

    TutorialEditor& _editor;
    CustomDropdown LayoutDropDown;
    std::vector<TutorialTreeNodeFoldout> _foldouts;
    std::optional<std::size_t> _selection; // its place in _foldouts
    bool _isScrolledTo = true;             // the selection can be seen
    TutorialTreeNodePtr swapSelection;     // waits for the one with which it changes places

    std::function<void()> _afterRows; // what a click changes, when all are drawn
    TutorialTreeNodePtr _lastClicked;
    double lastClickTime = 0;
    bool isDragging = false; // Shift is held
    TutorialTreeNodePtr draggingFoldout;
};

} // namespace ZOL
