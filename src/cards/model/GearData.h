// The weapons and the armor that a player owns.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Reflected.h"

#include <memory>
#include <string>
#include <string_view>

namespace ZOL {

using namespace QuenCore;

// What both have in common: the progress that has been made with the piece.
class GearData {
public:
    void addXP(std::int32_t amount) { xp += amount; }

    const std::string id; // of the server's record; empty for one that is only shown
    Text defID;
    std::int32_t xp = 0, evoLvl = 0, rarity = 0;
    const ObjectRef data; // what it was made from

protected:
    GearData(std::string id, ObjectRef data, const char* kind);
    static ObjectRef MakeClientData(const char* kind, std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                    std::int32_t rarity);
};

class WeaponData : public GearData {
public:
    static constexpr const char* kKind = "weapon"; // the key under which records name the definition

    WeaponData(std::string id, ObjectRef data) : GearData(std::move(id), std::move(data), kKind) {}
    static ObjectRef MakeClientData(std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                    std::int32_t rarity) {
        return GearData::MakeClientData(kKind, defID, xp, evolution, rarity);
    }
};

class ArmorData : public GearData {
public:
    static constexpr const char* kKind = "armor";

    ArmorData(std::string id, ObjectRef data) : GearData(std::move(id), std::move(data), kKind) {}
    static ObjectRef MakeClientData(std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                    std::int32_t rarity) {
        return GearData::MakeClientData(kKind, defID, xp, evolution, rarity);
    }
};

// The player's side of the shooter.
class ShooterUser {
public:
    void initData(const ASObject& obj); // the whole record of the user

    ASMap<std::string, std::shared_ptr<WeaponData>> weapons; // by their ids
    ASMap<std::string, std::shared_ptr<ArmorData>> armor;
};

} // namespace ZOL
