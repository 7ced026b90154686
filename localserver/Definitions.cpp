#include "localserver/Definitions.h"

#include "battle/sim/BattleUtils.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "defs/BattleItemDefs.h"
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

ZOLCore::DataSetRef readBattleData(const ContentStore& content) {
    auto set = std::make_shared<ZOLCore::DataSet>();
    const auto battle = set->battleDefs = std::make_shared<ZOLCore::BattleDefs>();
    const auto units = set->unitDefs = std::make_shared<ZOLCore::UnitDefs>();
    set->cardDefs = std::make_shared<ZOLCore::CardDefs>();
    set->itemDefs = std::make_shared<ZOLCore::BattleItemDefs>();
    ZOLBattle::BattleUtils::registerBattleTriggers(*battle);
    ZOLBattle::BattleUtils::registerUnitModules(*units);
    const ObjectRef unitData = readData(content, "zo_units.jsn");
    units->setFromJSONObject(*unitData);
    set->cardDefs->setFromJSONObject(*unitData);
    set->itemDefs->setFromJSONObject(*unitData);
    battle->setFromJSONObject(*readData(content, "zo_battle.jsn"));
    return set;
}

} // namespace

Definitions::Definitions(const ContentStore& content)
    : data(readBattleData(content)), battle(*data->battleDefs), units(*data->unitDefs), cards(*data->cardDefs) {
    common.setFromJSONObject(*readData(content, "common.jsn"));
    leaderboards.setFromJSONObject(*readData(content, "leaderboards.jsn"));
    inventory.setFromJSONObject(*readData(content, "inventory.jsn"));
    shooter.setFromJSONObject(*readData(content, "shooter.jsn"));
    city.setFromJSONObject(*readData(content, "city.jsn"));
    quests.setFromJSONObject(*readData(content, "quests.jsn"));
    store.setFromJSONObject(*readData(content, "store.jsn"));
    activityKinds = readData(content, "activities.jsn");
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
