#include "shooter/defs/ShooterArmorDefs.h"

#include "shooter/defs/Sections.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(ShooterArmorDef, FIELD(name), FIELD(infoLocaleID), FIELD(slot), FIELD(baseStatsID), FIELD(icon),
         FIELD(roleIcon), FIELD(rewardIcon), FIELD(perkUpgradeSlotIDs), FIELD(perkUpgradeUnlockLevels),
         FIELD(bonusPerkSlotID), FIELD(levelPathID), FIELD(rarityID), FIELD(localeName), FIELD(iconPath),
         FIELD(defaultComponents));
DESCRIBE(ShooterArmorStatsDef, FIELD(hp), FIELD(power));
DESCRIBE(ShooterPerkDef, FIELD(weapons));
DESCRIBE(ShooterPerkSlotDef, FIELD(perkId), FIELD(weight), FIELD(isBonus));

ShooterArmorStatsDef::ShooterArmorStatsDef(std::string_view baseStatsID, ObjectRef stats)
    : id(Text(baseStatsID)), jsonObj(std::move(stats)) {
    Json::reflectJson(*jsonObj, *this);
}

void ShooterArmorDefs::initArmor(const ASObject& data) {
    readSection(data, "armorMaster", "No shooter armor data!", armorDefs);
    read(data, {"armorBaseStats", "No shooter armors base stats data!"},
         {"armorRarity", "No shooter armor rarity data!"}, {"armorLevels", "No shooter armor levels data!"},
         {"armorComponents", "No shooter armor component data!"});
    readSection(data, "armorPerks", "No shooter perks data!", perkDefs);
    perkSlotDefs.clear();
    eachIn(data, "armorPerkSlots", "No shooter perk slots data!", [this](const std::string& id, const Value& group) {
        if (!group.isArray()) return;
        std::vector<ShooterPerkSlotDef> slots;
        for (const Value& element : *group.array()) {
            ShooterPerkSlotDef& slot = slots.emplace_back();
            if (element.isObject()) Json::reflectJson(*element.object(), slot);
            slot.id = id;
            slot.perkDef = perkDefs[slot.perkId.view()];
            if (!slot.perkDef) Log::Error("could not find perk def " + slot.perkId.str());
        }
        perkSlotDefs.put(id, std::move(slots));
    });

    armorPartToArmorDef.clear();
    for (const auto& [id, armor] : armorDefs)
        for (const std::string& part : partsOf(armor->rows())) armorPartToArmorDef.put(part, armor);
}

const ShooterPerkSlotDef* ShooterArmorDefs::getPerkSlot(std::string_view slotId, std::string_view perkId) const {
    const auto* slots = getPerkSlots(slotId);
    if (!slots) return nullptr;
    const auto found = std::ranges::find_if(*slots, [&](const auto& slot) { return slot.perkId == perkId; });
    return found == slots->end() ? nullptr : &*found;
}

bool ShooterArmorDefs::isPerkUpgradeSlotUnlocked(std::string_view defID, const ShooterPerkSlotDef& slot,
                                                 std::int32_t level) const {
    const ArmorRef armor = getDef(defID);
    if (!armor) return false;
    const auto& slots = armor->perkUpgradeSlotIDs;
    const auto place = static_cast<std::size_t>(std::ranges::find(slots, slot.id.view()) - slots.begin());
    const auto& levels = armor->perkUpgradeUnlockLevels;
    return place < slots.size() && place < levels.size() && level >= levels[place];
}

ShooterArmorDefs::StatsRef ShooterArmorDefs::buildArmorDefs(const ShooterArmorDef& armor, std::int32_t level,
                                                            std::int32_t rarity, std::int32_t evoLvl,
                                                            const GearComponents* allCompData) const {
    if (!getBaseStatsDef(armor.baseStatsID, evoLvl)) {
        Log::Error("null base stats for " + armor.id.str() + ", evo lvl: " + std::to_string(evoLvl));
        return nullptr;
    }
    ObjectRef stats = buildStats(armor.rows(), level, rarity, evoLvl, allCompData);
    return stats ? std::make_shared<const ShooterArmorStatsDef>(armor.baseStatsID.view(), std::move(stats)) : nullptr;
}

void ShooterArmorDefs::addWeaponStats(const GearComponents& components, std::vector<const ASObject*>& worn) const {
    for (const auto& [id, owned] : components) {
        const GearComponentDef* row = getComponentDef(id, owned.lvl);
        const Value& stats = row && row->stats ? row->stats->get("weapon") : Value();
        if (stats.isObject()) worn.push_back(stats.object());
    }
}

} // namespace ZOL
