/*
 * Builds the large cards for weapons, armor and units from symbols of one shared movie. The base
 * class creates the clip and draws the stars, the rank and the picture; each kind adds its own
 * texts in getClip. The constructors only store values, and nothing is written to the clip before
 * getClip is called. Each card owns one clip and hands out that same one every time, so two places
 * on the screen need two card objects.
 */
#include "cards/screens/LargeCards.h"

#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

namespace {

std::string pictureOf(const Text& icon) { return "UI/ComponentsShooter_shared.swf:" + icon.str(); }

std::string powerText(const ArmorData& data) {
    // Armor without power numbers shows 0. Levels count from 0 inside and from 1 on the screen:
    // level 4 reads as 5.
    const std::int64_t power = data.power() ? data.power()->atk : 0;
    return LocaleManager::text("s_manageicon_power", {{"lvl", data.getCurLevelClamped() + 1}, {"power", power}});
}

} // namespace

CardLrg::CardLrg(const char* symbol, int rarity, int stars)
    : _clip(std::make_shared<MovieClip>(std::string("UI/ComponentsCards_shared.swf:") + symbol)), _rarity(rarity),
      _stars(stars) {}

void CardLrg::showStars(int previous) const {
    // When previous is lower than _stars, the difference stands for stars just gained; equal
    // values show a plain count.
    GlobalUI::updateStars(_clip->child<MovieClip>("stars"), previous, _stars, kMaxStars, false);
}

void CardLrg::showRank(bool withName) const {
    const bool isRanked = _rarity != kNone;
    UIUtil::setUIVisible(_clip, "rankname", isRanked && withName);
    UIUtil::setUIVisible(_clip, "frame", isRanked);
    // Without a rarity the frame and the name are hidden and nothing is coloured; card_rank is
    // left as the symbol has it.
    if (!isRanked) return;
    GlobalUI::setRarityText(_clip->child<MovieClip>("rankname"), _rarity);
    for (const char* part : {"frame", "card_rank"})
        if (const auto clip = _clip->child<MovieClip>(part)) GlobalUI::setRarity(clip, _rarity);
}

void CardLrg::showPicture(const char* place, const std::string& mainIcon) const {
    GlobalUI::putIcon(_clip->child<MovieClip>(place), mainIcon);
}

// ---- a weapon

CardWeaponLrgClass::CardWeaponLrgClass(const WeaponData& data)
    : CardWeaponLrgClass(data.rarity, data.evoLvl, LocaleManager::text(data.def->name.str()),
                         pictureOf(data.def->icon)) {}
// Takes the evolution, which counts from 0, and makes stars of it: evolution 0 has one star. The
// constructors for armor and units expect the finished count of stars instead.
CardWeaponLrgClass::CardWeaponLrgClass(int rarity, int evolution, std::string nameText, std::string mainIcon)
    : CardLrg("Card_Weapon_Lrg", rarity, evolution + 1), _nameText(std::move(nameText)),
      _mainIcon(std::move(mainIcon)) {}

CardLrg::Clip CardWeaponLrgClass::getClip(bool showStarUpgrade, bool showRarityName) const {
    // An upgrade starts one star lower: a weapon with three stars goes from two to three.
    showStars(showStarUpgrade ? _stars - 1 : _stars);
    showRank(showRarityName);
    UIUtil::setUIText(_clip, "weapon_name/weaponname_txt", _nameText);
    UIUtil::setUIVisible(_clip, "icn_weapontype", false);
    showPicture("icn_weapon", _mainIcon);
    return _clip;
}

// ---- a piece of armor

CardArmourLrgClass::CardArmourLrgClass(const ArmorData& data)
    : CardArmourLrgClass(data.rarity, data.getCurLevelClamped(), data.evoLvl + 1, powerText(data),
                         pictureOf(data.def->icon)) {}
// The level comes in counted from 0, as getClip adds the 1; powerText must already hold the level
// as it is shown.
CardArmourLrgClass::CardArmourLrgClass(int rarity, int level, int stars, std::string powerText, std::string mainIcon)
    : CardLrg("Card_Armour_Lrg", rarity, stars), _lvl(level), _powerText(std::move(powerText)),
      _mainIcon(std::move(mainIcon)) {}

CardLrg::Clip CardArmourLrgClass::getClip() const {
    showStars(_stars);
    showRank(true);
    UIUtil::setUIText(_clip, "card_level/lvl_text", LocaleManager::text("s_manageicon_lvl"));
    UIUtil::setUIText(_clip, "card_level/num_text", std::to_string(_lvl + 1));
    UIUtil::setUIText(_clip, "power_text", _powerText);
    showPicture("icn_armour", _mainIcon);
    return _clip;
}

// ---- a unit

CardUnitLrgClass::CardUnitLrgClass(int rarity, int stars, int deployCost, std::string mainIcon)
    : CardLrg("Card_Unit_Lrg", rarity, stars), _deployCost(deployCost), _mainIcon(std::move(mainIcon)) {}

CardLrg::Clip CardUnitLrgClass::getClip() const {
    // Stretched over the bounds without an offset, unlike the pictures of weapons and armor, which
    // go through showPicture with the defaults of putIcon.
    GlobalUI::putIcon(_clip->child<MovieClip>("bounds"), _mainIcon, {.fit = GlobalUI::Fit::Stretch, .offset = 0});
    showStars(_stars);
    showRank(true);
    // kNone stands for a unit without a cost. The text below is still written then, but into a
    // hidden badge.
    UIUtil::setUIVisible(_clip, "icn_cardcost", _deployCost != kNone);
    UIUtil::setUIText(_clip, "icn_cardcost/cost_text", std::to_string(_deployCost));
    return _clip;
}

} // namespace ZOL
