// The player's team level follows from his team XP; each level gives bonuses.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "defs/CurrencySet.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class TeamLevel {
public:
    using Levels = std::vector<TeamLevel>; // by rising xp; each row's level is its place

    struct TeamLevelDisplayInfo {
        std::int64_t level = 0, xp = 0, levelEx_Start = 0, levelEx_End = 0;

        float Progress() const;
        std::string ProgressString() const;
    };
    struct BonusTexts {
        std::string xp, softC, loot;
    };

    // The first row whose xp isn't reached, else the last. Null without rows.
    static const TeamLevel* getTeamLevel(std::int64_t teamXP, const Levels& teamLevels);
    static const TeamLevel* getPreviousTeamLevel(std::int64_t teamXP, const Levels& teamLevels);
    // The rows whose levels the earned XP reaches. The last row is never passed.
    static std::vector<const TeamLevel*> getLevelUps(std::int64_t currentXp, std::int64_t earntXp,
                                                     const Levels& teamLevels);
    static TeamLevelDisplayInfo getTeamLevelDisplayInfo(std::int64_t teamXP, const Levels& teamLevels);

    double getDropRate(double baseDropRate, std::int32_t rarity) const;
    BonusTexts getBonusPercentages() const;
    std::string getRewardBonusAsString(std::string_view bonusKey) const;
    std::optional<float> tryGetBonusAsFromType(std::string_view bonusType, std::string_view bonusKey) const;
    // `xpType`: "cardXP", "weaponXP" or "armorXP"; "allXP" stands in where the level has no bonus of that kind.
    std::int64_t getPersistentBonusXp(std::int64_t baseXp, std::string_view xpType) const;
    // Only currencies with a positive base amount gain; "allSoftC" stands in for soft currencies likewise.
    CurrencySet getPersistentBonusCurrency(const CurrencySet& baseCurrencySet) const;

    std::int32_t level = 0;
    std::int64_t xp = 0; // at which the level ends
    float rerollChance = 0;
    ASMap<std::string, ObjectRef> persistentCurrencyBonus; // "percentage", "relative": key → fraction or amount
    ASMap<std::string, std::int32_t> levelUpCurrencyBonus; // granted on reaching the level
    std::vector<std::string> rarityDropRateType;           // by rarity: "percentage", "relative"
    std::vector<double> rarityDropRate;

    REFLECTED(TeamLevel);

private:
    const ASObject* bonuses(std::string_view type) const;
};

} // namespace ZOL
