#include "tutorials/editor/TutorialEditorLayouts.h"

#include <algorithm>
#include <map>

namespace ZOL {

const TutorialEditorLayouts::Layout* TutorialEditorLayouts::LayoutDataForType(int type) {
    using enum PropertyKitpartType;
    using enum DropdownDataType;
    constexpr bool kHidden = false;
    const auto none = DropdownDataType::None;
    static const std::vector<std::string> bubbles = choices(SpeechBubbles);
    static const std::array<Layout, 9> layoutProps = {{
        {},
        {{"characterId", nullptr, DropDown, KavelCharacters},
         {"flipX", false, Toggle},
         {"msg", nullptr, BigText},
         {"bubble", bubbles.empty() ? Value() : Value(bubbles[0]), DropDown, SpeechBubbles},
         {"animName", nullptr, DropDown, KavelAnimations},
         {"animLooping", false, Toggle},
         {"time", -1.0f, Number},
         {"xOffset", 0.0f, Number},
         {"scale", 1.0f, Number},
         {"tapDisabled", false, Toggle},
         {"fontSize", -1, Number},
         {"sizeTopExposition", nullptr, DropDown, ExpositionSize},
         {"textTopExposition", nullptr, BigText},
         {"sizeBotExposition", nullptr, DropDown, ExpositionSize},
         {"textBotExposition", nullptr, BigText},
         {"n", "n_character", Standard, none, kHidden}},
        {{"n", "n_end", Standard, none, kHidden}, {"time", 0, Number, none, kHidden}},
        {{"time", 0, Number}, {"tapDisabled", false, Toggle}, {"n", "n_hide_message", Standard, none, kHidden}},
        {{"time", 0, Number},
         {"characterId", nullptr, DropDown, KavelCharacters},
         {"animName", nullptr, DropDown, KavelAnimations},
         {"animLooping", false, Toggle},
         {"tapDisabled", false, Toggle},
         {"n", "n_play_animation", Standard, none, kHidden}},
        {{"time", 0, Number},
         {"characterId", nullptr, DropDown, KavelCharacters},
         {"tapDisabled", false, Toggle},
         {"n", "n_stop_animation", Standard, none, kHidden}},
        {{"time", 0, Number},
         {"characterId", nullptr, DropDown, KavelCharacters},
         {"tapDisabled", false, Toggle},
         {"n", "n_remove_character", Standard, none, kHidden}},
        {{"bgId", nullptr, DropDown, NarrativeBGs}, {"n", "n_set_background", Standard, none, kHidden}},
        {{"n", "n_remove_background", Standard, none, kHidden}},
    }};
    const bool isKind = type > Verbose && std::size_t(type) < layoutProps.size();
    return isKind ? &layoutProps[std::size_t(type)] : nullptr;
}

TutorialEditorLayouts::PropertyClass TutorialEditorLayouts::classForProperty(std::string_view property) {
    for (const char* integer : {"fontSize", "time"})
        if (property == integer) return PropertyClass::Integer;
    for (const char* truth : {"flipX", "animLooping", "tapDisabled"})
        if (property == truth) return PropertyClass::Truth;
    return PropertyClass::Text;
}

} // namespace ZOL
