// One shooter mission: where it is played, what is to be done there, and the objects of its level. The same definition
// serves all who play it until the game data are read again.
#pragma once

#include "core/FunctionRef.h"
#include "core/Joint.h"
#include "core/SFix.h"
#include "core/Vec3.h"
#include "defs/BattleEnv.h"
#include "shooter/defs/ShooterID.h"
#include "shooter/defs/ShooterMissionType.h"

#include <array>
#include <optional>

namespace ZOLCore {
class Reader;
}

namespace ZOL {

class ShooterMapDef {
public:
    Text asset; // the level's model
    std::optional<ZOLCore::GIInfo> giInfo;

    REFLECTED(ShooterMapDef);
};

// Somebody who is meant himself, not his kind.
class ShooterUniqueTargetDef {
public:
    ShooterID logicID;
    Text targetID, locName;
};

class ShooterObjectiveDef {
public:
    // Whether something stands between two places. Filled by the layer that has the colliders.
    inline static Joint<bool(Vec3 from, Vec3 to)> isSightBlocked{"ShooterObjectiveDef::isSightBlocked"};

    void readMore(const ZOLCore::Reader& read);
    ObjectRef Serialize() const;

    // For its texts; `localise` gives the names of unique targets.
    ObjectRef getObjectiveContext(FunctionRef<std::string(const std::string& textKey)> localise) const;
    bool isInstantlyAlerted() const { return enableAlert && alertTime == SFix::Zero; }
    bool isWithinView(const Vec3& startPos, const Vec3& targetPos) const; // inside the window, and nothing between

    std::int32_t type = 0; // a ShooterMissionType
    std::int32_t kills = 0, rescues = 0;
    std::int32_t escapes = 0; // that lose it
    bool showEnemyLocator = true;
    SFix score, missionTime;
    std::vector<ShooterID> fixTargetIDs;
    std::int32_t numFixes = 1;
    ObjectRef customConditions;
    std::vector<ShooterUniqueTargetDef> uniqueTargets;
    SFix deactivateSpawnersTime; // 0: never
    bool enableAlert = true;
    SFix alertTime;
    std::int32_t maxAliveEnemies = -1; // below 1: no limit

    // Between waves: a pause, and a view to begin with.
    bool enableDelay = true, enableCustomDelay = false;
    float customTimeDelay = 0;
    bool enableCamRotation = true, enableRestrictions = false;
    Vec3 lookDir;                                       // degrees
    float angleX = 0, sizeX = 0, angleY = 0, sizeY = 0; // the window of the view: about the vertical, and up and down

    REFLECTED(ShooterObjectiveDef);
};

class ShooterMissionDef {
public:
    enum class ReserveType : std::int32_t { None, Ammo, Clip };
    enum class MissionCategory : std::int32_t { Unknown, Rifle, Assault };
    enum class ShooterHordeThreatLevel : std::int32_t { None, Low, Medium, High, OhBoyYourInForItNow };

    // An error when the data have no "obj".
    ShooterMissionDef(std::string id, const ASObject& data);

    // What a tool may save and read again.
    ObjectRef Serialize() const;
    ObjectRef SerializeReadOnly(ObjectRef obj = {}) const;
    ObjectRef SerializeDebug() const { return SerializeReadOnly(Serialize()); }
    static std::shared_ptr<ShooterMissionDef> DeSerialize(std::string_view json); // null when it can't be read

    std::string id;
    Text debugTutorialID;
    bool debug = false;
    Text map, graph;         // of ShooterDefs::mapDefs, and the file of where one may walk
    Text weapon, weaponType; // for a player without one, and the range where the campaign names none
    bool enableLeadIn = false;
    float playerHeight = 1.5f; // of the eyes above the feet
    bool canAttackPlayer = true, canTargetPlayer = false;
    Vec3 feetPos;
    SFix reccomendedDamage, requiredDamage;
    SFix enemyHealthMult = SFix::One, enemyDamageMult = SFix::One;
    SFix friendHealthMult; // 0: as the enemies'
    std::int32_t displayLevel = 0;
    ShooterHordeThreatLevel hordeThreatLevel = ShooterHordeThreatLevel::None;
    bool hordeEnabled = false;
    SFix hordeMeter;
    std::int32_t hordeSize = 0;
    std::shared_ptr<ShooterObjectiveDef> objDef;
    ObjectRef rules;                            // the objects of the level
    std::optional<Vec3> gravity, bulletGravity; // none: as everywhere
    ReserveType reserveType = ReserveType::Ammo;
    std::int32_t reserveAmmo = -1; // −1: without end
    bool isWaveMission = false, keepPrevWavesActive = false;
    std::int32_t maxHordeAliveEnemies = -1; // −1: the common limit
    MissionCategory category = MissionCategory::Unknown;
    std::int32_t region = -1;
    Text musicOverrideEv, missionWinSfx, missionLostSfx;
    bool isStarMission = false;
    std::array<ObjectRef, 3> objectiveStars; // conditions; null: none

    REFLECTED(ShooterMissionDef);
};
const QuenCore::EnumTable& enumOf(ShooterMissionDef::ReserveType);
const QuenCore::EnumTable& enumOf(ShooterMissionDef::MissionCategory);
const QuenCore::EnumTable& enumOf(ShooterMissionDef::ShooterHordeThreatLevel);

} // namespace ZOL
