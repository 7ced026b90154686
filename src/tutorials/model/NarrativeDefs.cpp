/*
 * Reads the definitions that stories draw on and turns a comic's record into a tutorial that can
 * be played. Figures and backgrounds are filled in by reflection through the DESCRIBE tables,
 * comics by hand in readBumper. findBumper looks a comic up by its symbol, and newBumperTutorial
 * writes it into a copy of a template.
 */
#include "tutorials/model/NarrativeDefs.h"

#include "core/ASArray.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(CharacterDef, FIELD(resourcePath), FIELD(nameBadgeColor), FIELD(animationNames), FIELD(nameLocaleId),
         FIELD(texResourcePath), FIELD(srcWidth), FIELD(srcHeight));
DESCRIBE(NarrativeBGDef, FIELD(resourcePath), FIELD(width), FIELD(height));
DESCRIBE(NarrativeDefs, FIELD(characterDefs, Key("characters")), FIELD(narrativeBGDefs, Key("narrativebgs")));

namespace {

// Done by hand because the symbol's name is the record's key and not one of its fields. What is
// absent gets a default: empty texts, -1 for sections, and a skip button unless "showSkip" is 0.
BumperDef readBumper(std::string_view name, const ASObject& record) {
    const auto text = [&](const char* key) { return record.tryGet(key, Text()).str(); };
    return {.filename = text("filename"),
            .symbolName = std::string(name),
            .soundEvent = text("soundEvent"),
            .showSkip = record.tryGet("showSkip", std::int32_t(1)) != 0,
            .loop = text("loop"),
            .startLogSection = record.getInteger("startLogSection", -1),
            .endLogSection = record.getInteger("endLogSection", -1),
            .startLogStep = text("startLogStep"),
            .endLogStep = text("endLogStep")};
}

} // namespace

void NarrativeDefs::init(const ASObject& jsonObj) {
    if (const Value& bumpers = jsonObj.get("bumperDefs"); bumpers.isObject())
        for (const auto& [name, record] : *bumpers.object())
            if (record.isObject() && record.object()->get("filename").isText())
                bumperDefs.push_back(readBumper(name, *record.object()));
    Json::reflectJson(jsonObj, *this);
}

// The pointer leads into bumperDefs, so it holds only until that vector is changed. Null if no
// comic has the symbol.
const BumperDef* NarrativeDefs::findBumper(std::string_view symbolName) const {
    const auto found = std::ranges::find(bumperDefs, symbolName, &BumperDef::symbolName);
    return found == bumperDefs.end() ? nullptr : &*found;
}

// The deep copy keeps the template fit for the next comic. If its first state has no list of
// "enter" steps, the copy is returned unchanged.
ObjectRef NarrativeDefs::newBumperTutorial(const BumperDef& bumper, const ASObject& base) {
    const ObjectRef tutorial = base.copyDeep();
    const Value& states = tutorial->get("states");
    const Value first = states.isArray() && states.array()->length() > 0 ? states.array()->get(0) : Value();
    const Value steps = first.isObject() ? first.object()->get("enter") : Value();
    if (!steps.isArray()) return tutorial;
    for (const Value& step : *steps.array()) {
        if (!step.isObject() || step.object()->get("n").ToString() != "launchMovie") continue;
        ASObject& movie = *step.object();
        // "Comics.swf" and "HallIsOurs" give "UI/Comics.swf:HallIsOurs".
        movie.put("path", "UI/" + bumper.filename + ":" + bumper.symbolName);
        movie.put("soundEvent", bumper.soundEvent);
        movie.put("loop", bumper.loop);
        movie.put("startLogSection", bumper.startLogSection);
        movie.put("startLogStep", bumper.startLogStep);
        movie.put("endLogSection", bumper.endLogSection);
        movie.put("endLogStep", bumper.endLogStep);
        movie.put("showSkip", bumper.showSkip);
    }
    return tutorial;
}

} // namespace ZOL
