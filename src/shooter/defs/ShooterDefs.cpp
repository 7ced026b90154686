#include "shooter/defs/ShooterDefs.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "shooter/defs/Inheritance.h"
#include "shooter/defs/Sections.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(ShooterPowerScale, FIELD(powerPercentage), FIELD(enemyHealthMod), FIELD(enemyDamageMod),
         FIELD(friendHealthMod));
DESCRIBE(ObjectiveLocaleSet, FIELD(typeIdx), FIELD(localeStep));
DESCRIBE(ObjectiveProgressLocaleSet, FIELD(locale));

namespace {

// How records read what is no record itself. Before the program's start, as others may be reading later.
const bool kConversions = [] {
    Json::RegisterCustomTypeReflection<&SFix::Parse>();
    Json::RegisterCustomTypeReflection<&SRange::Parse>();
    Json::RegisterCustomTypeReflection<&Tint::parse>();
    return true;
}();

template<class Record>
std::vector<Record> recordsIn(const Value& section) {
    std::vector<Record> records;
    if (section.isNull()) return records;
    for (const Value& element : *section.array()) {
        Record& record = records.emplace_back();
        if (element.isObject()) Json::reflectJson(*element.object(), record);
    }
    return records;
}

} // namespace

SRange SRange::Parse(const Value& data) {
    const auto end = [list = data.array()](std::int32_t at) {
        return SFix(list && at < list->length() ? Convert::toFloat(list->get(at)) : 0.0f);
    };
    return {end(0), end(1)};
}

// ---- reading

void ShooterDefs::setFromJSONObject(const ASObject& data) {
    if (const Value values = Json::getSubObject(data, "common/values"); values.isNull()) {
        Log::Error("No shooter common data!");
    } else {
        ZOLCore::at("common.values", [&] {
            Json::reflectJson(*values.object(), static_cast<ShooterValues&>(*this));
            readMore(ZOLCore::Reader(*values.object()));
        });
    }
    readSection(data, "bullets", "No shooter bullet data", bullets);
    damageModifiers.clear();
    eachIn(data, "modDamage", "No modifier data!", [this](const std::string& damageType, const Value& factors) {
        ASMap<std::string, SFix>& table = damageModifiers.put(damageType, {});
        for (const auto& [collider, factor] : *factors.as<ObjectRef>())
            table.put(std::string(collider), SFix::Parse(factor));
    });
    readSection(data, "collidersMeta", "No collider meta data!", colliders);
    _parseCampaigns(data);
    missions = data.get("missions").as<ObjectRef>();
    _parseAttackDefs(data);
    _parseTargets(data);
    readSection(data, "models", "No shooter models data!", modelDefs);
    readSection(data, "targetAnims", "No shooter target animation data!", targetAnimDefs);
    _parseActionIcons(data);
    objLocales.clear();
    eachIn(data, "objlocales", nullptr, [this](const std::string& id, const Value& texts) {
        objLocales.push_back(*readRecord<ObjectiveLocaleSet>(id, *texts.as<ObjectRef>()));
    });
    objProgressLocales.clear();
    eachIn(data, "objProgressLocales", nullptr, [this](const std::string& id, const Value& texts) {
        objProgressLocales.put(id, *readRecord<ObjectiveProgressLocaleSet>(id, *texts.as<ObjectRef>()));
    });
    _parseSyncedAnims(data);
    readSection(data, "maps", nullptr, mapDefs);
    if (const Value& balance = data.get("balance"); balance.isNull())
        Log::Error("No balance definitions!");
    else
        powerScale = recordsIn<ShooterPowerScale>(balance.object()->get("powerScale"));
    killFeedMedalDefs.clear();
    eachIn(data, "killFeedMedals", nullptr, [this](const std::string& id, const Value& medal) {
        killFeedMedalDefs.push_back(readRecord<KillFeedMedalDef>(id, *medal.as<ObjectRef>()));
    });
}

void ShooterDefs::_parseCampaigns(const ASObject& data) {
    campaignMissions.clear();
    std::int32_t place = 0;
    eachIn(data, "campaignstory", "No Campaign Data", [&](const std::string& key, const Value& campaign) {
        const std::string id = Strings::replaceAll(key, " ", "");
        if (id != key) Log::Error("Campaign ID " + id + " contains a space. THIS IS IMPROTENT PLs fFIX");
        campaignMissions.add(id, std::make_shared<const ShooterCampaignDef>(id, *campaign.as<ObjectRef>(), place++));
    });
    battleTracksMap.clear();
    eachIn(data, "mapTracks", "No shooter tracks found!", [this](const std::string& id, const Value& track) {
        ZOLCore::MissionMapInfo& info = battleTracksMap.emplace_back();
        if (track.isObject()) Json::reflectJson(*track.object(), info);
        info.id = id;
    });
}

void ShooterDefs::_parseAttackDefs(const ASObject& data) {
    attackDefs.clear();
    const Value& section = data.get("attackDefs");
    eachIn(data, "attackDefs", "No shooter attack defs data!", [&](const std::string& id, const Value& list) {
        if (id.starts_with("ignore_")) return; // there for others to inherit from
        std::vector<TargetAttackRef> attacks;
        for (std::int32_t i = 0; i < list.as<ArrayRef>()->length(); ++i) {
            const Value& attack = list.array()->get(i);
            if (attack.isObject()) {
                inheritAttack(id, *attack.object(), *section.object());
                attacks.push_back(readRecord<TargetAttackDef>(id, *attack.object()));
            } else {
                Log::Error("Null data in " + id + ':' + std::to_string(i) + ". Are the array indices correct?");
            }
        }
        attackDefs.put(id, std::move(attacks));
    });
}

void ShooterDefs::_parseTargets(const ASObject& data) {
    targets.clear();
    if (data.get("targets").isObject()) inheritTargets(*data.get("targets").object());
    eachIn(data, "targets", "No shooter targets data!", [this](const std::string& id, const Value& target) {
        const auto def = readRecord<TargetDef>(id, *target.as<ObjectRef>());
        def->findAttacks(attackDefs);
        targets.put(id, def);
    });
}

void ShooterDefs::_parseActionIcons(const ASObject& data) {
    actionIconSequences.clear();
    eachIn(data, "actionIconSequences", nullptr, [this](const std::string& id, const Value& sequence) {
        actionIconSequences.put(id, readRecord<ActionIconSequenceDef>(id, *sequence.as<ObjectRef>()));
    });
    eachIn(data, "actionIcons", "No shooter action icon defs data!", [this](const std::string& id, const Value& icons) {
        const auto sequence = actionIconSequences[id];
        if (!sequence) return Log::Error("Action icon ID " + id + " does not match a sequence def");
        for (const Value& element : *icons.as<ArrayRef>()) {
            const auto icon = readRecord<ActionIconDef>(id, element.isObject() ? *element.object() : *ASObject::make());
            sequence->defs.push_back(icon);
            if (icon->groupName.empty()) continue;
            const std::string group = icon->groupName.str();
            std::vector<ActionIconRef> members = sequence->groups[group];
            members.push_back(icon);
            sequence->groups.put(group, std::move(members));
        }
    });
}

void ShooterDefs::_parseSyncedAnims(const ASObject& data) {
    targetSyncAnims.clear();
    eachIn(data, "syncedAnims", "No synced anim data!", [this](const std::string& pairID, const Value& units) {
        ASMap<std::string, SyncedPair> pairs;
        for (const auto& [unit, names] : *units.as<ObjectRef>()) {
            const ArrayRef list = names.as<ArrayRef>();
            if (list && list->length() == 2)
                pairs.put(std::string(unit), {list->get(0).ToString(), list->get(1).ToString()});
            else
                Log::Error("Target Sync Animation " + pairID + ' ' + std::string(unit) + " has an invalid sized array");
        }
        targetSyncAnims.put(pairID, std::move(pairs));
    });
}

// ---- looking up

const BulletDef* ShooterDefs::getBulletDef(const Text& id) const {
    if (id.isNull()) {
        Log::Error("Can't get a bullet with a null ID");
        return nullptr;
    }
    const auto bullet = bullets[id.view()];
    if (!bullet) Log::Error("No bullet with ID " + id.str());
    return bullet.get();
}

const ShooterDefs::SyncedPair* ShooterDefs::tryGetTargetSyncedAnimPair(std::string_view pairID,
                                                                       std::string_view unitID) const {
    const auto* pair = targetSyncAnims.find(pairID);
    return pair ? pair->find(unitID) : nullptr;
}

Tint ShooterDefs::getDebugColliderColor(std::string_view name) const {
    const auto collider = colliders[name];
    Tint tint = collider ? collider->color : Tint{1, 1, 1, 1};
    tint.a = 0.6f;
    return tint;
}

std::string ShooterDefs::getWeaponType(ShooterMissionDef::MissionCategory missionCategory) {
    switch (missionCategory) {
    case ShooterMissionDef::MissionCategory::Assault: return "assault";
    case ShooterMissionDef::MissionCategory::Rifle: return "sniper";
    default: return "";
    }
}

const UIAssetDef* ShooterDefs::getUIAsset(const Assets& assetDefs, std::int32_t index) {
    if (assetDefs.empty()) return nullptr;
    const auto last = static_cast<std::int32_t>(assetDefs.size()) - 1;
    if (index < 0 || index > last) Log::Error("UIAsset index " + std::to_string(index) + " is out of bounds");
    return &assetDefs[static_cast<std::size_t>(std::clamp(index, 0, last))];
}

} // namespace ZOL
