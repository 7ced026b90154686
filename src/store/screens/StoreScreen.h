// The store of one mode at a time: the event for those who spend, offers, goods that change every day, and the
// catalogue.
//     parent.addChild(StoreScreen::factory(HubLoop::City, StoreScreen::kSoftCgroup, false));
//
// StoreScreenSections.cpp has the list and its headers, StoreScreenTiles.cpp the tiles, StoreScreenOffers.cpp the
// special offers, StoreScreenPurchases.cpp what a tap on them does.
#pragma once

#include "core/Listeners.h"
#include "core/Reflected.h"
#include "render/PassingMusic.h"
#include "store/model/Store.h"
#include "store/model/StoreInfoUtil.h"
#include "store/model/TieredSpendData.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardToolTip.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

#include <array>
#include <deque>
#include <map>
#include <optional>
#include <set>

namespace ZOL {

class StoreScreen : public BaseScreen {
    SCREEN(StoreScreen);

public:
    using Loop = HubLoop;
    using ItemRef = StoreDefs::ItemRef;

    // Sections that others lead to: categories of the catalogue, and the event.
    static constexpr const char *kSoftCgroup = "currency", *kHardCgroup = "iap", *kTieredSpendGroup = "tiredSpend";
    static constexpr const char* kStoreMusicTrack = "kMUShop";
    static constexpr float kStoreMusicVolume = 0.75f;

    struct StoreScreenCreationParams : ScreenCreationParams {
        Loop activeLoop = Loop::Meta;
        bool fromBottomHud = false; // it is the hub's own tab, which nobody closes
        std::string scrollToGroup;

        REFLECTED(StoreScreenCreationParams);
    };
    using Params = StoreScreenCreationParams;
    static std::shared_ptr<StoreScreen> factory(Loop activeLoop, const std::string& scrollToGroup, bool fromBottomHud);

    Loop activeTab() const { return _activeTab; }
    void setActiveTab(Loop loop); // a locked one says so, and leads where it is opened
    void scrollToGroup(const std::string& groupID, bool toGroupHeader);
    std::string analyticsLoopStr() const; // for the server's records
    bool showsReceipts() const { return _receiptPopupActive; }
    Listeners<> onClosed; // by the back key

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onLateUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override;
    void onDestroy() override;
    bool isFullScreen() const override { return true; }

private:
    enum class StoreGridItem { FixedHeader, PromoHeader, StoreItem, SpecialHeader, TieredSpendHeader };
    struct StoreSpecialData {
        StoreInfoUtil::GroupRef group;
        ItemRef item;
    };
    // A header in sight that tells how long something still runs.
    struct Countdown {
        MovieClipPtr clip;
        std::function<std::int64_t()> secondsLeft;
        std::function<void(std::int64_t seconds)> show;
        std::int64_t shown = -1;
    };

    // ---- tabs
    Button& tabOf(Loop loop);
    void updateStoreTabLocks();
    void updateDots(); // what he looks at has none
    void tellLocked(Loop loop);
    void SetStoreTopHeader();
    std::string _loopSpecificHeader(std::string_view postFix) const;

    void coverWindows(); // that it was opened from: they would lie above it

    // ---- the list
    void registerItems();
    void _generateStoreSections();
    void _refreshStoreSections(); // stays where it is, as far as there is as much
    void addEntry(StoreGridItem kind, std::any data);
    void _registerIconSwf(std::string_view icon);
    void _renderFixedHeader(const MovieClipPtr& clip, const std::string& category);
    void _renderPromoHeader(const MovieClipPtr& clip, const StoreInfoUtil::GroupRef& group);
    void _renderTierHeader(const MovieClipPtr& clip);
    void _updateTierHeaderTimer(const MovieClipPtr& clip, std::int64_t secondsLeft);
    void _goToTieredSpend();
    void countDown(const std::string& key, Countdown countdown);
    bool updateCountdown(Countdown& countdown); // false: it has ended

    // ---- offers and tiles
    void _renderSpecialHeader(const MovieClipPtr& clip, const StoreSpecialData& offer);
    void showContents(const MovieClipPtr& slots, const RewardSet& reward);
    void makePriceButton(const MovieClipPtr& clip, const ItemRef& item);
    void _renderStoreItem(const MovieClipPtr& clip, const ItemRef& item);
    void showRibbon(const MovieClipPtr& clip, const StoreItem& item, const ItemRef& former) const;
    void showPrices(const MovieClipPtr& clip, const StoreItem& item, const ItemRef& former) const;
    void showThing(const MovieClipPtr& clip, const StoreItem& item) const;
    void makeButtons(const MovieClipPtr& clip, const ItemRef& item, bool isThere);
    bool isSoldOut(const StoreItem& item) const;

    // ---- purchases
    void onClick(const ItemRef& item);
    void buyForMoney(const ItemRef& item);
    void _onPurchaseSuccess(const ItemRef& item, const RewardSummary& reward, const std::vector<std::string>& newItems);
    void _showArrayPurchaseReceiptPopup();
    void flyToBars(const RewardSet& reward) const;

    Loop _activeTab = Loop::Invalid;
    std::array<std::unique_ptr<Button>, 3> _tabButtons;
    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
    std::unique_ptr<RewardToolTip> rewardToolTip;
    std::map<std::string, int> _headerSectionIndexes, _storeItemSectionIndexes; // places in the list, by section
    std::map<std::string, Countdown> _countdowns;                               // of what is in sight
    std::set<std::string> _swfsToLoad;
    int _entries = 0;
    bool _isStale = false;    // rebuilt with the next frame
    CurrencySet _money;       // by which the prices are coloured
    float _untilTabLocks = 0; // s
    QuenCore::Listeners<>::Key _onChange;
    std::vector<std::weak_ptr<movie::DisplayObject>> _covered;
    MovieClipPtr _receiptPopup;
    std::deque<std::string> _receipts; // that wait for the one in sight
    bool _receiptPopupActive = false;
    std::optional<PassingMusic> _music;
    std::unique_ptr<MainHudTopWrapper> _ownBar; // with the arrow, where there is no hub: after a hunt
};

// The prices of tiles: a clip "cost" with the money's icon and the amount, which is centred.
void StoreItemClearCostDisplay(const MovieClipPtr& costClip);
void StoreItemSetCostDisplay(const MovieClipPtr& costClip, const CurrencySet::Currency& mainCost, bool showShadow,
                             bool showStrikeThrough);
void StoreItemSetCostDisplay(const MovieClipPtr& costClip, const std::string& costString, bool showShadow,
                             bool showStrikeThrough);
// How much less than before, as the ribbon tells it; empty when the two can't be compared.
std::string StoreItemSaleAmountString(const StoreItem& current, const StoreItem& old);

// Whether the platform sells it, and has said for how much.
inline bool isSoldForMoney(const StoreItem& item) { return item.iap && item.iap->storeInfo; }

} // namespace ZOL
