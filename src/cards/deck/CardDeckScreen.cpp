#include "cards/deck/CardDeckScreen.h"

#include "cards/deck/DeckCard.h"
#include "cards/info/CardInfoDocumentUnit.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/info/UpgradeScreens.h"
#include "cards/model/BattleCards.h"
#include "cards/model/CardStatManager.h"
#include "cards/screens/CardNewTypeScreen.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"
#include "hub/HubScreen.h"
#include "net/UserManager.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/MovieLibrary.h"
#include "quests/TutorialManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

DESCRIBE(CardDeckScreen::CardDeckScreenCreationParams, FIELD(campaign_id), FIELD(isPvP), FIELD(isDebug),
         FIELD(showLaunch), FIELD(energyCost));
SCREEN_TYPE(CardDeckScreen);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/ComponentsCombat_shared.swf", "UI/ComponentsCards_shared.swf",
                                   "UI/Components_CA_CardImages_shared.swf"};

BattleCards& cards() { return *UserManager::user->battleCards; }

} // namespace

void CardDeckScreen::onMovieLoaded() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().load(file);
    _isDebug = params<Params>().isDebug;
    _showLaunch = createParams && (params<Params>().showLaunch || _isDebug);
    _tooltip = std::make_unique<CardTooltip>();
    _overlay = find("selected_card");
    _overlay->gotoAndStop(_overlay->totalFrames());
    _overlayContent = find("selected_card/content");
    const auto place = find("selected_card/content/selected_card_anchor");
    _overlayPlace = {place->x(), place->y()};

    makeSections();
    makeHeader();
    makeSlots();
    makeCards();
    if (_showLaunch) makePregamePanel();
    layoutGallery(_currentFilter, true, false);
    loadDeck(cards().getCurrentDeckID(), false);
    _galleryScrollArea->Reset();
    offerPresetDeck();
}

void CardDeckScreen::makeHeader() {
    find("header_main")->name = "card_deck_screen_header";
    for (int i = 0; i < BattleCards::kMaxUserDecks; i++)
        _arrayPresetButton.push_back(UIUtil::createButton(
            _movie, "card_deck_screen_header/preset_buttons/preset_" + std::to_string(i),
            [this, i] {
                loadDeck(i, true);
                _galleryScrollArea->TweenToLocal({0, 0}, 1);
            },
            {}, std::to_string(i + 1)));
}

void CardDeckScreen::makeSlots() {
    const auto anchor = _deckSection->child<MovieClip>("deck_anchor");
    for (int i = 0; i < DataDefs::data()->cardDefs->maxDeckSize; i++) {
        const auto clip = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardDeckSlot");
        clip->name = "Deck Slot" + std::to_string(i);
        anchor->addChild(clip);
        _cardSlots.push_back(std::make_shared<CardSlot>(*this, clip, i));
        placeSlot(*_cardSlots.back());
    }
}

void CardDeckScreen::makeCards() {
    for (const std::string& type : DataDefs::data()->unitDefs->getCardTypes()) {
        const auto card = CardClipUtil::getUserCard(type);
        if (!card || card->hideCard) continue;
        const auto clip = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardSimple_shared");
        const auto made = std::make_shared<CardUI>(*this, clip);
        made->init();
        made->setCard(card);
        _cards.push_back(made);
    }
}

// ---- life

void CardDeckScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    if (auto* hud = MainHudTopWrapper::instance())
        hud->set(this, HubLoop::CombatArmy, true, true, false, MainHudTop::Mode::SUB_SML);
    if (_showLaunch) HubScreen::setHudVisible(false);
}

void CardDeckScreen::onUpdate(float dt) {
    runTutorials();
    if (!isNavFocus()) return;
    for (const auto& card : _cards) card->onUpdate(dt);
    _galleryScrollArea->onUpdate(dt);
    updatePicking();
}

void CardDeckScreen::runTutorials() {
    if (std::exchange(_ranTutorials, true) || !engine::Preferences::getInt("kTutorialEnabled")) return;
    for (const Value& id : *DataDefs::data()->battleDefs->tutorialListDeckScreen)
        if (TutorialManager::instance()->startTutorial(id.ToString(), true)) return;
}

void CardDeckScreen::close() {
    saveCurrentDeck();
    destroyScreen();
}

// A card's page, on which the player may have gone on to other cards, may have made any of them better.
void CardDeckScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    showScreen(true);
    for (const auto& card : _cards)
        if (const auto now = CardClipUtil::getUserCard(card->type()); now != card->card) card->setCard(now);
    updateSummary();
}

void CardDeckScreen::onDestroy() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().unload(file);
    if (_showLaunch) HubScreen::setHudVisible(true);
}

// ---- decks

void CardDeckScreen::loadDeck(int newDeckIndex, bool saveCurrent) {
    if (saveCurrent) saveCurrentDeck();
    _deckPresetIndex = newDeckIndex;
    for (int i = 0; i < int(_arrayPresetButton.size()); i++)
        _arrayPresetButton[std::size_t(i)]->setSelected(i == newDeckIndex);
    const auto mission = campaign();
    UIUtil::setUIText(
        _movie, "card_deck_screen_header/deck_header_text/battle_deck_text",
        _showLaunch && mission
            ? LocaleManager::text(mission->nameLocale.str())
            : LocaleManager::text("deck_screen_battle_deck", ASObject::make({{"index", newDeckIndex + 1}}).get()));

    _selectedCard = nullptr;
    for (const auto& card : _cards) {
        card->showDefault();
        card->leaveSlot();
    }
    cards().loadDeck(newDeckIndex);
    std::size_t place = 0;
    for (const auto& card : cards().deckCards) {
        const auto found =
            std::ranges::find(_cards, card->id.baseType.str(), [](const auto& ui) { return ui->type(); });
        if (place == _cardSlots.size()) break;
        if (found == _cards.end())
            Log::Error("no card " + card->id.baseType.str() + " for the deck");
        else
            _cardSlots[place++]->put(**found, false);
    }
    layoutGallery(false);
}

void CardDeckScreen::saveCurrentDeck() {
    cards().clearDeck();
    for (const auto& slot : _cardSlots)
        if (slot->card) cards().addCardToDeck(slot->card->card);
    cards().saveDeck(_deckPresetIndex, _isDebug, true);
}

float CardDeckScreen::deckPower() const {
    float power = 0;
    for (const auto& slot : _cardSlots)
        if (slot->card) power += CardStatManager::getCardRating(*slot->card->card, false);
    return power;
}

void CardDeckScreen::updateSummary() {
    double energy = 0;
    int count = 0;
    for (const auto& slot : _cardSlots) {
        if (!slot->card) continue;
        energy += std::trunc(double(slot->card->card->cost) * 100) / 100;
        count++;
    }
    UIUtil::setUIText(_summary, "card_power/card_power_text", Culture::number(std::int64_t(deckPower())));
    UIUtil::setUIText(_summary, "energy/energy_text", Culture::number(count ? energy / count : 0, 1));
    UIUtil::setUIText(_summary, "average_text", LocaleManager::text("deck_screen_avg_desc"));
    UIUtil::setUIText(_summary, "total_hp_text", LocaleManager::text("pvp_deck_power"));
    updatePregamePanel();
}

// ---- the card that waits for its place

void CardDeckScreen::deselectAllCards() {
    for (const auto& card : _cards)
        if (card->showsButtons()) card->showDefault();
}

void CardDeckScreen::use(CardUI& card) {
    card.showDefault();
    const auto free = std::ranges::find(_cardSlots, nullptr, [](const auto& slot) { return slot->card; });
    if (free != _cardSlots.end()) return (*free)->addCard(card, true);
    _selectedCard = &card;
    _overlay->gotoAndPlay("fadein");
    _galleryScrollArea->TweenToLocal({0, 0}, 1);
    card.galleryIndex = -1;
    card.moveTo(_overlayContent, _overlayPlace, true);
    layoutGallery(true);
}

// While a card waits the deck's cards tremble, the others fade, and the column stands still.
void CardDeckScreen::updatePicking() {
    using Anim = CardUI::CardAnim;
    const bool isPicking = _selectedCard;
    if (std::exchange(_isPicking, isPicking) == isPicking) return;
    _galleryScrollArea->setEnabled(!isPicking);
    const movie::Listener press(this, &CardDeckScreen::onPressWhilePicking);
    if (isPicking) {
        _movie->add("click", press);
    } else {
        _movie->remove("click", press);
        _overlay->gotoAndPlay("fadeout");
    }
    for (const auto& card : _cards) {
        if (isPicking && card.get() != _selectedCard)
            card->playAnimation(card->slot ? Anim::SHAKE : Anim::FADE_OUT);
        else
            card->playAnimation(!isPicking && !card->slot ? Anim::FADE_IN : Anim::DEFAULT);
    }
}

// Beside everything that can be pressed: the card goes back.
void CardDeckScreen::onPressWhilePicking(movie::MouseEvent& e) {
    for (auto* object = dynamic_cast<movie::DisplayObject*>(e.target); object; object = object->parent())
        if (const auto* sprite = dynamic_cast<movie::Sprite*>(object); sprite && sprite->buttonMode) return;
    _selectedCard = nullptr;
    layoutGallery(true);
}

// ---- what the buttons of a card open

void CardDeckScreen::showInfo(CardUI& card) {
    card.showDefault();
    addChild(CardInfoScreen::factory(CardInfoDocumentUnit::factory(card.card)));
    showScreen(false);
}

void CardDeckScreen::askToUnlock(CardUI& card) {
    const std::string type = card.type();
    if (!cards().canPurchaseCard(type, false)) return;
    const CostSet cost = cards().getPurchaseCost(type);
    const auto data = std::make_shared<UpgradeScreenData>();
    data->_actionType = UpgradeScreenData::Action::UNLOCK;
    data->_cardType = UpgradeScreenData::CardType::UNIT;
    data->_onConfirm = [this, type] {
        return cards().purchaseCard(type)->done(whileAlive(this, [this, type] { onUnlocked(type); }));
    };
    data->_getClipCurrent = [shown = card.card] { return CardClipUtil::makeCard(shown); };
    data->_headerName = card.locName;
    data->_onConfirmCost = cost.cur.caSoftC().val;
    data->_canAfford = UserManager::user->canAffordCostSet(cost, false);
    addChild(ConfirmUpgradeScreen::factory(data));
}

void CardDeckScreen::onUnlocked(const std::string& cardType) {
    const auto unlocked = CardClipUtil::getUserCard(cardType);
    for (const auto& card : _cards)
        if (card->type() == cardType) card->setCard(unlocked);
    layoutGallery(_currentFilter, true, false);
    _galleryScrollArea->TweenToLocal({0, 0}, 1);
    if (const auto reveal = CardNewTypeScreen::factory(unlocked)) {
        addChild(reveal);
        showScreen(false);
    }
}

} // namespace ZOL
