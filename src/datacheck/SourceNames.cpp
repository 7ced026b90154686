// Names that data use and only the game's code knows: they are read from where the code says them.
#include "datacheck/Names.h"

#include "core/Errors.h"

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

namespace fs = std::filesystem;

namespace datacheck {

namespace {

const std::string& sources() {
    static const std::string all = [] {
        std::ostringstream text;
        for (const auto& file : fs::recursive_directory_iterator(ZOL_SOURCES))
            if (file.path().extension() == ".cpp") text << std::ifstream(file.path()).rdbuf();
        return text.str();
    }();
    return all;
}

std::string textOf(const char* header) {
    std::ostringstream text;
    text << std::ifstream(std::string(ZOL_SOURCES "/") + header).rdbuf();
    return text.str();
}

using NameSet = std::set<std::string, std::less<>>;

void collect(const std::string& text, const char* pattern, NameSet& names) {
    const std::regex name(pattern);
    for (std::sregex_iterator found(text.begin(), text.end(), name), end; found != end; ++found)
        names.insert(found->str(1));
}

// What is reported to tutorials: the constants that some code uses, and all events of the city.
NameSet interests() {
    NameSet names;
    const std::string header = textOf("defs/TutorialInterests.h");
    const std::regex constant(R"re(\*(k\w+) = "(\w+)")re");
    for (std::sregex_iterator found(header.begin(), header.end(), constant), end; found != end; ++found)
        if (sources().find('"' + found->str(2) + '"') != std::string::npos ||
            sources().find("TutorialInterests::" + found->str(1)) != std::string::npos)
            names.insert(found->str(2));
    collect(textOf("city/state/CityEvent.h"), R"re(\*[A-Z_]+ = "(\w+)")re", names);
    return names;
}

constexpr std::pair<std::string_view, const char*> kPatterns[] = {
    {"tutorial step", R"re(TUTORIAL_COMMAND(?:_OF\(\w+, )?[(\w]+,\s*"(\w+)")re"},
    {"tutorial state", R"re(TUTORIAL_STATE\(\w+, "(\w+)")re"},
    {"tutorial listener", R"re(TUTORIAL_LISTENER\(\w+, "(\w+)")re"},
    {"named check", R"re(\{"(\w+)",\s*(?:\[\w*\]\(ASObject|check\(|missionCount\(|ofCampaign\())re"},
    {"screen", R"re(SCREEN_TYPE\((?:\w+::)*(\w+)\))re"},
};

} // namespace

std::optional<NameSet> namesInSources(std::string_view kind) {
    if (kind == "interest") return interests();
    for (const auto& [known, pattern] : kPatterns) {
        if (known != kind) continue;
        NameSet names;
        collect(sources(), pattern, names);
        return names;
    }
    return std::nullopt;
}

} // namespace datacheck
