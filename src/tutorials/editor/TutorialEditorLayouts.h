// What the steps of stories consist of, kind by kind: their properties in the order in which they are shown, how each
// is edited and what it is at first.
#pragma once

#include "core/Value.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class TutorialEditorLayouts {
public:
    enum LayoutTypes {
        Verbose = 0, // any node: all properties, as they are
        NarrativeCharacter,
        NarrativeEnd,
        NarrativeHideMessages,
        NarrativePlayAnimation,
        NarrativeStopAnimation,
        NarrativeRemoveCharacter,
        NarrativeSetBackground,
        NarrativeRemoveBackground
    };
    static constexpr std::array<const char*, 9> LayoutTypeNames = {
        "Verbose",
        "Narrative Character",
        "Narrative End",
        "Narrative Hide Messages",
        "Narrative Play Animation",
        "Narrative Stop Animation",
        "Narrative Remove Character",
        "Narrative Set Background",
        "Narrative Remove Background",
    };
    // The "n" of such steps.
    static constexpr std::array<const char*, 9> layoutTypeStateNames = {
        "",
        "n_character",
        "n_end",
        "n_hide_message",
        "n_play_animation",
        "n_stop_animation",
        "n_remove_character",
        "n_set_background",
        "n_remove_background",
    };

    enum class PropertyKitpartType { Standard, BigText, DropDown, Toggle, Number };
    enum class DropdownDataType {
        None,
        ThreeSizes,
        TalkingHeadKitpart,
        KavelCharacters,
        KavelAnimations, // of the character that the step names
        SpeechBubbles,
        ExpositionSize,
        NarrativeBGs
    };
    // What there is to choose from, now.
    static std::vector<std::string> choices(DropdownDataType type);
    static std::vector<std::string> animationsOf(const std::string& character); // the empty one first

    struct LayoutData {
        std::string DefaultKey;
        Value DefaultValue;
        PropertyKitpartType Type = PropertyKitpartType::Standard;
        DropdownDataType DropdownType = DropdownDataType::None;
        bool isShown = true; // all others are kept as they are
    };
    using Layout = std::vector<LayoutData>;
    static const Layout* LayoutDataForType(int type); // null for Verbose, and for what is no kind

    enum class PropertyClass { Text, Integer, Truth };
    static PropertyClass classForProperty(std::string_view property); // for tables, which hold texts alone
};

} // namespace ZOL
