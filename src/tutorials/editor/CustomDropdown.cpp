#include "tutorials/editor/CustomDropdown.h"

#include "core/Strings.h"
#include "core/Utf.h"
#include "platform/panels/Panels.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

int CustomDropdown::placeOf(const std::string& text) const {
    const auto found = std::ranges::find(options, text);
    return found == options.end() ? -1 : int(found - options.begin());
}

void CustomDropdown::select(int index) {
    if (index < 0 || index >= int(options.size())) return;
    value = index;
    caption = options[std::size_t(index)];
}

int CustomDropdown::firstLike(const std::string& beginning) const {
    const std::string wanted = Strings::toLower(beginning);
    const auto found = std::ranges::find_if(
        options, [&wanted](const std::string& option) { return Strings::toLower(option).starts_with(wanted); });
    return found == options.end() ? -1 : int(found - options.begin());
}

int CustomDropdown::typed(const std::string& letters, double now) {
    constexpr double kPause = 1;
    if (now - lastFocusedKeyPress >= kPause) currentInput.clear();
    currentInput += letters;
    lastFocusedKeyPress = now;
    return firstLike(currentInput);
}

bool CustomDropdown::draw(const char* label) {
    constexpr ImU32 kRed = IM_COL32(255, 120, 96, 255);
    ImGui::PushStyleColor(ImGuiCol_Text, isMarked ? kRed : ImGui::GetColorU32(ImGuiCol_Text));
    const std::string id = std::string("##") + label;
    const bool isOpen = ImGui::BeginCombo(id.c_str(), caption.c_str(), ImGuiComboFlags_HeightLarge);
    ImGui::PopStyleColor();
    if (!isOpen) {
        panels::nameLast(label);
        return false;
    }
    int shown = ImGui::IsWindowAppearing() ? value : -1; // the row to be scrolled to
    std::string letters;
    for (const ImWchar letter : ImGui::GetIO().InputQueueCharacters)
        if (letter > ' ' || !letters.empty()) Utf::append(letters, letter);
    if (!letters.empty()) shown = typed(letters, ImGui::GetTime());
    panels::wantText();
    if (ImGui::IsKeyPressed(ImGuiKey_Escape)) ImGui::CloseCurrentPopup();

    bool isChosen = false;
    for (int i = 0; i < int(options.size()); i++) {
        const std::string& option = options[std::size_t(i)];
        ImGui::PushID(i);
        if (ImGui::Selectable(option.empty() ? " " : option.c_str(), i == value)) {
            select(i);
            isChosen = true;
        }
        panels::nameLast(option.c_str());
        if (i == shown) ImGui::SetScrollHereY(0);
        ImGui::PopID();
    }
    ImGui::EndCombo();
    return isChosen;
}

} // namespace ZOL
