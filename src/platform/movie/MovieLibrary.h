// The loaded movie files, and where they, their pictures and their texts come from.
#pragma once

#include "platform/engine/drawing/Texture.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace movie {

class MovieClip;
class MovieFile;
class ResourceLoader;
// "file.swf:Symbol:label"; the last part may be missing.
struct SymbolPath {
    std::string file, symbol, label;
    explicit SymbolPath(std::string_view path);
};

// What an image of a movie shows. Released with its last user.
struct LoadedPicture {
    LoadedPicture(engine::TexturePtr texture, std::string uri) : texture(std::move(texture)), uri(std::move(uri)) {}
    LoadedPicture(const LoadedPicture&) = delete;
    ~LoadedPicture();

    engine::TexturePtr texture;
    std::string uri;
};

class MovieLibrary {
public:
    static MovieLibrary& shared();

    // File names are compared without case. Files are counted: many screens load the same one and let go of it in any
    // order. One that nobody wants and no clip uses goes at the next purge, a forced one at once; clips keep their
    // data.
    bool load(std::string_view file);
    void unload(std::string_view file, bool force = false);
    bool isLoaded(std::string_view file) const;
    bool preload(std::string_view file); // loads it with its pictures, which stay as long as it does
    void purge();
    // Loads it when needed, without counting. Null if there is none or it does not parse.
    std::shared_ptr<MovieFile> find(std::string_view file);
    std::shared_ptr<ResourceLoader> loaderOf(const MovieFile& file);
    void clear();

    // ---- what the game fills in
    // The bytes of a file, or nothing; then the packaged one is taken.
    std::function<std::optional<std::string>(const std::string& uri)> readFile;
    std::function<std::optional<std::string>(const std::string& uri)> readPackaged;
    std::function<engine::TexturePtr(const std::string& uri)> loadTexture;
    std::function<bool(const engine::TexturePtr& texture, const std::string& uri)> releaseTexture;
    // The text for the key that a text field has in its file.
    std::function<std::string(const std::string& key)> localise;
    // Faults in movie files: file and place, then what is wrong. Unset: the log.
    std::function<void(const std::string& where, const std::string& what)> onFault;

    // One request for each picture, however many clips show it.
    std::shared_ptr<LoadedPicture> picture(const std::string& uri);
    // Reads "UI/fonts.json": the files of each face beside it, the ones to fall back on after the main one.
    void registerFonts();

    void report(const std::string& where, const std::string& what) const;
    void reportMissing(std::string_view path) const;

private:
    struct Entry {
        std::shared_ptr<MovieFile> file; // null: does not exist or does not parse
        int users = 0;
    };

    std::optional<std::string> read(const std::string& uri) const;
    Entry& entry(std::string_view file);

    std::map<std::string, Entry> files_; // by name in lower case
    std::map<std::string, std::weak_ptr<LoadedPicture>> pictures_;
};

// A screen's handle on the library.
class ResourceLoader {
public:
    bool load(std::string_view file) { return MovieLibrary::shared().load(file); }
    void unload(std::string_view file, bool force = false) { MovieLibrary::shared().unload(file, force); }
    bool isLoaded(std::string_view file) const { return MovieLibrary::shared().isLoaded(file); }
    // A new clip of "file.swf:Symbol", null if there is no such symbol.
    std::shared_ptr<MovieClip> create(std::string_view path);
};

} // namespace movie
