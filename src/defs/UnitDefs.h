// The tables from which unit variants are built: one control record per type, and the rows for evolutions, levels,
// rarities and components.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Reflected.h"
#include "defs/CostSet.h"
#include "defs/DataDefs.h"
#include "defs/TypeHandle.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

class CardDef;
class UnitClass;

// Values common to all units. Thresholds in cells, times in seconds.
class UnitCommon {
public:
    void setFromJSONObject(const ASObject& values);

    Fix64 flareGoalThresh, flareEndPause, patrolGoalThresh;
    Fix64 escortGoalThreshMin, escortGoalThresh;
    Fix64 escortGoalThreshRange; // between the two
    Fix64 escortGoalHorzScale;
    Fix64 knockBackMaxTime, knockBackDecel, knockBackEndSpeed, knockBackMinMass, knockBackMaxMass;
    Fix64 switchStructureTargetExt;
    Text defCritFX;
    float unitShearScale = 0, unitShearShrink = 0;
    Fix64 pathJitter; // a diameter
    bool pathStartCollisionCheck = false;
    Fix64 randPathCostScale, jumpLandPause, elevationAtkMult;
    std::int32_t maxAttackHeight = 0;
    Fix64 clearEffectTimeout;
    bool enableAlwaysShowHP = false;
    std::int32_t maxEvos = 0, maxRarity = 0; // most rows kept per unit: with 0 no variant can be built
    ObjectRef componentStatIcons = ASObject::make(), excludedStats = ASObject::make();
};

class UnitClassControlDef {
public:
    bool isCard = false;
    Text name;
    Text baseStatID, staticStatID, levelsID, raritiesID; // where its rows are
    std::int32_t summonEvolution = 0;                    // of a new card
    ArrayRef components = ASArray::make();               // never null: a card without any can't be promoted
    ArrayRef displayStats = ASArray::make(), displayComponentIcons = ASArray::make();

    REFLECTED(UnitClassControlDef);
};

class UnitClassEvolutionDef {
public:
    std::int32_t maxLevel = 0;
    ZOL::CostSet rankUpCost; // into this evolution; empty: none
    std::int64_t vehicleXP = 0;

    REFLECTED(UnitClassEvolutionDef);
};

// The stats of the following rows are changes: "percentage", "relative" and "absolute", each property → value.
class UnitClassLevelDef {
public:
    std::int32_t xp = 0;
    ObjectRef stats = ASObject::make();
    std::int64_t vehicleXP = 0;

    REFLECTED(UnitClassLevelDef);
};

class UnitClassRarityDef {
public:
    ObjectRef stats = ASObject::make();
    ZOL::CostSet promotionCost; // into this rarity; empty: none
    std::int64_t vehicleXP = 0;

    REFLECTED(UnitClassRarityDef);
};

class UnitClassComponentDef {
public:
    Text id;                // the component's name
    std::int32_t level = 0; // the row's place
    std::int32_t unlockLevel = 0, unlockRarity = 0;
    Text icon;
    std::int32_t rarity = 0;
    Text nameLocale, descLocale, statLocale, upgradeStatLocale, statValueLocale;
    ZOL::CostSet cost; // of upgrading to this level
    ObjectRef stats = ASObject::make();

    REFLECTED(UnitClassComponentDef);
};

class UnitDefs : public ICachedData {
public:
    enum class DefType : std::int32_t { CardDef = 0, UnitDef = 1 };
    template<class Row>
    using Table = ASMap<std::string, std::shared_ptr<const std::vector<Row>>>;

    // Before the data is read.
    void registerUnitType(const TypeHandle& type) { unitClassTypeMap.put(type.name, &type); }
    void registerModuleType(const TypeHandle& type) { _unitModuleMap.put(type.name, &type); }
    const TypeHandle* getUnitModuleType(std::string_view typeName) const;

    void setFromJSONObject(const ASObject& jsonObj);

    // Null when there is no such thing.
    const UnitClassControlDef* getUnitControlDef(std::string_view unitType) const;
    const ASObject* getUnitStaticDef(std::string_view unitType) const;
    const std::vector<UnitClassEvolutionDef>* getUnitEvolutions(std::string_view unitType) const;
    const std::vector<UnitClassLevelDef>* getUnitLevels(std::string_view unitType) const;
    const std::vector<UnitClassRarityDef>* getUnitRarities(std::string_view unitType) const;
    const std::vector<UnitClassComponentDef>* getUnitComponents(std::string_view componentName) const;
    const UnitClassEvolutionDef* getUnitEvolutionDef(std::string_view unitType, std::int32_t evolution) const;
    const UnitClassLevelDef* getUnitLevelDef(std::string_view unitType, std::int32_t level) const;
    const UnitClassRarityDef* getUnitRarityDef(std::string_view unitType, std::int32_t rarity) const;
    const UnitClassComponentDef* getUnitComponentDef(std::string_view componentName, std::int32_t level) const;
    const std::vector<std::string>& getCardTypes() const { return cardTypes; }
    // The part before the first "_"; null when there is none.
    static Text getUnitBaseType(std::string_view unitTypeLev);
    // Whose evolutions ask for this rank-up item.
    Text getBaseTypeFromDna(std::string_view dnaName) const;

    // ---- variants (UnitDefsVariants.cpp)
    // All properties of a variant, merged. Null, with the reason in the log, when it can't be built.
    ObjectRef buildUnitDef(const UnitClassIdentifier& id, bool& isCard) const;
    // A variant with a rubber-band modifier goes into the caches given: its stats hold for one battle only. They may
    // be null, then it is built anew.
    std::shared_ptr<const UnitClass> getUnitDef(const UnitClassIdentifier& id, DataSet& dataSet,
                                                UnitClassCache* rbandClassCache = nullptr,
                                                CardDefCache* rbandCardCache = nullptr) const;
    // Null too when the type is no card.
    std::shared_ptr<const CardDef> getCardDef(const UnitClassIdentifier& id, DataSet& dataSet) const;
    // The base variant of every type.
    std::vector<std::shared_ptr<const UnitClass>> getUnitClasses(DataSet& dataSet) const;

    std::int32_t calcUnitLevel(std::string_view type, std::int64_t xp, std::int32_t evo) const;
    // For the main structure, whose level follows from the player's vehicles; one below calcUnitLevel.
    std::int32_t getVehicleLevelFromXP(std::string_view baseType, std::int64_t xp) const;
    std::int32_t getOpponentEvolution(std::string_view baseType, std::int32_t opponentLevel) const;
    std::int32_t getOpponentRarity(std::string_view baseType, std::int32_t opRarity) const;

    std::unique_ptr<UnitCommon> unitCommon;
    ASMap<std::string, const TypeHandle*> unitClassTypeMap, _unitModuleMap;
    std::vector<std::string> cardTypes;
    ASMap<std::string, std::shared_ptr<const UnitClassControlDef>> controls;
    ASMap<std::string, ObjectRef> staticDefs;
    Table<UnitClassEvolutionDef> evolutionDefs;
    Table<ObjectRef> evolutions; // the full properties of each evolution
    Table<UnitClassLevelDef> levels;
    Table<UnitClassRarityDef> rarities;
    Table<UnitClassComponentDef> components; // by component name
    ASMap<std::string, Text> dnaNameToBaseType;

private:
    struct Built {
        std::shared_ptr<const UnitClass> unit;
        std::shared_ptr<const CardDef> card;
    };
    Built getDef(const UnitClassIdentifier& id, DefType defType, DataSet& dataSet, UnitClassCache* rbandClassCache,
                 CardDefCache* rbandCardCache) const;

    void readControls(const ASObject& control);
    void readEvolutions(const ASObject& units);
    template<class Row>
    static void readRows(const ASObject& section, std::int32_t most, Table<Row>& table);
    void readComponents(const ASObject& section);
};

} // namespace ZOLCore
