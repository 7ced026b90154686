// The panel with the properties of the chosen node. What is typed there is in the node at once. It also tells what came
// of all that the player does in the editor.
#pragma once

#include "tutorials/editor/CustomDropdown.h"
#include "tutorials/editor/TutorialTreeProperty.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class TutorialEditor;

class TutorialTreeEditor {
public:
    explicit TutorialTreeEditor(TutorialEditor& editor);

    void SetCurrentNode(const TutorialTreeNodePtr& node); // null: none
    void draw();

    // For two seconds.
    void SetErrorText(const std::string& text) { show(text, true); }
    void SetInfoText(const std::string& text) { show(text, false); }
    const std::string& info() const { return _info; }
    void drawInfo(); // above everything

private:
    void LoadProperties();
    void SaveCurrentNode();
    void drawNode(); // what it is in the node above it
    void rename();
    void drawProperties();
    bool drawDeleteButton(int line); // whether it was pressed
    void OnDropDownSelection(int layout);
    void ShowConfirmLayoutPopup(int layout);
    void DidTapAddProperty();
    void letAnimationsFollow(bool isNew);
    void show(const std::string& text, bool isError);

    TutorialEditor& _editor;
    TutorialTreeNodePtr currentNode;
    std::vector<std::unique_ptr<TutorialTreeProperty>> properties;
    CustomDropdown LayoutDropdown;
    std::string _name; // as it is typed

    std::string _info; // empty: nothing to tell
    bool _isError = false;
    float dtInfoPopup = 0; // seconds for which it has been seen
};

} // namespace ZOL
