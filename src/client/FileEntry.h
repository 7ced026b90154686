// A file to be fetched, and how.
#pragma once

#include "core/Bytes.h"

#include <optional>
#include <string>

namespace ClientCore {

struct LoadOptions {
    std::string id;     // by which it is found in its loader
    std::string type;   // "text" is kept as text, all others as bytes; empty: guessed by the extension
    std::string verify; // the content's digest; empty: any content will do
    int maxTries = 0;   // the loader's own tries aside; 0 and 1 are one
    int weight = 1;     // its share in the progress of all
    int priority = 0;
    bool preventCache = false;  // no cache on the way may answer
    bool localCache = true;     // the file cache may
    bool releaseOnLoad = false; // into the file cache only
    bool internal = true;       // by the device's downloader
    bool caseKeep = false;      // of the URL, which is sent in lower case otherwise
};

struct FileEntry {
    std::string url;
    LoadOptions props = {};
    std::optional<QuenCore::Bytes> post = {};
};

} // namespace ClientCore
