// Names that data use and only the game's code knows: they are read from where the code says them.
#include "datacheck/Names.h"

#include "core/Errors.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <sstream>

namespace fs = std::filesystem;

namespace datacheck {

namespace {

// Without comments: one may stand between a name and what tells its kind, or name what nothing else does.
std::string textIn(const std::string& folder, std::initializer_list<const char*> kinds) {
    std::string text;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (std::ranges::find(kinds, entry.path().extension()) == kinds.end()) continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) text += line.substr(0, line.find("// ")) + '\n';
    }
    return text;
}

const std::string& sources() {
    static const std::string all = textIn(ZOL_SOURCES, {".cpp"});
    return all;
}

std::string textOf(const char* header) {
    std::ostringstream text;
    text << std::ifstream(std::string(ZOL_SOURCES "/") + header).rdbuf();
    return text.str();
}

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
        if (sources().find("TutorialInterests::" + found->str(1)) != std::string::npos) names.insert(found->str(2));
    collect(textOf("city/state/CityEvent.h"), R"re(\*[A-Z_]+ = "(\w+)")re", names);
    return names;
}

bool isOfWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Keys of described records whose member nothing else names: they are read, and never used.
NameSet forgottenKeys() {
    const std::string all = textIn(ZOL_SOURCES, {".h", ".cpp"}) + textIn(ZOL_SOURCES "/../localserver", {".h", ".cpp"});

    std::map<std::string, std::string> keys; // and their members
    std::map<std::string, int, std::less<>> uses;
    for (std::size_t i = 0; i < all.size();) {
        if (!isOfWord(all[i])) {
            i++;
            continue;
        }
        const std::size_t start = i;
        while (i < all.size() && isOfWord(all[i])) i++;
        const std::string word = all.substr(start, i - start);
        if (word != "FIELD" || i >= all.size() || all[i] != '(') {
            uses[word]++;
            continue;
        }
        std::size_t end = i + 1;
        for (int open = 1; end < all.size() && open > 0; end++) open += all[end] == '(' ? 1 : all[end] == ')' ? -1 : 0;
        const std::string field = all.substr(i + 1, end - i - 2), member = field.substr(0, field.find(','));
        const std::size_t key = field.find("Key(\"");
        keys[key == field.npos ? member : field.substr(key + 5, field.find('"', key + 5) - key - 5)] = member;
        i = end;
    }
    NameSet forgotten;
    for (const auto& [key, member] : keys)
        if (uses[member] <= 1) forgotten.insert(key); // where it is declared
    return forgotten;
}

// The members of an enumeration that data write out.
constexpr std::pair<std::string_view, const char*> kEnumerations[] = {
    {"path action", "DESCRIBE_ENUM(PathNodeAction,"},
    {"trigger action", "DESCRIBE_ENUM(TriggerAction,"},
    {"target's faction", "DESCRIBE_ENUM(TargetFactionType,"},
    {"target's ability", "DESCRIBE_ENUM(TargetAbility,"},
};
NameSet membersOf(const char* start) {
    NameSet names;
    const std::size_t begin = sources().find(std::string(start) + " NAME"); // and not the table above
    if (begin == std::string::npos) throw QuenCore::Error(std::string(start) + " isn't in the sources");
    collect(sources().substr(begin, sources().find(';', begin) - begin), R"re(NAME\((\w+)\))re", names);
    return names;
}

constexpr std::pair<std::string_view, const char*> kPatterns[] = {
    {"tutorial step", R"re((?:_STEP|TUTORIAL_COMMAND(?:_OF\(\w+, )?)[(\w]+,\s*"(\w+)")re"},
    {"tutorial state", R"re(TUTORIAL_STATE\(\w+, "(\w+)")re"},
    {"tutorial listener", R"re(TUTORIAL_LISTENER\(\w+, "(\w+)")re"},
    {"named check", R"re(\{"(\w+)",\s*(?:\[\w*\]\(ASObject|check\(|missionCount\(|ofCampaign\())re"},
    {"text in code", R"re(LocaleManager::text\(\s*"(\w+)"\s*[,)])re"},
    {"mission condition", R"re(Condition \{\s*public:\s*static constexpr const char\* kName = "(\w+)")re"},
    {"screen", R"re(SCREEN_TYPE\((?:\w+::)*(\w+)\))re"},
};

std::optional<NameSet> findNames(std::string_view kind) {
    if (kind == "interest") return interests();
    if (kind == "forgotten key") return forgottenKeys();
    if (kind == "building's purpose") {
        NameSet names;
        collect(textOf("city/defs/CityUnitDef.h"), R"re(\*kType_\w+ = "(\w+)")re", names);
        return names;
    }
    for (const auto& [known, start] : kEnumerations)
        if (known == kind) return membersOf(start);
    for (const auto& [known, pattern] : kPatterns) {
        if (known != kind) continue;
        NameSet names;
        collect(sources(), pattern, names);
        return names;
    }
    return std::nullopt;
}

} // namespace

// The sources are large: they are read once for each kind.
std::optional<NameSet> namesInSources(std::string_view kind) {
    static std::map<std::string, std::optional<NameSet>, std::less<>> found;
    const auto known = found.find(kind);
    return known != found.end() ? known->second : found.emplace(kind, findNames(kind)).first->second;
}

} // namespace datacheck
