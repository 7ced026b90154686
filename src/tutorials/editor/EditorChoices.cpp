#include "platform/engine/Files.h"
#include "tutorials/editor/TutorialEditorLayouts.h"

namespace ZOL {

namespace {

// Figures that packages may bring.
std::vector<std::string> talkingHeads() {
    constexpr std::string_view kEnding = ".kitpart";
    const std::string folder = "Tests/Kavel/", place = engine::Files::dataFolder() + "/resources/" + folder;
    if (!engine::Files::isFolder(place)) return {folder + "Kavel_02"};
    std::vector<std::string> heads;
    for (const std::string& name : engine::Files::list(place))
        if (name.ends_with(kEnding)) heads.push_back(folder + name.substr(0, name.size() - kEnding.size()));
    return heads;
}

} // namespace

std::vector<std::string> TutorialEditorLayouts::choices(DropdownDataType type) {
    switch (type) {
    case DropdownDataType::ThreeSizes: return {"Small", "Medium", "Large"};
    case DropdownDataType::TalkingHeadKitpart: return talkingHeads();
    case DropdownDataType::KavelCharacters: return {""};
    case DropdownDataType::KavelAnimations: return {};
    case DropdownDataType::SpeechBubbles: return {"round", "small_round", "square", "zombie"};
    case DropdownDataType::ExpositionSize: return {"small", "medium"};
    case DropdownDataType::NarrativeBGs: return {"None"};
    case DropdownDataType::None: break;
    }
    return {"No Options!"};
}

std::vector<std::string> TutorialEditorLayouts::animationsOf(const std::string&) { return {""}; }

} // namespace ZOL
