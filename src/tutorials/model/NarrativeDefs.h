// What stories are made of, as narrative.jsn has it: figures, places behind them, and comics. A comic is a movie that
// plays by itself, and a tutorial of its own: whoever can start a tutorial can start it by its symbol's name.
//
//     {"characters": {"mara": {"resourcePath": "UI/Story.swf:Mara", "nameLocaleId": "name_mara"}},
//      "narrativebgs": {"gate": {"resourcePath": "UI/Story.swf:Gate"}},
//      "bumperDefs": {"HallIsOurs": {"filename": "Comics.swf", "soundEvent": "kMUQuests"}}}
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "defs/SharedDefs.h"

#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class CharacterDef {
public:
    // A movie's symbol, "file:symbol", or a figure on bones.
    std::string resourcePath;
    std::string nameBadgeColor;
    std::vector<std::string> animationNames; // that it has, for the editor
    std::string nameLocaleId;
    // A picture that doesn't move, in place of the above, and its size.
    std::string texResourcePath;
    std::int32_t srcWidth = 0, srcHeight = 0;

    REFLECTED(CharacterDef);
};

class NarrativeBGDef {
public:
    std::string resourcePath; // a texture, or a movie's symbol
    std::int32_t width = 0, height = 0;

    REFLECTED(NarrativeBGDef);
};

class BumperDef {
public:
    std::string filename, symbolName; // of the movie below "UI/"; the symbol is also its id
    std::string soundEvent;           // music
    bool showSkip = true;
    // What is reported of it; nothing below section 0.
    std::string loop;
    std::int32_t startLogSection = -1, endLogSection = -1;
    std::string startLogStep, endLogStep;
};

class NarrativeDefs : public SharedDefs<NarrativeDefs> {
public:
    void init(const ASObject& jsonObj);

    static bool isSymbol(std::string_view resourcePath) {
        return resourcePath.find("swf") != resourcePath.npos && resourcePath.find(':') != resourcePath.npos;
    }
    const BumperDef* findBumper(std::string_view symbolName) const;
    // The definition of the tutorial that plays it: `base` with the comic in each "launchMovie" of its first state.
    static ObjectRef newBumperTutorial(const BumperDef& bumper, const ASObject& base);

    ASMap<std::string, CharacterDef> characterDefs;
    ASMap<std::string, NarrativeBGDef> narrativeBGDefs;
    std::vector<BumperDef> bumperDefs; // in the data's order

    REFLECTED(NarrativeDefs);
};

} // namespace ZOL
