// The large cards: of the shooter's gear for its upgrades and for what the store sells, and of a battle's unit. Each is
// made of a few values; `getClip` fills it and hands it out.
//     CardWeaponLrgClass(weapon).getClip(false, false)
// That of a villager, who moves on his, is CardWorkerLrgClass.
#pragma once

#include "platform/movie/MovieClip.h"
#include "player/GearData.h"

#include <string>

namespace ZOL {

// What all have.
class CardLrg {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    static constexpr int kNone = -1, kMaxStars = 5;

protected:
    // `rarity` kNone: no rank is shown.
    CardLrg(const char* symbol, int rarity, int stars);
    void showRank(bool withName) const;
    void showStars(int previous) const; // those since then fill up
    void showPicture(const char* place, const std::string& mainIcon) const;

    const Clip _clip;
    const int _rarity, _stars;
};

class CardWeaponLrgClass : public CardLrg {
public:
    explicit CardWeaponLrgClass(const WeaponData& data);
    // `evolution` counts from 0.
    CardWeaponLrgClass(int rarity, int evolution, std::string nameText, std::string mainIcon);
    Clip getClip(bool showStarUpgrade, bool showRarityName) const;

private:
    const std::string _nameText, _mainIcon;
};

class CardArmourLrgClass : public CardLrg {
public:
    explicit CardArmourLrgClass(const ArmorData& data);
    CardArmourLrgClass(int rarity, int level, int stars, std::string powerText, std::string mainIcon);
    Clip getClip() const;

private:
    const int _lvl;
    const std::string _powerText, _mainIcon;
};

class CardUnitLrgClass : public CardLrg {
public:
    // `deployCost` kNone: it isn't told.
    CardUnitLrgClass(int rarity, int stars, int deployCost, std::string mainIcon);
    Clip getClip() const;

private:
    const int _deployCost;
    const std::string _mainIcon;
};

} // namespace ZOL
