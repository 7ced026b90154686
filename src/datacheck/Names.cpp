#include "datacheck/Names.h"

#include "core/Errors.h"
#include "datacheck/DataCheck.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace datacheck {

namespace {

// The texts that `where` leads to, or the keys where it ends in a star. Of a path, the last part.
struct NamePlace {
    std::string_view kind;
    const char* file;
    std::string_view where;
};

constexpr NamePlace kNamePlaces[] = {
    {"text", "locale/en.jsn", "*"},
    {"sound", "sounds/ZOL.fdp", "events[*].id"},

    {"country", "common.jsn", "countryDefs.*"},
    {"reward", "common.jsn", "rewardDefs.*"},
    {"reward table", "common.jsn", "rewards.*"},
    {"item", "inventory.jsn", "items.*"},

    {"unit", "zo_units.jsn", "control.*"},
    {"unit's stats", "zo_units.jsn", "battleunits.*"},
    {"number of a unit", "zo_units.jsn", "battleunits.*[*].*"},
    {"static stats", "zo_units.jsn", "static.*"},
    {"level table", "zo_units.jsn", "levels.*"},
    {"rarity table", "zo_units.jsn", "rarities.*"},
    {"component", "zo_units.jsn", "components.*"},
    {"deck", "zo_units.jsn", "carddecks.*"},
    {"battle item", "zo_units.jsn", "items.*"},

    {"mission", "zo_battle.jsn", "campaigns.*"},
    {"track", "zo_battle.jsn", "mapTracks.*"},
    {"scenario", "zo_battle.jsn", "scenarios2.*"},
    {"battle mode", "zo_battle.jsn", "modes.*"},
    {"scenery", "zo_battle.jsn", "maps.*"},
    {"behaviour tree", "zo_battle.jsn", "btree.*"},
    {"strategy", "zo_battle.jsn", "strategy[*].name"},

    {"shooter mission", "shooter.jsn", "campaignstory.*"},
    {R"(row of "missions")", "shooter.jsn", "missions.*"},
    {"shooter track", "shooter.jsn", "mapTracks.*"},
    {"range", "shooter.jsn", "common.values.range.*"},
    {"weapon type", "shooter.jsn", "common.values.range.*[*][*]"},
    {"armor slot", "shooter.jsn", "common.values.armorSlots[*]"},
    {"shooter map", "shooter.jsn", "maps.*"},
    {"target", "shooter.jsn", "targets.*"},
    {"target's attack", "shooter.jsn", "attackDefs.*"},
    {"target's model", "shooter.jsn", "models.*"},
    {"animation set", "shooter.jsn", "targetAnims.*"},
    {"bullet", "shooter.jsn", "bullets.*"},
    {"collider", "shooter.jsn", "collidersMeta.*"},
    {"weapon", "weapons.jsn", "weaponsmaster.*"},
    {"weapon's stats", "weapons.jsn", "weapons.*"},
    {"weapon's looks", "weapons.jsn", "weaponsvisuals.*"},
    {"weapon's rarities", "weapons.jsn", "rarity.*"},
    {"weapon's levels", "weapons.jsn", "levels.*"},
    {"weapon's component", "weapons.jsn", "components.*"},
    {"weapon's animations", "weapons.jsn", "anims.*"},
    {"weapon's sounds", "weapons.jsn", "sounds.*"},
    {"model with sounds", "anims.jsn", "events.*"},
    {"scope", "weapons.jsn", "scopes.*"},
    {"armor", "armor.jsn", "armorMaster.*"},
    {"armor's stats", "armor.jsn", "armorBaseStats.*"},
    {"armor's rarities", "armor.jsn", "armorRarity.*"},
    {"armor's levels", "armor.jsn", "armorLevels.*"},
    {"armor's component", "armor.jsn", "armorComponents.*"},

    {"resource", "city.jsn", "resourceDefs.*"},
    {"stat", "city.jsn", "statDefs.*"},
    {"research", "city.jsn", "researchDefs.*"},
    {"archetype", "city.jsn", "archetypes.*"},
    {"villager's part", "city.jsn", "componentDefs2.*"},
    {"city notification", "city.jsn", "notificationDefs.*"},
    {"kind of encounter", "city.jsn", "scavengeTypeDefs.*"},
    {"scene", "city.jsn", "sequenceDefs.*.category"},
    {"icon over the city", "city.jsn", "worldSpaceDefs.*"},

    {"quest", "quests.jsn", "quests.*"},
    {"quest group", "quests.jsn", "groups.*"},

    {"tutorial", "tutorial.jsn", "*"},
    {"tutorial", "narrative.jsn", "bumperDefs.*"},
    {"figure", "narrative.jsn", "characters.*"},
    {"place", "narrative.jsn", "narrativebgs.*"},

    {"store group", "store.jsn", "groups.*"},
    {"store item", "store.jsn", "items.*"},
    {"store category", "store.jsn", "categories.*"},
    {"store content", "store.jsn", "content.*"},
    {"store test", "store.jsn", "tests.*"},
};

} // namespace

NameSet namesOf(const std::string& kind, DataCheck& data) {
    NameSet found;
    for (const auto& [files, folder] :
         {std::pair("battle map", "battlepresets"), {"mission file", "shooter/missions"}}) {
        if (kind != files) continue;
        for (const std::string& file : data.filesIn(folder)) found.insert(fs::path(file).stem());
        return found;
    }
    if (const auto known = namesInSources(kind)) return *known;
    if (kind == "city unit") { // with its level
        if (const ObjectRef city = data.file("city.jsn"))
            DataCheck::each(city, "unitDefs.*", [&](const Place& place) {
                if (!place.value->isObject()) return;
                const ASObject& level = *place.value->object();
                found.insert(level.get("type").ToString() + '_' + std::to_string(level.getInteger("lev", 0)));
            });
        return found;
    }
    bool isDefined = false;
    for (const NamePlace& names : kNamePlaces) {
        if (names.kind != kind) continue;
        isDefined = true;
        const ObjectRef root = data.file(names.file);
        if (!root) continue;
        DataCheck::each(root, names.where, [&](const Place& place) {
            const bool isKey = names.where.ends_with('*');
            if (!isKey && (!place.value || !place.value->isText())) return;
            const std::string_view name = isKey ? place.key : place.value->text();
            found.emplace(name.substr(name.rfind('/') + 1));
        });
    }
    if (!isDefined) throw ArgumentError("nothing defines any " + kind);
    return found;
}

} // namespace datacheck
