/*
 * Turns rows of [path, label, childName] into asset definitions, with empty texts for what a row
 * lacks.
 */
#include "shooter/defs/UIAssetDef.h"

#include "core/Log.h"

namespace ZOL {

UIAssetDef::UIAssetDef(const ASArray* data, std::int32_t p_index) {
    if (!data || data->length() == 0) {
        Log::Error("malformed movieclip asset data");
        return;
    }
    const auto textAt = [data](std::int32_t place) {
        return place < data->length() ? data->get(place).as<Text>() : Text();
    };
    path = textAt(0);
    index = p_index;
    // "UI/ShooterScreen.swf:Toast" gives the id "Toast"; a path without a colon leaves the id
    // empty.
    if (const std::size_t colon = path.view().find(':'); colon != std::string_view::npos)
        id = Text(path.view().substr(colon + 1));
    label = textAt(1);
    childName = textAt(2);
}

std::vector<UIAssetDef> UIAssetDef::Deserialize(const Value& data) {
    std::vector<UIAssetDef> assets;
    if (!data.isArray()) {
        Log::Error("Could not deserialise null data");
        return assets;
    }
    // A row that is no array still adds an empty definition, so those after it keep their places.
    for (const Value& asset : *data.array())
        assets.emplace_back(asset.isArray() ? asset.array() : nullptr, static_cast<std::int32_t>(assets.size()));
    return assets;
}

} // namespace ZOL
