/*
 * Builds mission and objective definitions from JSON data and writes them back as objects. Fields
 * that need no thought are filled by reflection from the tables below; the constructor and
 * readMore then handle what depends on other fields, on older or alternative keys, or on
 * ShooterDefs. Keys at the top of the mission are applied after its "obj" record, so they win over
 * the same keys in there. ShooterDefs should be filled before missions are read, because default
 * delays and the names of targets are copied from it at that time. Reading also reserves ids in
 * ShooterID::Factory.
 */
#include "shooter/defs/ShooterMissionDef.h"

#include "core/EnumTable.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/Reader.h"
#include "shooter/defs/Sections.h"
#include "shooter/defs/ShooterDefs.h"

#include <cmath>
#include <numbers>

namespace ZOL {

// Serialize writes these three enums as numbers, so a new order of the constants would change the
// meaning of missions already saved.
DESCRIBE_ENUM(ShooterMissionDef::ReserveType, NAME(None), NAME(Ammo), NAME(Clip));
DESCRIBE_ENUM(ShooterMissionDef::MissionCategory, NAME(Unknown), NAME(Rifle), NAME(Assault));
DESCRIBE_ENUM(ShooterMissionDef::ShooterHordeThreatLevel, NAME(None), NAME(Low), NAME(Medium), NAME(High),
              NAME(OhBoyYourInForItNow));

DESCRIBE(ShooterMapDef, FIELD(asset), FIELD(giInfo));
// The short keys, such as "aX" and "DSTime", are spelled out again in Serialize, and both places
// must agree. The alert pair, the custom delay, the fix targets and the unique targets are missing
// here because readMore reads them under conditions of its own.
DESCRIBE(ShooterObjectiveDef, FIELD(type), FIELD(kills), FIELD(showEnemyLocator), FIELD(score), FIELD(missionTime),
         FIELD(rescues), FIELD(escapes), FIELD(numFixes), FIELD(customConditions),
         FIELD(deactivateSpawnersTime, Key("DSTime")), FIELD(maxAliveEnemies), FIELD(enableDelay),
         FIELD(enableCustomDelay), FIELD(enableCamRotation), FIELD(enableRestrictions), FIELD(lookDir),
         FIELD(angleX, Key("aX")), FIELD(sizeX, Key("sX")), FIELD(angleY, Key("aY")), FIELD(sizeY, Key("sY")));
// The start position, "obj" and the stars aren't listed, since the constructor reads them once
// these fields are known.
DESCRIBE(ShooterMissionDef, FIELD(debugTutorialID, Key("tutorialID")), FIELD(debug), FIELD(map), FIELD(graph),
         FIELD(weapon), FIELD(weaponType), FIELD(enableLeadIn), FIELD(playerHeight), FIELD(canAttackPlayer),
         FIELD(reccomendedDamage), FIELD(requiredDamage), FIELD(enemyHealthMult), FIELD(enemyDamageMult),
         FIELD(friendHealthMult), FIELD(displayLevel), FIELD(hordeThreatLevel), FIELD(hordeEnabled), FIELD(hordeMeter),
         FIELD(hordeSize), FIELD(rules), FIELD(gravity), FIELD(bulletGravity), FIELD(reserveType), FIELD(reserveAmmo),
         FIELD(isWaveMission), FIELD(keepPrevWavesActive), FIELD(maxHordeAliveEnemies), FIELD(category), FIELD(region),
         FIELD(musicOverrideEv), FIELD(isStarMission));

namespace {

constexpr std::size_t kNamedTargets = 3; // that the objective's texts can name

Value numbers(const Vec3& v) { return ASArray::make({v.x, v.y, v.z}); }

// Data that aren't an object still give a record, with a null id and no names, so the list keeps
// its length and the order of its entries.
ShooterUniqueTargetDef readUniqueTarget(const Value& data) {
    ShooterUniqueTargetDef unique;
    if (!data.isObject()) {
        Log::Error("Invalid UniqueTargetDef deserialise data");
        return unique;
    }
    const ZOLCore::Reader read(*data.object());
    // Deserialize also raises the id count, so the number stays reserved until the target itself
    // is registered.
    unique.logicID = ShooterID::Factory::Deserialize(read.get("id"));
    unique.targetID = read.text("type");
    unique.locName = read.text("localeName");
    const auto defs = ShooterDefs::instance();
    // With no target table there is nothing to check the type against or to take a name from, so
    // what was read is returned as it is.
    if (defs->targets.empty() || unique.targetID.isNull()) return unique;
    const auto target = defs->targets[unique.targetID.view()];
    // An unknown type is only logged and the record is kept. For a known one, the name from the
    // mission's data goes first, and the target's own "localeName" fills in when there is none.
    if (!target)
        Log::Error("invalid target of type " + unique.targetID.str());
    else if (unique.locName.isNull() && target->param && target->param->get("localeName").isText())
        unique.locName = Text(target->param->get("localeName").text());
    return unique;
}

// Runs first on the objective's data and then on the mission's. A full pair in the mission
// therefore replaces the objective's, while a missing key leaves both earlier values as they were.
void readAlert(const ZOLCore::Reader& read, ShooterObjectiveDef& objective) {
    if (!read.has("enableAlert") || !read.has("alertTime")) return; // one alone says nothing
    objective.enableAlert = read.flag("enableAlert");
    objective.alertTime = SFix::Parse(read.get("alertTime"));
}

} // namespace

// ---- the objective

void ShooterObjectiveDef::readMore(const ZOLCore::Reader& read) {
    // The list and the single "fixTargetId" add up: [4, 5] and 6 give 4, 5, 6. Duplicates are not
    // removed.
    fixTargetIDs = ShooterID::Factory::DeserializeAll(read.get("fixTargetIDs"));
    if (read.has("fixTargetId")) fixTargetIDs.push_back(ShooterID::Factory::Deserialize(read.get("fixTargetId")));
    if (const Value& unique = read.get("uniqueTargets"); unique.isArray())
        for (const Value& target : *unique.array()) uniqueTargets.push_back(readUniqueTarget(target));
    readAlert(read, *this);
    // Needs enableDelay and enableCustomDelay to be filled already. An own delay counts only when
    // both are on and the key is there; otherwise the common default is copied in, so users of the
    // field needn't look at the flags to find the length.
    const bool isOwn = enableDelay && enableCustomDelay && read.has("customTimeDelay");
    customTimeDelay =
        isOwn ? read.real("customTimeDelay") : static_cast<float>(ShooterDefs::instance()->defaultWaveTimeDelay);
}

ObjectRef ShooterObjectiveDef::Serialize() const {
    ArrayRef fixes = ASArray::make();
    for (const ShooterID id : fixTargetIDs) fixes->push(id.Serialize());
    ObjectRef out = ASObject::make({{"type", type},
                                    {"kills", kills},
                                    {"showEnemyLocator", showEnemyLocator},
                                    {"score", static_cast<float>(score)},
                                    {"missionTime", static_cast<float>(missionTime)},
                                    {"rescues", rescues},
                                    {"escapes", escapes},
                                    {"fixTargetIDs", fixes},
                                    {"numFixes", numFixes}});
    // Left out when empty; readMore takes a missing list as no targets.
    if (!uniqueTargets.empty()) {
        ArrayRef unique = ASArray::make();
        for (const ShooterUniqueTargetDef& target : uniqueTargets)
            unique->push(ASObject::make(
                {{"id", target.logicID.idVal}, {"type", target.targetID}, {"localeName", target.locName}}));
        out->put("uniqueTargets", unique);
    }
    for (const auto& [key, value] :
         std::initializer_list<std::pair<const char*, Value>>{{"lookDir", numbers(lookDir)},
                                                              {"aX", angleX},
                                                              {"sX", sizeX},
                                                              {"aY", angleY},
                                                              {"sY", sizeY},
                                                              {"enableAlert", enableAlert ? 1 : 0},
                                                              {"alertTime", static_cast<float>(alertTime)},
                                                              {"DSTime", static_cast<float>(deactivateSpawnersTime)},
                                                              {"maxAliveEnemies", maxAliveEnemies},
                                                              {"enableDelay", enableDelay},
                                                              {"enableCustomDelay", enableCustomDelay},
                                                              {"enableCamRotation", enableCamRotation},
                                                              {"enableRestrictions", enableRestrictions}})
        out->put(key, value);
    // Without enableCustomDelay the field holds the common default after reading. Leaving it out
    // keeps that default from being saved as if it were the mission's own.
    if (enableCustomDelay) out->put("customTimeDelay", customTimeDelay);
    return out;
}

// Numbers go in as text, ready to be put into the objective's texts. The time loses its fraction.
ObjectRef ShooterObjectiveDef::getObjectiveContext(FunctionRef<std::string(const std::string&)> localise) const {
    const auto text = [](std::int32_t number) { return std::to_string(number); };
    ObjectRef context = ASObject::make({{"kills", text(kills)},
                                        {"rescues", text(rescues)},
                                        {"escapes", text(escapes)},
                                        {"fixes", text(numFixes)},
                                        {"time", text(static_cast<std::int32_t>(missionTime))}});
    // Gives "name0" to "name2" at most. With five targets the last two get no key, and with one
    // target "name1" and "name2" are absent.
    for (std::size_t i = 0; i < uniqueTargets.size() && i < kNamedTargets; ++i)
        context->put("name" + std::to_string(i), localise(uniqueTargets[i].locName.str()));
    return context;
}

bool ShooterObjectiveDef::isWithinView(const Vec3& startPos, const Vec3& targetPos) const {
    if (isSightBlocked(startPos, targetPos)) return false;
    const float x = targetPos.x - startPos.x, y = targetPos.y - startPos.y, z = targetPos.z - startPos.z;
    // The remainder brings the difference into −180 to 180, so a window may lie across the turn:
    // heading 170 with centre −170 differs by 340, which becomes −20 and is inside a size of 50.
    // The size is the full width, so half of it counts to each side, edges included.
    const auto isInside = [](float radians, float centre, float size) {
        const float off = std::remainder(radians * 180 / std::numbers::pi_v<float> - centre, 360.0f);
        return std::abs(off) <= size / 2;
    };
    // Heading 0 is along +z and grows towards +x, so an offset of (1, 0, 1) has heading 45. The
    // minus makes upward angles negative: a target as high above the start as it is far away is at
    // −45, and angleY has to be given in that sense.
    return isInside(-std::atan2(y, std::hypot(x, z)), angleY, sizeY) && isInside(std::atan2(x, z), angleX, sizeX);
}

// ---- the mission

ShooterMissionDef::ShooterMissionDef(std::string missionID, const ASObject& data) : id(std::move(missionID)) {
    // Must come first: playerHeight and isStarMission are used further down, and the factors are
    // corrected after they are read.
    Json::reflectJson(data, *this);
    const ZOLCore::Reader read(data);
    // Enemies are never made weaker than normal: 0.5 becomes 1, 1.5 stays. friendHealthMult is
    // left alone because 0 has a meaning there.
    for (SFix* factor : {&enemyHealthMult, &enemyDamageMult}) *factor = std::max(*factor, SFix::One);

    const auto place = [&](const char* key) { return Vec3::newFromFloatASArray(read.get(key).array()); };
    // "feetPos" wins over "pos", which is the place of the eyes: at height 1.6 with a playerHeight
    // of 1.5, the feet are at 0.1. Serialize writes "feetPos", so a saved mission isn't lowered a
    // second time.
    if (read.has("feetPos")) {
        feetPos = place("feetPos");
    } else if (read.has("pos")) {
        feetPos = place("pos");
        feetPos.y -= playerHeight;
    } else {
        // The mission is still built, with feetPos at its default value.
        Log::Error("no valid starting pos was found");
    }

    const ObjectRef objective = read.object("obj");
    // Serialize and the lines below use objDef without a check, so a mission without an objective
    // must not come into being.
    if (!objective) throw KeyNotFoundError("a mission has no objective");
    objDef = readRecord<ShooterObjectiveDef>("", *objective);
    // Has to follow readRecord, which makes a new objective: 5 in "obj" and 8 in the mission give
    // 8.
    if (read.has("maxAliveEnemies")) objDef->maxAliveEnemies = read.whole("maxAliveEnemies");
    readAlert(read, *objDef);

    // Keys count from 1 and the array from 0, so "star1" goes to the first place. Other missions
    // skip the loop, and a star that isn't an object stays null.
    for (std::size_t i = 0; isStarMission && i < objectiveStars.size(); ++i)
        if (const Value& star = read.get("star" + std::to_string(i + 1)); star.isObject())
            objectiveStars[i] = star.as<ObjectRef>();
}

ObjectRef ShooterMissionDef::Serialize() const {
    ObjectRef out = ASObject::make({{"id", id},
                                    {"tutorialID", debugTutorialID},
                                    {"enableLeadIn", enableLeadIn},
                                    {"debug", debug ? 1 : 0},
                                    {"map", map},
                                    {"graph", graph},
                                    {"weapon", weapon},
                                    {"weaponType", weaponType},
                                    {"feetPos", numbers(feetPos)},
                                    {"reccomendedDamage", static_cast<float>(reccomendedDamage)},
                                    {"requiredDamage", static_cast<float>(requiredDamage)},
                                    {"enemyHealthMult", static_cast<float>(enemyHealthMult)},
                                    {"enemyDamageMult", static_cast<float>(enemyDamageMult)},
                                    {"hordeThreatLevel", static_cast<std::int32_t>(hordeThreatLevel)},
                                    {"obj", objDef->Serialize()},
                                    {"rules", rules},
                                    {"reserveType", static_cast<std::int32_t>(reserveType)},
                                    {"reserveAmmo", reserveAmmo},
                                    {"maxHordeAliveEnemies", maxHordeAliveEnemies},
                                    {"isWaveMission", isWaveMission ? 1 : 0},
                                    {"keepPrevWavesActive", keepPrevWavesActive},
                                    {"playerHeight", playerHeight},
                                    {"canAttackPlayer", canAttackPlayer}});
    // Without the horde its meter and size are dropped too, and reading the result gives their
    // defaults.
    if (hordeEnabled) {
        out->put("hordeEnabled", 1);
        out->put("hordeMeter", static_cast<float>(hordeMeter));
        out->put("hordeSize", hordeSize);
    }
    // A missing key means the usual gravity, which is not the same as a vector of zeros, so
    // nothing is written when none is set.
    if (gravity) out->put("gravity", numbers(*gravity));
    if (bulletGravity) out->put("bulletGravity", numbers(*bulletGravity));
    return out;
}

// Adds its keys to the object it is given and returns that same object; SerializeDebug uses this
// to put them on top of Serialize's result. With null it starts a new one.
ObjectRef ShooterMissionDef::SerializeReadOnly(ObjectRef out) const {
    if (!out) out = ASObject::make();
    out->put("region", region);
    out->put("category", static_cast<std::int32_t>(category));
    out->put("isStarMission", isStarMission);
    for (std::size_t i = 0; i < objectiveStars.size(); ++i) out->put("star" + std::to_string(i + 1), objectiveStars[i]);
    out->put("musicOverrideEv", musicOverrideEv);
    return out;
}

std::shared_ptr<ShooterMissionDef> ShooterMissionDef::DeSerialize(std::string_view json) {
    try {
        const ObjectRef data = Json::decode(json).as<ObjectRef>();
        if (!data) throw FormatError("there is no mission");
        // The id comes from the data themselves, where Serialize puts it, while ShooterMissionDefs
        // passes the id it was asked for.
        return std::make_shared<ShooterMissionDef>(data->get("id").ToString(), *data);
    } catch (const Error& error) {
        Log::Error("Parse Exception: " + std::string(error.what()));
        return nullptr;
    }
}

} // namespace ZOL
