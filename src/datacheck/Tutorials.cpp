#include "core/Strings.h"
#include "datacheck/Areas.h"
#include "datacheck/Tests.h"

namespace datacheck {

namespace {

// "CityScreen/hud_build": names match wherever they are contained, so the first one is a symbol's, to be sure.
Test path() {
    return [](const Place& place, DataCheck& data) -> std::string {
        const std::string first(Strings::split(place.value->ToString(), '/').front());
        for (const std::string& movie : data.movies())
            if (const ObjectRef symbols = data.file(movie); symbols && symbols->hasOwnProperty(first)) return "";
        return "should begin with a symbol's name, not \"" + first + '"';
    };
}

// What is sent with an interest, where it says what it is about.
constexpr std::string_view kAboutScreens[] = {"screenOpen", "screenAttached", "screenClose", "screenFocused"};

// What steps name, and those states of stories that are one step each.
void checkNames(const std::string& file, const std::string& path, const ASObject& step, DataCheck& data) {
    const std::string name = step.get("n").ToString();
    const auto test = [&](const char* key, const Test& rule) {
        const Value* value = step.find(key);
        const std::string at = path + '.' + key;
        if (const std::string what = rule({value, key, at}, data); !what.empty()) data.fault(file, at, what);
    };
    if (name == "log") return; // its words are for the makers
    test("asset", symbol(""));
    for (const char* key : {"msg", "hdr"}) test(key, in("text"));
    test("soundID", in("sound"));
    test("characterId", in("figure"));
    test("bgId", in("place"));
    if (name == "focusOnUI") test("target", datacheck::path());
    if (name == "condition" && step.hasOwnProperty("c")) test("c", in("named check"));
    if (name == "launchScreen") test("createScreen", in("screen"));
    for (const char* starts :
         {"openTutorial", "launchTutorial", "queueTutorial", "nLaunchNarrative", "n_launch_narrative"})
        if (name == starts) test("id", in("tutorial"));
}

void checkStep(const std::string& file, const std::string& path, const ASObject& step, DataCheck& data) {
    const std::string name = step.get("n").ToString();
    if (!data.has("tutorial step", name))
        return data.fault(file, path + ".n", "there is no tutorial step \"" + name + '"');
    checkNames(file, path, step, data);
}

bool isOfStory(const ASObject& state) { return state.get("n").ToString().starts_with("n_"); }

// Nobody gets out of a state that waits for nothing. Those of stories wait for a tap by themselves.
Test hasWayOut() {
    return [](const Place& place, DataCheck&) -> std::string {
        const ASObject* state = place.value->isObject() ? place.value->object() : nullptr;
        return !state || isOfStory(*state) || state->get("listeners").isArray() ? "" : "waits for nothing";
    };
}

void checkNarrative(DataCheck& data) {
    const Test comic = [](const Place& place, DataCheck& data) -> std::string {
        const ObjectRef symbols = data.file("UI/" + place.value->ToString());
        const std::string name(Strings::split(place.path, '.')[1]);
        return symbols && symbols->hasOwnProperty(name) ? "" : "draws no symbol \"" + name + '"';
    };
    data.check("narrative.jsn", {{"characters.*.nameLocaleId", {needed(), in("text")}},
                                 {"characters.*.resourcePath", {symbol("")}},
                                 {"narrativebgs.*.resourcePath", {needed(), symbol("")}},
                                 {"bumperDefs.*.soundEvent", {in("sound")}},
                                 {"bumperDefs.*.filename", {needed(), comic}}});
}

void checkFile(const std::string& file, DataCheck& data) {
    const std::vector<Test> jump{needed(), in("named check")};
    data.check(file, {{"*.states", {needed()}},
                      {"*.states[*].n", {in("tutorial state")}},
                      {"*.states[*]", {hasWayOut()}},
                      {"*.states[*].listeners[*].t", {in("tutorial listener")}},
                      {"*.states[*].listeners[*].e", {needed(), in("interest")}},
                      {"*.states[*].listeners[*].a", {needed(), oneOf({"next", "prev", "exit", "repeat", "nextjump"})}},
                      {"*.jumpPoint[*].c", jump},
                      {"*.states[*].jumpPoint[*].c", jump}});
    const ObjectRef root = data.file(file);
    if (!root) return;
    DataCheck::eachObject(root, [&](const ObjectRef& object, const std::string& path) {
        if (!path.ends_with(']')) return;
        const std::size_t list = path.rfind('[');
        const std::string_view holder = std::string_view(path).substr(0, list == path.npos ? 0 : list);
        for (const char* steps : {"enter", "update", "exit", "test", "a"})
            if (holder.ends_with('.' + std::string(steps))) checkStep(file, path, *object, data);
        if (holder.ends_with(".states") && isOfStory(*object)) checkNames(file, path, *object, data);
        if (!holder.ends_with(".listeners")) return;
        for (const std::string_view about : kAboutScreens)
            if (object->get("e").ToString() == about && !object->get("target").isNull() &&
                !data.has("screen", object->get("target").ToString()))
                data.fault(file, path + ".target", "there is no screen \"" + object->get("target").ToString() + '"');
    });
}

} // namespace

void checkTutorials(DataCheck& data) {
    checkNarrative(data);
    checkFile("tutorial.jsn", data);
    for (const std::string& file : data.filesIn("tests")) checkFile(file, data);
    const auto test = [](const Place& place, DataCheck& all) -> std::string {
        if (!place.value->isObject()) return "should name a file and its test";
        const std::string id = place.value->object()->get("tutorial_id").ToString();
        const ObjectRef tests = all.file("tests/" + place.value->object()->get("filename").ToString());
        return tests && tests->hasOwnProperty(id) ? "" : "there is no test \"" + id + "\" in that file";
    };
    data.check("common.jsn", {{"scriptedTests.*.*", {test}}});
    const std::vector<Test> tutorial{in("tutorial")};
    data.check("zo_battle.jsn",
               {{"battle.values.tutorialList|tutorialListDeckScreen[*]", tutorial},
                {"campaigns.*.preloadTutorials|startTutorials|winTutorials|loseTutorials[*]", tutorial}});
    data.check("shooter.jsn",
               {{"common.values.tutorialList|tutorialListResults[*]", tutorial},
                {"campaignstory.*.preloadTutorials|startTutorials|winTutorials|loseTutorials[*]", tutorial}});
    data.check("city.jsn", {{"common.values.combatCityTutorial|shooterCityTutorial", tutorial},
                            {"defendEventDefs.*.tutorial", tutorial},
                            {"defendEventDefs.*.outcomes[*].returnTutorial", tutorial}});
}

} // namespace datacheck
