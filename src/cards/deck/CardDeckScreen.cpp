#include "cards/deck/CardDeckScreen.h"

#include "cards/info/CardInfoDocumentUnit.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/model/BattleCards.h"
#include "cards/model/CardStatManager.h"
#include "core/Strings.h"
#include "defs/CardDefs.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cstdio>

namespace ZOL {

SCREEN_TYPE(CardDeckScreen);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/ComponentsCombat_shared.swf", "UI/ComponentsCards_shared.swf",
                                   "UI/Components_CA_CardImages_shared.swf"};
constexpr int kMaxIconsPerRow = 4;
constexpr float kStepX = 246, kStepY = 372, kLeft = 60, kSlotTop = 45, kSectionY = 40;

BattleCards& cards() { return *UserManager::user->battleCards; }

void place(const MovieClipPtr& clip, std::size_t index, float top) {
    clip->setPosition(kStepX * float(index % kMaxIconsPerRow), top + kStepY * float(index / kMaxIconsPerRow));
}

} // namespace

void CardDeckScreen::onMovieLoaded() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().load(file);
    if (const auto veil = find("selected_card")) veil->gotoAndStop(veil->totalFrames());
    UIUtil::setUIVisible(_movie, "selected_card/content", false);
    _galleryScrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _galleryScrollArea->Contents->removeAllChildren();
    const auto section = [this](const char* path, const char* name) {
        const auto clip = std::make_shared<MovieClip>(path);
        clip->name = name;
        _galleryScrollArea->Contents->addChild(clip);
        return clip;
    };
    _locked = section("UI/Global_DeckManagement.swf:LockedCardsBlock", "lockedCards");
    _unlocked = section("UI/KestroComponents_shared.swf:DeckCollectionBlock_shared", "unlockedCards");
    _summary = section("UI/Global_DeckManagement.swf:SummaryBlock", "energySection");
    _deck = section("UI/Global_DeckManagement.swf:Deck", "deck_section");
    for (const auto& block : {_locked, _unlocked}) UIUtil::setUIVisible(block, "filter_button", false);
    UIUtil::setUIVisible(_unlocked, "num_CollectionFound", false);
    for (int i = 0; i < BattleCards::kMaxUserDecks; i++)
        _presets.push_back(UIUtil::createButton(
            _movie, "header_main/preset_buttons/preset_" + std::to_string(i), [this, i] { loadDeck(i, true); }, {},
            std::to_string(i + 1)));
    makeSlots();
    makeCards();
    _galleryScrollArea->Reset();
    loadDeck(cards().getCurrentDeckID(), false);
}

void CardDeckScreen::makeSlots() {
    const auto anchor = _deck->child<MovieClip>("deck_anchor");
    for (int i = 0; i < DataDefs::data()->cardDefs->maxDeckSize; i++) {
        const auto slot = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardDeckSlot");
        slot->name = "Deck Slot" + std::to_string(i);
        anchor->addChild(slot);
        place(slot, std::size_t(i), kSlotTop);
        _slots.push_back(slot);
    }
    _inSlots.resize(_slots.size());
}

void CardDeckScreen::makeCards() {
    for (const std::string& type : DataDefs::data()->unitDefs->getCardTypes()) {
        const auto card = CardClipUtil::getUserCard(type);
        if (!card || card->hideCard) continue;
        auto made = std::make_unique<CardUI>();
        CardUI& ui = *made;
        ui.card = card;
        ui.locked = !CardClipUtil::isCardUnlocked(type);
        ui.clip = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardSimple_shared");
        ui.clip->name = "Card." + type;
        showCard(ui);
        if (ui.locked) {
            ui.progress = std::make_unique<ProgressBar>(ui.clip->child<MovieClip>("progressbar"));
            CardClipUtil::setProgressBar(ui.progress.get(), *card);
        } else {
            ui.press = UIUtil::createButton(ui.clip, "card_body", [this, &ui] { onCard(ui); });
            const auto buttons = ui.clip->child<MovieClip>("buttons");
            UIUtil::setUIVisible(buttons, "bg_vantor", CardClipUtil::getIsVantor(card.get()));
            buttons->gotoAndStop("owned_info");
            ui.info = UIUtil::createButton(
                buttons, "info_btn", [this, &ui] { onInfo(ui); }, {}, LocaleManager::text("card_info_button"));
            ui.use = UIUtil::createButton(
                buttons, "equip_btn", [this, &ui] { onUse(ui); }, {}, LocaleManager::text("s_manageicon_equip_btn"));
        }
        _cards.push_back(std::move(made));
    }
    std::ranges::stable_sort(_cards, {}, [](const auto& card) { return card->card->id.rarity; });
}

void CardDeckScreen::showCard(CardUI& card) {
    CardClipUtil::setCard(card.clip, *card.card, false);
    card.clip->gotoAndStop(card.locked ? "locked" : "base");
}

void CardDeckScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    if (auto* hud = MainHudTopWrapper::instance())
        hud->set(this, HubLoop::CombatArmy, true, true, false, MainHudTop::Mode::SUB_SML);
}

void CardDeckScreen::onUpdate(float dt) { _galleryScrollArea->onUpdate(dt); }

void CardDeckScreen::onBackPressed() {
    saveCurrentDeck();
    destroyScreen();
}

// A card's page may have made it better.
void CardDeckScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    showScreen(true);
    for (const auto& ui : _cards) {
        const auto card = CardClipUtil::getUserCard(ui->card->id.baseType);
        if (card == ui->card) continue;
        ui->card = card;
        showCard(*ui);
    }
    updateSummary();
}

void CardDeckScreen::onDestroy() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().unload(file);
}

// ---- decks

void CardDeckScreen::loadDeck(int newDeckIndex, bool saveCurrent) {
    if (saveCurrent) saveCurrentDeck();
    _deckPresetIndex = newDeckIndex;
    for (int i = 0; i < int(_presets.size()); i++) _presets[std::size_t(i)]->setSelected(i == newDeckIndex);
    UIUtil::setUIText(
        _movie, "header_main/deck_header_text/battle_deck_text",
        LocaleManager::text("deck_screen_battle_deck", ASObject::make({{"index", newDeckIndex + 1}}).get()));
    showButtons(nullptr);
    pick(nullptr);
    std::ranges::fill(_inSlots, nullptr);
    cards().loadDeck(newDeckIndex);
    std::size_t slot = 0;
    for (const auto& card : cards().deckCards) {
        const auto found = std::ranges::find_if(
            _cards, [&](const auto& ui) { return !ui->locked && ui->card->id.baseType == card->id.baseType; });
        if (found != _cards.end() && slot < _inSlots.size()) _inSlots[slot++] = found->get();
    }
    layoutGallery();
}

void CardDeckScreen::saveCurrentDeck() {
    cards().clearDeck();
    for (const CardUI* card : _inSlots)
        if (card) cards().addCardToDeck(card->card);
    cards().saveDeck(_deckPresetIndex, false, true);
}

bool CardDeckScreen::inDeck(const CardUI& card) const { return std::ranges::find(_inSlots, &card) != _inSlots.end(); }

void CardDeckScreen::onCard(CardUI& card) {
    if (_selectedCard) {
        const auto slot = std::ranges::find(_inSlots, &card);
        if (slot != _inSlots.end()) return put(*_selectedCard, std::size_t(slot - _inSlots.begin()));
        return pick(nullptr);
    }
    UiEvents::playSound("kCACardSelect");
    showButtons(_open == &card ? nullptr : &card);
}

// Into the first free place. Without one the player chooses the card that has to go.
void CardDeckScreen::onUse(CardUI& card) {
    showButtons(nullptr);
    const auto free = std::ranges::find(_inSlots, nullptr);
    if (free != _inSlots.end()) return put(card, std::size_t(free - _inSlots.begin()));
    pick(&card);
    _galleryScrollArea->TweenToLocal({0, 0}, 1);
}

// While a card waits for its place the deck's cards tremble, and the others fade.
void CardDeckScreen::pick(CardUI* card) {
    _selectedCard = card;
    for (const auto& ui : _cards)
        if (!ui->locked && ui.get() != card) ui->clip->gotoAndPlay(!card ? "base" : inDeck(*ui) ? "shake2" : "fadeout");
}

void CardDeckScreen::onInfo(CardUI& card) {
    showButtons(nullptr);
    addChild(CardInfoScreen::factory(CardInfoDocumentUnit::factory(card.card)));
    showScreen(false);
}

void CardDeckScreen::put(CardUI& card, std::size_t slot) {
    pick(nullptr);
    _inSlots[slot] = &card;
    layoutGallery();
    saveCurrentDeck();
    UiEvents::playSound("kCAEquipCard");
}

void CardDeckScreen::showButtons(CardUI* card) {
    if (_open) UIUtil::setUIVisible(_open->clip, "buttons", false);
    _open = card;
    if (!card) return;
    UIUtil::setUIVisible(card->clip, "buttons", true);
    const auto slot = std::ranges::find(_inSlots, card);
    const bool isInDeck = slot != _inSlots.end();
    card->clip->child<MovieClip>("buttons")->gotoAndStop(isInDeck ? "equip_info" : "owned_info");
    const MovieClipPtr& raised = isInDeck ? _slots[std::size_t(slot - _inSlots.begin())] : card->clip;
    raised->parent()->addChild(raised); // above the next row

    const auto hud = ScreenManager::instance()->bottomHud();
    if (!hud) return;
    const MovieClip& column = *_galleryScrollArea->Contents;
    const movie::Rect buttons = card->clip->child("buttons")->bounds(column);
    const float hidden = buttons.y + buttons.height - hud->bounds(column).y;
    if (hidden > 0) _galleryScrollArea->TweenToLocal({0, _galleryScrollArea->Position().y + hidden}, 1);
}

// ---- the column

void CardDeckScreen::layoutGallery() {
    std::size_t owned = 0, missing = 0;
    for (const auto& ui : _cards) {
        const auto slot = std::ranges::find(_inSlots, ui.get());
        if (slot != _inSlots.end()) {
            _slots[std::size_t(slot - _inSlots.begin())]->addChild(ui->clip);
            ui->clip->setPosition(0, 0);
            continue;
        }
        const auto anchor = (ui->locked ? _locked : _unlocked)->child<MovieClip>("card_anchor");
        anchor->setX(kLeft);
        anchor->addChild(ui->clip);
        place(ui->clip, ui->locked ? missing++ : owned++, 0);
    }
    const auto locked = std::size_t(std::ranges::count_if(_cards, [](const auto& ui) { return ui->locked; }));
    const auto counts = ASObject::make({{"available_cards", int(_cards.size() - locked)},
                                        {"locked_cards", int(locked)},
                                        {"total_cards", int(_cards.size())}});
    UIUtil::setUIText(_unlocked, "card_collection_text", LocaleManager::text("deck_screen_collection", counts.get()));
    UIUtil::setUIText(_locked, "txt", LocaleManager::text("deck_screen_locked_collection", counts.get()));
    _unlocked->setVisible(owned > 0);
    _locked->setVisible(missing > 0);
    float y = 0;
    for (const auto& block : {_deck, _summary, _unlocked, _locked}) {
        if (!block->visible()) continue;
        block->setY(y);
        y += block->height() + kSectionY;
    }
    _galleryScrollArea->updateClamp();
    if (const auto hud = ScreenManager::instance()->bottomHud()) _galleryScrollArea->Clamp.height += hud->height();
    updateSummary();
}

void CardDeckScreen::updateSummary() {
    float power = 0;
    double energy = 0;
    int count = 0;
    for (const CardUI* card : _inSlots) {
        if (!card) continue;
        power += CardStatManager::getCardRating(*card->card, false);
        energy += double(card->card->cost);
        count++;
    }
    char average[16];
    std::snprintf(average, sizeof average, "%.1f", count ? energy / count : 0.0);
    UIUtil::setUIText(_summary, "card_power/card_power_text", std::to_string(int(power)));
    UIUtil::setUIText(_summary, "energy/energy_text", average);
    UIUtil::setUIText(_summary, "average_text", LocaleManager::text("deck_screen_avg_desc"));
    UIUtil::setUIText(_summary, "total_hp_text", LocaleManager::text("pvp_deck_power"));
}

} // namespace ZOL
