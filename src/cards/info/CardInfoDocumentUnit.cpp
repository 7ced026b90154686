#include "cards/info/CardInfoDocumentUnit.h"

#include "cards/info/CardInfoScreen.h"
#include "core/Culture.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

namespace {

constexpr const char* kCardMovies[] = {"UI/ComponentsGlobal.swf", "UI/Components_CA_CardImages_shared.swf",
                                       "UI/ComponentsCards_shared.swf", "UI/ComponentsCombat_shared.swf"};

} // namespace

std::shared_ptr<CardInfoDocumentUnit> CardInfoDocumentUnit::factory(CardDefRef cardDef, UnitCardRenewCallback renew) {
    return cardDef ? std::make_shared<CardInfoDocumentUnit>(std::move(cardDef), std::move(renew)) : nullptr;
}
CardInfoDocumentUnit::CardInfoDocumentUnit(CardDefRef cardDef, UnitCardRenewCallback cardRenew)
    : _cardDef(std::move(cardDef)), _cardRenew(std::move(cardRenew)),
      _xpItems("battle/cardXPFusionList", "items", [this] {
          return CallArgs::value_type{"cardType", type()};
      }) {}

void CardInfoDocumentUnit::onConstruction() {
    for (const char* file : kCardMovies) movie::MovieLibrary::shared().load(file);
}
void CardInfoDocumentUnit::onDestroy() {
    _xpItems.send();
    _renderUnit = nullptr;
    _alwaysCapture.reset();
    for (const char* file : kCardMovies) movie::MovieLibrary::shared().unload(file);
}
void CardInfoDocumentUnit::onDataChange() {
    if (const auto card = CardClipUtil::getUserCard(type())) _cardDef = card;
}
void CardInfoDocumentUnit::onUpdate(float dt) {
    _xpItems.update(dt);
    if (_renderUnit) _renderUnit->update();
}
void CardInfoDocumentUnit::setMainHudTop(BaseScreen& screen) { MainHudTopWrapper::show(screen, HubLoop::CombatArmy); }
void CardInfoDocumentUnit::onNavFocusAdded() {
    if (_renderUnit) _renderUnit->showModels(true);
}
void CardInfoDocumentUnit::onNavFocusRemoved() {
    _xpItems.send();
    if (_renderUnit) _renderUnit->showModels(false);
}

std::string CardInfoDocumentUnit::getRoleIcon() const { return kIcons + _cardDef->roleIcon.str(); }
std::string CardInfoDocumentUnit::getHeaderName() const { return LocaleManager::instance()->getUnitName(type()); }
std::string CardInfoDocumentUnit::getHeaderPower() const {
    return Culture::number(std::int64_t(CardStatManager::getCardRating(*_cardDef, false)));
}
std::string CardInfoDocumentUnit::getHeaderPowerIconPath() const {
    return "UI/KestroComponents_shared.swf:IconPower_shared";
}
std::string CardInfoDocumentUnit::getHeaderEnergyIconPath() const {
    return "UI/KestroComponents_shared.swf:IconEnergy_shared";
}

bool CardInfoDocumentUnit::onHeaderNavigation(bool next) {
    _xpItems.send();
    const auto isShown = [&](const CardDefRef& card) { return card->id.baseType == _cardDef->id.baseType; };
    BattleCards::Deck list = UserManager::cards().deckCards;
    if (std::none_of(list.begin(), list.end(), isShown)) {
        const BattleCards::Deck deck = std::exchange(list, {});
        for (const std::string& other : DataDefs::data()->unitDefs->getCardTypes()) {
            const auto card = UserManager::cards().isCardUnlocked(other) ? CardClipUtil::getUserCard(other) : nullptr;
            if (card && !card->hideCard && !BattleCards::hasCardInDeck(other, deck)) list.push_back(card);
        }
    }
    const auto found = std::find_if(list.begin(), list.end(), isShown);
    if (found == list.end()) return false;
    const std::size_t count = list.size(), index = std::size_t(found - list.begin());
    _cardDef = list[(index + (next ? 1 : count - 1)) % count];
    onDataChange(); // the deck may have it as it was before it got better
    return true;
}

void CardInfoDocumentUnit::createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr&) {
    const auto anchor = main ? main->child<movie::MovieClip>("card_anchor") : nullptr;
    if (!anchor) return;
    main->setVisible(true);
    _alwaysCapture.emplace();
    _renderUnit = RenderBattleUnitToMovieClip::factory(anchor, _cardDef);
}
void CardInfoDocumentUnit::updateMainMovieClip() {
    if (_renderUnit) _renderUnit->setRenderData(_cardDef);
}

std::shared_ptr<CardData> CardInfoDocumentUnit::getCardData() const {
    return UserManager::cards().getUserCardData(type());
}
int CardInfoDocumentUnit::getRarity() const { return getCardData() ? getCardData()->rarity : 0; }
bool CardInfoDocumentUnit::getPromoteButtonEnabled() const { return UserManager::cards().canPromoteCard(type()); }
bool CardInfoDocumentUnit::isAtMaxLevel() const {
    const auto card = getCardData();
    return card && card->level() >= CardStatManager::getCardMaxLevel(*card);
}
CardInfoDocument::Amount CardInfoDocumentUnit::getInfoLevelNum() const {
    if (getLocked()) return {};
    return {std::to_string(CardStatManager::getCardLevel(*_cardDef) + 1),
            "/" + std::to_string(CardStatManager::getCardMaxLevel(*_cardDef) + 1)};
}
CardInfoDocument::Amount CardInfoDocumentUnit::getXPBarText() const {
    if (getLocked()) return {};
    if (isAtMaxLevel()) return {LocaleManager::text("combat_max_level"), ""};
    return {Culture::number(std::int64_t(CardStatManager::xpProgressNextLevel(*_cardDef))),
            "/" + Culture::number(std::int64_t(CardStatManager::xpTotalNextLevel(*_cardDef)))};
}
float CardInfoDocumentUnit::getInfoLevelBarPercentage() const {
    if (isAtMaxLevel()) return 1;
    const auto total = CardStatManager::xpTotalNextLevel(*_cardDef);
    return total > 0 ? float(CardStatManager::xpProgressNextLevel(*_cardDef)) / float(total) : 0;
}

} // namespace ZOL
