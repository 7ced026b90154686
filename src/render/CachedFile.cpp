#include "render/CachedFile.h"

#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "core/Bytes.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"

namespace ZOL {

std::optional<std::string> cachedText(const std::string& path) {
    const LoadProxy* content = LoadProxy::instance();
    const std::string url = content ? content->makeUrl("kUrlCDN", "assets/streamingassets/" + path) : std::string();
    if (url.empty() || !FileCache::hasCachedFile(url)) return {};
    const std::optional<Bytes> bytes = FileCache::getCachedFile(url);
    if (!bytes) return {};
    return std::string(textOf(*bytes));
}

ObjectRef cachedObject(const std::string& path) {
    const std::optional<std::string> text = cachedText(path);
    if (!text) return nullptr;
    try {
        Value decoded = Json::decode(*text);
        if (decoded.isObject()) return std::move(decoded).object();
    } catch (const Error& error) {
        Log::ErrorFormat("Damaged file {0}: {1}", path, error.text());
    }
    return nullptr;
}

} // namespace ZOL
