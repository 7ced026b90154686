#include "cards/gear/GadgetEquipDocument.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "core/WhileAlive.h"
#include "platform/movie/MovieLibrary.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "ui/CardStatRows.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

namespace {

constexpr const char *kGlobal = "UI/ComponentsGlobal.swf", *kCombat = "UI/ComponentsCombat_shared.swf",
                     *kShooter = "UI/ComponentsShooter_shared.swf";
constexpr const char* kPowerIcon = "UI/KestroComponents_shared.swf:IconPower_shared";

std::string withValue(const std::string& key, const std::string& value) {
    return LocaleManager::text(key, {{"val", value}});
}

std::string symbolIn(const char* file, const std::string& symbol) {
    return symbol.empty() ? "" : std::string(file) + ':' + symbol;
}

// By how much the numbers of one record lie above those of another.
ObjectRef gainOf(const ASObject* from, const ASObject* to, Value (*write)(double gain)) {
    const ObjectRef gain = ASObject::make();
    if (!to) return gain;
    for (const auto& [name, value] : *to) {
        const Value before = from ? from->get(name) : Value();
        if (value.isObject())
            gain->put(name, gainOf(before.isObject() ? before.object() : nullptr, value.object(), write));
        else if (value.isNumber())
            gain->put(name, write(to->getDouble(name, 0) - (from ? from->getDouble(name, 0) : 0)));
    }
    return gain;
}

} // namespace

// ---- in common

void GadgetEquipDocumentBase::onConstruction() {
    for (const char* file : {kGlobal, kCombat, kShooter}) movie::MovieLibrary::shared().load(file);
}
void GadgetEquipDocumentBase::onDestroy() {
    for (const char* file : {kGlobal, kCombat, kShooter}) movie::MovieLibrary::shared().unload(file);
}

void GadgetEquipDocumentBase::setMainHudTop(BaseScreen& screen) {
    MainHudTopWrapper::show(screen, _flavour == Flavour::SHOOTER ? HubLoop::Shooter : HubLoop::CombatArmy);
}

// The first item that there is decides.
bool GadgetEquipDocumentBase::hasPart() const {
    const CostSet* cost = _state == State::GATHER ? nextCost() : nullptr;
    if (!cost) return false;
    for (const auto& [name, count] : *cost->items)
        if (const auto item = Inventory::definitionOf(name))
            return UserManager::user->inventory->getItemCount(item) >= cost->items->getLong(name, 0);
    return false;
}

std::unique_ptr<GadgetEquipDocument::PartsNeededData> GadgetEquipDocumentBase::getPanelData() const {
    return _state == State::GATHER ? nextPart() : nullptr;
}

std::unique_ptr<GadgetEquipDocument::CollectData> GadgetEquipDocumentBase::getNextSources() const {
    const auto part = nextPart();
    return part ? std::move(part->collectData) : nullptr;
}

std::unique_ptr<GadgetEquipDocument::PartsNeededData> GadgetEquipDocumentBase::nextPart() const {
    const CostSet* cost = nextCost();
    if (!cost) return nullptr;
    for (const auto& [name, count] : *cost->items)
        if (auto data = GadgetEquipHelper::getPanelData(_flavour, std::string(name), cost->items->getLong(name, 0)))
            return data;
    return nullptr;
}

std::string GadgetEquipDocumentBase::requiresLevel(bool isReached, std::int32_t level) {
    return LocaleManager::text(
        isReached ? "gadget_equipt_info_requires_level" : "gadget_equipt_info_requires_level_warn", {{"lvl", level}});
}

void GadgetEquipDocumentBase::onInfoButton(GadgetEquipScreen& screen, bool enabled) {
    if (!enabled) {
        const auto info = hasPart() ? getInfoData() : std::nullopt;
        UIUtil::InfoPanel(&screen, LocaleManager::text("requirements"),
                          info ? info->requiresText : LocaleManager::text("requirements_part"));
        return;
    }
    if (const PromisePtr change = equip()) change->done(whileAlive(&screen, [&screen] { screen.destroyScreen(); }));
}

PromisePtr GadgetEquipDocumentBase::onPartNeededButton(const std::string& itemID) {
    return UserManager::instance()->purchaseItem(itemID, 1, _flavour == Flavour::SHOOTER ? "sh" : "ca");
}

void GadgetEquipDocumentBase::onCollectMissionButton(GadgetEquipScreen& screen, bool enabled,
                                                     const std::string& campaignID, CollectSubDataType type) {
    if (enabled && type == CollectSubDataType::MISSION) ItemSources::openMission(screen, _flavour, campaignID);
}

// ---- a card's

std::shared_ptr<GadgetEquipDocumentUnit> GadgetEquipDocumentUnit::factory(ZOLCore::CardDefRef cardDef,
                                                                          const std::string& componentName,
                                                                          Status gearSlotState,
                                                                          const std::string& iconPath) {
    if (DataDefs::data()->unitDefs->getUnitComponents(componentName))
        return std::make_shared<GadgetEquipDocumentUnit>(std::move(cardDef), componentName, gearSlotState, iconPath);
    Log::Error("Card Info Screen could not find defs for component: " + componentName);
    return nullptr;
}

const ZOLCore::UnitClassComponentDef* GadgetEquipDocumentUnit::row(std::int32_t above) const {
    const auto own = UserManager::cards().getUserCardData(_cardDef->id.baseType);
    const std::int32_t level = own ? own->components[_componentName].level : 0;
    return DataDefs::data()->unitDefs->getUnitComponentDef(_componentName, level + above);
}

const CostSet* GadgetEquipDocumentUnit::nextCost() const {
    return _nextComponentDef() ? &_nextComponentDef()->cost : nullptr;
}

std::string GadgetEquipDocumentUnit::getName() const {
    return _currentComponentDef() ? LocaleManager::text(_currentComponentDef()->nameLocale.str()) : "";
}

double GadgetEquipDocumentUnit::roundToSignificantDigits(double d, int digits) {
    if (d == 0) return 0;
    const double scale = std::pow(10, std::floor(std::log10(std::abs(d))) + 1), ones = std::pow(10, digits);
    return scale * (std::nearbyint(d / scale * ones) / ones);
}

std::vector<InfoStatData> GadgetEquipDocumentUnit::getStats(const Row& shown) const {
    const auto groupOf = [](const Row* row, std::string_view name) -> const ASObject* {
        const Value display = row && row->stats ? row->stats->get("display") : Value();
        return display.isObject() ? display.object()->get(name).object() : nullptr;
    };
    const ArrayRef kinds = ASArray::make();
    for (const std::string_view kind : Strings::split(_cardDef->classifyType.view(), ':')) kinds->push(kind);
    const auto excluded = CardStatManager::getExcludedStatsList(kinds.get());
    std::vector<InfoStatData> stats;
    for (const std::string name : {"absolute", "percentage", "relative"}) {
        const ASObject *now = groupOf(_currentComponentDef(), name), *then = groupOf(&shown, name);
        if (!then) continue;
        const auto read = [&name](const ASObject& values, std::string_view stat) {
            const double value = values.getDouble(stat, 0);
            return name == "percentage" ? roundToSignificantDigits(std::nearbyint(value * 100), 1) : value;
        };
        const std::string text = "comp_stat_val_" + name;
        const char* form = name == "relative" ? "+#;-#;0" : "0.##";
        for (const std::string_view stat : then->keys()) {
            if (std::ranges::find(excluded, stat) != excluded.end()) continue;
            const double next = read(*then, stat), present = now && now->hasOwnProperty(stat) ? read(*now, stat) : next;
            stats.push_back(
                {.state = next > present ? InfoStatData::State::STATCHANGE_DIFF : InfoStatData::State::STAT_BASE,
                 .iconPath = symbolIn(kCombat, CardStatManager::getComponentStatIconName(stat)),
                 .text = LocaleManager::text("comp_stat_" + std::string(stat)),
                 .value = withValue(text, Culture::localized(NumberText::format(present, form))),
                 .valueNew = withValue(text + "_diff", Culture::localized(NumberText::format(next - present, form)))});
        }
    }
    return stats;
}

GadgetEquipDocument::InfoData GadgetEquipDocumentUnit::describe(const Row& shown) const {
    return {.iconPath = _iconPath,
            .requiresText =
                requiresLevel(CardStatManager::getCardLevel(*_cardDef) >= shown.unlockLevel, shown.unlockLevel + 1),
            .rarity = shown.rarity,
            .stats = getStats(shown),
            .state = _state};
}

std::optional<GadgetEquipDocument::InfoData> GadgetEquipDocumentUnit::getInfoData() const {
    const Row *next = _nextComponentDef(), *shown = _state == State::EQUIPPED ? _currentComponentDef() : next;
    InfoData info = shown ? describe(*shown) : InfoData{.iconPath = _iconPath, .state = _state};
    const std::int32_t level = CardStatManager::getCardLevel(*_cardDef);
    info.equipButtonEnable =
        next && UserManager::cards().validComponentEquip(_cardDef->id.baseType, level, *next) && hasPart();
    info.price = next ? next->cost.cur.caSoftC().val : 0;
    info.canPay = !next || UserManager::user->canAffordCostSet(next->cost, false);
    info.currency = Button::Currency::CA;
    return info;
}

std::optional<GadgetEquipDocument::InfoData> GadgetEquipDocumentUnit::getNextData() const {
    const Row* next = _nextComponentDef();
    return next ? std::optional(describe(*next)) : std::nullopt;
}

PromisePtr GadgetEquipDocumentUnit::equip() {
    const Row* current = _currentComponentDef();
    return current && _nextComponentDef() ? UserManager::cards().upgradeComponent(_cardDef->id.baseType.str(), *current)
                                          : nullptr;
}

// ---- a weapon's or a piece of armor's

const GearComponentDef* GadgetEquipDocumentGear::row(std::int32_t above) const {
    const GearComponentData* own = piece().getComponent(_componentID);
    return own && piece().hasDef() ? piece().rules().getComponentDef(own->id, own->lvl + above) : nullptr;
}

const CostSet* GadgetEquipDocumentGear::nextCost() const {
    return _nextComponentDef() ? _nextComponentDef()->getCostSet(CostSet::PurchaseType::Normal) : nullptr;
}

std::string GadgetEquipDocumentGear::getName() const {
    const GearComponentDef* present = row(0);
    if (!present) return "";
    return LocaleManager::text("gadget_equipt_info_title",
                               {{"name", LocaleManager::text(present->nameLocale.str())}, {"lvl", present->level + 1}});
}

ObjectRef GadgetEquipDocumentGear::nextNumbers() const {
    GearComponents components = piece().comp;
    components.find(_componentID)->lvl++;
    return piece().rules().buildStats(piece().rows(), piece().getCurLevelClamped(), piece().rarity, piece().evoLvl,
                                      &components, wornStats());
}

ObjectRef GadgetEquipDocumentGear::numbers(bool isNext) const {
    const ObjectRef numbers = ASObject::make();
    const auto add = [&numbers](const char* name, const ObjectRef& values) {
        if (values) numbers->put(name, values);
    };
    const ObjectRef present = presentNumbers();
    add(_names.current, present);
    add("component", row(0)->stats);
    if (!isNext) return numbers;
    const GearBaseStatsDef* base = piece().getBaseStatsDef();
    add(_names.base, base ? base->jsonObj : nullptr);
    add("nextComponent", _nextComponentDef()->stats);
    add("gain", gainOf(present.get(), nextNumbers().get(), [](double gain) {
            const char* form = std::abs(gain) < 1 ? "+0.##;-0.##;0" : "+0.#;-0.#"; // as fine as the page's numbers
            return Value(Culture::localized(NumberText::format(gain, form)));
        }));
    // Shares, which their texts turn into percentages.
    add("componentGain",
        gainOf(row(0)->stats.get(), _nextComponentDef()->stats.get(), [](double gain) { return Value(gain); }));
    return numbers;
}

std::optional<GadgetEquipDocument::InfoData> GadgetEquipDocumentGear::getInfoData() const {
    const bool isEquipped = _state == State::EQUIPPED;
    const GearComponentDef* shown = isEquipped ? row(0) : _nextComponentDef();
    if (!shown) return InfoData{.iconPath = _iconPath, .state = _state};
    InfoData info = describe(*shown, !isEquipped);
    info.equipButtonEnable =
        hasPart() && ShooterUser::canShowComponentUpgradeIcon(piece(), _componentID, CostSet::PurchaseType::Normal);
    info.price = nextCost() ? nextCost()->cur.sSoftC().val : 0;
    info.canPay = !nextCost() || UserManager::user->canAffordCostSet(*nextCost(), false);
    info.currency = Button::Currency::SH;
    return info;
}

std::optional<GadgetEquipDocument::InfoData> GadgetEquipDocumentGear::getNextData() const {
    const GearComponentDef* next = _nextComponentDef();
    return next ? std::optional(describe(*next, true)) : std::nullopt;
}

GadgetEquipDocument::InfoData GadgetEquipDocumentGear::describe(const GearComponentDef& shown, bool isNext) const {
    InfoData info{.iconPath = _iconPath,
                  .requiresText = requiresLevel(piece().getCurLevel() + 1 >= shown.unlockLevel, shown.unlockLevel),
                  .rarity = shown.rarity,
                  .state = _state};
    const GearComponentDef* present = row(0);
    if (!present) return info;

    const ObjectRef context = numbers(isNext);
    const auto addStat = [&](const std::string& iconPath, const std::string& name, const std::string& value,
                             const std::string& upgrade) {
        const std::string valueNew = !isNext ? "" : LocaleManager::text(upgrade, context.get());
        const bool isChanged = !valueNew.empty() && valueNew != "0";
        info.stats.push_back({.state = isChanged ? InfoStatData::State::STAT_DIFF : InfoStatData::State::STAT_BASE,
                              .iconPath = iconPath,
                              .text = LocaleManager::text(name),
                              .value = LocaleManager::text(value, context.get()),
                              .valueNew = valueNew});
    };
    addStat(symbolIn(kShooter, present->statIcon.str()), present->statLocale.str(), present->statValueLocale.str(),
            present->upgradeStatLocale.str());
    addStat(kPowerIcon, "component_stat_power_atk", _names.power, _names.powerUpgrade);
    return info;
}

GadgetEquipDocumentWeapon::GadgetEquipDocumentWeapon(std::shared_ptr<WeaponData> weaponData, std::string componentID,
                                                     Status gearSlotState, std::string iconPath)
    : GadgetEquipDocumentGear({"curWeapon", "baseWeapon", "component_power_atk_value", "component_power_atk_upgrade"},
                              std::move(componentID), gearSlotState, std::move(iconPath)),
      _weaponData(std::move(weaponData)) {}

ObjectRef GadgetEquipDocumentWeapon::presentNumbers() const {
    return _weaponData->statsDef ? _weaponData->statsDef->weaponObj : nullptr;
}
std::vector<const ASObject*> GadgetEquipDocumentWeapon::wornStats() const { return UserManager::shUser()->wornStats(); }

PromisePtr GadgetEquipDocumentWeapon::equip() {
    const GearComponentDef* next = _nextComponentDef();
    return next ? UserManager::shUser()->upgradeWeaponComponent(_weaponData, *next, CostSet::PurchaseType::Normal)
                : nullptr;
}

GadgetEquiptDocumenArmor::GadgetEquiptDocumenArmor(std::shared_ptr<ArmorData> armorData, std::string componentID,
                                                   Status gearSlotState, std::string iconPath)
    : GadgetEquipDocumentGear({"curArmor", "baseArmor", "component_armor_power_value", "component_armor_power_upgrade"},
                              std::move(componentID), gearSlotState, std::move(iconPath)),
      _armorData(std::move(armorData)) {}

ObjectRef GadgetEquiptDocumenArmor::presentNumbers() const {
    return _armorData->curStatsDef ? _armorData->curStatsDef->jsonObj : nullptr;
}

PromisePtr GadgetEquiptDocumenArmor::equip() {
    const GearComponentDef* next = _nextComponentDef();
    return next ? UserManager::shUser()->upgradeArmorComponent(_armorData, *next, CostSet::PurchaseType::Normal)
                : nullptr;
}

} // namespace ZOL
