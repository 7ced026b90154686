// The shooter's definitions: its values, campaign, weapons, targets and what happens to them. Client and server read
// the same. Missions have files of their own, see ShooterMissionDefs.
#pragma once

#include "defs/BattleCampaignDef.h"
#include "defs/SharedDefs.h"
#include "shooter/defs/ActionIconDef.h"
#include "shooter/defs/BulletDef.h"
#include "shooter/defs/ShooterCampaignDef.h"
#include "shooter/defs/ShooterMissionDef.h"
#include "shooter/defs/ShooterValues.h"
#include "shooter/defs/TargetDef.h"
#include "shooter/defs/WeaponDefs.h"

namespace ZOL {

// How hard a mission is for a player whose weapon has this share of the power that it expects.
class ShooterPowerScale {
public:
    SFix powerPercentage, enemyHealthMod, enemyDamageMod, friendHealthMod;

    REFLECTED(ShooterPowerScale);
};

// The texts of an objective, and of how far it is done.
class ObjectiveLocaleSet {
public:
    Text id;
    std::int32_t typeIdx = 0; // a ShooterMissionType
    std::vector<std::string> localeStep;

    REFLECTED(ObjectiveLocaleSet);
};
class ObjectiveProgressLocaleSet {
public:
    Text id;
    std::vector<std::string> locale;

    REFLECTED(ObjectiveProgressLocaleSet);
};

class ShooterDefs : public ShooterValues, public WeaponDefs, public SharedDefs<ShooterDefs> {
public:
    void setFromJSONObject(const ASObject& jsonObj); // all but the weapons, which initWeapons reads

    // Null, with a line in the log.
    const BulletDef* getBulletDef(const Text& id) const;
    // Two who share a motion: what this one plays, and what the other.
    struct SyncedPair {
        std::string thisAnim, otherAnim;
    };
    const SyncedPair* tryGetTargetSyncedAnimPair(std::string_view pairID, std::string_view unitID) const;
    Tint getDebugColliderColor(std::string_view name) const;
    static std::string getWeaponType(ShooterMissionDef::MissionCategory missionCategory);
    // The nearest one beyond the list's ends, with a line in the log; null for an empty list.
    static const UIAssetDef* getUIAsset(const Assets& assetDefs, std::int32_t index);

    template<class Record>
    using Table = ASMap<std::string, std::shared_ptr<const Record>>;
    Table<BulletDef> bullets;
    ASMap<std::string, ASMap<std::string, SFix>> damageModifiers; // damage type → collider → factor
    Table<ShooterColliderDef> colliders;
    Table<ShooterCampaignDef> campaignMissions;
    std::vector<ZOLCore::MissionMapInfo> battleTracksMap; // the maps of the campaign, in the data's order
    ASMap<std::string, std::vector<TargetAttackRef>> attackDefs;
    Table<TargetDef> targets;
    Table<ShooterModelDef> modelDefs;
    Table<ShooterAnimSoundDef> targetAnimDefs;
    ASMap<std::string, std::shared_ptr<ActionIconSequenceDef>> actionIconSequences;
    std::vector<ObjectiveLocaleSet> objLocales;
    ASMap<std::string, ObjectiveProgressLocaleSet> objProgressLocales;
    ASMap<std::string, ASMap<std::string, SyncedPair>> targetSyncAnims;
    Table<ShooterMapDef> mapDefs;
    std::vector<ShooterPowerScale> powerScale;
    std::vector<std::shared_ptr<const KillFeedMedalDef>> killFeedMedalDefs;
    ObjectRef missions; // what the data say beside the missions' files

private:
    void _parseCampaigns(const ASObject& data);
    void _parseTargets(const ASObject& data);
    void _parseAttackDefs(const ASObject& data);
    void _parseActionIcons(const ASObject& data);
    void _parseSyncedAnims(const ASObject& data);
};

} // namespace ZOL
