#include "ui/RewardIcons.h"

#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "ui/IconHelper.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::GlobalUI {

using movie::MovieClip;

namespace {

void walk(const RewardSet& rewards, const RewardSet::OnWalkF& callback, bool skipGacha = false) {
    const auto defs = CommonDefs::instance();
    rewards.walkContent(defs ? defs->rewardTables : RewardTables(), callback, skipGacha);
}

UIRewardIcon::typeEnum iconType(RewardSet::RewardType type) {
    using Icon = UIRewardIcon::typeEnum;
    switch (type) {
    case RewardSet::RewardType::ARMOR: return Icon::Armour;
    case RewardSet::RewardType::WEAPON: return Icon::Weapon;
    case RewardSet::RewardType::CARD: return Icon::Card;
    case RewardSet::RewardType::CURRENCY: return Icon::Currency;
    case RewardSet::RewardType::VILLAGER: return Icon::Villager;
    default: return Icon::Undefined;
    }
}

} // namespace

ObjectRef UIRewardIcon::getLocaleContext() const {
    return ASObject::make({{"lvl", level}, {"amt", amount}, {"rarity", rarity}});
}

std::vector<UIRewardIcon> buildIconStatList(const RewardSet* rewardDefs, bool includeXP, bool includeCurrency) {
    using Type = UIRewardIcon::typeEnum;
    std::vector<UIRewardIcon> icons;
    if (!rewardDefs) return icons;
    for (const std::int64_t xp : {rewardDefs->cardXP, rewardDefs->weaponXP, rewardDefs->armorXP}) {
        if (!includeXP || xp <= 0) continue;
        icons.push_back({.icon = IconHelper::createNewIcon("IconXP_shared", IconHelper::kKestroComponentsAsset,
                                                           IconHelper::kcardFallbackIcon),
                         .type = Type::XP,
                         .amount = xp});
        break;
    }
    const auto add = [&](const RewardSet::ContentItem& item) {
        if (item.type != RewardSet::RewardType::CURRENCY) return true;
        icons.push_back({.icon = IconHelper::getCurrencyIcon(item.currency.type),
                         .type = Type::Currency,
                         .amount = item.currency.val,
                         .currency = item.currency});
        return true;
    };
    if (includeCurrency) walk(*rewardDefs, add);
    return icons;
}

std::vector<std::shared_ptr<MovieClip>> buildRewardIconList(const RewardSet* rewardDefs,
                                                            const RewardCard::ToolTip& rewardToolTip,
                                                            const BuildRewardIconFilter& filter) {
    std::vector<std::shared_ptr<MovieClip>> cards;
    const auto add = [&](const RewardSet::ContentItem& item) {
        if (item.type != RewardSet::RewardType::UNKNOWN && (!filter || filter(item)))
            cards.push_back(RewardCard::factory(item, rewardToolTip).Clip());
        return true;
    };
    if (rewardDefs) walk(*rewardDefs, add);
    return cards;
}

std::vector<UIRewardIcon> buildIconList(const RewardSet* rewardDefs, const IconListOptions& options) {
    std::vector<UIRewardIcon> icons;
    std::vector<RewardSet::ContentItem> items;
    const auto collect = [&](const RewardSet::ContentItem& item) {
        if (!options.useOrder || item.order >= 0) items.push_back(item);
        return true;
    };
    if (rewardDefs) walk(*rewardDefs, collect);
    if (options.useOrder) std::ranges::stable_sort(items, {}, &RewardSet::ContentItem::order);
    if (!options.firstItem.empty())
        std::ranges::stable_partition(items, [&](const auto& item) { return item.id == options.firstItem; });
    for (const auto& item : items) {
        if (options.maxItems >= 0 && std::ssize(icons) >= options.maxItems) break;
        processRewardContent(icons, item, options.toolTip, options.includeCurrency);
    }
    return icons;
}

void autoCenterContainerItems(const std::shared_ptr<MovieClip>& root, const std::vector<UIRewardIcon>& icons,
                              const CenteredRows& rows) {
    std::vector<std::shared_ptr<MovieClip>> clips;
    for (const UIRewardIcon& icon : icons) clips.push_back(icon.icon);
    autoCenterContainerItems(root, clips, rows);
}

void processRewardContent(std::vector<UIRewardIcon>& outIcons, const RewardSet::ContentItem& item,
                          const RewardCard::ToolTip& toolTip, bool includeCurrency) {
    using Type = RewardSet::RewardType;
    const bool isCurrency = item.type == Type::CURRENCY;
    if (item.type == Type::UNKNOWN || item.type == Type::RESOURCE || item.type == Type::XP) return;
    if (isCurrency && !includeCurrency) return;
    UIRewardIcon icon = {.type = iconType(item.type),
                         .amount = isCurrency ? item.currency.val : item.count,
                         .level = item.level,
                         .rarity = item.rarity,
                         .currency = item.currency};
    if (item.type == Type::CARD || item.type == Type::VILLAGER) icon.amount = 1;
    if (item.type == Type::ITEM) {
        const auto def = InventoryDefs::instance()->getItemDef(item.id);
        if (!def) return;
        icon.level = def->level;
        icon.rarity = 0;
        if (def->type == InventoryDefs::kType_DNA) {
            icon.type = UIRewardIcon::typeEnum::Item_CardDNA;
            icon.evoIcon = IconHelper::getItemDNAIcon(item.id);
        }
    }
    icon.icon = RewardCard::factory(item, toolTip).Clip();
    outIcons.push_back(std::move(icon));
}

void _populateSlotItemRewards(const RewardSet& rewards, const std::shared_ptr<MovieClip>& itemClip, bool showCards,
                              int kMaxTopBarCurs, int kMaxRewardCards, bool isQuestsScreen) {
    int counters = 0, cards = 0;
    const std::string counterName = isQuestsScreen ? "content/reward_currency" : "reward_currency";
    const auto place = [&](const RewardSet::ContentItem& item) {
        const CurrencySet::Currency& currency = item.currency;
        if (item.type == RewardSet::RewardType::CURRENCY && counters < kMaxTopBarCurs &&
            !ShowCurrencyAsCard(currency.type)) {
            const auto counter = UIUtil::findUIElem<MovieClip>(itemClip, counterName + std::to_string(counters));
            if (!counter) return true;
            counters++;
            UIUtil::setUIText(counter, "txt", currency.ToString());
            const auto slot = counter->child<MovieClip>("icn");
            if (slot) slot->removeAllChildren();
            putIcon(slot, IconHelper::getCurrencyIcon(currency.type), {.fit = GlobalUI::Fit::Stretch});
        } else if (showCards && cards < kMaxRewardCards) {
            const auto slot = UIUtil::findUIElem<MovieClip>(itemClip, "items/item_" + std::to_string(cards++));
            if (slot) RewardCard::PlaceCardInAnchor(RewardCard::factory(item).Clip(), slot);
        }
        return true;
    };
    walk(rewards, place, true);
}

bool ShowCurrencyAsCard(CurrencySet::CurrencyType type) {
    using Type = CurrencySet::CurrencyType;
    switch (type) {
    case Type::hardC:
    case Type::softC:
    case Type::caSoftC:
    case Type::caETicket:
    case Type::sSoftC:
    case Type::sPTicket:
    case Type::cSoftC:
    case Type::teamXP: return false;
    default: return true;
    }
}

} // namespace ZOL::GlobalUI
