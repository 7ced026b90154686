#include "core/Collate.h"
#include "platform/engine/Files.h"
#include "tutorials/editor/TutorialEditorLayouts.h"
#include "tutorials/model/NarrativeDefs.h"
#include "tutorials/narrative/NarrativePopupScreen.h"

#include <algorithm>
#include <ranges>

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

// With what stands for none of them first.
template<class Map>
std::vector<std::string> namesIn(const Map& defs, const char* none) {
    std::vector<std::string> names;
    for (const auto& [name, def] : defs) names.emplace_back(name);
    std::ranges::sort(names, CollateLess());
    names.insert(names.begin(), none);
    return names;
}

} // namespace

std::vector<std::string> TutorialEditorLayouts::choices(DropdownDataType type) {
    using Popup = NarrativePopupScreen;
    const auto defs = NarrativeDefs::instance();
    switch (type) {
    case DropdownDataType::ThreeSizes: return {"Small", "Medium", "Large"};
    case DropdownDataType::TalkingHeadKitpart: return talkingHeads();
    case DropdownDataType::KavelCharacters: return namesIn(defs->characterDefs, "");
    case DropdownDataType::KavelAnimations: return {};
    case DropdownDataType::SpeechBubbles:
        return {std::begin(Popup::speechBubbleDefs), std::end(Popup::speechBubbleDefs)};
    case DropdownDataType::ExpositionSize:
        return {std::begin(Popup::expositionContainerDefs), std::end(Popup::expositionContainerDefs)};
    case DropdownDataType::NarrativeBGs: return namesIn(defs->narrativeBGDefs, "None");
    case DropdownDataType::None: break;
    }
    return {"No Options!"};
}

std::vector<std::string> TutorialEditorLayouts::animationsOf(const std::string& character) {
    std::vector<std::string> names = {""};
    const auto defs = NarrativeDefs::instance();
    if (const CharacterDef* def = defs->characterDefs.find(character))
        names.insert(names.end(), def->animationNames.begin(), def->animationNames.end());
    return names;
}

} // namespace ZOL
