// How a card's page makes it better.
#include "cards/gear/CardFindComponentDocuments.h"
#include "cards/gear/GadgetEquipScreen.h"
#include "cards/info/CardInfoDocumentUnit.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/screens/CardStatScreen.h"
#include "cards/screens/ItemSelectionScreen.h"
#include "core/Culture.h"
#include "core/WhileAlive.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

// ---- gear

std::string CardInfoDocumentUnit::getComponent(int gearIndex) const {
    const auto* control = DataDefs::data()->unitDefs->getUnitControlDef(type());
    return control && gearIndex < int(control->components->length())
               ? control->components->get(std::size_t(gearIndex)).ToString()
               : "";
}

CardInfoDocument::GearSlotData CardInfoDocumentUnit::getMainGearSlotData(int gearIndex) const {
    const auto card = getCardData();
    const std::string name = getComponent(gearIndex);
    if (!card || name.empty()) return {};
    const auto& units = DataDefs::units();
    const std::int32_t level = card->components[name].level;
    const auto *current = units.getUnitComponentDef(name, level), *next = units.getUnitComponentDef(name, level + 1);
    if (!current) return {};
    const ArrayRef icons = units.getUnitControlDef(type())->displayComponentIcons;
    const std::string icon =
        gearIndex < int(icons->length()) ? icons->get(std::size_t(gearIndex)).ToString() : current->icon.str();
    GearSlotData slot{.iconPath = "UI/ComponentsGlobal.swf:" + icon, .rarity = current->rarity};
    using Status = GlobalUI::GearSlotState;
    if (!next || (current->level >= 1 && current->level != card->rarity)) {
        slot.status = Status::EQUIPPED;
        return slot;
    }
    const bool ready = UserManager::cards().readyToEquip(type(), *current, true);
    const bool valid = UserManager::cards().validComponentEquip(type(), card->level(), *next);
    slot.status = valid ? (ready ? Status::READY : Status::GET) : (ready ? Status::LOCKED : Status::EMPTY);
    return slot;
}
void CardInfoDocumentUnit::onMainGearButton(CardInfoScreen& screen, bool enabled, int gearIndex) {
    const std::string component = getComponent(gearIndex);
    if (!enabled || component.empty() || getLocked()) return;
    const GearSlotData slot = getMainGearSlotData(gearIndex);
    const auto page = GadgetEquipScreen::factoryUnit(_cardDef, component, slot.status, slot.iconPath);
    if (!page) return;
    screen.showScreen(false);
    screen.addChild(page);
}

// ---- experience

std::vector<std::string> CardInfoDocumentUnit::getItemList() { return ItemSelectionScreen::itemsOfType("card_module"); }
bool CardInfoDocumentUnit::hasXPItems() const { return ItemSelectionScreen::hasConsumableItems(getItemList()); }

void CardInfoDocumentUnit::onBtnAddXPClick(CardInfoScreen& screen) {
    if (getLocked()) return;
    const auto self = shared_from_this();
    const auto context = [self] {
        RewardContext context;
        context.cards = {self->_cardDef};
        return context;
    };
    const auto isFull = [self] { return self->isAtMaxLevel(); };
    screen.addChild(ItemSelectionScreen::factoryFromList(
        getItemList(), {.useAction =
                            [self, context, isFull](const auto& item) {
                                return isFull() ? PromisePtr(Deferred::create()->reject())
                                                : self->_xpItems.use(item, context());
                            },
                        .maxAction = [self, context, isFull](
                                         const auto& items) { return self->_xpItems.useMax(items, context(), isFull); },
                        .parentUpdate = whileAlive(&screen, [&screen] { screen.onDataChange(); }),
                        .progress = [self] { return self->progress(); }}));
}

// ---- where to find what the next star takes

void CardInfoDocumentUnit::showWhereToFind(CardInfoScreen& screen) const {
    const auto card = getCardData();
    const auto find = CardFindComponentScreen::factory(CardFindComponentDocumentItem::factory(
        ItemSources::Flavour::COMBAT_ARMY, UserManager::cards().getEvolveCost(type()), card ? card->evo() + 2 : 1));
    if (find) screen.addChild(find);
}
void CardInfoDocumentUnit::onBtnAddDNAClick(CardInfoScreen& screen) { showWhereToFind(screen); }
void CardInfoDocumentUnit::onInfoFindButton(CardInfoScreen& screen, bool enabled) {
    if (enabled) showWhereToFind(screen);
}

// ---- stats

CardStatManager::CardStat CardInfoDocumentUnit::getStat0() const {
    const auto data = DataDefs::data();
    const auto unit = data->unitDefs->getUnitDef(_cardDef->id, *data);
    if (!unit || unit->attacks.empty()) return {};
    auto stat = CardStatManager::damage(_cardDef->id);
    stat.icon = kIcons + stat.icon;
    return stat;
}
CardStatManager::CardStat CardInfoDocumentUnit::getStat1() const {
    const auto data = DataDefs::data();
    const auto unit = data->unitDefs->getUnitDef(_cardDef->id, *data);
    auto stat = CardStatManager::health(_cardDef->id);
    stat.icon = kIcons + stat.icon;
    if (unit && unit->noDeployZone) stat.value.clear(); // it is thrown: nobody can hurt it
    return stat;
}

void CardInfoDocumentUnit::onBtnStatsClick(CardInfoScreen& screen) {
    screen.addChild(CardStatScreen::factoryCombat(_cardDef));
}

// ---- stars and rank

CardInfoDocument::InfoEvolve CardInfoDocumentUnit::getInfoEvolve() const {
    const auto card = getCardData();
    InfoEvolve info;
    info.starCountPrevious = info.starCountCurrent = card ? card->evo() + 1 : 0;
    info.btnEnabledAddXP = card && UserManager::cards().canEvolveCard(type());
    info.btnEnabledAddDNA = card != nullptr;
    info.btnEnabledFind = true;
    const auto* next = CardStatManager::nextEvolution(type());
    info.barPercentageDNA = next ? 0 : 1;
    if (!next || next->rankUpCost.items->size() == 0) return info;
    std::int64_t have = 0, need = 0;
    for (const auto& [name, count] : *next->rankUpCost.items) {
        have += UserManager::user->inventory->getItemCount(name);
        need += next->rankUpCost.items->getInteger(name, 0);
    }
    info.barTextDNAA = std::to_string(have);
    info.barTextDNAB = "/" + std::to_string(need);
    info.barPercentageDNA = need > 0 ? float(have) / float(need) : 1;
    return info;
}

void CardInfoDocumentUnit::onPromoteButton(CardInfoScreen& screen, bool enabled) {
    const CostSet* cost = UserManager::cards().getPromoteCost(type());
    if (!enabled) return screen.tellRequirements(cost ? LocaleManager::text("requirements_unit_promote") : "");
    if (cost)
        ask(screen, actionType::PROMOTE, cost->cur.caSoftC().val, UserManager::user->canAffordCostSet(*cost, false));
}
void CardInfoDocumentUnit::onInfoEvolveButton(CardInfoScreen& screen, bool enabled) {
    const CostSet* cost = UserManager::cards().getEvolveCost(type());
    if (!enabled) return screen.tellRequirements(cost ? LocaleManager::text("requirements_unit_evolve") : "");
    if (cost)
        ask(screen, actionType::EVOLVE, cost->cur.caSoftC().val, UserManager::user->canAffordCostSet(*cost, false));
}

void CardInfoDocumentUnit::ask(CardInfoScreen& screen, actionType action, std::int64_t cost, bool canAfford) {
    const auto self = shared_from_this();
    const auto data = std::make_shared<UpgradeScreenData>();
    data->_actionType = action;
    data->_cardType = CardType::UNIT;
    data->_onConfirm = [self, action] {
        return action == actionType::PROMOTE ? self->onPromoteConfirm() : self->onEvolveConfirm();
    };
    data->_populateStats = [self](const MovieClipPtr& stats) { self->_populateStats(stats); };
    data->_getClipCurrent = data->_getClipAfterUpgrade = [self] { return CardClipUtil::makeCard(self->_cardDef); };
    data->_getClipBeforeUpgrade = [self] { return CardClipUtil::makeCard(self->_cardDefPrev); };
    data->_headerName = LocaleManager::text("card_upgraded_header");
    data->_typeText = LocaleManager::text("unit_text");
    data->_onConfirmCost = cost;
    data->_canAfford = canAfford;
    screen.addChild(ConfirmUpgradeScreen::factory(data));
}

PromisePtr CardInfoDocumentUnit::onPromoteConfirm() {
    return UserManager::cards().promoteCard(type())->done([self = shared_from_this()] {
        self->onUpgraded();
        UiEvents::playSound("kCardLevelUp");
    });
}
PromisePtr CardInfoDocumentUnit::onEvolveConfirm() {
    return UserManager::cards().rankUpCard(type())->done([self = shared_from_this()] { self->onUpgraded(); });
}

void CardInfoDocumentUnit::onUpgraded() {
    _cardDefPrev = _cardDef;
    onDataChange();
    if (_cardRenew) _cardRenew(_cardDef);
}

// What has changed.
void CardInfoDocumentUnit::_populateStats(const MovieClipPtr& statsClip) {
    if (!statsClip || !_cardDefPrev) return;
    constexpr int kRows = 5;
    int row = 0;
    const auto show = [&](const std::string& name, const std::string& before, const std::string& after,
                          const std::string& icon) {
        const auto clip = statsClip->child<movie::MovieClip>("stat" + std::to_string(row));
        if (row < kRows && GlobalUI::setStatClip(clip, name, before, after, icon, true)) ++row;
    };
    const auto capOf = [](const ZOLCore::CardDef& card) {
        const auto* evolution = DataDefs::data()->unitDefs->getUnitEvolutionDef(card.id.baseType, card.id.evolution);
        return Culture::number(evolution ? evolution->maxLevel + 1 : 0);
    };
    const auto powerOf = [](const ZOLCore::CardDef& card) {
        return Culture::number(std::int64_t(CardStatManager::getCardRating(card, false)));
    };
    show(LocaleManager::text("level_cap"), capOf(*_cardDefPrev), capOf(*_cardDef),
         "UI/KestroComponents_shared.swf:IconXP_shared");
    show(LocaleManager::text("ca_stat_power"), powerOf(*_cardDefPrev), powerOf(*_cardDef), getHeaderPowerIconPath());
    const auto before = CardStatManager::getStats(_cardDefPrev->id), after = CardStatManager::getStats(_cardDef->id);
    for (std::size_t i = 0; i < std::min(before.size(), after.size()); ++i)
        if (before[i].isNumber && after[i].isNumber)
            show(before[i].name, before[i].value, after[i].value, kIcons + before[i].icon);
    CardUpgradeScreen::hideRows(statsClip, row);
}

} // namespace ZOL
