// The store's list: which sections there are, and their headers.
#include "core/Log.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "store/screens/StoreScreen.h"
#include "store/screens/TieredSpendScreen.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;
using StoreInfoUtil::GroupRef;
using StoreInfoUtil::Section;

// Ties each kind of entry to its clip, its renderer and the type of its data. The data travels in
// a std::any, which is strict about types: what addEntry() is given must be exactly the type named
// here, for instance a std::string for FixedHeader and not a literal.
void StoreScreen::registerItems() {
    constexpr int kWhole = 3; // tiles stand three in a row
    // For the kinds that count down: once a header is let go, its countdown must go too. The key
    // has to be the one its renderer gives to countDown(), or the entry would stay behind.
    const auto forget = [this](const std::string& key) { _countdowns.erase(key); };
    _scrollArea->registerItemType<std::string>(
        StoreGridItem::FixedHeader, "UI/Global_Store.swf:SubheaderMain",
        [this](const auto& clip, const auto& category, int) { _renderFixedHeader(clip, category); }, {}, {}, kWhole);
    _scrollArea->registerItemType<GroupRef>(
        StoreGridItem::PromoHeader, "UI/Global_Store.swf:SubheaderPromo",
        [this](const auto& clip, const auto& group, int) { _renderPromoHeader(clip, group); }, {},
        [forget](const auto& group, int) { forget(group->id.str()); }, kWhole);
    _scrollArea->registerItemType<ItemRef>(
        StoreGridItem::StoreItem, "UI/Global_Store.swf:StoreItem",
        [this](const auto& clip, const auto& item, int) { _renderStoreItem(clip, item); });
    _scrollArea->registerItemType<StoreSpecialData>(
        StoreGridItem::SpecialHeader, "UI/Global_Store.swf:Section_FPP",
        [this](const auto& clip, const auto& offer, int) { _renderSpecialHeader(clip, offer); }, {},
        [forget](const auto& offer, int) { forget(offer.group->id.str()); }, kWhole);
    _scrollArea->registerItemType<int>(
        StoreGridItem::TieredSpendHeader, "UI/Global_Store.swf:Header_Tier",
        [this](const auto& clip, int, int) { _renderTierHeader(clip); }, {},
        [forget](int, int) { forget(kTieredSpendGroup); }, kWhole);
}

// Keeps `_entries` in step with the list. The section indexes are taken from it, so an entry added
// past this method would shift every later place to scroll to.
void StoreScreen::addEntry(StoreGridItem kind, std::any data) {
    _scrollArea->addItemEnd(kind, std::move(data));
    _entries++;
}

void StoreScreen::_generateStoreSections() {
    _headerSectionIndexes.clear();
    _storeItemSectionIndexes.clear();
    _countdowns.clear(); // an emptied list doesn't say what it has let go
    _scrollArea->clear();
    _entries = 0;

    if (const auto event = TieredSpendData::factory(); event && event->TimeLeft() > 0) {
        // This header is the whole section, so both indexes lead to the same entry. The 0 that
        // goes with it carries nothing; the renderer ignores it.
        _headerSectionIndexes[kTieredSpendGroup] = _storeItemSectionIndexes[kTieredSpendGroup] = _entries;
        addEntry(StoreGridItem::TieredSpendHeader, 0);
    }
    const Loop mode = _activeTab == Loop::Global ? Loop::Meta : _activeTab; // of no mode: what all have in common
    for (const Section& section : StoreInfoUtil::sectionsOf(mode)) {
        // emplace keeps the first place of an id. When a second section has the same id, `isNew`
        // is false: it gets no header, its tiles follow on, and scrolling still leads to the
        // first.
        const bool isNew = _headerSectionIndexes.emplace(section.id, _entries).second; // ids of groups and categories
        if (section.kind == Section::Kind::Special) {
            _storeItemSectionIndexes.emplace(section.id, _entries);
            // A special offer is one entry that shows the section's first item, so the section
            // must have at least one.
            addEntry(StoreGridItem::SpecialHeader, StoreSpecialData{section.group, section.items.front()});
            continue;
        }
        if (isNew && section.group) addEntry(StoreGridItem::PromoHeader, section.group);
        if (isNew && !section.group) addEntry(StoreGridItem::FixedHeader, section.id);
        // Taken after the header, so it points to the first tile. With the event at 0, a section's
        // header is at 1 and its tiles start at 2; after four tiles the next header is at 6.
        _storeItemSectionIndexes.emplace(section.id, _entries);
        for (const ItemRef& item : section.items) {
            // Asks for the icon's file while the list is being built, ahead of the tile that shows
            // it.
            _registerIconSwf(item->icon.view());
            addEntry(StoreGridItem::StoreItem, item);
        }
    }
    _isStale = false;
}

void StoreScreen::_refreshStoreSections() {
    // Has to be read before the list is emptied and built again.
    const ScrollArea::Point place = _scrollArea->Position();
    _generateStoreSections();
    _scrollArea->returnTo(place);
}

void StoreScreen::_registerIconSwf(std::string_view icon) {
    const std::size_t end = icon.find(".swf:");
    if (end == icon.npos) return;
    // The 4 keeps ".swf" and drops the colon: "UI/Some.swf:Gem" gives "UI/Some.swf". An icon
    // without ".swf:" names no file to load.
    const std::string file(icon.substr(0, end + 4));
    // The set outlives a rebuild of the list, so a file is asked for once per screen.
    if (_swfsToLoad.insert(file).second) movie::MovieLibrary::shared().load(file);
}

// Leads to the section's header or to its first tile. An empty id is no request at all, while an
// unknown one is logged and the list stays where it is.
void StoreScreen::scrollToGroup(const std::string& groupID, bool toGroupHeader) {
    if (groupID.empty()) return;
    const auto& places = toGroupHeader ? _headerSectionIndexes : _storeItemSectionIndexes;
    const auto place = places.find(groupID);
    if (place != places.end()) return _scrollArea->tweenToFile(place->second);
    Log::Error("Couldn't scroll to store group " + groupID + " because it doesn't exist");
}

// ---- headers

void StoreScreen::countDown(const std::string& key, Countdown countdown) {
    // The countdown is stored first and then updated in the map, so that `shown` is remembered
    // there. One that has already ended marks the list as stale; `|=` keeps a mark that another
    // header has set.
    _isStale |= !updateCountdown(_countdowns[key] = std::move(countdown));
}

// A time is only written when it changes.
bool StoreScreen::updateCountdown(Countdown& countdown) {
    const std::int64_t left = countdown.secondsLeft();
    // `shown` starts at -1, so a fresh countdown with 0 or more seconds left is written at once.
    // For 90, 90, 89 `show` runs twice. A time below zero is shown as 0.
    if (left != std::exchange(countdown.shown, left)) countdown.show(std::max<std::int64_t>(0, left));
    return left > 0;
}

void StoreScreen::_renderFixedHeader(const MovieClipPtr& clip, const std::string& category) {
    UIUtil::setUIText(clip, "txt", _loopSpecificHeader(category));
}

void StoreScreen::_renderPromoHeader(const MovieClipPtr& clip, const GroupRef& group) {
    // All promo headers carry the same words; they differ in the time left of their group.
    UIUtil::setUIText(clip, "txt", _loopSpecificHeader("limited"));
    countDown(group->id.str(),
              {.clip = clip,
               .secondsLeft = [group] { return UserManager::user->store->secondsLeft(*group); },
               .show =
                   [clip = clip.get()](std::int64_t left) {
                       // A plain pointer will do: the Countdown that holds this function also
                       // holds the clip.
                       const auto text = clip->find<movie::TextField>("timeleft_txt");
                       if (!text) return;
                       const std::string time = UIUtil::formatActivityTime(double(left), true);
                       text->setText(LocaleManager::text("store_header_time_remaining", {{"time", time}}));
                   }});
}

void StoreScreen::_renderTierHeader(const MovieClipPtr& clip) {
    UIUtil::keepButton(UIUtil::createButton(clip, "btn_claim", LocaleManager::text("tiered_spend_store_button"),
                                            [this] { _goToTieredSpend(); }));
    countDown(kTieredSpendGroup, {.clip = clip,
                                  .secondsLeft =
                                      [] {
                                          const auto event = TieredSpendData::factory();
                                          // No event counts as no time left, so the countdown ends
                                          // and the list is rebuilt without this header.
                                          return event ? event->TimeLeft() : 0;
                                      },
                                  .show =
                                      [this, clip = std::weak_ptr(clip)](std::int64_t left) {
                                          if (const MovieClipPtr header = clip.lock())
                                              _updateTierHeaderTimer(header, left);
                                      }});
}

// Runs when the seconds change, and takes the chance to renew the bar and the amount up to the
// next tier. The event is fetched each time, as it can be gone by then; the header then keeps its
// last texts.
void StoreScreen::_updateTierHeaderTimer(const MovieClipPtr& clip, std::int64_t secondsLeft) {
    const auto event = TieredSpendData::factory();
    if (!event) return;
    showSpendToNextTier(clip, "bar/gems/gemnum_txt", "bar/nexttier_txt", *event);
    UIUtil::setUIText(clip, "bar/timeremaining_txt", UIUtil::formatDHMS(double(secondsLeft)));
    UIUtil::setProgressBar(clip->child<MovieClip>("bar"), event->CurrentTierPercent());
}

void StoreScreen::_goToTieredSpend() {
    showScreen(false);
    TieredSpendScreen::factory(_activeTab);
}

} // namespace ZOL
