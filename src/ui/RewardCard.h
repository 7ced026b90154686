// The tile that shows one reward, wherever the game shows rewards:
//
//     RewardCard::PlaceCardInAnchor(RewardCard::factory(CurrencyType::hardC, 50).Clip(), slot);
//
// Its movies must be loaded (LoadResources). What is done to a clip works on every clip made of the card's symbol.
#pragma once

#include "defs/CardDef.h"
#include "defs/RewardSet.h"
#include "ui/widgets/UIFlexLayout.h"

#include <functional>
#include <span>

namespace movie {
class ResourceLoader;
}

namespace ZOL {

class ItemDef;

class RewardCard {
public:
    using ClipRef = std::shared_ptr<movie::MovieClip>;
    using Item = RewardSet::ContentItem;
    using CurrencyType = CurrencySet::CurrencyType;
    using VerticalAlignment = UIFlexLayout::ItemAlignmentVertical;
    // Tells about the reward when the card is pressed.
    using ToolTip = std::function<void(const ClipRef& card, const Item& reward)>;

    static constexpr const char* kAsset = "UI/ComponentsCards_shared.swf:RewardMain_shared";
    static void LoadResources(movie::ResourceLoader& loader);
    static void UnloadResources(movie::ResourceLoader& loader);

    // ---- one card
    static RewardCard factory(const Item& item, const ToolTip& toolTip = {}, bool displayAmount = true);
    static RewardCard factory(const ZOLCore::CardDef& card, const ToolTip& toolTip = {});
    static RewardCard factory(const ItemDef& item, const ToolTip& toolTip = {});
    static RewardCard factory(CurrencyType currency, std::int64_t amount, const ToolTip& toolTip = {});
    static Item createRewardContentItem(const ItemDef& item);
    static Item createRewardContentItem(const ZOLCore::UnitClassIdentifier& card);
    static Item createRewardContentItem(const CurrencySet::Currency& currency);

    const ClipRef& Clip() const { return _mainClip; }
    const Item& contentItem() const { return _contentItem; }
    bool IsVantor() const { return _isVantor; } // a hero's card, whose frame is another one
    void SetCardTypeIcon();                     // the role of a card

    // ---- lists: the most precious first
    static std::vector<RewardCard> buildRewardCardList(const RewardSet& rewards, const ToolTip& toolTip = {},
                                                       std::span<const RewardSet::RewardType> excludeTypes = {},
                                                       std::span<const CurrencyType> excludeCurrencyTypes = {});
    // What a mission's list of rewards leaves out: all but the premium currency.
    static const std::vector<CurrencyType>& preCombatCurrencyExcludeList();
    static void SortList(std::vector<RewardCard>& cards);
    static int GetContentItemSortOrder(const Item& item);

    // ---- slots: clips with a "card_anchor" or "_anchor"
    static ClipRef PlaceCardInAnchor(const ClipRef& card, const ClipRef& slot);
    static void ClearCardAnchor(const ClipRef& slot);
    // Rows made of a symbol with "slot0" on, one below the other.
    static void FillCardRows(std::span<const ClipRef> cards, const ClipRef& anchor, std::string_view rowAsset,
                             int slotsPerRow);

    // ---- parts of the card's clip
    static void SetRarity(const ClipRef& card, int rarity, bool isVantor);
    static void SetStars(const ClipRef& card, int evolution, bool visible); // one more than the evolution
    static void SetGlow(const ClipRef& card, bool visible, bool isVantor);
    static void SetAmountText(const ClipRef& card, std::int64_t amount, bool visible,
                              VerticalAlignment prefix = VerticalAlignment::Bottom); // none for 0
    static void SetColoredAmountText(const ClipRef& card, std::int64_t amount, const movie::Color& color,
                                     VerticalAlignment prefix = VerticalAlignment::Bottom);

    // The full bar tells `completeString`. Without texts it tells of the level-up instead.
    static void SetXpBar(const ClipRef& card, std::int64_t totalXP, float fill, bool visible,
                         std::string_view completeString, bool showXPText);
    // Without texts.
    static void SetXpBarSmoothStep(const ClipRef& card, std::int64_t startXP, std::int64_t endXP, std::int64_t maxXP,
                                   float progress, bool visible);
    static void SetXpBarLevelUp(const ClipRef& card, bool on);

private:
    RewardCard(const Item& reward, const ToolTip& toolTip, bool displayAmount);
    void setBadge(const std::string& path);

    Item _contentItem;
    bool _isVantor = false;
    ClipRef _mainClip;
};

} // namespace ZOL
