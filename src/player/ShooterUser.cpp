#include "player/ShooterUser.h"

#include "core/Log.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterMissionDefs.h"

#include <algorithm>

namespace ZOL {

namespace {

constexpr std::size_t kFusionItemsLookedAt = 3;

bool hasItems(const ASObject& items) { return UserManager::user->hasEnoughItems(items); }

template<class Piece, class Test>
std::vector<std::shared_ptr<Piece>> select(const ASMap<std::string, std::shared_ptr<Piece>>& pieces, const Test& test) {
    std::vector<std::shared_ptr<Piece>> selected;
    for (const auto& [id, piece] : pieces)
        if (test(*piece)) selected.push_back(piece);
    return selected;
}

template<class Piece, class Test>
std::shared_ptr<Piece> first(const ASMap<std::string, std::shared_ptr<Piece>>& pieces, const Test& test) {
    for (const auto& [id, piece] : pieces)
        if (test(*piece)) return piece;
    return nullptr;
}

} // namespace

// ---- the record

void ShooterUser::initData(const ASObject& obj) {
    const auto eachRecord = [&](const char* section, const auto& use) {
        const Value& records = obj.get(section);
        if (!records.isObject()) return;
        for (const auto& [key, value] : *records.object()) use(std::string(key), value);
    };
    eachRecord("shooter", [this](const std::string& id, const Value& value) {
        if (!value.isObject()) return;
        const ObjectRef record = value.as<ObjectRef>();
        if (record->hasOwnProperty(WeaponData::kKind))
            weapons.put(id, std::make_shared<WeaponData>(id, record));
        else if (record->hasOwnProperty(ArmorData::kKind))
            armor.put(id, std::make_shared<ArmorData>(id, record));
    });
    eachRecord("shootMission", [this](const std::string& id, const Value& record) {
        if (record.isObject()) missionsData.put(id, std::make_shared<UserMissionData>(id, *record.object()));
    });
    eachRecord("shootEquips", [this](const std::string& key, const Value& id) {
        if (id.isText()) activeShooterEquips.put(key, std::string(id.text()));
    });
    if (const Value& trial = obj.get("trial"); trial.isObject())
        trialData = {trial.object()->getLong("end_time_seconds", 0), trial.object()->get("campaign").ToString()};
}

void ShooterUser::postInit() {
    // What is worn counts for weapons.
    for (const auto& [id, piece] : armor) piece->postInit();
    for (const auto& [id, weapon] : weapons) weapon->postInit();
    UserManager::user->setShooterMetaScore(calculateMetaScore());
}

std::int64_t ShooterUser::calculateMetaScore() const {
    std::int64_t score = 0;
    const auto add = [&](const auto& pieces) {
        for (const auto& [id, piece] : pieces)
            if (const PowerDef* power = piece->power()) score += power->atk;
    };
    add(weapons);
    add(armor);
    return score;
}

void ShooterUser::tryRebuildAllWeapons() {
    for (const auto& [id, weapon] : weapons) weapon->tryRebuildDefs();
}

// ---- what he has

template<class Piece>
std::shared_ptr<Piece> ShooterUser::find(const ASMap<std::string, std::shared_ptr<Piece>>& pieces,
                                         std::string_view defID) const {
    const auto isOfIt = [&](const Piece& piece) { return piece.defID == defID; };
    const auto worn = first(pieces, [&](const Piece& piece) { return isOfIt(piece) && isWorn(piece.id); });
    return worn ? worn : first(pieces, isOfIt);
}
ShooterUser::WeaponRef ShooterUser::findWeapon(std::string_view defID) const { return find(weapons, defID); }
ShooterUser::ArmorRef ShooterUser::findArmor(std::string_view defID) const { return find(armor, defID); }
std::vector<ShooterUser::WeaponRef> ShooterUser::getWeaponsByType(std::string_view type) const {
    return select(weapons, [&](const WeaponData& weapon) { return weapon.def && weapon.def->type == type; });
}
std::vector<ShooterUser::WeaponRef> ShooterUser::getWeaponsByUIInventoryFilter(std::string_view filter) const {
    return select(weapons,
                  [&](const WeaponData& weapon) { return weapon.def && weapon.def->uiInventoryFilter == filter; });
}
std::vector<ShooterUser::ArmorRef> ShooterUser::getAllArmorBySlot(std::string_view slotType) const {
    return select(armor, [&](const ArmorData& piece) { return piece.def && piece.def->slot == slotType; });
}

// ---- what he wears

Text ShooterUser::getActiveShooterEquips(std::string_view key) const {
    const std::string* id = activeShooterEquips.find(key);
    return id ? Text(*id) : Text();
}
bool ShooterUser::isWorn(std::string_view id) const {
    return std::ranges::any_of(activeShooterEquips, [id](const auto& worn) { return worn.value == id; });
}

namespace {

// The types of weapons that fit the slot; null, with an error in the log, for an unknown range.
const std::vector<std::string>* typesOf(const ShooterDefs& defs, const Text& rangeType, std::size_t slotIndex) {
    if (rangeType.isNull()) {
        Log::Error("Attempted to find a weapon for a null range");
        return nullptr;
    }
    const auto* slots = defs.rangeDefinitions.find(rangeType.view());
    if (!slots) Log::Error("Invalid range type defined: " + rangeType.str());
    return slots && slotIndex < slots->size() ? &(*slots)[slotIndex] : nullptr;
}

} // namespace

ShooterUser::WeaponRef ShooterUser::getWeaponDataForRange(const Text& rangeType, std::size_t slotIndex) const {
    const auto defs = ShooterDefs::instance();
    if (const auto* types = typesOf(*defs, rangeType, slotIndex))
        for (const std::string& type : *types)
            if (const WeaponRef weapon = getWeaponData(activeShooterEquips[type])) return weapon;
    return nullptr;
}

std::vector<ShooterUser::WeaponRef> ShooterUser::getAllWeaponDataForRange(const Text& rangeType,
                                                                          std::size_t slotIndex) const {
    const auto defs = ShooterDefs::instance();
    const auto* types = typesOf(*defs, rangeType, slotIndex);
    if (!types) return {};
    return select(weapons, [&](const WeaponData& weapon) {
        return weapon.def && std::ranges::find(*types, weapon.def->type.view()) != types->end();
    });
}

ShooterUser::ArmorRef ShooterUser::getEquippedArmorBySlot(std::string_view slotType) const {
    return getArmorData(activeShooterEquips[slotType]);
}

std::vector<ShooterUser::ArmorRef> ShooterUser::getAllEquippedArmor() const {
    std::vector<ArmorRef> worn;
    for (const std::string& slot : ShooterDefs::instance()->armorSlots)
        if (const ArmorRef piece = getEquippedArmorBySlot(slot)) worn.push_back(piece);
    return worn;
}

std::vector<const ASObject*> ShooterUser::wornStats() const {
    std::vector<const ASObject*> stats;
    const auto defs = ShooterArmorDefs::instance();
    for (const ArmorRef& piece : getAllEquippedArmor()) defs->addWeaponStats(piece->comp, stats);
    return stats;
}

bool ShooterUser::canEquipArmor(const ArmorData* piece) const {
    return piece && piece->def && piece->curStatsDef && getArmorData(piece->id) &&
           activeShooterEquips[piece->def->slot.view()] != piece->id;
}

// ---- power gates

SHPowerGateInfo ShooterUser::getPowerGateInfo(const ShooterCampaignDef& campaign) const {
    SHPowerGateInfo info{.targetCampaignDef = &campaign, .state = PowerGateState::Pass};
    if (campaign.type == ShooterCampaignDef::MapMissionType::ROTATING_TRIAL) return info;
    info.weaponData = getWeaponDataForRange(campaign.rangeType, 0);
    if (info.weaponData && info.weaponData->power()) info.currentPower = info.weaponData->power()->atk;
    if (info.currentPower < campaign.powergateHard)
        info.state = PowerGateState::InsufficientAttackPower;
    else if (info.currentPower < campaign.powergateSoft)
        info.state = PowerGateState::LowAttackPower;
    return info;
}

bool ShooterUser::getAnyWeaponPassPowergate(const ShooterCampaignDef* campaign) const {
    if (!campaign) return false;
    if (campaign->type == ShooterCampaignDef::MapMissionType::ROTATING_TRIAL) return true;
    std::int64_t best = 0;
    const std::vector<WeaponRef> suitable = getAllWeaponDataForRange(campaign->rangeType, 0);
    for (const WeaponRef& weapon : suitable)
        if (weapon->power()) best = std::max(best, weapon->power()->atk);
    const auto passes = [best](std::int32_t gate) { return gate > 0 && best >= gate; };
    return !suitable.empty() && (passes(campaign->powergateHard) || passes(campaign->powergateSoft));
}

bool ShooterUser::isRegionUnlocked(std::int32_t region) const {
    const auto defs = ShooterDefs::instance();
    for (const auto& mission : ShooterMissionDefs::instance().getRegionMissions(region)) {
        if (!mission) continue; // it can't be read
        const auto campaign = defs->campaignMissions[mission->id];
        if (!campaign) Log::Error("NO CAMPAIGN DEF FOR " + mission->id);
        if (!campaign || campaign->isUnlocked(missionsData)) return true;
    }
    return false;
}

// ---- the next steps

bool ShooterUser::canEvolve(const GearData& piece) {
    return piece.hasDef() && piece.rules().getBaseStatsDef(piece.rows().baseStatsID, piece.evoLvl + 1);
}
bool ShooterUser::canEvolveIgnoringCurrencySetCost(const GearData& piece) {
    if (!canEvolve(piece)) return false;
    const auto& cost = piece.rules().getBaseStatsDef(piece.rows().baseStatsID, piece.evoLvl + 1)->cost;
    return cost && cost->items->size() > 0 && hasItems(*cost->items);
}
bool ShooterUser::canUpgradeComponent(const GearData& piece, std::string_view component) {
    const GearComponentData* owned = piece.getComponent(component);
    const GearComponentDef* next =
        owned && piece.hasDef() ? piece.rules().getComponentDef(component, owned->lvl + 1) : nullptr;
    return next && piece.getCurLevelClamped() + 1 >= next->unlockLevel;
}
bool ShooterUser::canUpgradeWeapon(const WeaponData* weapon) {
    return weapon && weapon->def && std::ranges::any_of(weapon->def->components, [&](const std::string& component) {
               return canUpgradeComponent(*weapon, component);
           });
}
bool ShooterUser::canPromote(const GearData& piece) {
    return piece.hasDef() && piece.rules().canPromote(piece.rows(), piece);
}
bool ShooterUser::hasComponentReady(const GearData& piece) {
    return piece.hasDef() && piece.rules().hasComponentReady(piece.rows(), piece, hasItems);
}
bool ShooterUser::canShowComponentUpgradeIcon(const GearData& piece, std::string_view component,
                                              PurchaseType purchaseType) {
    return piece.hasDef() &&
           piece.rules().canShowComponentUpgradeIcon(piece.rows(), piece, component, purchaseType, hasItems);
}
bool ShooterUser::canShowUpgradeIcon(const GearData& piece) {
    return piece.hasDef() && piece.rules().canShowUpgradeIcon(piece.rows(), piece, hasItems);
}
bool ShooterUser::canShowEvolveIcon(const GearData& piece) {
    return piece.hasDef() && piece.rules().canShowEvolveIcon(piece.rows(), piece, hasItems);
}
bool ShooterUser::canShowAddXPIcon(const GearData& piece) {
    if (!piece.hasDef() || !piece.rules().canGainXP(piece.rows(), piece)) return false;
    const auto& items = ShooterDefs::instance()->xpFusion.xpFusionItems;
    const auto end = items.begin() + static_cast<std::ptrdiff_t>(std::min(items.size(), kFusionItemsLookedAt));
    return std::any_of(items.begin(), end, [](const std::string& item) {
        return UserManager::user->inventory && UserManager::user->inventory->canRemoveItem(item, 1);
    });
}

ShooterUser::WeaponRef ShooterUser::canEvolveAnyWeapon() const {
    return first(weapons, canEvolveIgnoringCurrencySetCost);
}
ShooterUser::ArmorRef ShooterUser::canEvolveAnyArmor() const { return first(armor, canEvolveIgnoringCurrencySetCost); }
bool ShooterUser::canUpgradeAnyWeapon() const {
    return first(weapons, [](const WeaponData& weapon) { return canUpgradeWeapon(&weapon); }) != nullptr;
}

} // namespace ZOL
