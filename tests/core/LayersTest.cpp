// A library may include only what it USES in its CMakeLists.txt, directly or through others: what builds because all
// libraries share one include folder would otherwise turn the floors of docs/architecture.md round, one file at a time.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <string>
#include <vector>

namespace {

namespace fs = std::filesystem;

// The macro must be a string literal, as it is joined to "/src" by standing next to it.
const fs::path kSource = ZOL_SOURCE_DIR "/src";

// A file that cannot be opened gives an empty string and no error.
std::string read(const fs::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// The graph of libraries as the CMakeLists.txt files under src declare it, read once on
// construction. ownerOf turns a file into a library and mayUse then searches the graph.
struct Libraries {
    // Holds direct uses only; mayUse follows the indirect ones.
    std::map<std::string, std::set<std::string>> uses;
    std::map<fs::path, std::string> owners; // of folders

    Libraries() {
        // The argument list ends at the first closing bracket, so comments are removed beforehand:
        // a bracket in one would cut the list short.
        const std::regex library(R"(zol_library\((\w+)([^)]*)\))"), comment(R"(#[^\n]*)");
        for (const auto& entry : fs::recursive_directory_iterator(kSource)) {
            if (entry.path().filename() != "CMakeLists.txt") continue;
            const std::string text = std::regex_replace(read(entry.path()), comment, "");
            std::smatch found;
            if (!std::regex_search(text, found, library)) continue;
            const fs::path folder = entry.path().parent_path();
            owners[folder] = found[1];
            std::istringstream words(found[2]);
            std::string section;
            for (std::string word; words >> word;) {
                // A word in capitals opens a section, and the words after it belong to that
                // section. USES core FOLDERS view records a use of core and gives the subfolder
                // view the same owner.
                if (std::ranges::all_of(word, [](unsigned char c) { return std::isupper(c); }))
                    section = word;
                else if (section == "USES")
                    uses[found[1]].insert(word);
                else if (section == "FOLDERS")
                    owners[(folder / word).lexically_normal()] = found[1];
            }
        }
    }
    // The nearest owned folder above the file decides. The path must begin with kSource, because
    // without an owner the climb ends only there.
    std::string ownerOf(const fs::path& file) const {
        for (fs::path folder = file.parent_path(); folder != kSource; folder = folder.parent_path())
            if (const auto found = owners.find(folder); found != owners.end()) return found->second;
        return {};
    }
    // Searches depth first. A library already in seen is not entered again, which keeps a circle
    // of uses from recursing forever.
    bool mayUse(const std::string& library, const std::string& other, std::set<std::string>& seen) const {
        if (library == other) return true;
        if (!seen.insert(library).second || !uses.contains(library)) return false;
        return std::ranges::any_of(uses.at(library), [&](const auto& next) { return mayUse(next, other, seen); });
    }
};

} // namespace

TEST(Layers, LibrariesIncludeWhatTheyUse) {
    const Libraries libraries;
    // Guards against an empty pass: if the declarations were no longer recognised, no include
    // would have an owner and nothing would be reported.
    ASSERT_GT(libraries.owners.size(), 40u);
    const std::regex include(R"re((?:^|\n)#include "([^"]+)")re");
    std::vector<std::string> upward;
    for (const auto& entry : fs::recursive_directory_iterator(kSource)) {
        const fs::path& file = entry.path();
        const std::string library = libraries.ownerOf(file);
        if ((file.extension() != ".h" && file.extension() != ".cpp") || library.empty()) continue;
        const std::string text = read(file);
        for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found) {
            // Includes are resolved from src. One without an owner there is left out of the check.
            const std::string other = libraries.ownerOf(kSource / found->str(1));
            // Must be new for each include, since libraries left in it by an earlier search would
            // be refused.
            std::set<std::string> seen;
            if (!other.empty() && !libraries.mayUse(library, other, seen))
                upward.push_back(file.lexically_relative(kSource).string() + " includes " + found->str(1));
        }
    }
    EXPECT_THAT(upward, testing::IsEmpty());
}
