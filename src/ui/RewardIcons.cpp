#include "ui/RewardIcons.h"

#include "defs/CommonDefs.h"
#include "ui/IconHelper.h"

namespace ZOL::GlobalUI {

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
    const auto defs = CommonDefs::instance();
    const auto add = [&](const RewardSet::ContentItem& item) {
        if (item.type != RewardSet::RewardType::CURRENCY) return true;
        icons.push_back(
            {.icon = IconHelper::createNewIcon(IconHelper::getCurrencyIconName(item.currency.type),
                                               IconHelper::kKestroComponentsAsset, IconHelper::kComponentsFallbackIcon),
             .type = Type::Currency,
             .amount = item.currency.val,
             .currency = item.currency});
        return true;
    };
    if (includeCurrency) rewardDefs->walkContent(defs ? defs->rewardTables : RewardTables(), add, false);
    return icons;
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
