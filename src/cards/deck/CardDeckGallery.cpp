// The cards that aren't in the deck, in one column with it: first those that the player has, then those that he has to
// find.
#include "cards/deck/CardUI.h"
#include "core/Culture.h"
#include "platform/movie/Layout.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr const char* kKeyCardDeckScreenGalleryFilter = "CardDeckScreenGalleryFilter";
constexpr int kMaxIconsPerRow = 4;
constexpr float kBufX = 10, kBufY = 56, kSectionY = 40;

std::string nameOf(CardDeckScreen::GalleryFilter filter) {
    constexpr const char* filter_locales[] = {"combat_card_alphabetical", "combat_card_cost", "combat_card_rarity"};
    return LocaleManager::text(filter_locales[int(filter)]);
}

} // namespace

void CardDeckScreen::makeSections() {
    _galleryScrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _galleryScrollArea->Contents->removeAllChildren();
    _galleryScrollArea->Contents->name = "card_deck_screen_vert_scroll";

    const auto collider = MovieClip("UI/ComponentsCards_shared.swf:CardSimple_shared").child("collider");
    _cellSize = {collider->width() + kBufX, collider->height() + kBufY};
    const float left = (movie::Screen::kWidth - kMaxIconsPerRow * _cellSize.x + kBufX) / 2 - collider->x();
    const auto section = [&](const char* path, const char* name, const char* anchor = "") {
        const auto clip = *path ? std::make_shared<MovieClip>(path) : std::make_shared<MovieClip>();
        clip->name = name;
        if (const auto holder = clip->child(anchor)) holder->setX(left);
        _sections.push_back(clip);
        return clip;
    };
    deckSection = section("UI/Global_DeckManagement.swf:Deck", "deck_section", "deck_anchor");
    _energySection = section("UI/Global_DeckManagement.swf:SummaryBlock", "energySection");
    unlockedGallerySection =
        section("UI/KestroComponents_shared.swf:DeckCollectionBlock_shared", "unlockedCards", "card_anchor");
    lockedGallerySection = section("UI/Global_DeckManagement.swf:LockedCardsBlock", "lockedCards", "card_anchor");
    // So that the last row can be brought above what stands at the foot of the screen, with its buttons.
    _footPadding = section("", "bottomHudPadding");
    section("", "extraCardVerticalPadding")->setBox(movie::Rect{0, 0, 1, _cellSize.y / 2}, false);
    // What comes later lies above: a card's buttons hang into the section below it.
    for (auto clip = _sections.rbegin(); clip != _sections.rend(); ++clip)
        _galleryScrollArea->Contents->addChild(*clip);
    unlockedCardAnchor = unlockedGallerySection->child<MovieClip>("card_anchor");
    lockedCardAnchor = lockedGallerySection->child<MovieClip>("card_anchor");
    UIUtil::setUIVisible(unlockedGallerySection, "num_CollectionFound", false);

    _currentFilter = GalleryFilter(
        UserManager::user->clientSession.getInt(kKeyCardDeckScreenGalleryFilter, int(GalleryFilter::RARITY)));
    const auto filterButton = [this](const MovieClipPtr& gallery) {
        return UIUtil::createButton(gallery, "filter_button", nameOf(_currentFilter), [this] { toNextLayout(); });
    };
    _filterButtonUnlocked = filterButton(unlockedGallerySection);
    _filterButtonLocked = filterButton(lockedGallerySection);
}

movie::Point CardDeckScreen::placeOf(int index) const {
    return {_cellSize.x * float(index % kMaxIconsPerRow), _cellSize.y * float(index / kMaxIconsPerRow)};
}

// ---- their order

void CardDeckScreen::toNextLayout() {
    const auto next = GalleryFilter((int(_currentFilter) + 1) % 3);
    UserManager::user->clientSession.setInt(kKeyCardDeckScreenGalleryFilter, int(next));
    layoutGallery(next, false, true);
}

// First those that are still to be found, the nearest one before all others.
void CardDeckScreen::sortCards(GalleryFilter filter) {
    const auto byName = [](const CardUI& a, const CardUI& b) { return Culture::compare(a.locName, b.locName); };
    const auto byRarity = [](const CardUI& a, const CardUI& b) { return a._card->id.rarity - b._card->id.rarity; };
    const auto byCost = [](const CardUI& a, const CardUI& b) {
        return a._card->cost == b._card->cost ? 0 : a._card->cost < b._card->cost ? -1 : 1;
    };
    const auto order = [&](const CardUI& a, const CardUI& b) {
        if (a.locked() != b.locked()) return a.locked() ? -1 : 1;
        if (a.locked()) {
            const float progressA = CardStatManager::unlockProgressNormalised(a._card.get()),
                        progressB = CardStatManager::unlockProgressNormalised(b._card.get());
            if (progressA != progressB) return progressA > progressB ? -1 : 1;
        }
        int order = filter == GalleryFilter::COST ? byCost(a, b) : filter == GalleryFilter::RARITY ? byRarity(a, b) : 0;
        if (order == 0) order = byName(a, b);
        return order != 0 ? order : byRarity(a, b);
    };
    std::ranges::stable_sort(_cards, [&](const auto& a, const auto& b) { return order(*a, *b) < 0; });
}

// ---- their places. This runs in every frame: it touches only what has changed.

void CardDeckScreen::layoutGallery(GalleryFilter filter, bool forceSort, bool animate) {
    if (filter != _currentFilter || forceSort) sortCards(filter);
    if (std::exchange(_currentFilter, filter) != filter)
        for (Button* button : {_filterButtonUnlocked.get(), _filterButtonLocked.get()}) button->setText(nameOf(filter));

    Counts counts;
    int owned = 0, missing = 0;
    for (const auto& card : _cards) {
        (card->locked() ? counts.locked : counts.available)++;
        if (card->_slot) counts.inDeck++;
        if (card->_slot || card.get() == _selectedCard) continue;
        const int index = card->locked() ? missing++ : owned++;
        const MovieClipPtr& anchor = card->locked() ? lockedCardAnchor : unlockedCardAnchor;
        card->setGalleryPlace(index, placeOf(index));
        if (!animate || card->clip()->parent() != anchor.get()) card->moveTo(anchor, animate);
    }
    if (_shownCounts != counts) showCounts(counts);
    stackSections();
}

void CardDeckScreen::showCounts(const Counts& counts) {
    _shownCounts = counts;
    const auto told = ASObject::make({{"available_cards", counts.available},
                                      {"locked_cards", counts.locked},
                                      {"total_cards", counts.available + counts.locked}});
    UIUtil::setUIText(unlockedGallerySection, "card_collection_text",
                      LocaleManager::text("deck_screen_collection", told.get()));
    UIUtil::setUIText(lockedGallerySection, "txt", LocaleManager::text("deck_screen_locked_collection", told.get()));
    // Room for all of them, also while some are on their way.
    const auto reserve = [this](const MovieClipPtr& anchor, int cards) {
        const int rows = (cards + kMaxIconsPerRow - 1) / kMaxIconsPerRow;
        anchor->setBox(movie::Rect{0, 0, 1, std::max(0.0f, float(rows) * _cellSize.y - kBufY)}, false);
    };
    reserve(unlockedCardAnchor, counts.available - counts.inDeck);
    reserve(lockedCardAnchor, counts.locked);
    const bool hasOwned = counts.available > counts.inDeck;
    unlockedGallerySection->setVisible(hasOwned);
    lockedGallerySection->setVisible(counts.locked > 0);
    _filterButtonUnlocked->setVisible(hasOwned);
    _filterButtonLocked->setVisible(!hasOwned);
    _updateCurrentPower();
}

const movie::DisplayObject* CardDeckScreen::foot() const {
    return _pregamePanel ? _pregamePanel.get() : ScreenManager::instance()->bottomHud().get();
}

void CardDeckScreen::stackSections() {
    float y = 0;
    for (const auto& section : _sections) {
        if (!section->visible()) continue;
        section->setTop(y);
        y += section->height() + kSectionY;
    }
    _galleryScrollArea->updateClamp();
}

// ---- scrolling

void CardDeckScreen::scrollToTop() {
    const float screenHeight = movie::Screen::current().local().y;
    if (_galleryScrollArea->Position().y > screenHeight) _galleryScrollArea->JumpToLocal({0, screenHeight});
    _galleryScrollArea->TweenToLocal({0, 0}, 1);
}

// With the buttons below it, and out of the shade above the foot.
void CardDeckScreen::scrollIntoView(const CardUI& card) {
    if (!foot()) return;
    const float shade = _pregamePanel ? 100 : 0;
    const MovieClip& column = *_galleryScrollArea->Contents;
    const movie::Rect face = card.clip()->bounds(column), buttons = card.lowerButtons()->bounds(column),
                      head = header->bounds(column);
    const float below = std::max(face.yMax(), buttons.yMax()) + shade - foot()->bounds(column).y,
                above = head.yMax() - face.y;
    const float offset = below > 0 ? below : above > 0 ? -above : 0;
    if (offset != 0) _galleryScrollArea->TweenToLocal({0, _galleryScrollArea->Position().y + offset}, 1);
}

void CardDeckScreen::scrollToCard(std::string_view cardType) {
    const CardUI* card = findCard(cardType);
    if (!card) return;
    if (card->_slot) return _galleryScrollArea->TweenToLocal({0, 0}, 1);
    const movie::Rect place = card->clip()->bounds(*_galleryScrollArea->Contents);
    _galleryScrollArea->TweenToLocal({0, place.y - place.height / 2}, 1);
}

void CardDeckScreen::enableScrollArea(bool enable) {
    _isScrollLocked = !enable;
    _galleryScrollArea->setEnabled(enable && _status == DeckScreenStatus::BROWSING);
}

} // namespace ZOL
