#include "localserver/Definitions.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "localserver/Commands.h"

namespace localserver {

using namespace QuenCore;

namespace {

ObjectRef readData(const ContentStore& content, const char* path) {
    const std::optional<std::string> text = content.read(path);
    if (!text) throw KeyNotFoundError(std::string("the content has no ") + path);
    const Value root = Json::decode(*text);
    if (!root.isObject()) throw FormatError(std::string(path) + " holds no object");
    return root.as<ObjectRef>();
}

} // namespace

Definitions::Definitions(const ContentStore& content) {
    common.setFromJSONObject(*readData(content, "common.jsn"));
    const ObjectRef battleData = readData(content, "zo_battle.jsn");
    battleData->delete_("scenarios2");
    battle.setFromJSONObject(*battleData);
    const ObjectRef unitData = readData(content, "zo_units.jsn");
    units.setFromJSONObject(*unitData);
    cards.setFromJSONObject(*unitData);
    inventory.setFromJSONObject(*readData(content, "inventory.jsn"));
    shooter.setFromJSONObject(*readData(content, "shooter.jsn"));
    shooter.initWeapons(*readData(content, "weapons.jsn"));
    armor.initArmor(*readData(content, "armor.jsn"));
}

const ZOLCore::BattleCampaignDef& Definitions::mission(const std::string& id) const {
    const auto* found = battle.battleCampaignsMap.find(id);
    if (!found) throw Refused{"there is no mission " + id};
    return **found;
}

const ZOL::ShooterCampaignDef& Definitions::shooterMission(const std::string& id) const {
    const auto* found = shooter.campaignMissions.find(id);
    if (!found) throw Refused{"there is no mission " + id};
    return **found;
}

const ZOL::ItemDef& Definitions::item(std::string_view name) const {
    const auto found = inventory.findItem(name);
    if (!found) throw Refused{"there is no item " + std::string(name)};
    return *found;
}

bool Definitions::hasGear(std::string_view kind, std::string_view definition) const {
    return kind == "weapon" ? shooter.getWeaponDef(definition) != nullptr : armor.getDef(definition) != nullptr;
}

Definitions::Gear Definitions::gear(std::string_view kind, std::string_view definition) const {
    if (!hasGear(kind, definition)) throw Refused{"there is no " + std::string(kind) + ' ' + std::string(definition)};
    if (kind == "weapon") {
        const auto weapon = shooter.getWeaponDef(definition);
        return {shooter.weapons, weapon->rows(), weapon->type.str()};
    }
    const auto piece = armor.getDef(definition);
    return {armor, piece->rows(), piece->slot.str()};
}

} // namespace localserver
