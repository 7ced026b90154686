// What lies on the battlefield to be picked up, such as scrap.
#pragma once

#include "core/ASMap.h"
#include "core/Fix64.h"
#include "defs/DataDefs.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

class BattleItemDef {
public:
    enum class IType : std::int32_t { Invalid = -1, Scrap = 0 };
    static constexpr std::array<const char*, 1> kTypeNames = {"scrap"}; // by type

    static IType getItemType(std::string_view name); // Invalid for an unknown name
    void parseDef(std::string_view id, const ASObject& item);

    std::string _id;
    IType _type = IType::Invalid;
    Text _model;
    Fix64 _lifeTime; // seconds
    Fix64 _radius;
};

class BattleItemDefs : public ICachedData {
public:
    void setFromJSONObject(const ASObject& data);
    std::shared_ptr<const BattleItemDef> getItemDef(std::string_view id) const { return itemDefsMap[id]; }

    ASMap<std::string, std::shared_ptr<const BattleItemDef>> itemDefsMap;
    std::vector<std::shared_ptr<const BattleItemDef>> itemDefsList; // by id
};

} // namespace ZOLCore
