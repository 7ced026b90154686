#include "cards/gear/GadgetEquipDocument.h"

#include "cards/model/BattleCards.h"
#include "cards/model/CardStatManager.h"
#include "cards/model/Inventory.h"
#include "cards/model/ShooterUser.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "net/UserManager.h"
#include "ui/CardStatRows.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

namespace {

const char* const kPowerIcon = "UI/KestroComponents_shared.swf:IconPower_shared";

BattleCards& cards() { return *UserManager::user->battleCards; }

std::string withValue(const std::string& key, const std::string& value) {
    return LocaleManager::text(key, ASObject::make({{"val", value}}).get());
}

// 0.37 is shown as 40, 0.07 as 7.
double percentOf(double share) {
    const double percent = std::nearbyint(share * 100);
    if (percent == 0) return 0;
    const double scale = std::pow(10, std::floor(std::log10(std::abs(percent))));
    return std::nearbyint(percent / scale) * scale;
}

const ASObject* group(const ZOLCore::UnitClassComponentDef* row, std::string_view name) {
    if (!row || !row->stats) return nullptr;
    const Value& display = row->stats->get("display");
    if (!display.isObject()) return nullptr;
    const Value& values = display.object()->get(name);
    return values.isObject() ? values.object() : nullptr;
}

} // namespace

std::optional<GadgetEquipDocument::Part> GadgetEquipDocument::partOf(const CostSet* cost) {
    if (cost)
        for (const std::string_view name : cost->items->keys())
            if (Inventory::definitionOf(name)) return Part{std::string(name), cost->items->getLong(name, 0)};
    return {};
}

bool GadgetEquipDocument::hasPart(const CostSet* cost) {
    const auto part = partOf(cost);
    return !part || UserManager::user->inventory->getItemCount(part->item) >= part->count;
}

std::string GadgetEquipDocument::requires_(std::int32_t present, std::int32_t unlockLevel) {
    return LocaleManager::text(present < unlockLevel ? "gadget_equipt_info_requires_level_warn"
                                                     : "gadget_equipt_info_requires_level",
                               ASObject::make({{"lvl", unlockLevel}}).get());
}

// ---- a card's

std::shared_ptr<GadgetEquipDocumentUnit> GadgetEquipDocumentUnit::factory(ZOLCore::CardDefRef card,
                                                                          const std::string& component, Status status,
                                                                          std::string iconPath) {
    if (!DataDefs::data()->unitDefs->getUnitComponents(component)) {
        Log::Error("Card Info Screen could not find defs for component: " + component);
        return nullptr;
    }
    return std::make_shared<GadgetEquipDocumentUnit>(std::move(card), component, status, std::move(iconPath));
}

const ZOLCore::UnitClassComponentDef* GadgetEquipDocumentUnit::row(std::int32_t above) const {
    const auto own = cards().getUserCardData(_card->id.baseType);
    const std::int32_t level = own ? own->components[_component].level : 0;
    return DataDefs::data()->unitDefs->getUnitComponentDef(_component, level + above);
}

std::string GadgetEquipDocumentUnit::getName() const {
    const Row* shown = row(isEquipped ? 0 : 1);
    if (!shown) shown = row(0);
    return shown ? LocaleManager::text(shown->nameLocale.str()) : "";
}

std::vector<InfoStatData> GadgetEquipDocumentUnit::getStats(const Row& shown) const {
    const ArrayRef kinds = ASArray::make();
    for (const std::string_view kind : Strings::split(_card->classifyType.view(), ':')) kinds->push(kind);
    const auto excluded = CardStatManager::getExcludedStatsList(kinds.get());
    std::vector<InfoStatData> stats;
    for (const std::string name : {"absolute", "percentage", "relative"}) {
        const ASObject *now = group(row(0), name), *then = group(&shown, name);
        if (!then) continue;
        const bool isShare = name == "percentage";
        const auto read = [isShare](const ASObject& values, std::string_view stat) {
            const double value = values.getDouble(stat, 0);
            return isShare ? percentOf(value) : value;
        };
        for (const std::string_view stat : then->keys()) {
            if (std::ranges::find(excluded, stat) != excluded.end()) continue;
            const double next = read(*then, stat), present = now && now->hasOwnProperty(stat) ? read(*now, stat) : next;
            const std::string icon = CardStatManager::getComponentStatIconName(stat), key = "comp_stat_val_" + name;
            const char* form = name == "relative" ? "+#;-#;0" : "0.##";
            stats.push_back(
                {.state = next > present ? InfoStatData::State::STATCHANGE_DIFF : InfoStatData::State::STAT_BASE,
                 .iconPath = icon.empty() ? "" : "UI/ComponentsCombat_shared.swf:" + icon,
                 .text = LocaleManager::text("comp_stat_" + std::string(stat)),
                 .value = withValue(key, NumberText::format(present, form)),
                 .valueNew = withValue(key + "_diff", NumberText::format(next - present, form))});
        }
    }
    return stats;
}

GadgetEquipDocument::InfoData GadgetEquipDocumentUnit::getInfoData() const {
    const Row *next = row(1), *shown = isEquipped ? row(0) : next;
    InfoData info;
    if (!shown) return info;
    const std::int32_t level = CardStatManager::getCardLevel(*_card);
    info.requiresText = requires_(level + 1, shown->unlockLevel + 1);
    info.rarity = shown->rarity;
    info.stats = getStats(*shown);
    info.canEquip = !isEquipped && next && cards().validComponentEquip(_card->id.baseType, level, *next) &&
                    cards().validComponent(_card->id.baseType, level, *row(0)) && hasPart(&next->cost);
    return info;
}

std::optional<GadgetEquipDocument::Part> GadgetEquipDocumentUnit::getPart() const {
    const Row* next = row(1);
    return isEquipped || !next ? std::nullopt : partOf(&next->cost);
}

PromisePtr GadgetEquipDocumentUnit::equip() {
    const Row* present = row(0);
    return present ? cards().upgradeComponent(_card->id.baseType.str(), *present) : Deferred::create()->reject();
}

// ---- a weapon's or a piece of armor's

const GearComponentDef* GadgetEquipDocumentGear::row(std::int32_t above) const {
    const GearComponentData* own = _piece->getComponent(_component);
    return own && _piece->hasDef() ? _piece->rules().getComponentDef(own->id, own->lvl + above) : nullptr;
}

std::string GadgetEquipDocumentGear::getName() const {
    const GearComponentDef* present = row(0);
    if (!present) return "";
    return LocaleManager::text(
        "gadget_equipt_info_title",
        ASObject::make({{"name", LocaleManager::text(present->nameLocale.str())}, {"lvl", present->level + 1}}).get());
}

ObjectRef GadgetEquipDocumentGear::numbers() const {
    const auto* weapon = dynamic_cast<const WeaponData*>(_piece.get());
    const auto* armor = dynamic_cast<const ArmorData*>(_piece.get());
    const ObjectRef numbers = ASObject::make();
    const GearBaseStatsDef* base = _piece->getBaseStatsDef();
    if (weapon && weapon->statsDef) numbers->put("curWeapon", weapon->statsDef->weaponObj);
    if (armor && armor->curStatsDef) numbers->put("curArmor", armor->curStatsDef->jsonObj);
    if (base) numbers->put(weapon ? "baseWeapon" : "baseArmor", base->jsonObj);
    if (row(0)) numbers->put("component", row(0)->stats);
    if (row(1)) numbers->put("nextComponent", row(1)->stats);
    return numbers;
}

GadgetEquipDocument::InfoData GadgetEquipDocumentGear::getInfoData() const {
    const GearComponentDef *present = row(0), *next = row(1), *shown = isEquipped ? present : next;
    InfoData info;
    if (!shown) return info;
    info.requiresText = requires_(_piece->getCurLevel() + 1, shown->unlockLevel);
    info.rarity = shown->rarity;
    if (present) {
        const ObjectRef context = numbers();
        const auto text = [&](const std::string& key) { return LocaleManager::text(key, context.get()); };
        const auto state = isEquipped ? InfoStatData::State::STAT_BASE : InfoStatData::State::STAT_DIFF;
        info.stats.push_back(
            {.state = state,
             .iconPath = present->statIcon.empty() ? "" : "UI/ComponentsShooter_shared.swf:" + present->statIcon.str(),
             .text = text(present->statLocale.str()),
             .value = text(present->statValueLocale.str()),
             .valueNew = isEquipped ? "" : text(present->upgradeStatLocale.str())});
        if (const PowerDef* power = _piece->power())
            info.stats.push_back({.iconPath = kPowerIcon,
                                  .text = text("component_stat_power_atk"),
                                  .value = std::to_string(power->atk)});
    }
    using Purchase = CostSet::PurchaseType;
    info.canEquip = !isEquipped && ShooterUser::canShowComponentUpgradeIcon(*_piece, _component, Purchase::Normal) &&
                    hasPart(shown->getCostSet(Purchase::Normal));
    return info;
}

std::optional<GadgetEquipDocument::Part> GadgetEquipDocumentGear::getPart() const {
    const GearComponentDef* next = row(1);
    return isEquipped || !next ? std::nullopt : partOf(next->getCostSet(CostSet::PurchaseType::Normal));
}

PromisePtr GadgetEquipDocumentGear::equip() {
    const GearComponentDef* next = row(1);
    if (!next) return Deferred::create()->reject();
    ShooterUser& shooter = *UserManager::shUser();
    if (const auto weapon = std::dynamic_pointer_cast<WeaponData>(_piece))
        return shooter.upgradeWeaponComponent(weapon, *next, CostSet::PurchaseType::Normal);
    return shooter.upgradeArmorComponent(std::dynamic_pointer_cast<ArmorData>(_piece), *next,
                                         CostSet::PurchaseType::Normal);
}

} // namespace ZOL
