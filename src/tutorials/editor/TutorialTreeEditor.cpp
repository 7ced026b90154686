#include "tutorials/editor/TutorialTreeEditor.h"

#include "core/Log.h"
#include "platform/panels/Panels.h"
#include "tutorials/editor/TutorialEditor.h"

#include <imgui_stdlib.h>

#include <algorithm>

namespace ZOL {

using Layouts = TutorialEditorLayouts;

TutorialTreeEditor::TutorialTreeEditor(TutorialEditor& editor) : _editor(editor) {
    LayoutDropdown.options.assign(Layouts::LayoutTypeNames.begin(), Layouts::LayoutTypeNames.end());
    LayoutDropdown.select(Layouts::Verbose);
}

// ---- the node

void TutorialTreeEditor::SetCurrentNode(const TutorialTreeNodePtr& node) {
    if (node == currentNode) return;
    currentNode = node;
    for (int layout = 1; node && !_editor.tree.isVerbose() && layout < int(LayoutDropdown.options.size()); layout++) {
        if (!node->ConformsToLayout(layout)) continue;
        node->layoutType = layout;
        break;
    }
    LoadProperties();
}

void TutorialTreeEditor::LoadProperties() {
    _info.clear();
    properties.clear();
    LayoutDropdown.select(currentNode ? currentNode->layoutType : Layouts::Verbose);
    if (!currentNode) return;
    _name = currentNode->name;
    properties = TutorialTreeProperty::linesOf(*currentNode);
    letAnimationsFollow(false);
}

void TutorialTreeEditor::SaveCurrentNode() {
    std::vector<TreeProperty> edited;
    for (const auto& line : properties)
        if (line->isOf(*currentNode)) edited.push_back(line->GetPropertyData());
    std::ranges::move(currentNode->GetHiddenProperties(), std::back_inserter(edited));
    Log::InfoFormat("SAVED {0} properties on node, there were {1} before", std::int32_t(properties.size()),
                    std::int32_t(currentNode->properties.size()));
    currentNode->properties = std::move(edited);
    _editor.changed();
}

void TutorialTreeEditor::letAnimationsFollow(bool isNew) {
    for (const auto& line : properties)
        if (const std::string* character = line->chosenCharacter())
            for (const auto& other : properties) other->followCharacter(*character, isNew);
}

void TutorialTreeEditor::DidTapAddProperty() {
    const bool isArray = !currentNode->properties.empty() && !currentNode->properties.front().key;
    currentNode->properties.push_back(isArray ? TreeProperty{{}, "New Property"}
                                              : TreeProperty{"New Key", "New Value"});
    LoadProperties();
    _editor.changed();
}

// ---- its kind

void TutorialTreeEditor::OnDropDownSelection(int layout) {
    if (!currentNode) return LayoutDropdown.select(Layouts::Verbose);
    if (!currentNode->ConformsToLayout(layout)) return ShowConfirmLayoutPopup(layout);
    currentNode->layoutType = layout;
    LoadProperties();
}

void TutorialTreeEditor::ShowConfirmLayoutPopup(int layout) {
    const std::string name = Layouts::LayoutTypeNames[std::size_t(layout)];
    _editor.ask({.message = "This is not a " + name + " node. Would you like to automatically convert it?",
                 .answers = {{"Convert",
                              [this, layout](auto&) {
                                  currentNode->layoutType = layout;
                                  currentNode->ConsolidateLayoutProperties();
                                  LoadProperties();
                                  _editor.changed();
                                  return true;
                              }},
                             {"Cancel", [this](auto&) {
                                  LayoutDropdown.select(currentNode->layoutType);
                                  return true;
                              }}}});
}

// ---- drawing

void TutorialTreeEditor::draw() {
    ImGui::SetNextItemWidth(-FLT_MIN);
    if (LayoutDropdown.draw("layout")) OnDropDownSelection(LayoutDropdown.value);
    if (!currentNode) return;
    if (currentNode->layoutType == Layouts::Verbose) drawNode();
    drawProperties();
    if (currentNode->layoutType != Layouts::Verbose) return;
    if (ImGui::Button("Add property")) DidTapAddProperty();
    panels::nameLast("Add property");
}

// Elements of arrays have no names, and the tutorial's own is that of its file.
void TutorialTreeEditor::drawNode() {
    using enum TutorialTreeNode::NodeJSONType;
    const TutorialTreeNode* parent = currentNode->parentNode;
    if (!parent || parent->nodeType == Array) return;
    bool isList = currentNode->nodeType == Array;
    ImGui::SetNextItemWidth(ImGui::GetContentRegionAvail().x * 0.6f);
    ImGui::InputText("##name", &_name);
    panels::nameLast("node");
    if (ImGui::IsItemDeactivatedAfterEdit()) rename();
    ImGui::SameLine();
    if (ImGui::Checkbox("is a list", &isList)) {
        currentNode->nodeType = isList ? Array : Object;
        _editor.changed();
    }
    panels::nameLast("is a list");
}

void TutorialTreeEditor::rename() {
    const TutorialTreeNode& parent = *currentNode->parentNode;
    const bool isTaken = parent.ChildForKey(_name) || parent.PropertiesContainKey(_name);
    if (_name != currentNode->name && (isTaken || _name.empty())) {
        SetErrorText(parent.name + " can't have another \"" + _name + "\".");
        _name = currentNode->name;
        return;
    }
    currentNode->name = _name;
    _editor.changed();
}

void TutorialTreeEditor::drawProperties() {
    const bool isVerbose = currentNode->layoutType == Layouts::Verbose;
    const float room = ImGui::GetFrameHeight() + ImGui::GetStyle().ItemSpacing.x; // for the button behind it
    const float width = ImGui::GetContentRegionAvail().x - (isVerbose ? room : 0);
    bool isEdited = false;
    auto deleted = properties.end();
    for (auto line = properties.begin(); line != properties.end(); ++line) {
        const std::string* character = (*line)->chosenCharacter();
        const std::string before = character ? *character : "";
        if ((*line)->draw(width)) {
            isEdited = true;
            if (character && *character != before) letAnimationsFollow(true);
        }
        if (isVerbose && drawDeleteButton(int(line - properties.begin()))) deleted = line;
        (*line)->drawBelow();
    }
    if (deleted != properties.end())
        properties.erase(deleted);
    else if (!isEdited)
        return;
    SaveCurrentNode();
}

bool TutorialTreeEditor::drawDeleteButton(int line) {
    ImGui::SameLine();
    ImGui::PushID(line);
    const bool isPressed = ImGui::Button("x", {ImGui::GetFrameHeight(), 0});
    panels::nameLast("delete " + std::to_string(line));
    ImGui::PopID();
    return isPressed;
}

// ---- what is told

void TutorialTreeEditor::show(const std::string& text, bool isError) {
    _info = text;
    _isError = isError;
    dtInfoPopup = 0;
}

void TutorialTreeEditor::drawInfo() {
    constexpr float kSeconds = 2;
    if (_info.empty()) return;
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    const float width = screen.x - panels::units(80);
    ImGui::SetNextWindowPos({screen.x / 2, screen.y * TutorialEditor::kGamePart}, 0, {0.5f, 0.5f});
    ImGui::SetNextWindowSizeConstraints({width, 0}, {width, screen.y});
    ImGui::PushStyleColor(ImGuiCol_PopupBg, _isError ? ImVec4(0.62f, 0.13f, 0.1f, 1) : ImVec4(0.16f, 0.42f, 0.2f, 1));
    constexpr int kFlags = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize |
                           ImGuiWindowFlags_NoFocusOnAppearing | ImGuiWindowFlags_Tooltip;
    ImGui::Begin("##info", nullptr, kFlags);
    ImGui::TextWrapped("%s", _info.c_str());
    panels::nameLast(_info);
    if (!ImGui::IsWindowHovered()) dtInfoPopup += ImGui::GetIO().DeltaTime; // there may be more to read
    ImGui::End();
    ImGui::PopStyleColor();
    if (dtInfoPopup > kSeconds) _info.clear();
}

} // namespace ZOL
