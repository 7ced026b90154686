// The cards that aren't in the deck, in one column with it: first those that the player has, then those that he has to
// find.
#include "cards/deck/DeckCard.h"
#include "cards/model/CardStatManager.h"
#include "core/Culture.h"
#include "net/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr const char* kKeyCardDeckScreenGalleryFilter = "CardDeckScreenGalleryFilter";
constexpr int kMaxIconsPerRow = 4;
constexpr float kStepX = 246, kStepY = 372; // from a card to the next
constexpr float kLeft = 60, kSlotTop = 45, kSectionY = 40;

movie::Point placeOf(int index) {
    return {kStepX * float(index % kMaxIconsPerRow), kStepY * float(index / kMaxIconsPerRow)};
}

std::string nameOf(CardDeckScreen::GalleryFilter filter) {
    constexpr const char* kNames[] = {"combat_card_alphabetical", "combat_card_cost", "combat_card_rarity"};
    return LocaleManager::text(kNames[int(filter)]);
}

} // namespace

void CardDeckScreen::makeSections() {
    _galleryScrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _galleryScrollArea->Contents->removeAllChildren();
    _galleryScrollArea->Contents->name = "card_deck_screen_vert_scroll";
    const auto section = [this](const char* path, const char* name) {
        const auto clip = std::make_shared<MovieClip>(path);
        clip->name = name;
        _galleryScrollArea->Contents->addChild(clip);
        if (const auto anchor = clip->child("card_anchor")) anchor->setX(kLeft);
        return clip;
    };
    // What comes later lies above: a card's buttons hang into the section below it.
    _lockedGallery = section("UI/Global_DeckManagement.swf:LockedCardsBlock", "lockedCards");
    _unlockedGallery = section("UI/KestroComponents_shared.swf:DeckCollectionBlock_shared", "unlockedCards");
    _summary = section("UI/Global_DeckManagement.swf:SummaryBlock", "energySection");
    _deckSection = section("UI/Global_DeckManagement.swf:Deck", "deck_section");
    UIUtil::setUIVisible(_unlockedGallery, "num_CollectionFound", false);
    const auto filterButton = [this](const MovieClipPtr& gallery) {
        return UIUtil::createButton(gallery, "filter_button", [this] { toNextLayout(); });
    };
    _filterButtonUnlocked = filterButton(_unlockedGallery);
    _filterButtonLocked = filterButton(_lockedGallery);
    _currentFilter = GalleryFilter(
        UserManager::user->clientSession.getInt(kKeyCardDeckScreenGalleryFilter, int(GalleryFilter::RARITY)));
}

void CardDeckScreen::placeSlot(CardSlot& slot) {
    const movie::Point place = placeOf(slot.index);
    slot.clip->setPosition(place.x, place.y + kSlotTop);
}

void CardDeckScreen::toNextLayout() {
    const auto next = GalleryFilter((int(_currentFilter) + 1) % 3);
    UserManager::user->clientSession.setInt(kKeyCardDeckScreenGalleryFilter, int(next));
    layoutGallery(next, false, true);
}

// First those that are still to be found, the nearest one before all others.
void CardDeckScreen::sortCards(GalleryFilter filter) {
    const auto byName = [](const CardUI& a, const CardUI& b) { return Culture::compare(a.locName, b.locName); };
    const auto byRarity = [](const CardUI& a, const CardUI& b) { return a.card->id.rarity - b.card->id.rarity; };
    const auto byCost = [](const CardUI& a, const CardUI& b) {
        return a.card->cost == b.card->cost ? 0 : a.card->cost < b.card->cost ? -1 : 1;
    };
    const auto order = [&](const CardUI& a, const CardUI& b) {
        if (a.locked() != b.locked()) return a.locked() ? -1 : 1;
        if (a.locked()) {
            const float progressA = CardStatManager::unlockProgressNormalised(a.card.get()),
                        progressB = CardStatManager::unlockProgressNormalised(b.card.get());
            if (progressA != progressB) return progressA > progressB ? -1 : 1;
        }
        int order = filter == GalleryFilter::COST ? byCost(a, b) : filter == GalleryFilter::RARITY ? byRarity(a, b) : 0;
        if (order == 0) order = byName(a, b);
        return order != 0 ? order : byRarity(a, b);
    };
    std::ranges::stable_sort(_cards, [&](const auto& a, const auto& b) { return order(*a, *b) < 0; });
}

void CardDeckScreen::layoutGallery(GalleryFilter filter, bool forceSort, bool animate) {
    if (filter != _currentFilter || forceSort) sortCards(filter);
    _currentFilter = filter;
    for (Button* button : {_filterButtonUnlocked.get(), _filterButtonLocked.get()}) button->setText(nameOf(filter));

    int owned = 0, missing = 0;
    for (const auto& card : _cards) {
        if (card->slot || card.get() == _selectedCard) continue;
        const int index = card->locked() ? missing++ : owned++;
        const auto anchor = (card->locked() ? _lockedGallery : _unlockedGallery)->child<MovieClip>("card_anchor");
        if (index == card->galleryIndex && animate && card->clip()->parent() == anchor.get()) continue;
        card->galleryIndex = index;
        card->moveTo(anchor, placeOf(index), animate);
    }
    updateCounts();
    stackSections();
    updateSummary();
}

void CardDeckScreen::updateCounts() {
    const auto count = [this](const auto& isMeant) { return int(std::ranges::count_if(_cards, isMeant)); };
    const int locked = count([](const auto& card) { return card->locked(); });
    const int inGallery = count([](const auto& card) { return !card->locked() && !card->slot; });
    const auto counts = ASObject::make({{"available_cards", int(_cards.size()) - locked},
                                        {"locked_cards", locked},
                                        {"total_cards", int(_cards.size())}});
    UIUtil::setUIText(_unlockedGallery, "card_collection_text",
                      LocaleManager::text("deck_screen_collection", counts.get()));
    UIUtil::setUIText(_lockedGallery, "txt", LocaleManager::text("deck_screen_locked_collection", counts.get()));
    _unlockedGallery->setVisible(inGallery > 0);
    _lockedGallery->setVisible(locked > 0);
    _filterButtonUnlocked->setVisible(inGallery > 0);
    _filterButtonLocked->setVisible(inGallery == 0);
}

void CardDeckScreen::stackSections() {
    float y = 0;
    for (const auto& section : {_deckSection, _summary, _unlockedGallery, _lockedGallery}) {
        if (!section->visible()) continue;
        section->setY(y);
        y += section->height() + kSectionY;
    }
    _galleryScrollArea->updateClamp();
    // What stands at the foot of the screen must not cover the last row.
    const movie::DisplayObject* foot =
        _pregamePanel ? _pregamePanel.get() : ScreenManager::instance()->bottomHud().get();
    if (foot) _galleryScrollArea->Clamp.height += foot->height();
}

// With the buttons below it.
void CardDeckScreen::scrollIntoView(const movie::DisplayObject& clip) {
    const MovieClip& column = *_galleryScrollArea->Contents;
    const auto foot = _pregamePanel ? _pregamePanel : ScreenManager::instance()->bottomHud();
    const auto header = _movie->child("header_main");
    if (!foot || !header) return;
    const movie::Rect card = clip.bounds(column), head = header->bounds(column);
    constexpr float kButtons = 140;
    const float below = card.y + card.height + kButtons - foot->bounds(column).y, above = head.y + head.height - card.y;
    const float offset = below > 0 ? below : above > 0 ? -above : 0;
    if (offset != 0) _galleryScrollArea->TweenToLocal({0, _galleryScrollArea->Position().y + offset}, 1);
}

void CardDeckScreen::scrollToCard(std::string_view cardType) {
    const auto found = std::ranges::find(_cards, cardType, [](const auto& card) { return card->type(); });
    if (found == _cards.end()) return;
    const CardUI& card = **found;
    if (card.slot) return _galleryScrollArea->TweenToLocal({0, 0}, 1);
    const movie::Rect place = card.clip()->bounds(*_galleryScrollArea->Contents);
    _galleryScrollArea->TweenToLocal({0, place.y - place.height / 2}, 1);
}

} // namespace ZOL
