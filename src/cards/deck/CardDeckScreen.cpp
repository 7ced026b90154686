#include "cards/deck/CardDeckScreen.h"

#include "cards/deck/CardSlot.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"
#include "platform/movie/TextField.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/CardClipUtil.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

DESCRIBE(CardDeckScreen::CardDeckScreenCreationParams, FIELD(campaign_id), FIELD(isPvP), FIELD(isDebug),
         FIELD(showLaunch), FIELD(energyCost));
SCREEN_TYPE(CardDeckScreen);

using movie::MovieClip;

namespace {

constexpr float kSlotTop = 45;
constexpr float kDebugButtonX = 40, kDebugButtonY = 20;

} // namespace

std::shared_ptr<CardDeckScreen> CardDeckScreen::createScreen() {
    return UIUtil::createScreen<CardDeckScreen>(kMovie, true);
}

void CardDeckScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/ComponentsCombat_shared.swf", "UI/ComponentsCards_shared.swf",
                                       "UI/Components_CA_CardImages_shared.swf"};
    keepMovies(kMovies);
    bIsDebug = params<Params>().isDebug;
    _showLaunch = createParams && (params<Params>().showLaunch || bIsDebug);
    tooltip = std::make_unique<CardTooltip>();
    makeOverlay();
    makeSections();
    makeHeader();
    makeSlots();
    makeCards();
    if (_showLaunch) makePregamePanel();
    _footPadding->setBox(movie::Rect{0, 0, 1, foot() ? foot()->height() : 0}, false);
    loadDeck(UserManager::cards().getCurrentDeckID(), false);
    _galleryScrollArea->Reset();
    for (const auto& card : _cards) card->cull();
    offerPresetDeck();
}

void CardDeckScreen::makeOverlay() {
    _selectedCardOverlayContainer = find("selected_card");
    _selectedCardOverlayContainer->gotoAndStop(_selectedCardOverlayContainer->totalFrames());
    _selectedCardOverlayContent = find("selected_card/content");
    _selectedCardOverlayContent->setVisible(false);
    _selectedCardOverlayAnchor = find("selected_card/content/selected_card_anchor");
}

void CardDeckScreen::makeHeader() {
    header = find("header_main");
    header->name = "card_deck_screen_header";
    for (int i = 0; i < BattleCards::kMaxUserDecks; i++)
        _arrayPresetButton.push_back(UIUtil::createButton(header, "preset_buttons/preset_" + std::to_string(i),
                                                          std::to_string(i + 1), [this, i] {
                                                              loadDeck(i, true);
                                                              _galleryScrollArea->TweenToLocal({0, 0}, 1);
                                                          }));
    if (!bIsDebug) return;
    UIUtil::setUIVisible(header, "deck_header_text", false); // these take its place
    const auto addButton = [this](const char* name, const std::string& label, UIUtil::Click click) {
        const auto clip = std::make_shared<MovieClip>("UI/KestroComponents_shared.swf:Button_shared");
        clip->name = name;
        clip->setScale(0.4f, 0.4f); // the tabs stay free
        clip->setPosition(kDebugButtonX + float(_debugButtons.size()) * clip->width(), kDebugButtonY);
        header->addChild(clip);
        _debugButtons.push_back(UIUtil::createButton(clip, "", label, std::move(click)));
    };
    addButton("btn_debug_clear_cards", LocaleManager::text("clear_cards"), [this] {
        for (const auto& slot : _cardSlots)
            if (slot->HasCard()) slot->_card->Return(true);
    });
    addButton("decksize_prev_btn", "-", [this] { _updateDeckSize(_curDeckSize - 1); });
    addButton("decksize_next_btn", "+", [this] { _updateDeckSize(_curDeckSize + 1); });
}

void CardDeckScreen::makeSlots() {
    const auto anchor = deckSection->child<MovieClip>("deck_anchor");
    for (int i = 0; i < DataDefs::data()->cardDefs->maxDeckSize; i++) {
        const auto clip = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardDeckSlot");
        clip->name = "Deck Slot" + std::to_string(i);
        anchor->addChild(clip);
        const movie::Point place = placeOf(i);
        clip->setPosition(place.x, place.y + kSlotTop);
        _cardSlots.push_back(std::make_shared<CardSlot>(*this, clip, i));
    }
}

void CardDeckScreen::makeCards() {
    for (const std::string& type : DataDefs::data()->unitDefs->getCardTypes()) {
        const auto card = CardClipUtil::getUserCard(type);
        if (!card || card->hideCard) continue;
        const auto made = std::make_shared<CardUI>(
            *this, std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardSimple_shared"));
        made->init();
        made->setCard(card);
        _cards.push_back(made);
    }
}

CardDeckScreen::CardUI* CardDeckScreen::findCard(std::string_view cardType) const {
    const auto found = std::ranges::find(_cards, cardType, [](const auto& card) { return card->type(); });
    return found != _cards.end() ? found->get() : nullptr;
}

// ---- life

void CardDeckScreen::onAdded() {
    if (getParent()->getMovieClip()) getParent()->getMovieClip()->setVisible(false);
}
void CardDeckScreen::onRemoved() {
    if (getParent()->getMovieClip()) getParent()->getMovieClip()->setVisible(true);
}

void CardDeckScreen::onNavFocusAdded() {
    showScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::CombatArmy, {.pveEnergy = true, .mode = MainHudTop::Mode::SUB_SML});
    // What was open may have made cards better.
    for (const auto& card : _cards)
        if (const auto now = CardClipUtil::getUserCard(card->type()); now != card->_card) card->setCard(now);
    loadDeck(UserManager::cards().getCurrentDeckID(), false); // before a mission he may have chosen another one
}

void CardDeckScreen::onUpdate(float dt) {
    runTutorials();
    if (!isNavFocus()) return;
    for (const auto& card : _cards) card->onUpdate(dt);
    _galleryScrollArea->onUpdate(dt);
    layoutGallery(false, true);
    updateStatus();
}

void CardDeckScreen::runTutorials() {
    if (!std::exchange(_ranTutorials, true))
        TutorialManager::instance()->startFirst(DataDefs::data()->battleDefs->tutorialListDeckScreen);
}

void CardDeckScreen::close() {
    saveCurrentDeck();
    destroyScreen();
}

void CardDeckScreen::onDestroy() { _noTabs.reset(); }

// ---- decks

void CardDeckScreen::updateHeaderText() {
    const auto fought = _showLaunch ? scenario() : nullptr;
    UIUtil::setUIText(header, "deck_header_text/battle_deck_text",
                      fought ? LocaleManager::text(fought->name.str())
                             : LocaleManager::text("deck_screen_battle_deck", {{"index", _deckPresetIndex + 1}}));
}

void CardDeckScreen::_updateHeaderButton(int newDeckIndex) {
    for (int i = 0; i < std::ssize(_arrayPresetButton); i++)
        _arrayPresetButton[std::size_t(i)]->setSelected(i == newDeckIndex);
}

void CardDeckScreen::loadDeck(int newDeckIndex, bool saveCurrent) {
    if (saveCurrent) saveCurrentDeck();
    _deckPresetIndex = newDeckIndex;
    _updateHeaderButton(newDeckIndex);
    updateHeaderText();
    _selectedCard = nullptr;
    for (const auto& card : _cards) card->playAnimation(CardUI::CardAnim::DEFAULT);
    for (const auto& slot : _cardSlots)
        if (slot->HasCard()) slot->_card->Return(false);

    UserManager::cards().loadDeck(newDeckIndex);
    const BattleCards::Deck& deck = UserManager::cards().deckCards;
    if (saveCurrent) UserManager::cards().saveDeck(newDeckIndex, bIsDebug, true); // raids train it
    for (std::size_t i = 0; i < std::min(_cardSlots.size(), deck.size()); i++) {
        if (CardUI* card = findCard(deck[i]->id.baseType.view()))
            _cardSlots[i]->hold(*card, false);
        else
            Log::Error("WTF NO CARD " + deck[i]->id.baseType.str());
    }
    layoutGallery(true, false);
    _updateCurrentPower();
}

void CardDeckScreen::saveCurrentDeck() {
    UserManager::cards().clearDeck();
    for (const auto& slot : usedSlots())
        if (slot->HasCard()) UserManager::cards().addCardToDeck(slot->_card->_card);
    UserManager::cards().saveDeck(_deckPresetIndex, bIsDebug, true);
    _updateCurrentPower();
}

void CardDeckScreen::_updateDeckSize(int size) {
    _curDeckSize = std::clamp(size, 1, int(_cardSlots.size()));
    UIUtil::setUIVisible(deckSection, "decksize_label", true);
    UIUtil::setUIText(deckSection, "decksize_label/label", std::to_string(_curDeckSize));
    for (const auto& slot : _cardSlots) {
        slot->setVisible(slot->_indexInDeck < _curDeckSize);
        if (!slot->Visible() && slot->HasCard()) slot->_card->Return(true);
    }
}

std::span<const std::shared_ptr<CardDeckScreen::CardSlot>> CardDeckScreen::usedSlots() const {
    return std::span(_cardSlots).first(std::min(_cardSlots.size(), std::size_t(_curDeckSize)));
}

// ---- what the deck is worth

float CardDeckScreen::_getCurrentDeckPower() const {
    float power = 0;
    for (const auto& slot : usedSlots())
        if (slot->HasCard()) power += CardStatManager::getCardRating(*slot->_card->_card, false);
    return power;
}

float CardDeckScreen::_getCurrentDeckEnergyAverage() const {
    double energy = 0;
    int count = 0;
    for (const auto& slot : usedSlots()) {
        if (!slot->HasCard()) continue;
        energy += std::trunc(double(slot->_card->_card->cost) * 100) / 100;
        count++;
    }
    return count ? float(energy) / float(count) : 0;
}

void CardDeckScreen::_updateCurrentPower() {
    UIUtil::setUIText(_energySection, "card_power/card_power_text",
                      Culture::number(std::int64_t(_getCurrentDeckPower())));
    UIUtil::setUIText(_energySection, "energy/energy_text", Culture::number(_getCurrentDeckEnergyAverage(), 1));
    UIUtil::setUIText(_energySection, "average_text", LocaleManager::text("deck_screen_avg_desc"));
    const auto average = _energySection->child<movie::TextField>("average_text");
    const auto energy = _energySection->child("energy");
    if (average && energy) energy->setLeft(average->x() + average->textBounds().xMax() + GlobalUI::kIconToTextPadding);
    UIUtil::setUIText(_energySection, "total_hp_text", LocaleManager::text("pvp_deck_power"));
    updatePowerPanels();
    checkAndSetLaunchButton();
}

// ---- the card that waits for its place

void CardDeckScreen::deselectAllCards() {
    for (const auto& card : _cards)
        if (card->showsButtons()) card->playAnimation(CardUI::CardAnim::DEFAULT);
}

// While a card waits the deck's cards tremble, the others fade, and the column stands still.
void CardDeckScreen::updateStatus() {
    using Anim = CardUI::CardAnim;
    const DeckScreenStatus status = _selectedCard ? DeckScreenStatus::EDITING_DECK : DeckScreenStatus::BROWSING;
    if (std::exchange(_status, status) == status) return;
    const bool isEditing = status == DeckScreenStatus::EDITING_DECK;
    _galleryScrollArea->setEnabled(!isEditing && !_isScrollLocked);
    if (_pregamePanel) _pregamePanel->mouseChildren = !isEditing; // FIGHT lies in the dark, too
    const movie::Listener click(this, &CardDeckScreen::onClick);
    if (isEditing) {
        _movie->add("click", click);
    } else {
        _movie->remove("click", click);
        _selectedCardOverlayContainer->gotoAndPlay("fadeout");
    }
    for (const auto& card : _cards) {
        if (!isEditing)
            card->playAnimation(card->currentAnim() == Anim::FADE_OUT ? Anim::FADE_IN : Anim::DEFAULT);
        else if (card.get() != _selectedCard)
            card->playAnimation(card->_slot ? Anim::SHAKE : Anim::FADE_OUT);
    }
}

// Beside everything that can be pressed: the card goes back.
void CardDeckScreen::onClick(movie::MouseEvent& e) {
    if (!_selectedCard) return;
    for (auto* object = dynamic_cast<movie::DisplayObject*>(e.target); object; object = object->parent())
        if (const auto* sprite = dynamic_cast<movie::Sprite*>(object); sprite && sprite->buttonMode) return;
    std::exchange(_selectedCard, nullptr)->Return(true);
}

} // namespace ZOL
