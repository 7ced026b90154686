// For work on texture memory: who uses which texture, and what it takes. Nothing calls the recording by itself; put
// addTexture and the others where you want to know.
#pragma once

#include "core/ASMap.h"

#include <string>

namespace ZOL {

struct TextureDef;

namespace TextureLogger {

using namespace QuenCore;

// Times in ms since the game began.
struct TextureLogEntry {
    std::int64_t createTime = -1; // stays so when the texture was given back first
    std::int64_t lastTime = 0, lastRemoveTime = 0;
    std::string id;
    std::int32_t usedCnt = 0, removedCnt = 0;
    std::int64_t size = 0; // kB, when it was first used
    bool dead = false;     // released, and not used again since
};

void addTexture(const TextureDef& def);
void removeTexture(const TextureDef& def);
void releaseTexture(const TextureDef& def);
const ASMap<std::string, TextureLogEntry>& entries();

std::int64_t estimateSize(const TextureDef& def); // kB; 0 while it isn't loaded

void dumpTextureSettings(bool clear); // into a file among the game's own: logs/textures_used_*.csv
void visDumpTextureSettings();        // to the server
void printTextureStats();             // into the log: all that are loaded

} // namespace TextureLogger
} // namespace ZOL
