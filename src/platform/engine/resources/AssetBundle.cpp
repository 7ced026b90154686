/*
 * Opens an archive as a bundle and turns its errors into null, so callers have one result to
 * check.
 */
#include "platform/engine/resources/AssetBundle.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "platform/engine/Files.h"

namespace engine {

std::unique_ptr<AssetBundle> AssetBundle::open(const std::string& path) {
    if (!Files::exists(path)) return nullptr;
    try {
        // std::make_unique can't reach the private constructor.
        return std::unique_ptr<AssetBundle>(new AssetBundle(std::make_unique<ArchiveFiles>(path)));
    } catch (const QuenCore::Error& error) {
        QuenCore::Log::Error("can't open the bundle " + path + ": " + error.what());
        return nullptr;
    }
}

} // namespace engine
