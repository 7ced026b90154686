// movie: looks at the movies of the game and checks them. See kUsage.
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/tools/Commands.h"

#include "core/Errors.h"

#include <cstdio>
#include <fstream>
#include <iterator>
#include <vector>

namespace {

constexpr const char* kUsage =
    R"(movie render FILE:SYMBOL PICTURE.png [LABEL|FRAME] [WxH] [PATH=LABEL|FRAME] [PATH:TEXT] [--fit]
    tools/movie render UI/Kit.swf:gear gear.png --fit
    Draws a symbol as it stands on a screen of that size (1080x1920), optionally with inner clips at other frames and
    texts filled in. --fit: the picture is as large as the symbol.

movie check [SYMBOLS.jsonl] [--missing]
    Shows every frame of every symbol and tells faults in the files. With the list of what the game's code looks up
    (assets/movies/symbols.jsonl) also which children, kinds and labels are missing. --missing: names the symbols that
    nobody has drawn yet.

All take --data FOLDER first: where the packaged files are (build/assets/data/resources).
)";

// A file that can't be opened gives nullopt and an empty one an empty string, so callers can tell
// them apart.
std::optional<std::string> read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// Connects the shared library to the folder. The functions hold their own copies of the folder's
// name, because they stay in use after this call has returned. They are set before registerFonts,
// so that they are in place when it runs.
void readFrom(const std::string& folder) {
    movie::MovieLibrary::shared().readPackaged = [folder](const std::string& uri) { return read(folder + "/" + uri); };
    movie::MovieLibrary::shared().loadTexture = [folder](const std::string& uri) -> engine::TexturePtr {
        // The uri comes without an ending: "ui/a" is read from ui/a.png in the folder. A missing
        // picture gives a null texture instead of an exception.
        const auto file = read(folder + "/" + uri + ".png");
        if (!file) return nullptr;
        return engine::create<engine::Texture>(engine::readImage(QuenCore::bytesOf(*file), uri));
    };
    movie::MovieLibrary::shared().onFault = [](const std::string& where, const std::string& what) {
        std::fprintf(stderr, "%s: %s\n", where.c_str(), what.c_str());
    };
    movie::MovieLibrary::shared().registerFonts();
}

} // namespace

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    // ZOL_DATA has to be a string literal, since the compiler joins it with the text after it.
    std::string data = ZOL_DATA "/resources";
    // Counts only as the first argument and with a folder after it. A lone --data stays in the
    // list, is taken for the command and ends in the usage text.
    if (arguments.size() > 1 && arguments[0] == "--data") {
        data = arguments[1];
        arguments.erase(arguments.begin(), arguments.begin() + 2);
    }
    if (arguments.empty()) return std::fputs(kUsage, stderr), 2;
    const std::string command = arguments[0];
    arguments.erase(arguments.begin());
    // Errors of the project's own type become a message and exit code 1; a wrong call gives 2
    // instead.
    try {
        readFrom(data);
        if (command == "render") return renderMovie(arguments);
        if (command == "check") return checkMovies(data, arguments);
    } catch (const QuenCore::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return std::fputs(kUsage, stderr), 2;
}
