// How a card's page makes it better.
#include "cards/info/CardInfoDocumentUnit.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/model/BattleCards.h"
#include "cards/model/CardStatManager.h"
#include "cards/model/Inventory.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

namespace {

const std::string kCombat = "UI/ComponentsCombat_shared.swf:";

BattleCards& cards() { return *UserManager::user->battleCards; }

} // namespace

// ---- gear: what has no screen yet says so

CardInfoDocument::GearSlotData CardInfoDocumentUnit::getMainGearSlotData(int gearIndex) const {
    const auto card = getCardData();
    const auto& units = *DataDefs::data()->unitDefs;
    const auto* control = units.getUnitControlDef(type());
    if (!card || !control || gearIndex >= int(control->components->length())) return {};
    const std::string name = control->components->get(std::size_t(gearIndex)).ToString();
    const auto* levels = units.getUnitComponents(name);
    const auto* own = card->components.find(name);
    const auto level = std::size_t(own ? own->level : 0);
    if (!levels || level >= levels->size()) return {};
    const auto& current = (*levels)[level];
    GearSlotData slot{.iconPath = "UI/ComponentsGlobal.swf:" + current.icon.str(), .rarity = current.rarity};
    using Status = GlobalUI::GearSlotState;
    if (current.level >= 1 && current.level != card->rarity) {
        slot.status = Status::EQUIPPED;
        return slot;
    }
    const bool ready = cards().readyToEquip(type(), current, true);
    const bool valid =
        level + 1 < levels->size() && cards().validComponentEquip(type(), card->level(), (*levels)[level + 1]);
    slot.status = valid ? (ready ? Status::READY : Status::GET) : (ready ? Status::LOCKED : Status::EMPTY);
    return slot;
}
void CardInfoDocumentUnit::onMainGearButton(CardInfoScreen& screen, bool enabled, int) {
    if (enabled) screen.onUnfinishedFeature();
}
bool CardInfoDocumentUnit::hasXPItems() const { return false; }
void CardInfoDocumentUnit::onBtnAddXPClick(CardInfoScreen& screen) { screen.onUnfinishedFeature(); }
void CardInfoDocumentUnit::onBtnAddDNAClick(CardInfoScreen& screen) { screen.onUnfinishedFeature(); }
void CardInfoDocumentUnit::onInfoFindButton(CardInfoScreen& screen, bool) { screen.onUnfinishedFeature(); }
void CardInfoDocumentUnit::onBtnStatsClick(CardInfoScreen& screen) { screen.onUnfinishedFeature(); }

// ---- stats

CardStatManager::CardStat CardInfoDocumentUnit::getStat0() const {
    const auto data = DataDefs::data();
    const auto unit = data->unitDefs->getUnitDef(_cardDef->id, *data);
    if (!unit || unit->attacks.empty()) return {};
    auto stat = CardStatManager::damage(_cardDef->id);
    stat.icon = kCombat + stat.icon;
    return stat;
}
CardStatManager::CardStat CardInfoDocumentUnit::getStat1() const {
    auto stat = CardStatManager::health(_cardDef->id);
    stat.icon = kCombat + stat.icon;
    return stat;
}

// ---- stars and rank

CardInfoDocument::InfoEvolve CardInfoDocumentUnit::getInfoEvolve() const {
    const auto card = getCardData();
    InfoEvolve info;
    info.starCountPrevious = info.starCountCurrent = card ? card->evo() + 1 : 0;
    info.btnEnabledAddXP = card && cards().canEvolveCard(type());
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
    info.parts = {std::to_string(have), "/" + std::to_string(need)};
    info.barPercentageDNA = need > 0 ? float(have) / float(need) : 1;
    return info;
}

void CardInfoDocumentUnit::tellRequirements(CardInfoScreen& screen, const char* body) const {
    UIUtil::InfoPanelFormated(&screen, "requirements", body);
}
void CardInfoDocumentUnit::onPromoteButton(CardInfoScreen& screen, bool enabled) {
    const CostSet* cost = cards().getPromoteCost(type());
    if (!enabled) return tellRequirements(screen, cost ? "requirements_unit_promote" : "requirements_max");
    if (cost) ask(screen, Action::PROMOTE, cost->cur.caSoftC().val, UserManager::user->canAffordCostSet(*cost, false));
}
void CardInfoDocumentUnit::onInfoEvolveButton(CardInfoScreen& screen, bool enabled) {
    const CostSet* cost = cards().getEvolveCost(type());
    if (!enabled) return tellRequirements(screen, cost ? "requirements_unit_evolve" : "requirements_max");
    if (cost) ask(screen, Action::EVOLVE, cost->cur.caSoftC().val, UserManager::user->canAffordCostSet(*cost, false));
}

void CardInfoDocumentUnit::ask(CardInfoScreen& screen, Action action, std::int64_t cost, bool canAfford) {
    const auto self = shared_from_this();
    const auto data = std::make_shared<UpgradeScreenData>();
    data->actionType = action;
    data->cardType = CardType::UNIT;
    data->onConfirm = [self, action] { return self->improve(action); };
    data->populateStats = [self](const MovieClipPtr& stats) { self->_populateStats(stats); };
    data->getClipCurrent = data->getClipAfterUpgrade = [self] { return CardClipUtil::makeCard(self->_cardDef); };
    data->getClipBeforeUpgrade = [self] { return CardClipUtil::makeCard(self->_cardDefPrev); };
    data->headerName = LocaleManager::text("card_upgraded_header");
    data->typeText = LocaleManager::text("unit_text");
    data->onConfirmCost = cost;
    data->canAfford = canAfford;
    screen.addChild(ConfirmUpgradeScreen::factory(data));
}

PromisePtr CardInfoDocumentUnit::improve(Action action) {
    const auto self = shared_from_this();
    const PromisePtr change = action == Action::PROMOTE ? cards().promoteCard(type()) : cards().rankUpCard(type());
    return change->done([self] {
        self->_cardDefPrev = self->_cardDef;
        self->onDataChange();
        UiEvents::playSound("kCardLevelUp");
        if (self->_cardRenew) self->_cardRenew(self->_cardDef);
    });
}

void CardInfoDocumentUnit::_populateStats(const MovieClipPtr& statsClip) {
    if (!statsClip || !_cardDefPrev) return;
    const auto before = CardStatManager::getStats(_cardDefPrev), after = CardStatManager::getStats(_cardDef);
    constexpr int kRows = 5;
    int row = 0;
    const auto clip = [&](int i) { return statsClip->child<movie::MovieClip>("stat" + std::to_string(i)); };
    for (std::size_t i = 0; i < std::min(before.size(), after.size()) && row < kRows; ++i)
        if (GlobalUI::setStatClip(clip(row), before[i].name, before[i].value, after[i].value, kCombat + before[i].icon,
                                  true))
            ++row;
    for (; row < kRows; ++row)
        if (const auto unused = clip(row)) unused->setVisible(false);
}

} // namespace ZOL
