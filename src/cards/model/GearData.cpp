/*
 * Turns the player's stored records into weapons and armor, and builds records of the same shape
 * on the client. The key that holds the definition's id also tells the two kinds apart.
 */
#include "cards/model/GearData.h"

namespace ZOL {

// `record` is moved into `data`, so `data` has to be declared after the fields that read from it.
GearData::GearData(std::string recordID, ObjectRef record, const char* kind)
    : id(std::move(recordID)), defID(record->get(kind).isText() ? Text(record->get(kind).text()) : Text()),
      xp(record->getInteger("xp", 0)), evoLvl(record->getInteger("evolution", 0)),
      rarity(record->getInteger("rarity", 0)), data(std::move(record)) {}

ObjectRef GearData::MakeClientData(const char* kind, std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                   std::int32_t rarity) {
    return ASObject::make({{kind, defID}, {"xp", xp}, {"evolution", evolution}, {"rarity", rarity}});
}

void ShooterUser::initData(const ASObject& obj) {
    const Value& pieces = obj.get("shooter");
    if (!pieces.isObject()) return;
    for (const auto& [key, value] : *pieces.object()) {
        // Entries that are no objects, or have neither key, are skipped.
        if (!value.isObject()) continue;
        const std::string id(key);
        const ObjectRef record = value.as<ObjectRef>();
        if (record->hasOwnProperty(WeaponData::kKind))
            weapons.put(id, std::make_shared<WeaponData>(id, record));
        else if (record->hasOwnProperty(ArmorData::kKind))
            armor.put(id, std::make_shared<ArmorData>(id, record));
    }
}

} // namespace ZOL
