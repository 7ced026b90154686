// All that city.jsn says, for the client: the rules (CityTables) and the looks (CityLook).
#pragma once

#include "city/defs/CityLook.h"
#include "city/defs/CityTables.h"
#include "client/VexoSingleton.h"

namespace ZOL {

class Villager;

class CityDefs : public ClientCore::VexoSingleton<CityDefs>, public CityTables, public CityLook {
public:
    static constexpr std::int32_t kMapType_Standard = 0, kMapType_Default = 0;
    static constexpr const char *kEmojiResourceName = "CitySim/FX/FX_CS_Emoji_",
                                *kBuildingMaterialPrefix = "CitySim/Units/Materials/", *kPropPrefix = "CitySim/Props/";
    static constexpr bool startingTutorial = true, startingTutorialButton = false, startingResourceBars = false;

    // Unit kinds that can't be used end the game in progress.
    void setFromJSONObject(const ASObject& data);

    std::int64_t getHealDuration(const Villager& villager) const; // s
    CostSet getHealCost(const Villager& villager) const;
    static std::int64_t getTrainDuration(const Villager& villager, const CityUnitDef& unitType); // s
};

inline const CityDefs& cityDefs() { return *CityDefs::instance(); }

} // namespace ZOL
