// What a reward holds as icons and cards: for results, lists of events and quests, the store.
#pragma once

#include "ui/GlobalUI.h"
#include "ui/RewardCard.h"

namespace ZOL::GlobalUI {

struct UIRewardIcon {
    enum class typeEnum {
        Undefined = 0,
        Card = 1,
        Weapon = 2,
        Armour = 3,
        Item_CardDNA = 4,
        Item_WeaponPart = 5,
        Item_ArmourPart = 6,
        Villager = 7,
        Currency = 8,
        XP = 9,
    };

    ObjectRef getLocaleContext() const; // for texts about the reward: "lvl", "amt", "rarity"

    std::shared_ptr<movie::MovieClip> icon;
    std::shared_ptr<movie::MovieClip> evoIcon = nullptr; // a badge beside it
    typeEnum type = typeEnum::Undefined;
    std::int64_t amount = 0;
    int level = -1;
    int rarity = 0;
    CurrencySet::Currency currency = {};
};

// The experience and currencies, for result screens. At most one for experience, which comes first.
std::vector<UIRewardIcon> buildIconStatList(const RewardSet* rewardDefs, bool includeXP, bool includeCurrency);

// A card for each thing that the filter lets pass.
using BuildRewardIconFilter = std::function<bool(const RewardSet::ContentItem&)>;
std::vector<std::shared_ptr<movie::MovieClip>> buildRewardIconList(const RewardSet* rewardDefs,
                                                                   const RewardCard::ToolTip& rewardToolTip = {},
                                                                   const BuildRewardIconFilter& filter = {});

struct IconListOptions {
    RewardCard::ToolTip toolTip = {};
    bool includeCurrency = true;
    int maxItems = -1;          // negative: all
    bool useOrder = false;      // only what has an order, in that order
    std::string firstItem = {}; // stands before all others
};
std::vector<UIRewardIcon> buildIconList(const RewardSet* rewardDefs, const IconListOptions& options = {});
// Their icons in centred rows: see GlobalUI.h.
void autoCenterContainerItems(const std::shared_ptr<movie::MovieClip>& root, const std::vector<UIRewardIcon>& icons,
                              const CenteredRows& rows);
// Adds the icon of one thing. Experience and city resources have none.
void processRewardContent(std::vector<UIRewardIcon>& outIcons, const RewardSet::ContentItem& item,
                          const RewardCard::ToolTip& toolTip, bool includeCurrency);

// Fills the row of a quest or project: counters "reward_currency0" on, cards in "items/item_0" on.
void _populateSlotItemRewards(const RewardSet& rewards, const std::shared_ptr<movie::MovieClip>& itemClip,
                              bool showCards, int kMaxTopBarCurs, int kMaxRewardCards, bool isQuestsScreen);
// Whether it is a card in such a row, not a counter.
bool ShowCurrencyAsCard(CurrencySet::CurrencyType type);

} // namespace ZOL::GlobalUI
