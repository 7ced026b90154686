#include "cards/info/CardInfoDocumentGear.h"

#include "cards/gear/CardFindComponentDocuments.h"
#include "cards/gear/GadgetEquipScreen.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/screens/ItemSelectionScreen.h"
#include "core/Culture.h"
#include "core/WhileAlive.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/MovieLibrary.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using Status = GlobalUI::GearSlotState;

namespace {

constexpr const char* kGearMovies[] = {"UI/ComponentsGlobal.swf", "UI/ComponentsShooter_shared.swf",
                                       "UI/ComponentsCards_shared.swf"};

const std::vector<std::string>& xpItems() { return ShooterDefs::instance()->xpFusion.xpFusionItems; }

} // namespace

CardInfoDocumentGear::CardInfoDocumentGear(const Kind& kind)
    : _kind(kind), _xpItems(kind.command, "itemMap", [this] {
          return CallArgs::value_type{_kind.id, piece()->id};
      }) {}

// ---- life

void CardInfoDocumentGear::onConstruction() {
    for (const char* file : kGearMovies) movie::MovieLibrary::shared().load(file);
}
void CardInfoDocumentGear::onDestroy() {
    _xpItems.send();
    for (const char* file : kGearMovies) movie::MovieLibrary::shared().unload(file);
}
void CardInfoDocumentGear::onDataChange() {
    if (piece()) piece()->rebuildDefs();
}
void CardInfoDocumentGear::setMainHudTop(BaseScreen& screen) { MainHudTopWrapper::show(screen, HubLoop::Shooter); }

// ---- head

std::string CardInfoDocumentGear::getHeaderPowerIconPath() const {
    return "UI/KestroComponents_shared.swf:IconPower_shared";
}
std::string CardInfoDocumentGear::getHeaderPower() const {
    return power() ? LocaleManager::text("card_info_power", ASObject::make({{"power", power()->atk}}).get()) : "";
}

bool CardInfoDocumentGear::onHeaderNavigation(bool next) {
    const std::vector<PieceRef> list = neighbours();
    const auto shown = std::ranges::find(list, piece());
    if (!piece() || shown == list.end()) return false;
    _xpItems.send();
    const std::size_t count = list.size(), index = std::size_t(shown - list.begin());
    show(list[(index + (next ? 1 : count - 1)) % count]);
    return true;
}

// ---- gear

CardInfoDocument::GearSlotData CardInfoDocumentGear::getMainGearSlotData(int gearIndex) const {
    const auto components = rows().components;
    const GearComponentData* own = piece() && gearIndex < std::ssize(components)
                                       ? piece()->getComponent(components[std::size_t(gearIndex)])
                                       : nullptr;
    const GearComponentDef* present = own ? defs().getComponentDef(own->id, own->lvl) : nullptr;
    if (!present) return {};
    GearSlotData slot{.rarity = present->rarity};
    if (!present->icon.empty()) slot.iconPath = "UI/ComponentsGlobal.swf:" + present->icon.str();
    const GearComponentDef* next = defs().getComponentDef(own->id, own->lvl + 1);
    if (!next || own->lvl == piece()->rarity + 1) {
        slot.status = Status::EQUIPPED;
        return slot;
    }
    const bool isOpen =
        piece()->rarity + 1 >= next->unlockRarity && piece()->getCurLevelClamped() + 1 >= next->unlockLevel;
    const bool hasItems = next->cost && UserManager::user->hasEnoughItems(*next->cost->items);
    slot.status = isOpen ? (hasItems ? Status::READY : Status::GET) : (hasItems ? Status::LOCKED : Status::EMPTY);
    return slot;
}

void CardInfoDocumentGear::onMainGearButton(CardInfoScreen& screen, bool enabled, int gearIndex) {
    const auto components = rows().components;
    if (!enabled || !piece() || gearIndex >= std::ssize(components)) return;
    const GearSlotData slot = getMainGearSlotData(gearIndex);
    const std::string& component = components[std::size_t(gearIndex)];
    const auto weapon = std::dynamic_pointer_cast<WeaponData>(piece());
    const auto page = weapon ? GadgetEquipScreen::factoryWeapon(weapon, component, slot.status, slot.iconPath)
                             : GadgetEquipScreen::factoryArmor(std::dynamic_pointer_cast<ArmorData>(piece()), component,
                                                               slot.status, slot.iconPath);
    screen.showScreen(false);
    screen.addChild(page);
}

// ---- experience

bool CardInfoDocumentGear::_getAtMaxLevel() const {
    return !piece() || piece()->getCurLevel() + 1 >= piece()->getMaxLevel();
}

CardInfoDocument::Amount CardInfoDocumentGear::getInfoLevelNum() const {
    if (!piece()) return {};
    return {std::to_string(piece()->getCurLevelClamped() + 1), "/" + std::to_string(piece()->getMaxLevel())};
}

CardInfoDocumentGear::Span CardInfoDocumentGear::experience() const {
    const auto* levels = defs().getLevelDefs(rows().levelsID);
    const std::int32_t level = piece() ? piece()->getCurLevelClamped() : -1;
    if (!levels || level < 0 || level >= std::ssize(*levels)) return {};
    const std::int32_t base = level > 0 ? (*levels)[std::size_t(level) - 1]->xp : 0;
    return {piece()->xp - base, (*levels)[std::size_t(level)]->xp - base};
}

CardInfoDocument::Amount CardInfoDocumentGear::getXPBarText() const {
    if (getLocked()) return {};
    if (_getAtMaxLevel()) return {LocaleManager::text("combat_max_level"), ""};
    const Span xp = experience();
    return {Culture::number(std::int64_t(xp.have)), "/" + Culture::number(std::int64_t(xp.of))};
}

float CardInfoDocumentGear::getInfoLevelBarPercentage() const {
    if (getLocked()) return 0;
    const Span xp = experience();
    return _getAtMaxLevel() ? 1 : xp.of > 0 ? float(xp.have) / float(xp.of) : 0;
}

bool CardInfoDocumentGear::hasXPItems() const { return ItemSelectionScreen::hasConsumableItems(xpItems()); }

void CardInfoDocumentGear::onBtnAddXPClick(CardInfoScreen& screen) {
    if (getLocked()) return;
    const auto self = shared_from_this();
    const auto isFull = [self] { return self->_getAtMaxLevel(); };
    screen.addChild(ItemSelectionScreen::factoryFromList(
        xpItems(),
        {.useAction =
             [self](const auto& item) {
                 return self->_getAtMaxLevel() ? PromisePtr(Deferred::create()->reject())
                                               : self->_xpItems.use(item, self->rewardContext());
             },
         .maxAction =
             [self, isFull](const auto& items) { return self->_xpItems.useMax(items, self->rewardContext(), isFull); },
         .parentUpdate = whileAlive(&screen, [&screen] { screen.onDataChange(); }),
         .progress = [self] { return self->progress(); }}));
}

// ---- rank and stars

const CostSet* CardInfoDocumentGear::nextCost() const {
    const auto* next = defs().getBaseStatsDef(rows().baseStatsID, piece() ? piece()->evoLvl + 1 : 0);
    return next && next->cost ? &*next->cost : nullptr;
}

CardInfoDocument::InfoEvolve CardInfoDocumentGear::getInfoEvolve() const {
    InfoEvolve info;
    const std::string key = _kind.starsKey + (piece() ? piece()->id : "locked");
    info.starCountCurrent = piece() ? piece()->evoLvl + 1 : 0;
    info.starCountPrevious = std::min(info.starCountCurrent, engine::Preferences::getInt(key, 1));
    engine::Preferences::set(key, info.starCountCurrent); // a new star fills up once
    info.btnEnabledAddXP = piece() && ShooterUser::canEvolveIgnoringCurrencySetCost(*piece());
    info.btnEnabledAddDNA = piece() != nullptr;
    info.btnEnabledFind = true;
    if (const auto item = CardFindComponentDocumentItem::itemOf(nextCost()); item && !item->icon.empty())
        info.iconPath = "UI/ComponentsGlobal.swf:" + item->icon.str();
    std::int64_t have = 0, need = 0;
    if (const CostSet* cost = nextCost())
        for (const std::string_view name : cost->items->keys()) {
            have += UserManager::user->inventory->getItemCount(name);
            need += cost->items->getLong(name, 0);
        }
    info.barPercentageDNA = need > 0 ? float(have) / float(need) : 1; // full with all its stars, too
    if (need == 0) return info;
    info.barTextDNAA = std::to_string(have);
    info.barTextDNAB = "/" + std::to_string(need);
    return info;
}

bool CardInfoDocumentGear::getPromoteButtonEnabled() const { return piece() && ShooterUser::canPromote(*piece()); }

void CardInfoDocumentGear::onPromoteButton(CardInfoScreen& screen, bool enabled) {
    if (!enabled) return onPromoteDisabledClick(screen);
    if (getPromoteButtonEnabled()) ask(screen, actionType::PROMOTE, nullptr);
}
void CardInfoDocumentGear::onPromoteDisabledClick(CardInfoScreen& screen) const {
    if (!piece()) return;
    const bool isLastRarity = !defs().getRarityDef(rows().rarityID, piece()->rarity + 1);
    screen.tellRequirements(isLastRarity ? "" : LocaleManager::text("requirements_shooter_promote"));
}

void CardInfoDocumentGear::onInfoEvolveButton(CardInfoScreen& screen, bool enabled) {
    if (!enabled) return onInfoEvolveDisabledClick(screen);
    if (const CostSet* cost = piece() ? nextCost() : nullptr) ask(screen, actionType::EVOLVE, cost);
}
void CardInfoDocumentGear::onInfoEvolveDisabledClick(CardInfoScreen& screen) const {
    if (!piece()) return;
    const CostSet* cost = nextCost();
    const auto item = CardFindComponentDocumentItem::itemOf(cost);
    const std::string name = item ? LocaleManager::text(item->name.str()) : "";
    screen.tellRequirements(cost ? LocaleManager::text("requirements_shooter_evolve", {{"name", name}}) : "");
}

void CardInfoDocumentGear::ask(CardInfoScreen& screen, actionType action, const CostSet* cost) {
    const auto self = shared_from_this();
    const auto data = std::make_shared<UpgradeScreenData>();
    _oldPowerText = getHeaderPower();
    data->_actionType = action;
    data->_cardType = getMainCardType();
    auto tellFailure = whileAlive(
        &screen, [&screen] { UIUtil::InfoPanelFormated(&screen, "requirements", "requirements_shooter_failed"); });
    data->_onConfirm = [self, action, tellFailure]() mutable -> PromisePtr {
        if (action == actionType::EVOLVE) return self->evolve();
        if (self->promote()) return Deferred::create()->resolve();
        tellFailure();
        return Deferred::create()->reject();
    };
    data->_populateStats = [self, action](const MovieClipPtr& stats) {
        if (stats && self->piece())
            action == actionType::PROMOTE ? self->_populateStatsOnPromote(stats) : self->_populateStatsOnEvolve(stats);
    };
    data->_getClipCurrent = [self] { return self->getClipCurrent(); };
    data->_getClipBeforeUpgrade = [self, action] { return self->getClipBeforeUpgrade(action); };
    data->_getClipAfterUpgrade = [self, action] { return self->getClipAfterUpgrade(action); };
    data->_headerName = LocaleManager::text("card_upgraded_header");
    data->_typeText = LocaleManager::text(_kind.typeText);
    data->_onConfirmCost = cost ? cost->cur.sSoftC().val : 0;
    data->_canAfford = !cost || UserManager::user->canAffordCostSet(*cost, false);
    screen.addChild(ConfirmUpgradeScreen::factory(data));
}

void CardInfoDocumentGear::showWhereToFind(CardInfoScreen& screen) const {
    const auto find = CardFindComponentScreen::factory(CardFindComponentDocumentItem::factory(
        ItemSources::Flavour::SHOOTER, nextCost(), piece() ? piece()->evoLvl + 2 : 1));
    if (find) screen.addChild(find);
}

} // namespace ZOL
