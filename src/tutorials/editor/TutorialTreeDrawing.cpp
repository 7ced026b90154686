#include "platform/gestures/Input.h"
#include "platform/panels/Panels.h"
#include "tutorials/editor/TutorialEditor.h"
#include "tutorials/editor/TutorialTreeView.h"

#include <imgui_internal.h>

#include <algorithm>
#include <utility>

namespace ZOL {

namespace {

// A ring, whose middle is the place.
engine::Image dragCursor() {
    constexpr int kSize = 16, kMiddle = kSize / 2;
    engine::Image picture(kSize, kSize);
    for (int y = 0; y < kSize; y++) {
        for (int x = 0; x < kSize; x++) {
            const int away = (x - kMiddle) * (x - kMiddle) + (y - kMiddle) * (y - kMiddle);
            if (away >= 20 && away <= 56) std::fill_n(picture.at(x, y), 4, std::uint8_t(255));
        }
    }
    return picture;
}

} // namespace

template<class Action>
void TutorialTreeView::button(const char* caption, bool isEnabled, Action action) {
    ImGui::BeginDisabled(!isEnabled);
    if (ImGui::Button(caption)) action();
    panels::nameLast(caption);
    ImGui::EndDisabled();
    ImGui::SameLine();
}

void TutorialTreeView::drawMode() {
    if (LayoutDropDown.draw("mode")) UpdateTree();
}

void TutorialTreeView::drawEdits() {
    const bool isStep = isPopupSelected();
    if (!isStep) swapSelection = nullptr;
    button("Add", _selection.has_value(), [this] { AddNewNode(); });
    button("Duplicate", isStep, [this] { DidTapDuplicateNode(); });
    button("Up", isStep, [this] { moveNode(-1); });
    button("Down", isStep, [this] { moveNode(1); });
    button(swapSelection ? "Stop swapping" : "Swap states", isStep, [this] { DidTapSwapNodes(); });
    button("Delete", _selection.has_value(), [this] { DidTapDeleteNode(); });
    ImGui::NewLine();
}

// ---- keys

void TutorialTreeView::takeKeys() {
    const bool hasFocus =
        ImGui::IsWindowFocused(ImGuiFocusedFlags_RootAndChildWindows) && !ImGui::GetIO().WantTextInput;
    const bool shouldDrag = hasFocus && ImGui::GetIO().KeyShift;
    if (std::exchange(isDragging, shouldDrag) != shouldDrag)
        gestures::Input::setCursor(shouldDrag ? dragCursor() : engine::Image(), {8, 8});
    if (!isDragging) draggingFoldout = nullptr;
    if (!hasFocus) return;
    ImGui::GetCurrentContext()->WantCaptureKeyboardNextFrame = true; // its function's name depends on the version
    const bool isControl = ImGui::GetIO().KeyCtrl;
    if (ImGui::IsKeyPressed(ImGuiKey_UpArrow))
        MoveControlUp();
    else if (ImGui::IsKeyPressed(ImGuiKey_DownArrow))
        MoveControlDown();
    else if (ImGui::IsKeyPressed(ImGuiKey_LeftArrow) && _selection)
        setExpanded(*_selection, false);
    else if (ImGui::IsKeyPressed(ImGuiKey_RightArrow) && _selection)
        setExpanded(*_selection, true);
    else if (ImGui::IsKeyPressed(ImGuiKey_C) && isControl)
        SaveNodeToClipboard();
    else if (ImGui::IsKeyPressed(ImGuiKey_V) && isControl)
        PasteNodeFromClipboard();
}

// ---- rows

void TutorialTreeView::draw() {
    takeKeys();
    const float height = ImGui::GetFrameHeight();
    ImGui::PushStyleVar(ImGuiStyleVar_ItemSpacing, {0, 0});
    if (!std::exchange(_isScrolledTo, true) && _selection) {
        const float top = float(*_selection) * height, shown = ImGui::GetWindowHeight() - 2 * height;
        ImGui::SetScrollY(std::clamp(ImGui::GetScrollY(), top - shown, top));
    }
    _afterRows = {};
    ImGuiListClipper clipper;
    clipper.Begin(int(_foldouts.size()), height);
    while (clipper.Step())
        for (int row = clipper.DisplayStart; row < clipper.DisplayEnd; row++) drawRow(std::size_t(row), height);
    ImGui::PopStyleVar();
    if (ImGui::IsMouseReleased(ImGuiMouseButton_Left)) draggingFoldout = nullptr;
    if (_afterRows) std::exchange(_afterRows, {})();
}

void TutorialTreeView::drawRow(std::size_t row, float height) {
    const TutorialTreeNodeFoldout& foldout = _foldouts[row];
    ImGui::PushID(int(row));
    ImGui::SetCursorPosX(ImGui::GetCursorPosX() + height * float(foldout.node->DepthLevel()));
    if (ImGui::InvisibleButton("sign", {height, height}))
        _afterRows = [this, row, isExpanded = foldout.node->isExpanded] { setExpanded(row, !isExpanded); };
    drawSign(foldout, height);
    ImGui::SameLine();
    const bool isSelected = row == _selection;
    ImGui::PushStyleColor(ImGuiCol_HeaderHovered,
                          ImGui::GetStyleColorVec4(isSelected ? ImGuiCol_Header : ImGuiCol_HeaderHovered));
    if (ImGui::Selectable("##row", isSelected, 0, {0, height}) && !draggingFoldout)
        _afterRows = [this, row] { onLabelClick(row); };
    ImGui::PopStyleColor();
    panels::nameLast(foldout.label.empty() ? foldout.hint : foldout.label);
    panels::nameLast("row" + std::to_string(row));
    drawLabel(foldout, isSelected);
    if (isDragging && foldout.isPopup) dragNDrop(row);
    ImGui::PopID();
}

void TutorialTreeView::drawLabel(const TutorialTreeNodeFoldout& foldout, bool isSelected) {
    const ImVec2 low = ImGui::GetItemRectMin(), high = ImGui::GetItemRectMax();
    const float gap = panels::units(12), end = high.x - gap;
    ImVec2 at{low.x + gap, (low.y + high.y - ImGui::GetTextLineHeight()) / 2};
    const auto write = [&](const std::string& text, ImGuiCol color) {
        if (text.empty()) return;
        ImGui::PushStyleColor(ImGuiCol_Text, ImGui::GetStyleColorVec4(color));
#if IMGUI_VERSION_NUM < 19190
        ImGui::RenderTextEllipsis(ImGui::GetWindowDrawList(), at, high, end, end, text.c_str(), nullptr, nullptr);
#else
        ImGui::RenderTextEllipsis(ImGui::GetWindowDrawList(), at, high, end, text.c_str(), nullptr, nullptr);
#endif
        ImGui::PopStyleColor();
        at.x += ImGui::CalcTextSize(text.c_str()).x + 2 * gap;
    };
    write(foldout.label, ImGuiCol_Text);
    if (at.x < end) write(foldout.hint, isSelected ? ImGuiCol_Text : ImGuiCol_TextDisabled);
}

// To the right while its children are listed, down while they aren't; a square has none.
void TutorialTreeView::drawSign(const TutorialTreeNodeFoldout& foldout, float height) {
    ImDrawList& list = *ImGui::GetWindowDrawList();
    const ImVec2 low = ImGui::GetItemRectMin();
    const ImVec2 middle{low.x + height / 2, low.y + height / 2};
    const float size = height * 0.17f;
    const ImU32 color = ImGui::GetColorU32(ImGui::IsItemHovered() ? ImGuiCol_CheckMark : ImGuiCol_Text);
    const auto at = [middle, size](float x, float y) { return ImVec2{middle.x + x * size, middle.y + y * size}; };
    if (foldout.node->children.empty())
        list.AddRectFilled(at(-0.5f, -0.5f), at(0.5f, 0.5f), ImGui::GetColorU32(ImGuiCol_TextDisabled));
    else if (foldout.node->isExpanded || foldout.isPopup)
        list.AddTriangleFilled(at(-0.7f, -1), at(1, 0), at(-0.7f, 1), color);
    else
        list.AddTriangleFilled(at(-1, -0.7f), at(1, -0.7f), at(0, 1), color);
}

// Twice within half a second: the story begins with this step.
void TutorialTreeView::onLabelClick(std::size_t row) {
    constexpr double kSeconds = 0.5;
    const TutorialTreeNodeFoldout foldout = _foldouts[row];
    const double now = ImGui::GetTime();
    const bool isTwice = std::exchange(_lastClicked, foldout.node) == foldout.node && now - lastClickTime < kSeconds;
    lastClickTime = now;
    if (isTwice && foldout.isPopup) _editor.files.TestFromNode(foldout.node);
    FoldoutHighlighted(row);
}

void TutorialTreeView::dragNDrop(std::size_t row) {
    const TutorialTreeNodePtr node = _foldouts[row].node;
    if (ImGui::IsItemClicked()) draggingFoldout = node;
    const ImVec2 low = ImGui::GetItemRectMin(), high = ImGui::GetItemRectMax();
    if (!draggingFoldout || draggingFoldout == node || !ImGui::IsMouseHoveringRect(low, high)) return;
    const bool isBelow = ImGui::GetMousePos().y > (low.y + high.y) / 2;
    const float edge = isBelow ? high.y : low.y;
    ImGui::GetWindowDrawList()->AddLine({low.x, edge}, {high.x, edge}, ImGui::GetColorU32(ImGuiCol_CheckMark),
                                        panels::units(4));
    if (ImGui::IsMouseReleased(ImGuiMouseButton_Left))
        _afterRows = [this, state = draggingFoldout, node, isBelow] {
            if (_editor.document.drop(state, node, isBelow)) _editor.changed();
        };
}

} // namespace ZOL
