/*
 * Lays out villagers as blocks in a scrolling column and attaches cards just for the places within
 * the window. City events and closing child screens only mark the list stale; the next onUpdate
 * calls refresh, whose _populateLists, written by the derived class, passes people to
 * showVillagers. placeCards then compares each place with the scroll position, attaching cards
 * that come into view and putting away those that leave. `_cardMap` holds cards by villager, and
 * `_spareCards` those free for reuse. openList has to run before all this, since it measures a
 * card and creates the scroll area.
 */
#include "city/villagers/VillagerCardScreen.h"

#include "core/Culture.h"
#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <array>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr std::size_t kCardsPerRow = 4;
// The Y margin lies above the first row, the Y padding between rows. showVillagers, placeOf and
// addCollectionHeader all calculate with them, so block heights and card positions change
// together.
constexpr float kCardMarginX = 8, kCardMarginY = 24, kCardPaddingY = 16, kAboveHeader = 16;
constexpr float kSide = 32; // of the screen, beside the rows of cards
constexpr float kWordGap = 24;

} // namespace

void VillagerCardScreen::openList(City& ofCity, SymbolType cardType, const char* dragClip) {
    city = &ofCity;
    _cardType = cardType;
    // A sample clip, made only to be measured: heights and places are worked out before any card
    // exists.
    const MovieClipPtr card = CityVillagerCard::makeClip(cardType);
    cardSize = {card->width(), card->height()};
    mainScrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    mainScrollArea->Contents->removeAllChildren();
    if (dragClip) mainScrollArea->EnableClipDrag(find(dragClip));
    listen(true);
}

void VillagerCardScreen::listen(bool isOn) {
    // One list of events serves both adding and removing, so the two can't drift apart. The events
    // are grouped by payload type, because each needs its own instance of onPeopleChanged. Several
    // in one frame still cause a single refresh.
    const auto to = [&](auto method, std::initializer_list<const char*> events) {
        for (const char* event : events)
            isOn ? context().addEventListener(event, this, method) : context().removeEventListener(event, this, method);
    };
    to(&VillagerCardScreen::onPeopleChanged<VillagerEvent>,
       {CityEvent::VILLAGER_DEAD, CityEvent::VILLAGER_REVIVED, CityEvent::VILLAGER_REMOVED,
        CityEvent::VILLAGER_DISMISSED, CityEvent::VILLAGER_HIRED, CityEvent::VILLAGER_REJECTED,
        CityEvent::VILLAGER_REWARDED, CityEvent::VILLAGER_LEVEL_UP});
    to(&VillagerCardScreen::onPeopleChanged<VillagerAssignEvent>,
       {CityEvent::VILLAGER_ASSIGN, CityEvent::VILLAGER_UNASSIGN});
    to(&VillagerCardScreen::onPeopleChanged<VillagerSwapEvent>, {CityEvent::VILLAGER_SWAP});
    to(&VillagerCardScreen::onPeopleChanged<VillagerActivityEvent>,
       {CityEvent::SCAVENGE_STARTED, CityEvent::SCAVENGE_COLLECTED});
}

void VillagerCardScreen::refresh() {
    // Cleared before the lists are filled, so a change reported in the meantime isn't lost but
    // brings another refresh.
    _isStale = false;
    selected = nullptr;
    showCount();
    _populateLists();
}

void VillagerCardScreen::onUpdate(float dt) {
    // The order matters: the lists are rebuilt first, then scrolled, and only then are cards
    // placed, so that they match this frame's people and position.
    if (_isStale) refresh();
    mainScrollArea->onUpdate(dt);
    placeCards();
    if (std::ranges::any_of(getChildren(), [](const ScreenPtr& child) { return child->isFullScreen(); }))
        return givePortraitsBack(); // whoever covers the list needs them
    // Two passes, so that each card has had updateCull() before the first one gets
    // updatePostCull(); the pending villagers are flushed after both.
    for (const auto& [villager, card] : _cardMap) card->updateCull();
    for (const auto& [villager, card] : _cardMap) card->updatePostCull();
    city->cityIcons->flushPendingVillagers();
}

// The cards themselves stay for this frame: one of them may have closed the screen.
void VillagerCardScreen::onDestroy() {
    listen(false);
    givePortraitsBack();
}

void VillagerCardScreen::givePortraitsBack() {
    // The cards stay in the map and keep their places. Spare ones need no call, since putAway()
    // has disposed them already.
    for (const auto& [villager, card] : _cardMap) card->dispose();
}

void VillagerCardScreen::onNavFocusAdded() { MainHudTopWrapper::show(*this, HubLoop::City, {.pveEnergy = true}); }

// ---- blocks

void VillagerCardScreen::addBlock(const MovieClipPtr& clip) {
    mainScrollArea->Contents->addChild(clip);
    // The height is measured once, here. Whoever changes a block later has to set its height too,
    // as showVillagers does.
    _blocks.push_back({clip, clip->height()});
}

MovieClipPtr VillagerCardScreen::addCards(const char* name) {
    const auto area = std::make_shared<MovieClip>();
    area->name = name;
    area->setX(kSide);
    addBlock(area);
    // The caller keeps this clip, because showVillagers finds the block by it.
    return area;
}

void VillagerCardScreen::_addSpacing(float height) { _blocks.push_back({nullptr, height}); }

void VillagerCardScreen::addBottomSpacing() {
    const auto hud = ScreenManager::instance()->bottomHud();
    // With a bar 100 high and cards 200 high, the gap is 300.
    _addSpacing((hud ? hud->height() : 0) + cardSize.y);
}

void VillagerCardScreen::addCollectionHeader(std::function<void()> onFilter) {
    _header = std::make_shared<MovieClip>("UI/KestroComponents_shared.swf:DeckCollectionBlock_shared");
    _header->name = "collection_header";
    UIUtil::setUIText(_header, "card_collection_text", LocaleManager::text("villager_panel_title"));
    const auto title = _header->child<movie::TextField>("card_collection_text");
    // Set after the title's text, since its measured width depends on the language.
    _header->child("num_CollectionFound")->setX(title->x() + title->textBounds().xMax() + kWordGap);
    _filterBtn = UIUtil::createButton(_header, "filter_button", std::move(onFilter));
    _addSpacing(kAboveHeader); // into which its button reaches
    addBlock(_header);
    // Replaces the measured height so that the first row lands on the anchor: with the anchor at
    // 120 the block is 96 high, and the cards below start 24 further down, at 120 again.
    _blocks.back().height = _header->child("card_anchor")->y() - kCardMarginY;
}

void VillagerCardScreen::showCount() {
    const auto count =
        ASObject::make({{"villagers", context().villagers.size()}, {"max", context().getMaxVillagers()}});
    UIUtil::setUIText(_header, "num_CollectionFound", LocaleManager::text("villager_panel_count", count.get()));
}

void VillagerCardScreen::showFilter(VillagerFilter filter) {
    _filterBtn->setText(LocaleManager::text(_getFilterLocale(filter)));
}

void VillagerCardScreen::showVillagers(const MovieClipPtr& area, Villagers villagers, std::string_view ifNone,
                                       std::size_t freePlaces) {
    // `area` must be a clip that has been added as a block; the result is used without a check for
    // the end of the list.
    const auto block = std::ranges::find(_blocks, area, &Block::clip);
    // Rounds up to whole rows: 9 places make (9 + 3) / 4 = 3 rows, and 0 places make none.
    const std::size_t places = villagers.size() + freePlaces, rows = (places + kCardsPerRow - 1) / kCardsPerRow;
    // One padding is taken off because the last row has none beneath it. Three rows of cards 200
    // high give 24 - 16 + 3 * 216 = 656, which is 24 + 3 * 200 + 2 * 16.
    block->height = rows ? kCardMarginY - kCardPaddingY + float(rows) * (cardSize.y + kCardPaddingY) : 0;
    block->villagers = std::move(villagers);
    // This detaches the cards too. placeCards notices that their clips have lost this parent and
    // attaches those in view again.
    area->removeAllChildren();
    // Free places continue the numbering after the last villager, so they fill up his row first.
    for (std::size_t i = block->villagers.size(); i < places; ++i) {
        const auto free = std::make_shared<MovieClip>("UI/Global_DeckManagement.swf:FreePlace");
        free->setPosition(placeOf(i).x, placeOf(i).y);
        area->addChild(free);
    }
    // Cards that exist already are filled again with the villager's present state. The others are
    // filled when they come into view.
    for (const VillagerPtr& villager : block->villagers)
        if (const auto known = _cardMap.find(villager); known != _cardMap.end()) known->second->init(villager);
    if (block->villagers.empty() && !ifNone.empty()) {
        const auto note = std::make_shared<MovieClip>("UI/Global_DeckManagement.swf:NobodyNote");
        UIUtil::setUITextMultiline(note, "txt", true);
        UIUtil::setUIText(note, "txt", LocaleManager::text(ifNone));
        note->setPosition(kCardMarginX, kCardMarginY);
        area->addChild(note);
        // Takes the place of the height worked out from rows, which would be 0 here without free
        // places and let the next block cover the note.
        block->height = note->bottom();
    }
    _positionElements();
}

void VillagerCardScreen::_positionElements() {
    float y = 0;
    for (const Block& block : _blocks) {
        if (block.clip) block.clip->setY(y);
        y += block.height;
    }
    // The furthest scroll position is the total height less the window: 1500 of content in a
    // window of 900 can move by 600.
    mainScrollArea->Clamp.height = y - mainScrollArea->ClipRect().height;
}

// Its buttons are at its foot: all of it comes into view.
void VillagerCardScreen::choose(CityVillagerCard* card) {
    if (selected) selected->setStandard();
    selected = card;
    // Null only clears the choice. A card that isn't attached to a block has no position to scroll
    // to.
    if (!card || !card->clip()->parent()) return;
    constexpr float kPerSecond = 5;
    const movie::Rect& window = mainScrollArea->ClipRect();
    const auto hud = ScreenManager::instance()->bottomHud();
    // `top` is the scroll position that leaves the card 16 below the window's upper edge, `least`
    // the one that leaves it 16 above the bottom bar. For a card 200 high at 1000, in a window at
    // 0 that is 800 high with a bar of 100, they are 984 and 516. From 300 the list moves to 516;
    // anywhere between the two it stays still.
    const float top = card->clip()->parent()->y() + card->clip()->y() - window.y - kCardPaddingY,
                least = top + cardSize.y + 2 * kCardPaddingY - window.height + (hud ? hud->height() : 0);
    const float now = mainScrollArea->Position().y;
    if (now > top || now < least) mainScrollArea->TweenToLocal({0, now > top ? top : least}, kPerSecond);
}

movie::Point VillagerCardScreen::placeOf(std::size_t card) const {
    // Spreads the columns so that both sides keep the same margin. In a window 900 wide, with
    // cards 190 by 200, the width is 820 and the step 210, so card 5 is in column 1 of row 1, at x
    // = 8 + 210 = 218 and y = 24 + 216 = 240.
    const float width = mainScrollArea->ClipRect().width - 2 * (kSide + kCardMarginX);
    const float step = (width - cardSize.x) / (kCardsPerRow - 1);
    return {kCardMarginX + float(card % kCardsPerRow) * step,
            kCardMarginY + float(card / kCardsPerRow) * (cardSize.y + kCardPaddingY)};
}

void VillagerCardScreen::placeCards() {
    const movie::Rect& window = mainScrollArea->ClipRect();
    const float top = mainScrollArea->Position().y + window.y;
    for (const Block& block : _blocks) {
        for (std::size_t i = 0; i < block.villagers.size(); ++i) {
            const movie::Point place = placeOf(i);
            const float onScreen = block.clip->y() + place.y - top;
            // A card that is only partly inside the window counts as in view.
            const bool isInView = onScreen < window.height && onScreen + cardSize.y > 0;
            const auto known = _cardMap.find(block.villagers[i]);
            // An entry in the map isn't enough: the chosen card keeps its entry while out of view,
            // and showVillagers detaches cards without erasing them. The clip's parent tells
            // whether it stands in this block.
            const bool isShown = known != _cardMap.end() && known->second->clip()->parent() == block.clip.get();
            if (isInView == isShown) continue;
            if (!isInView) {
                putAway(block.villagers[i]);
                continue;
            }
            const MovieClipPtr& clip = _getVillagerCard(block.villagers[i]).clip();
            clip->setPosition(place.x, place.y);
            block.clip->addChild(clip);
        }
    }
}

CityVillagerCard& VillagerCardScreen::_getVillagerCard(const VillagerPtr& villager) {
    // Inserts an empty slot for a new villager, and one of the branches below fills it before
    // anything else reads it.
    auto& card = _cardMap[villager];
    if (card) return *card;
    if (_spareCards.empty()) {
        card = std::make_unique<CityVillagerCard>(CityVillagerCard::makeClip(_cardType), _cardType, *this, *city);
    } else {
        card = std::move(_spareCards.back());
        _spareCards.pop_back();
    }
    // A spare card still has the previous villager's content, so init() has to follow for it as
    // well as for a new one.
    card->init(villager);
    return *card;
}

// For the next one who comes into view, unless the player has chosen it.
void VillagerCardScreen::putAway(const VillagerPtr& villager) {
    // The entry must exist. placeCards calls this only for a villager whose card it has just found
    // attached.
    const auto known = _cardMap.find(villager);
    CityVillagerCard& card = *known->second;
    card.clip()->detach();
    // `selected` is a plain pointer to this card. Reused, the card would show somebody else while
    // still counting as chosen.
    if (&card == selected) return;
    card.dispose();
    // Moved out before the erase, which would otherwise destroy the card.
    _spareCards.push_back(std::move(known->second));
    _cardMap.erase(known);
}

// ---- order

std::string VillagerCardScreen::getPreferredStat(const Villager& villager) {
    // The building's first primary stat takes precedence over the villager's own. With such a
    // building, sorting by stat compares all of them in the same one; otherwise each is ranked by
    // the first stat of his archetype.
    if (targetUnit && !targetUnit->unitDef->primaryStats.empty()) return targetUnit->unitDef->primaryStats.front();
    return villager.archetype && !villager.archetype->stat.empty() ? villager.archetype->stat.front() : "";
}

const char* VillagerCardScreen::_getFilterLocale(VillagerFilter filter) {
    // Indexed by the enum's value, so the keys have to stay in the order of VillagerFilter.
    constexpr std::array kKeys{"villager_filter_building", "villager_filter_health", "villager_filter_level",
                               "villager_filter_rank",     "villager_filter_rarity", "villager_filter_stat"};
    return kKeys[std::size_t(filter)];
}

VillagerCardScreen::VillagerFilter VillagerCardScreen::_getNextFilter(VillagerFilter filter) {
    // Stat is the last value and wraps round to Building. A filter added after it needs this line
    // changed, along with the key table and the sort.
    return filter == VillagerFilter::Stat ? VillagerFilter::Building : VillagerFilter(int(filter) + 1);
}

void VillagerCardScreen::_filterSort(Villagers& villagers, VillagerFilter filter) {
    // Those who have nothing to do come first, then those on trips, then the workers of each kind of building.
    const auto buildingOf = [](const Villager& villager) {
        // Smaller pairs come first: (0, 0) is idle, (1, 0) has an activity, and (2, sort) works in
        // a building, so workers of the same kind stay together.
        return villager.unitType ? std::pair(2, villager.unitType->sort) : std::pair(villager.activity ? 1 : 0, 0);
    };
    const bool isMostHurtFirst = targetUnit && targetUnit->unitDef->hasSubType(CityUnitDef::kType_Healing);
    // Values are negated where the highest should lead: levels 5 and 2 become -5 and -2, and -5
    // sorts first. For a healing building health keeps its sign, so 30 comes before 80.
    const auto orderOf = [&](const Villager& villager) -> std::pair<int, int> {
        switch (filter) {
        case VillagerFilter::Building: return buildingOf(villager);
        case VillagerFilter::Health: return {isMostHurtFirst ? villager.health : -villager.health, 0};
        case VillagerFilter::Level: return {-villager.level, 0};
        case VillagerFilter::Rank: return {-villager.rank, 0};
        case VillagerFilter::Rarity: return {-villager.rarity, 0};
        case VillagerFilter::Stat: return {-villager.stats[getPreferredStat(villager)], 0};
        }
        return {};
    };
    std::ranges::sort(villagers, [&](const VillagerPtr& a, const VillagerPtr& b) {
        const auto first = orderOf(*a), second = orderOf(*b);
        // The name decides between equals, since this sort doesn't keep their earlier order;
        // Culture::compare does the comparing rather than a plain string comparison.
        return first != second ? first < second : Culture::compare(a->name, b->name) < 0;
    });
}

} // namespace ZOL
