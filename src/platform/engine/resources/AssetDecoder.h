// What a file's ending says that it holds, and how it becomes an asset.
#pragma once

#include "platform/engine/resources/AssetStore.h"

namespace engine {

enum class AssetKind { Template, Texture, Sound, Mixer, Material, Text };

AssetKind kindOf(std::string_view path);

// Reads and decodes on any thread. `name` is that of the asset: the file's without folder and ending. An Error when the
// content is broken.
FinishAsset decodeAsset(AssetKind kind, std::string name, QuenCore::Bytes content);

} // namespace engine
