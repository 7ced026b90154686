/*
 * Reads the pickup items of the unit data into a map for lookup by id and a list sorted by id,
 * both sharing the same records. The section is required, and an error in one item ends the whole
 * read.
 */
#include "defs/BattleItemDefs.h"

#include "core/Collate.h"
#include "core/Errors.h"
#include "defs/DataError.h"
#include "defs/Reader.h"

#include <algorithm>

namespace ZOLCore {

BattleItemDef::IType BattleItemDef::getItemType(std::string_view name) {
    const auto found = std::ranges::find(kTypeNames, name);
    // The position is cast to the type, so kTypeNames must follow IType: "scrap" at index 0 is
    // Scrap.
    return found == kTypeNames.end() ? IType::Invalid : static_cast<IType>(found - kTypeNames.begin());
}

void BattleItemDef::parseDef(std::string_view id, const ASObject& item) {
    const Reader read(item);
    _id = id;
    const Text type = read.text("type");
    // Only a missing type is an error; an unknown name becomes Invalid.
    if (type.isNull()) throw NullReferenceError("the item has no type");
    _type = getItemType(type);
    _model = read.text("model");
    _lifeTime = read.fixed("lifeTime");
    _radius = read.fixed("radius");
}

void BattleItemDefs::setFromJSONObject(const ASObject& data) {
    const ASObject* items = data.get("items").object();
    if (!items) throw KeyNotFoundError("the unit data lack \"items\"");
    for (const auto& [id, value] : *items) {
        auto def = std::make_shared<BattleItemDef>();
        at("items." + std::string(id), [&, &id = id, &value = value] {
            const ASObject* object = value.object();
            if (!object) throw CastError("the item is null");
            def->parseDef(id, *object);
        });
        // The map copies the pointer before the list takes it over.
        itemDefsMap.put(def->_id, def);
        itemDefsList.push_back(std::move(def));
    }
    std::ranges::stable_sort(itemDefsList, CollateLess(), [](const auto& def) { return std::string_view(def->_id); });
}

} // namespace ZOLCore
