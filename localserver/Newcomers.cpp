#include "localserver/Newcomers.h"

#include "core/ASArray.h"
#include "core/Digest.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr const char* kFirstNames[2][20] = {
    {"Otto", "Abel", "Cliff", "Dean", "Ezra", "Finn", "Gus",   "Hank", "Ivan", "Lars",
     "Milo", "Nate", "Oskar", "Paul", "Quin", "Ray",  "Silas", "Theo", "Vic",  "Walt"},
    {"Alma", "Bess", "Cora",  "Dora", "Edie",  "Fern",  "Greta", "Hope",  "Ida",  "June",
     "Kate", "Lena", "Mabel", "Nora", "Olive", "Pearl", "Ruth",  "Sadie", "Tess", "Vera"}};
constexpr const char* kLastNames[] = {"Ash",   "Brook", "Dale", "Fox",  "Glen",  "Hale",  "Kirk", "Lane",
                                      "March", "North", "Pike", "Reed", "Stone", "Thorn", "Wood"};

constexpr const char* kPoses[] = {"calm", "chatty", "proud", "tired", "eager", "shy"}; // of the data's poseDefs

// Parts whose names begin so, as the data have them.
std::string drawPart(const ZOL::CityTables& defs, std::string_view slot, Chance& chance) {
    std::vector<std::string> parts = defs.components.keys();
    std::erase_if(parts, [slot](const std::string& part) { return !part.starts_with(slot); });
    return parts.empty() ? "" : oneOf(chance, parts);
}

} // namespace

// Who he was, and how he is: numbered texts of the data.
void describe(ASObject& villager, Chance& chance) {
    constexpr int kPasts = 3, kHabits = 8;
    const std::string past = villager.get("atyp").ToString() + std::to_string(chance.integer(0, kPasts));
    villager.put("occ", "occ_" + past);
    villager.put("age", chance.integer(18, 66));
    villager.put("bio", ASArray::make({"bio_" + past, "bio_habit" + std::to_string(chance.integer(0, kHabits))}));
}

ObjectRef newcomer(const ZOL::CityTables& defs, Chance& chance, const ZOL::VillagerPresetDef* preset) {
    const int gender = chance.integer(0, 2);
    const float luck = chance.real();
    const std::int32_t drawn = luck < 0.6f    ? 0
                               : luck < 0.85f ? 1
                               : luck < 0.97f ? 2
                                              : 3,
                       rarity = preset ? preset->rarity : drawn;
    const auto archetypes = defs.archetypes.keys();
    const std::string archetype = oneOf(chance, archetypes);
    const ObjectRef villager =
        ASObject::make({{"id", Util::newGuid()},
                        {"name", std::string(oneOf(chance, kFirstNames[gender])) + ' ' + oneOf(chance, kLastNames)},
                        {"def", preset && !preset->def.empty() ? preset->def : "standard"},
                        {"atyp", archetype},
                        {"gdr", gender},
                        {"rart", rarity},
                        {"rank", preset ? preset->rank : 0}});
    describe(*villager, chance);
    for (const std::string& stat : defs.villagerStats) villager->put(stat, 4 + rarity + chance.integer(0, 2));
    villager->put(defs.getArchetype(archetype)->stat.front(), 11 + 2 * rarity + chance.integer(0, 3));
    const ArrayRef parts = ASArray::make();
    for (const char* slot : {gender == 1 ? "woman_" : "body_", "top_", "legs_", "hair_"})
        parts->push(drawPart(defs, slot, chance));
    villager->put("cAp", parts);
    villager->put("icn", oneOf(chance, kPoses));
    // Until he is let in he wears what he came in.
    const ArrayRef travelling = ASArray::make({"top_coat_canvas", "extra_pack"});
    for (const Value& part : *parts)
        if (!part.ToString().starts_with("top_")) travelling->push(part);
    villager->put("gAp", travelling);
    return villager;
}

} // namespace localserver
