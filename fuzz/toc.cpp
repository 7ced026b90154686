// A table of contents names files for the whole game. Whatever it says, nothing is written outside the cache's folder.
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Errors.h"
#include "tests/client/FakeServer.h"

using namespace ZOL;

namespace {

constexpr std::size_t kMostFiles = 4;

void checkPlace(const std::string& url) {
    const auto place = ClientCore::FileCache::getCacheFilePathName(url);
    if (!place) return;
    const std::string& folder = ClientCore::FileCache::kCachedDataPath;
    const std::string name = place->path.starts_with(folder) ? place->path.substr(folder.size()) : "";
    if (name.empty() || name == "." || name == ".." || name.find('/') != name.npos || name.find('\0') != name.npos)
        std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static FakeServer server;
    server.answer = [=](const std::string&) { return Bytes(data, data + size); };
    Shell::onFatalError = [](const FatalError&) {};
    KVR::envVars().clear();
    KVR::envVars().put("kUrlBase", "http://server/");
    KVR::envVars().put("kUrlNoCDN", "http://server/");
    KVR::envVars().put("kUrlCDN", "http://server/content/");
    auto* proxy = server.startGame().createSingleton<LoadProxy>();
    server.runFrame();
    try {
        proxy->debugReloadTOC(size % 2 == 0);
        for (int i = 0; i < 12; i++) server.runFrame();
        const ObjectRef toc = proxy->getToc("kUrlCDN");
        std::vector<FileEntry> files;
        if (toc) {
            for (const auto& [path, name] : *toc) {
                const FileEntry file = proxy->entry(path);
                checkPlace(file.url);
                if (files.size() < kMostFiles) files.push_back(file);
            }
        }
        for (FileEntry& file : files) file.props.releaseOnLoad = true; // into the cache
        proxy->loadFiles(files, "assets");
        for (int i = 0; i < 12; i++) server.runFrame();
    } catch (const QuenCore::Error&) {
        // ends in the restart popup
    }
    BulkLoader::removeAllLoaders();
    return 0;
}
