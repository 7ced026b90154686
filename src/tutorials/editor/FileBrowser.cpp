#include "tutorials/editor/FileBrowser.h"

#include "core/Strings.h"
#include "platform/engine/Files.h"
#include "platform/panels/Panels.h"

#include <utility>

namespace ZOL {

using namespace QuenCore;

FileBrowser::FileBrowser(std::string title, std::string ending, const std::string& folder, Answer answer)
    : _title(std::move(title)), _ending(std::move(ending)), _answer(std::move(answer)) {
    enter(folder);
}

void FileBrowser::enter(const std::string& folder) {
    _folder = folder;
    _folders.clear();
    _files.clear();
    for (const std::string& name : engine::Files::list(folder)) {
        if (name.starts_with('.')) continue;
        if (engine::Files::isFolder(folder + "/" + name))
            _folders.push_back(name);
        else if (!_ending.empty() && Strings::toLower(name).ends_with(_ending))
            _files.push_back(name);
    }
}

bool FileBrowser::draw() {
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    ImGui::OpenPopup(_title.c_str());
    ImGui::SetNextWindowPos({screen.x / 2, screen.y / 2}, 0, {0.5f, 0.5f});
    ImGui::SetNextWindowSize({panels::units(960), panels::units(1300)});
    constexpr int kFlags = ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoCollapse;
    if (!ImGui::BeginPopupModal(_title.c_str(), nullptr, kFlags)) return true;

    std::string next;                    // folder to go to
    std::pair<bool, std::string> chosen; // whether there is an answer, and which
    const auto line = [](const std::string& label) {
        const bool isPressed = ImGui::Selectable(label.c_str(), false, ImGuiSelectableFlags_DontClosePopups);
        panels::nameLast(label);
        return isPressed;
    };
    ImGui::TextWrapped("%s", _folder.c_str());
    ImGui::BeginChild("content", {0, -ImGui::GetFrameHeightWithSpacing()}, true);
    const std::size_t end = _folder.rfind('/');
    if (_folder.size() > 1 && end != _folder.npos && line("..")) next = end > 0 ? _folder.substr(0, end) : "/";
    const std::string inside = _folder == "/" ? _folder : _folder + "/";
    for (const std::string& name : _folders)
        if (line(name + "/")) next = inside + name;
    for (const std::string& name : _files)
        if (line(name)) chosen = {true, inside + name};
    ImGui::EndChild();

    if (_ending.empty()) {
        if (ImGui::Button("Use this folder")) chosen = {true, _folder};
        panels::nameLast("Use this folder");
        ImGui::SameLine();
    }
    if (ImGui::Button("Cancel")) chosen = {true, ""};
    panels::nameLast("Cancel");
    if (chosen.first) ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
    if (!next.empty()) enter(next);
    if (chosen.first) _answer(chosen.second);
    return !chosen.first;
}

} // namespace ZOL
