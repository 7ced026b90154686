/*
 * Finds movie files, pictures and fonts by name and keeps them for sharing. Requests for a file go
 * through entry, which reads and parses it on first use and then brings in its imports. A file
 * stays cached until a forced unload, purge or clear removes it, while pictures are held weakly
 * and end with their last user. Reading and textures go through hooks that are set from outside,
 * and faults go to onFault or, without it, to the log.
 */
#include "platform/movie/MovieLibrary.h"

#include "platform/movie/MovieClip.h"
#include "platform/movie/format/MovieFile.h"
#include "platform/movie/text/Font.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"

namespace movie {

// In "file.swf:Symbol:label" the colons are at 8 and 15, so the symbol is the 6 characters from 9
// and the label starts at 16. Without a colon everything is the file.
SymbolPath::SymbolPath(std::string_view path) {
    const std::size_t first = path.find(':');
    file = path.substr(0, first);
    if (first == std::string_view::npos) return;
    const std::size_t second = path.find(':', first + 1);
    symbol = path.substr(first + 1, second == std::string_view::npos ? second : second - first - 1);
    if (second != std::string_view::npos) label = path.substr(second + 1);
}

MovieLibrary& MovieLibrary::shared() {
    static auto& library = *new MovieLibrary; // clips may outlive all other statics
    return library;
}

void MovieLibrary::report(const std::string& where, const std::string& what) const {
    if (onFault)
        onFault(where, what);
    else
        QuenCore::Log::Warn("movie " + where + ": " + what);
}

void MovieLibrary::reportMissing(std::string_view path) const { report(std::string(path), "there is no such symbol"); }

// What readFile finds takes precedence over the packaged version; a hook that is not set counts as
// finding nothing.
std::optional<std::string> MovieLibrary::read(const std::string& uri) const {
    if (readFile)
        if (auto bytes = readFile(uri)) return bytes;
    return readPackaged ? readPackaged(uri) : std::nullopt;
}

// Names differing only in case share an entry, but reading uses the spelling given. After a
// failure the entry stays without a file, so the next request tries again.
MovieLibrary::Entry& MovieLibrary::entry(std::string_view file) {
    const auto [found, isNew] = files_.try_emplace(QuenCore::Strings::toLower(file));
    Entry& entry = found->second;
    if (!isNew && entry.file) return entry;
    const std::optional<std::string> text = read(std::string(file));
    if (!text) return entry;
    try {
        entry.file = std::make_shared<MovieFile>(std::string(file), *text);
    } catch (const QuenCore::Error& error) {
        report(std::string(file), "does not parse: " + std::string(error.what()));
        return entry;
    }
    // The file must be in its entry before this: with two files that import each other, the inner
    // request then finds it and does not start over.
    entry.file->loadImports(); // may ask for this file again
    return entry;
}

bool MovieLibrary::load(std::string_view file) {
    Entry& found = entry(file);
    if (!found.file) return false;
    ++found.users;
    return true;
}

// Gives back one use. Only with force, and when no use is left, does the file go: with 2 users a
// forced call leaves 1 and keeps it.
void MovieLibrary::unload(std::string_view file, bool force) {
    const auto found = files_.find(QuenCore::Strings::toLower(file));
    if (found == files_.end()) return;
    Entry& entry = found->second;
    if (entry.users > 0) --entry.users;
    if (!force || entry.users > 0) return;
    // Held until the function returns, so that the calls its end makes find files_ with the entry
    // already erased.
    const std::shared_ptr<MovieFile> last = std::move(entry.file); // its end unloads others
    files_.erase(found);
}

// Counts as a use just like load, so it needs an unload as well.
bool MovieLibrary::preload(std::string_view file) {
    if (!load(file)) return false;
    find(file)->loadPictures();
    return true;
}

bool MovieLibrary::isLoaded(std::string_view file) const {
    const auto found = files_.find(QuenCore::Strings::toLower(file));
    return found != files_.end() && found->second.file;
}

void MovieLibrary::purge() {
    std::vector<std::shared_ptr<MovieFile>> ended;
    do {
        ended.clear(); // with them go the last users of what they import
        for (auto i = files_.begin(); i != files_.end();) {
            Entry& entry = i->second;
            // A count of 1 is the library's own reference; more means that somebody, such as a
            // clip, still holds the file.
            const bool used = entry.users > 0 || entry.file.use_count() > 1;
            // Collected and not ended here, because their end can change files_ during the loop.
            // If A alone uses B, the first pass takes A and the next one B.
            if (!used) ended.push_back(std::move(entry.file));
            i = used ? std::next(i) : files_.erase(i);
        }
    } while (!ended.empty());
}

void MovieLibrary::clear() {
    // Moved out first, so that files ending here meet an empty library. Use counts are ignored,
    // but whoever holds a file keeps it alive.
    const auto ended = std::move(files_);
    files_.clear();
}

std::shared_ptr<MovieFile> MovieLibrary::find(std::string_view file) { return entry(file).file; }

std::shared_ptr<ResourceLoader> MovieLibrary::loaderOf(const MovieFile&) {
    static const auto loader = std::make_shared<ResourceLoader>();
    return loader;
}

LoadedPicture::~LoadedPicture() {
    const MovieLibrary& library = MovieLibrary::shared();
    if (texture && library.releaseTexture) library.releaseTexture(texture, uri);
}

std::shared_ptr<LoadedPicture> MovieLibrary::picture(const std::string& uri) {
    if (uri.empty() || !loadTexture) return nullptr;
    // A weak reference shares the picture while somebody uses it and lets the texture go with the
    // last user.
    std::weak_ptr<LoadedPicture>& known = pictures_[uri];
    if (auto picture = known.lock()) return picture;
    const auto picture = std::make_shared<LoadedPicture>(loadTexture(uri), uri);
    // A picture without a texture is returned all the same, so it is not loaded and reported again
    // while somebody holds it.
    if (!picture->texture) report(uri, "there is no such picture");
    known = picture;
    return picture;
}

void MovieLibrary::registerFonts() {
    const std::string where = "UI/fonts.json";
    const std::optional<std::string> text = read(where);
    if (!text) return report(where, "missing: no text will show");
    try {
        const QuenCore::Value root = QuenCore::Json::decode(*text);
        std::map<std::string, std::shared_ptr<FontFile>> opened; // faces share them
        for (const auto& [face, names] : *root.object()) {
            std::vector<std::shared_ptr<FontFile>> files;
            for (const QuenCore::Value& entry : *names.array()) {
                const std::string name(entry.text());
                const auto [file, isNew] = opened.try_emplace(name);
                // Only the first mention of a name reads the file. One that failed stays null and
                // is reported for each face that lists it.
                std::optional<std::string> bytes = isNew ? read("UI/" + name) : std::nullopt;
                if (bytes) file->second = FontFile::open(std::move(*bytes));
                if (!file->second) report(where, "no font \"" + name + "\"");
                files.push_back(file->second);
            }
            Fonts::shared().add(std::string(face), std::move(files));
        }
    } catch (const QuenCore::Error& error) {
        report(where, error.what());
    }
}

// Looks the symbol up beforehand in order to return null, where the constructor of MovieClip would
// give an empty clip.
std::shared_ptr<MovieClip> ResourceLoader::create(std::string_view path) {
    const SymbolPath parts(path);
    const std::shared_ptr<MovieFile> file = MovieLibrary::shared().find(parts.file);
    if (!file || !file->symbol(parts.symbol)) return nullptr;
    return std::make_shared<MovieClip>(path);
}

} // namespace movie
