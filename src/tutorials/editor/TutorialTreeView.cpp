/*
 * Turns the edited tutorial into a list of rows, keeps which one is chosen and passes commands on
 * to the document. UpdateTree builds the rows, either as a tree of nodes or as the steps of a
 * story with summaries. The selection is an index into _foldouts and holds only for the rows as
 * they are: UpdateTree drops it before clearing them and sets it again through FoldoutHighlighted,
 * which also tells the panel. Commands change the document first and then call _editor.changed;
 * showChange at last looks for the node in the rows and selects it.
 */
#include "tutorials/editor/TutorialTreeView.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/Utf.h"
#include "platform/gestures/Input.h"
#include "tutorials/editor/TutorialEditor.h"

#include <algorithm>
#include <utility>

namespace ZOL {

// The options stand in the order of Mode, whose values are used as their places.
TutorialTreeView::TutorialTreeView(TutorialEditor& editor) : _editor(editor) {
    LayoutDropDown.options = {"Popup Editor", "Verbose"};
    LayoutDropDown.select(kPopupEditor);
}

// ---- rows

std::string TutorialTreeView::summary(const TutorialTreeNode& step) {
    constexpr std::size_t MaxSummaryLength = 50;
    const auto text = [&step](const char* key) {
        const Value* value = step.find(key);
        return value ? value->ToString() : "null";
    };
    // text gives "null" for a missing property; this tells missing and null from a real value.
    const auto has = [&step](const char* key) { return !step.GetPropertyValueForKey(key, nullptr).isNull(); };
    const std::string kind = text("n");
    std::string label = kind;
    if (kind == "n_play_animation") {
        // With characterId "Bob", animName "wave" and animLooping true the row says: Bob - Play
        // animation "wave" on loop.
        const bool isLooping = step.GetPropertyValueForKey("animLooping", false) == Value(true);
        label =
            text("characterId") + " - Play animation \"" + text("animName") + "\" " + (isLooping ? "on loop" : "once");
    } else if (kind == "n_stop_animation") {
        label = text("characterId") + " - Stop animation";
    } else if (kind == "n_start") {
        label = "Start narrative";
    } else if (kind == "n_end") {
        label = "End narrative";
    } else if (kind == "n_remove_character") {
        label = text("characterId") + " - Remove from scene";
    } else if (kind == "n_show_message") {
        label = text("bubble") + " - " + text("msg");
    } else if (kind == "n_hide_message") {
        label = "All - stop talking";
    } else if (kind == "n_set_background") {
        const bool isNamed = has("bgId") && !text("bgId").empty();
        label = "Set Background - " + (isNamed ? text("bgId") : "None");
    } else if (kind == "n_remove_background") {
        label = "Remove Background";
    } else if (kind == "n_character" && has("characterId")) {
        label = text("characterId");
        for (const char* key : {"animName", "msg"})
            if (has(key)) label += " - " + text(key);
    } else if (kind == "n_character") {
        // With neither exposition the label stays empty, and addPopupFoldouts shows a hint in its
        // place.
        label = has("textTopExposition") ? "Top exposition " : "";
        if (has("textBotExposition")) label += label.empty() ? "Bottom exposition" : " and bottom exposition";
    }
    // A label of 60 characters becomes its first 50 and "..."; one of 50 stays as it is.
    const std::string_view beginning = Utf::cut(label, MaxSummaryLength);
    return beginning.size() < label.size() ? std::string(beginning) + "..." : label;
}

static std::string hintOf(const TutorialTreeNode& node) {
    constexpr std::size_t kProperties = 3, kLength = 60;
    std::string hint;
    for (std::size_t i = 0; i < std::min(kProperties, node.properties.size()); i++)
        hint += (i > 0 ? "  " : "") + node.properties[i].value.ToString();
    return std::string(Utf::cut(hint, kLength));
}

void TutorialTreeView::addFoldouts(const TutorialTreeNodePtr& node) {
    // A folded node still gets its own row; only what is below it is left out.
    _foldouts.push_back({node, node->name, false, hintOf(*node)});
    if (!node->isExpanded) return;
    for (const TutorialTreeNodePtr& child : node->children) addFoldouts(child);
}

// The chosen step stays, whatever is typed into its "n".
void TutorialTreeView::addPopupFoldouts(const TutorialTreeNodePtr& chosen) {
    // front needs a child: UpdateTree switches to Verbose when the tutorial has none.
    const TutorialTreeNodePtr& tutorial = _editor.document.edited;
    const TutorialTreeNodePtr& first = tutorial->children.front();
    _foldouts = {{tutorial, tutorial->name}, {first, first->name}};
    const TutorialTreeNodePtr states = _editor.document.states();
    if (!first->isExpanded || !states) return;
    for (const TutorialTreeNodePtr& step : states->children) {
        if (!step->IsTutorialPopupNode() && step != chosen) continue;
        const std::string label = summary(*step);
        const std::string words = step->GetPropertyValueForKey("msg", "").ToString();
        const std::string hint = words.empty() ? "nothing happens yet" : words;
        _foldouts.push_back({step, label, true, label.empty() ? hint : ""});
        for (const TutorialTreeNodePtr& child : step->children) addFoldouts(child);
    }
}

void TutorialTreeView::UpdateTree() {
    // Both are read before the rows are cleared, since selected looks into them.
    const std::size_t row = _selection.value_or(0);
    const TutorialTreeNodePtr chosen = selected();
    _selection.reset();
    _foldouts.clear();
    const TutorialTreeNodePtr& tutorial = _editor.document.edited;
    if (!tutorial) return _editor.panel.SetCurrentNode(nullptr);
    const bool isStory = !tutorial->children.empty();
    // Taken before the mode may change below: the error is for somebody who asked for the story,
    // not for a tutorial that is viewed as Verbose anyway.
    const bool isAskedForStory = !isVerbose();
    if (!isStory) LayoutDropDown.select(kVerbose);
    if (isVerbose())
        addFoldouts(tutorial);
    else
        addPopupFoldouts(chosen);
    // The row number is kept, not the node: with row 6 chosen and 4 rows left it becomes row 3.
    // The tutorial itself has a row in both modes, so size() - 1 can't wrap around.
    FoldoutHighlighted(std::min(row, _foldouts.size() - 1)); // the last one may be gone
    if (isAskedForStory && !isStory)
        _editor.panel.SetErrorText("Tutorial does not have the right format to be displayed as a popup!");
}

void TutorialTreeView::setMode(Mode mode) {
    LayoutDropDown.select(mode);
    UpdateTree();
}

// ---- the selection

void TutorialTreeView::FoldoutHighlighted(std::size_t row) {
    _selection = row;
    completeSwap();
    // Checked again, because completeSwap may have called _editor.changed in between.
    if (_selection) _editor.panel.SetCurrentNode(_foldouts[*_selection].node);
}

TutorialTreeNodePtr TutorialTreeView::selected() const { return _selection ? _foldouts[*_selection].node : nullptr; }

bool TutorialTreeView::isPopupSelected() const { return _selection && _foldouts[*_selection].isPopup; }

void TutorialTreeView::select(std::ptrdiff_t row) {
    // showChange passes the number of rows when it doesn't find its node; that is ignored here,
    // and the selection stays.
    if (row < 0 || row >= std::ptrdiff_t(_foldouts.size())) return;
    _isScrolledTo = false;
    FoldoutHighlighted(std::size_t(row));
}

// The steps of a story are always listed with all that is in them.
void TutorialTreeView::setExpanded(std::size_t row, bool expanded) {
    // A copy, because FoldoutHighlighted can finish a swap and UpdateTree clears the rows: a
    // reference into them might not last.
    const TutorialTreeNodeFoldout foldout = _foldouts[row];
    foldout.node->isExpanded = expanded && !foldout.isPopup;
    FoldoutHighlighted(row);
    if (!foldout.isPopup) UpdateTree();
}

std::string TutorialTreeView::selectionText() const {
    return _selection ? selected()->name + std::to_string(*_selection) : "";
}

// ---- what is done to it

void TutorialTreeView::showChange(const TutorialTreeNodePtr& node) {
    // Null stands for no change: moveNode passes it when the document didn't move the node.
    if (!node) return;
    _editor.changed();
    select(std::ranges::find(_foldouts, node, &TutorialTreeNodeFoldout::node) - _foldouts.begin());
}

void TutorialTreeView::AddNewNode() {
    if (const TutorialTreeNodePtr node = selected())
        showChange(isVerbose() ? _editor.document.addChild(node) : _editor.document.addState(node));
}

void TutorialTreeView::SaveNodeToClipboard() {
    if (const TutorialTreeNodePtr node = selected()) gestures::Input::setClipboard(TutorialDocument::copy(node));
}

void TutorialTreeView::PasteNodeFromClipboard() {
    const TutorialTreeNodePtr node = selected();
    if (!node) return;
    try {
        showChange(_editor.document.paste(gestures::Input::clipboard(), node));
    } catch (const Error& error) {
        Log::Error(error.text());
        _editor.panel.SetErrorText("Clipboard does not contain valid JSON!");
    }
}

void TutorialTreeView::DidTapDuplicateNode() { showChange(_editor.document.duplicate(selected())); }

// The first tap marks the node, a second one takes the mark away. The swap itself happens in
// completeSwap, as soon as a row with another node is highlighted.
void TutorialTreeView::DidTapSwapNodes() { swapSelection = swapSelection ? nullptr : selected(); }

void TutorialTreeView::completeSwap() {
    if (!swapSelection || selected() == swapSelection) return;
    // The mark is cleared before _editor.changed runs: a FoldoutHighlighted called from there
    // would else swap again.
    if (_editor.document.swap(selected(), std::exchange(swapSelection, nullptr))) _editor.changed();
}

void TutorialTreeView::moveNode(int by) {
    // A move gives up a pending swap; otherwise selecting the moved node in its new row could
    // complete it.
    swapSelection = nullptr;
    const TutorialTreeNodePtr state = selected();
    showChange(_editor.document.move(state, by) ? state : nullptr);
}

void TutorialTreeView::DidTapDeleteNode() {
    const TutorialTreeNodePtr node = selected();
    if (!node) return;
    if (node == _editor.document.edited) return ShowDeleteTutorialPopup();
    if (_editor.document.remove(node)) _editor.changed();
}

void TutorialTreeView::ShowDeleteTutorialPopup() {
    // The answer holds on to the tutorial that was named, so it removes that one, whatever is
    // being edited when the button is pressed.
    const TutorialTreeNodePtr tutorial = _editor.document.edited;
    _editor.ask({.message = "Are you sure you want to delete " + tutorial->name + "?",
                 .answers = {{"Delete",
                              [this, tutorial](auto&) {
                                  _editor.document.remove(tutorial);
                                  _editor.files.onTutorialDeleted();
                                  return true;
                              }},
                             {"Cancel", [](auto&) { return true; }}}});
}

} // namespace ZOL
