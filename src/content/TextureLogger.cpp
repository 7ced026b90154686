#include "content/TextureLogger.h"

#include "client/FileCache.h"
#include "client/Util.h"
#include "content/QUENTextureManager.h"
#include "core/Log.h"
#include "core/Pack.h"
#include "core/Sort.h"
#include "net/Gateway.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Texture.h"
#include "player/UserManager.h"

namespace ZOL::TextureLogger {

namespace {

ASMap<std::string, TextureLogEntry> _textureLogMap;

TextureLogEntry& entryOf(const TextureDef& def) {
    if (TextureLogEntry* known = _textureLogMap.find(def.texture)) return *known;
    return _textureLogMap.put(def.texture, {.id = def.texture});
}

std::int64_t bitsPerPixel(engine::TextureFormat format) {
    using enum engine::TextureFormat;
    switch (format) {
    case Alpha8: return 8;
    case Rgb24: return 24;
    case Rgba32: return 32;
    case Dxt1: return 4;
    case Rgba4444: return 16;
    case PvrtcRgba2: return 2;
    case PvrtcRgb4:
    case PvrtcRgba4:
    case AtcRgb4: return 4;
    case AtcRgba8: return 8;
    default: return 0;
    }
}

// A line for each texture, its values separated.
std::string table(std::string text, char separator, bool withSize) {
    for (const auto& [id, entry] : _textureLogMap) {
        text += id;
        for (const std::int64_t value : {std::int64_t{entry.usedCnt}, std::int64_t{entry.removedCnt}, entry.createTime,
                                         entry.lastTime, entry.lastRemoveTime})
            text += separator + std::to_string(value);
        if (withSize) text += separator + std::to_string(entry.size) + separator + (entry.dead ? "True" : "False");
        text += '\n';
    }
    return text;
}

} // namespace

// ---- recording

void addTexture(const TextureDef& def) {
    const std::int64_t now = ClientCore::Util::getTimeMS();
    const bool isNew = !_textureLogMap.find(def.texture);
    TextureLogEntry& entry = entryOf(def);
    if (isNew) {
        entry.createTime = now;
        entry.size = estimateSize(def);
    }
    entry.usedCnt++;
    entry.dead = false;
    entry.lastTime = now;
}

void removeTexture(const TextureDef& def) {
    TextureLogEntry& entry = entryOf(def);
    entry.removedCnt++;
    entry.lastRemoveTime = ClientCore::Util::getTimeMS();
}

void releaseTexture(const TextureDef& def) { entryOf(def).dead = true; }

const ASMap<std::string, TextureLogEntry>& entries() { return _textureLogMap; }

std::int64_t estimateSize(const TextureDef& def) {
    if (!def.sharedTexture) return 0;
    const engine::Texture& texture = *def.sharedTexture;
    std::int64_t bytes = std::int64_t{texture.width()} * texture.height() * bitsPerPixel(texture.format()) / 8;
    if (def.mipmap) bytes = static_cast<std::int64_t>(static_cast<float>(bytes) * 1.3f);
    return bytes / 1024;
}

// ---- dumps

void dumpTextureSettings(bool clear) {
    const std::string text = table("id,usedCnt,removedCnt,createTime,lastTime,lastRemoveTime\n", ',', false);
    FileCache::writeCacheFile(engine::Files::persistentFolder() + "/logs/textures_used_" +
                                  std::to_string(ClientCore::Util::getTimeMS()) + ".csv",
                              bytesOf(text));
    if (clear) _textureLogMap.clear();
}

void visDumpTextureSettings() {
    Gateway* gateway = Gateway::instance();
    if (!gateway || !gateway->hasSession()) return;
    const std::string text =
        table("id\tusedCnt\tremovedCnt\tcreateTime\tlastTime\tlastRemoveTime\tsize\tdead\n", '\t', true);
    gateway->callDirect("debug/logTextureSettings",
                        {{"userID", UserManager::user->userID()},
                         {"data", QuenCore::Util::Base64encodeToString(bytesOf(text), true, true)}});
}

void printTextureStats() {
    const auto& defs = QUENTextureManager::instance()->defs();
    std::vector<std::pair<std::int64_t, const TextureDef*>> sizes;
    std::int64_t total = 0;
    for (const auto& [id, def] : defs) {
        sizes.emplace_back(estimateSize(def), &def);
        total += sizes.back().first;
    }
    stableSort(sizes, [](const auto& a, const auto& b) { return compareValues(b.first, a.first); });
    std::string text = "Texture stats (num textures = " + std::to_string(defs.size()) +
                       ", total memory = " + std::to_string(total) + "):\n";
    if (!defs.empty()) text += "Name, Width, Height, Format, Mips, Size\n";
    for (const auto& [size, def] : sizes) {
        if (!def->sharedTexture) continue;
        const engine::Texture& texture = *def->sharedTexture;
        text += def->texture + ", " + std::to_string(texture.width()) + ", " + std::to_string(texture.height()) + ", " +
                nameOf(texture.format()) + ", " + (def->mipmap ? "True" : "False") + ", " + std::to_string(size) + '\n';
    }
    Log::Info(text);
}

} // namespace ZOL::TextureLogger
