// What the player holds and plays: a unit variant as a card.
#pragma once

#include "defs/UnitClass.h"

namespace ZOLCore {

class CardDef {
public:
    void parseDef(const UnitClassIdentifier& id, const ASObject& props, const UnitClass& unitClass);

    // The card's main unit, at the card's own evolution, level, rarity and components.
    UnitClassIdentifier getSpawnUnitId() const;
    const std::string& getSpawnUnitBaseName() const { return units.at(0); }

    UnitClassIdentifier id;
    Text tutorialDef, testTutorialDef;
    std::vector<std::string> units; // the base types that the card spawns, the main unit first,
    std::vector<std::int32_t> cnt;  // and how many of each
    Fix64 cost;                     // battle energy, a whole number
    Fix64 rating, ratingLevelMutli, ratingEvoMulti, ratingRarityMulti, ratingRarityBoost, ratingPerComponent;
    Text faction, roleIcon;
    ObjectRef classifyTypeValues;
    Text classifyType; // the same values joined by colons
    std::int32_t classifyFlags = 0;
    Text interstitualLocaleId, interstitialRoleLocaleId, descLocaleId;
    Text evoStatName, evoStatDesc, evoStatIcon;
    Text icon, rewardIcon;
    bool hideCard = false;
    std::int32_t reactivateFlags = 0;
    Text reactivateCardID; // the card that this one turns into once placed
    std::int32_t reactivateCharges = 0;
    Fix64 reactivateFirstDelay, reactivateDelay;
    bool isReactivateParent = false;
    std::vector<std::string> infoFields; // the stats that its page shows
    // The 3D preview.
    Vec3 ui3dviewCameraPos, ui3dviewCameraRot;
    float ui3dviewFOV = 0;
    Text ui3dviewSceneKitpart, ui3dviewSceneLight, ui3dviewAltModel, ui3dviewTapFX;
    EffectRef ui3dviewExtFX;
};

using CardDefRef = std::shared_ptr<const CardDef>;

} // namespace ZOLCore
