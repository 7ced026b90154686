// The shooter's armor. It adds health, and its components may do something for every weapon while it is worn.
#pragma once

#include "defs/SharedDefs.h"
#include "shooter/defs/GearDefs.h"
#include "shooter/defs/ShooterWeaponsStatsDef.h"

namespace ZOL {

class ShooterArmorDef {
public:
    GearRows rows() const { return {baseStatsID.view(), rarityID.view(), levelPathID.view(), defaultComponents}; }

    Text id;
    Text name, infoLocaleID; // keys of texts
    Text slot;               // one piece is worn in each
    Text baseStatsID, levelPathID, rarityID;
    Text icon, roleIcon, rewardIcon;
    std::vector<std::string> perkUpgradeSlotIDs;
    std::vector<std::int32_t> perkUpgradeUnlockLevels; // of the same slots
    Text bonusPerkSlotID;
    Text localeName, iconPath;
    std::vector<std::string> defaultComponents;

    REFLECTED(ShooterArmorDef);
};

class ShooterArmorStatsDef {
public:
    ShooterArmorStatsDef(std::string_view id, ObjectRef stats);

    Text id;
    ObjectRef jsonObj; // the numbers, from which texts are filled
    SFix hp;
    PowerDef power;

    REFLECTED(ShooterArmorStatsDef);
};

class ShooterPerkDef {
public:
    Text id;
    ObjectRef weapons;

    REFLECTED(ShooterPerkDef);
};

class ShooterPerkSlotDef {
public:
    Text id; // of its group
    Text perkId;
    std::shared_ptr<const ShooterPerkDef> perkDef;
    float weight = 0;
    bool isBonus = false;

    REFLECTED(ShooterPerkSlotDef);
};

class ShooterArmorDefs : public GearDefs, public SharedDefs<ShooterArmorDefs> {
public:
    using ArmorRef = std::shared_ptr<const ShooterArmorDef>;
    using StatsRef = std::shared_ptr<const ShooterArmorStatsDef>;

    ShooterArmorDefs() : GearDefs("armor", false) {}

    void initArmor(const ASObject& armorsObj);

    // Null where there is no such thing.
    ArmorRef getDef(std::string_view id) const { return armorDefs[id]; }
    ArmorRef getArmorDefByPartID(std::string_view partID) const { return armorPartToArmorDef[partID]; }
    const std::vector<ShooterPerkSlotDef>* getPerkSlots(std::string_view id) const { return perkSlotDefs.find(id); }
    const ShooterPerkSlotDef* getPerkSlot(std::string_view slotId, std::string_view perkId) const;
    bool isPerkUpgradeSlotUnlocked(std::string_view defID, const ShooterPerkSlotDef& slot, std::int32_t level) const;

    // Of all evolutions up to this one.
    std::optional<CostSet> costOf(std::string_view id, std::int64_t evolution) const {
        const ArmorRef armor = getDef(id);
        return armor ? std::optional(costUpTo(armor->rows(), evolution)) : std::nullopt;
    }

    // Null, with the reason in the log, when they can't be built.
    StatsRef buildArmorDefs(const ShooterArmorDef& armor, std::int32_t level, std::int32_t rarity, std::int32_t evoLvl,
                            const GearComponents* allCompData) const;
    StatsRef buildArmorDef(const ShooterArmorDef& armor) const { return buildArmorDefs(armor, 0, 0, 0, nullptr); }
    // What these components do for every weapon.
    void addWeaponStats(const GearComponents& components, std::vector<const ASObject*>& worn) const;

    ASMap<std::string, ArmorRef> armorDefs;
    ASMap<std::string, std::shared_ptr<const ShooterPerkDef>> perkDefs;
    ASMap<std::string, std::vector<ShooterPerkSlotDef>> perkSlotDefs;
    ASMap<std::string, ArmorRef> armorPartToArmorDef; // whose evolutions cost the item
};

} // namespace ZOL
