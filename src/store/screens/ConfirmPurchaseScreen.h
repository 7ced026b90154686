// Asks before something is bought with money of the game: what it is, what is in it, what it costs. The purchase itself
// is made here.
//     const auto question = ConfirmPurchaseScreen::factory(item, stock);
//     question->onPurchaseSuccess.add([](const RewardSummary& reward, const auto& newCards) { ... });
//     addChild(question);
#pragma once

#include "core/Reflected.h"
#include "defs/InventoryDefs.h"
#include "store/model/Store.h"
#include "ui/PopupScreen.h"
#include "ui/RewardToolTip.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class ConfirmPurchaseScreen : public TemplateModalScreen {
public:
    using ContentItem = RewardSet::ContentItem;
    struct ConfirmPurchaseScreenCreationParams : ScreenCreationParams {
        std::string storeItemId;
        std::vector<ContentItem> guaranteedItems; // in their order
        ObjectRef gachaTables;                    // table → draws; null: nothing is drawn
        Store::GroupDataRef storeGroup;           // null for what is always there
    };
    using Params = ConfirmPurchaseScreenCreationParams;

    // The window that fits the contents. Null, with an error in the log, when there is nothing in it.
    static std::shared_ptr<ConfirmPurchaseScreen> factory(const StoreDefs::ItemRef& storeItem,
                                                          const Store::GroupDataRef& groupData);

    Listeners<const RewardSummary&, const std::vector<std::string>&> onPurchaseSuccess;

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onLateUpdate(float dt) override;
    void onDestroy() override;

protected:
    virtual void fill() = 0; // the window is open: its parts lie in loadedMovieClip
    virtual std::string storeItemID() const { return params<Params>().storeItemId; }

    // The button for the kind of price: its clips are called prefix + "IAP_btn", "HC_btn" and "SC_btn".
    void _setBuyButton(const MovieClipPtr& buttonsClip, const std::string& prefix, std::int32_t multiplier,
                       const char* label = nullptr);
    void _purchaseItem(std::int32_t multiplier);
    MovieClipPtr part(std::string_view path) const; // of the window; null: it has none
    void _setContents(const std::vector<ContentItem>& items, int places);
    void showChest(const std::vector<ContentItem>& things); // which may come out of it
    std::int64_t secondsLeft() const;                       // of the offer; −1: it doesn't end
    const RewardSet& content() const;
    // How many units the player's next upgrade takes; 0: none, or it is no material.
    static std::int64_t _getAmountNeeded(const ItemDef& itemDef);

    StoreDefs::ItemRef storeItem;
    std::unique_ptr<RewardToolTip> rewardToolTip;

private:
    bool isStillTrue() const;
    void tellMissingCoins();

    QuenCore::Listeners<>::Key _onChange;
    std::vector<std::unique_ptr<Button>> _buyButtons;
    ScreenPtr _busy;
};

// One thing; of what is left of it all at once, too.
class ConfirmPurchaseScreen_MultiUse : public ConfirmPurchaseScreen {
    SCREEN(ConfirmPurchaseScreen_MultiUse);

private:
    void fill() override;
    std::string _getOwnedAmountString(const ContentItem& item) const;
};

// Several things, each for certain.
class ConfirmPurchaseScreenBundle : public ConfirmPurchaseScreen {
    SCREEN(ConfirmPurchaseScreenBundle);

public:
    void onUpdate(float dt) override;

protected:
    void fill() override;
    void showInfo();

private:
    std::int64_t _shownSeconds = -1;
};

// A crate.
class ConfirmPurchaseScreenGacha : public ConfirmPurchaseScreenBundle {
    SCREEN(ConfirmPurchaseScreenGacha);

private:
    void fill() override;
};

// An offer that comes by itself: the server's popups name it and the item.
class ConfirmPurchaseScreenLoopOffer : public ConfirmPurchaseScreen, public IPopup {
    SCREEN(ConfirmPurchaseScreenLoopOffer);

public:
    struct ConfirmPurchaseScreenLoopOfferParams : ScreenCreationParams {
        std::string storeItemId;

        REFLECTED(ConfirmPurchaseScreenLoopOfferParams);
    };
    using Params = ConfirmPurchaseScreenLoopOfferParams;

    void onDestroy() override;

private:
    void fill() override;
    std::string storeItemID() const override { return params<Params>().storeItemId; }
};

} // namespace ZOL
