#include "cards/screens/LargeCards.h"

#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL::LargeCards {

using movie::MovieClip;

namespace {

constexpr int kMaxStars = 5;

Clip make(const char* symbol, const Look& look) {
    const auto card = std::make_shared<MovieClip>(std::string("UI/ComponentsCards_shared.swf:") + symbol);
    GlobalUI::updateStars(card->child<MovieClip>("stars"), look.stars, look.stars, kMaxStars, false);
    GlobalUI::setRarityText(card->child<MovieClip>("rankname"), look.rarity);
    for (const char* part : {"frame", "card_rank"}) GlobalUI::setRarity(card->child<MovieClip>(part), look.rarity);
    return card;
}

void setPicture(const Clip& card, const char* place, const Text& icon) {
    GlobalUI::setIconHelperClearIconScale(card->child<MovieClip>(place),
                                          icon.empty() ? "" : "UI/ComponentsShooter_shared.swf:" + icon.str(), 1);
}

} // namespace

Look lookOf(const GearData& piece) {
    const PowerDef* power = piece.power();
    return {.rarity = piece.rarity,
            .stars = piece.evoLvl + 1,
            .level = piece.getCurLevelClamped(),
            .power = std::to_string(power ? power->atk : 0)};
}

Clip makeWeapon(const ShooterWeaponsDef& weapon, const Look& look) {
    const Clip card = make("Card_Weapon_Lrg", look);
    UIUtil::setUIVisible(card, "rankname", false);
    UIUtil::setUIVisible(card, "icn_weapontype", false);
    UIUtil::setUIText(card, "weapon_name/weaponname_txt", LocaleManager::text(weapon.name.str()));
    setPicture(card, "icn_weapon", weapon.icon);
    return card;
}

Clip makeArmor(const ShooterArmorDef& armor, const Look& look) {
    const Clip card = make("Card_Armour_Lrg", look);
    UIUtil::setUIText(card, "card_level/lvl_text", LocaleManager::text("s_manageicon_lvl"));
    UIUtil::setUIText(card, "card_level/num_text", std::to_string(look.level + 1));
    UIUtil::setUIText(card, "power_text", look.power);
    setPicture(card, "icn_armour", armor.icon);
    return card;
}

} // namespace ZOL::LargeCards
