// Downloaded content, kept so that each version of a file is fetched once. Content has hashed names, so a file of the
// cache is never out of date, only missing or damaged. Files that came with the game count too and are never checked.
#pragma once

#include "client/FileEntry.h"
#include "core/ASObject.h"
#include "core/Bytes.h"
#include "core/Promise.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ClientCore::FileCache {

extern std::string kDataPath;        // of the files that came with the game
extern std::string kPersistDataPath; // of those that it keeps
extern std::string kCachedDataPath;  // with a "/" at its end
void setPaths(std::string data, std::string persistent);

extern bool _cachingEnabled;
extern QuenCore::ObjectRef _localCacheList; // names of the files that came with the game

struct Place {
    std::string path;
    bool isLocal = false; // came with the game
};

// Makes the folder and starts the threads that check files. A check in progress is dropped.
void initCacheDir();
// Before the process ends: the library that makes the digests doesn't wait for them.
void stopChecking();

// None for a URL that is never cached: one with a query, or without a file name.
std::optional<std::string> _getCacheFileKey(std::string_view url);
std::optional<Place> getCacheFilePathName(std::string_view url);
std::string getCacheFilePathNameForKey(std::string_view key);

// Whether the file is there and has this digest; without one, whether it is there.
bool hasCachedFile(std::string_view url, const std::string& verifyHash = {});
bool hasCachedFileKey(const std::string& path, const std::string& verifyHash = {});

// Checks many files in the background and resolves with those (a std::vector<FileEntry>) that are missing or damaged,
// in any order. One check at a time.
QuenCore::PromisePtr hasCachedFiles(std::vector<FileEntry> files);
void updateBackground(); // every frame

// None, with a warning, when it can't be read.
std::optional<QuenCore::Bytes> getCachedFile(std::string_view url);
std::optional<QuenCore::Bytes> getCachedFileKey(const std::string& path);

// What can't be written is logged and forgotten. A file that was there stays whole.
void addCachedFile(std::string_view url, QuenCore::ByteView data);
void addThreadedCachedFile(std::string_view url, QuenCore::Bytes data);
void writeCacheFile(const std::string& path, QuenCore::ByteView data);

void removeCachedFile(std::string_view url);

} // namespace ClientCore::FileCache
