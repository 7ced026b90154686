/*
 * Fills a card from the properties of its unit variant and works out which unit it spawns. Most
 * fields are copied by key; the joined classification text, the reactivation switch and the
 * preview defaults are derived. The classification flags are taken from the unit class passed in,
 * so that class must have its flags set before the card is parsed.
 */
#include "defs/CardDef.h"

#include "defs/Reader.h"

namespace ZOLCore {

void CardDef::parseDef(const UnitClassIdentifier& identifier, const ASObject& props, const UnitClass& unitClass) {
    const Reader read(props);
    const auto vector = [&](const char* key) { return Vec3::newFromFloatASArray(read.get(key).array()); };
    id = identifier;
    tutorialDef = read.text("tutorialDef");
    testTutorialDef = read.text("tutorialDefTest");
    units = read.texts("troops");
    cnt = read.wholes("tcnt");
    cost = read.wholeFixed("deployCost");
    rating = read.fixed("rating");
    ratingLevelMutli = read.fixed("ratingLevelMulti");
    ratingEvoMulti = read.fixed("ratingEvoMulti");
    ratingRarityMulti = read.fixed("ratingRarityMulti");
    ratingRarityBoost = read.fixed("ratingRarityBoost");
    ratingPerComponent = read.fixed("ratingPerComponent");
    faction = read.text("faction");
    roleIcon = read.text("roleIcon");

    classifyTypeValues = read.object("classifyTypeD");
    // The size check protects the cut below: substr(1) throws on an empty string. The words "tank"
    // and "ground" are first joined as ":tank:ground", then lose the leading colon.
    if (classifyTypeValues && classifyTypeValues->size() > 0) {
        std::string joined;
        for (const auto& [key, word] : *classifyTypeValues) joined.append(":").append(word.text());
        classifyType = Text(joined.substr(1));
    }
    classifyFlags = unitClass.classifyFlags;

    interstitualLocaleId = read.text("interstitialLocaleId");
    interstitialRoleLocaleId = read.text("interstitialRoleLocaleId");
    descLocaleId = read.text("descLocaleId");
    evoStatName = read.text("evoStatName");
    evoStatDesc = read.text("evoStatDesc");
    evoStatIcon = read.text("evoStatIcon");
    icon = read.text("cardIcon");
    rewardIcon = read.text("rewardIcon");
    hideCard = read.flag("hideCard");

    reactivateFlags = 0;
    reactivateCardID = read.text("reactivateCardID");
    reactivateCharges = read.whole("reactivateCharges");
    reactivateFirstDelay = read.fixed("reactivateFirstDelay");
    reactivateDelay = read.fixed("reactivateDelay");
    // Needs both a follow-up card and at least one charge; a card id with 0 charges does not
    // count.
    isReactivateParent = !reactivateCardID.isNull() && reactivateCharges > 0;

    // The standard six stats stand in only when the key is absent; a list in the data replaces
    // them entirely.
    infoFields = read.has("infoFields")
                     ? read.texts("infoFields")
                     : std::vector<std::string>{"unit_stat_health", "unit_stat_damage", "unit_stat_targets",
                                                "unit_stat_range",  "unit_stat_speed",  "unit_stat_deploy_time"};
    ui3dviewCameraPos = vector("ui3dviewCameraPos");
    ui3dviewCameraRot = vector("ui3dviewCameraRot");
    // An absent key gives 60, not the 0 that the field starts with.
    ui3dviewFOV = read.has("ui3dviewFOV") ? read.real("ui3dviewFOV") : 60.0f;
    ui3dviewSceneKitpart = read.text("ui3dviewSceneKitpart");
    ui3dviewSceneLight = read.text("ui3dviewSceneLight");
    ui3dviewAltModel = read.text("ui3dviewAltModel");
    ui3dviewTapFX = read.text("ui3dviewTapFX");
    ui3dviewExtFX = read.effect("ui3dviewExtFX");
}

// Only the base name changes; the rest of the identifier is the card's own. A card without units
// makes the name lookup throw std::out_of_range.
UnitClassIdentifier CardDef::getSpawnUnitId() const {
    return UnitClassIdentifier(Text(getSpawnUnitBaseName()), id.evolution, id.level, id.rarity, id.components);
}

} // namespace ZOLCore
