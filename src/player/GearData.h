// The weapons and the armor that a player owns.
#pragma once

#include "core/Reflected.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"
#include "shooter/defs/WeaponStatistics.h"

#include <memory>
#include <string>
#include <string_view>

namespace ZOL {

// What both have in common: the progress that has been made with the piece, and what follows from it. Until postInit,
// and for definitions that are gone, there are no components and no numbers.
class GearData : public GearProgress {
public:
    virtual ~GearData() = default;
    GearData(const GearData&) = delete;

    void postInit();      // once the definitions are there
    void onDataChanged(); // its numbers and the player's score anew
    virtual void rebuildDefs() = 0;

    void addXP(std::int32_t amount);
    void evolve();
    void promote();
    // Level of the component + 1. False when there is no such component.
    bool raiseComponent(std::string_view component);

    const GearDefs& rules() const; // as they were when it was made
    GearRows rows() const;         // needs a definition
    bool hasDef() const { return isInit && rules_; }
    std::int32_t getCurLevel() const { return hasDef() ? rules().findLevel(rows(), evoLvl, xp) : 0; }
    std::int32_t getCurLevelClamped() const { return hasDef() ? rules().findClampedLevel(rows(), evoLvl, xp) : -1; }
    std::int32_t getMaxLevel() const { return hasDef() ? rules().getMaxLevel(rows(), evoLvl) : 0; }
    const GearComponentData* getComponent(std::string_view component) const { return comp.find(component); }
    const GearBaseStatsDef* getBaseStatsDef() const {
        return hasDef() ? rules().getBaseStatsDef(rows().baseStatsID, evoLvl) : nullptr;
    }
    virtual const PowerDef* power() const = 0; // null without numbers

    const std::string id; // of the server's record; empty for one that is only shown
    Text defID;
    bool isInit = false;
    const ObjectRef data; // what it was made from

protected:
    GearData(std::string id, ObjectRef data, const char* kind);
    // Finds the definition; null, with an error in the log, when there is none.
    struct Definition {
        std::shared_ptr<const GearDefs> rules;
        GearRows rows;
    };
    virtual Definition findDef() = 0;

private:
    std::shared_ptr<const GearDefs> rules_;
    GearRows rows_;
};

class WeaponData : public GearData {
public:
    static constexpr const char* kKind = "weapon"; // the key under which records name the definition

    WeaponData(std::string id, ObjectRef data);
    // A new record, and one to be shown.
    static ObjectRef MakeClientData(std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                    std::int32_t rarity);
    static std::shared_ptr<WeaponData> makeWeaponData(const ShooterWeaponsDef& def);

    void rebuildDefs() override;
    void tryRebuildDefs(); // if what the player wears for it has changed
    const PowerDef* power() const override { return statsDef ? &statsDef->power : nullptr; }

    std::shared_ptr<const ShooterWeaponsDef> def;
    std::shared_ptr<const ShooterWeaponsStatsDef> statsDef;
    WeaponStatistics stats;

private:
    Definition findDef() override;
    std::vector<const ASObject*> worn_; // what the numbers were built with
};

class ArmorData : public GearData {
public:
    static constexpr const char* kKind = "armor";

    ArmorData(std::string id, ObjectRef data) : GearData(std::move(id), std::move(data), kKind) {}
    static ObjectRef MakeClientData(std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                    std::int32_t rarity);
    static std::shared_ptr<ArmorData> makeWeaponData(const ShooterArmorDef& def);

    void rebuildDefs() override; // and all weapons, for which it may do something
    const PowerDef* power() const override { return curStatsDef ? &curStatsDef->power : nullptr; }

    std::shared_ptr<const ShooterArmorDef> def;
    const GearLevelDef* curLevelDef = nullptr;
    std::shared_ptr<const ShooterArmorStatsDef> curStatsDef;

private:
    Definition findDef() override;
};

} // namespace ZOL
