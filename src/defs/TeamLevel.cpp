/*
 * Finds the row of the level table that belongs to an amount of team XP, and works out what a
 * row's bonuses add to drops, XP and currencies. The lookups share one search for the first row
 * whose xp is still above the amount, which relies on the rows being sorted. The bonus functions
 * read fractions under "percentage" and fixed amounts under "relative", and return only the gain,
 * not the base with it. A general key can stand in for a specific one.
 */
#include "defs/TeamLevel.h"

#include "core/Convert.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Reflect.h"
#include "core/Round.h"

#include <algorithm>
#include <array>

namespace ZOL {

namespace {

constexpr const char* kAllXP = "allXP";
constexpr const char* kAllSoftC = "allSoftC";

TeamLevel::Levels::const_iterator firstAbove(std::int64_t teamXP, const TeamLevel::Levels& levels) {
    // Strictly above: with rows at 100, 250 and 450, exactly 100 XP already belongs to the second
    // row.
    return std::ranges::find_if(levels, [teamXP](const TeamLevel& row) { return row.xp > teamXP; });
}

// Whether the bonuses hold something other than 0 for the key.
bool gives(const ASObject* bonuses, std::string_view key) { return bonuses && bonuses->getDouble(key, 0) != 0; }

} // namespace

float TeamLevel::TeamLevelDisplayInfo::Progress() const {
    // Equal bounds, as in the empty info for a missing table, would divide by zero. Otherwise 175
    // XP between 100 and 250 gives 0.5.
    if (levelEx_End == levelEx_Start) return 0;
    return static_cast<float>(xp - levelEx_Start) / static_cast<float>(levelEx_End - levelEx_Start);
}

std::string TeamLevel::TeamLevelDisplayInfo::ProgressString() const {
    return Culture::number(xp - levelEx_Start) + "/" + Culture::number(levelEx_End - levelEx_Start);
}

const TeamLevel* TeamLevel::getTeamLevel(std::int64_t teamXP, const Levels& teamLevels) {
    if (teamLevels.empty()) return nullptr;
    const auto row = firstAbove(teamXP, teamLevels);
    // Past the end of the table the last row serves, so a result is null only without rows.
    return row == teamLevels.end() ? &teamLevels.back() : &*row;
}

const TeamLevel* TeamLevel::getPreviousTeamLevel(std::int64_t teamXP, const Levels& teamLevels) {
    const auto row = firstAbove(teamXP, teamLevels);
    // Null on the first level and for an empty table. Past the end of the table this is the last
    // row, the same one that getTeamLevel returns.
    return row == teamLevels.begin() ? nullptr : &*std::prev(row);
}

std::vector<const TeamLevel*> TeamLevel::getLevelUps(std::int64_t currentXp, std::int64_t earntXp,
                                                     const Levels& teamLevels) {
    std::vector<const TeamLevel*> reached;
    const TeamLevel* current = getTeamLevel(currentXp, teamLevels);
    if (!current) return reached;
    for (std::int64_t i = std::max(0, current->level); i < std::ssize(teamLevels) - 1; ++i) {
        // The rows rise by xp, so the first one not reached ends the search.
        if (currentXp + earntXp < teamLevels[static_cast<std::size_t>(i)].xp) break;
        reached.push_back(&teamLevels[static_cast<std::size_t>(i) + 1]);
    }
    return reached;
}

TeamLevel::TeamLevelDisplayInfo TeamLevel::getTeamLevelDisplayInfo(std::int64_t teamXP, const Levels& teamLevels) {
    if (teamLevels.empty()) {
        Log::Warn("Failed to find mathcing team level");
        return {};
    }
    // Who has reached the end of the table stays on its last level, which is then full.
    auto row = firstAbove(teamXP, teamLevels);
    if (row == teamLevels.end()) --row;
    const std::int64_t start = row == teamLevels.begin() ? 0 : std::prev(row)->xp;
    // With rows at 100, 250 and 450, 175 XP gives level 2 from 100 to 250. 500 XP gives level 3
    // from 250 to 450, with the XP cut to 450 so that progress stops at 1.
    return {row - teamLevels.begin() + 1, std::min(teamXP, row->xp), start, row->xp};
}

double TeamLevel::getDropRate(double baseDropRate, std::int32_t rarity) const {
    // Both lists must cover the rarity, as they are separate and may differ in length; otherwise
    // the base rate stands.
    if (rarity < 0 || rarity >= std::ssize(rarityDropRateType) || rarity >= std::ssize(rarityDropRate)) {
        return baseDropRate;
    }
    const std::string& type = rarityDropRateType[static_cast<std::size_t>(rarity)];
    const double rate = rarityDropRate[static_cast<std::size_t>(rarity)];
    // With a base of 0.2 and a rate of 0.1, "percentage" gives 0.22 and "relative" 0.3. Other
    // types change nothing.
    if (type == "percentage") return (rate + 1) * baseDropRate;
    if (type == "relative") return rate + baseDropRate;
    return baseDropRate;
}

TeamLevel::BonusTexts TeamLevel::getBonusPercentages() const {
    return {getRewardBonusAsString(kAllXP), getRewardBonusAsString(kAllSoftC),
            "+" + NumberText::general(rerollChance * 100) + "%"};
}

std::string TeamLevel::getRewardBonusAsString(std::string_view bonusKey) const {
    // A percentage hides a relative bonus under the same key. What counts is that the key is
    // there, so a stored 0 reads "+0%".
    if (const auto bonus = tryGetBonusAsFromType("percentage", bonusKey)) {
        return "+" + NumberText::general(*bonus * 100) + "%";
    }
    if (const auto bonus = tryGetBonusAsFromType("relative", bonusKey)) return "+" + NumberText::general(*bonus);
    return "no " + std::string(bonusKey) + " reward bonus";
}

const ASObject* TeamLevel::bonuses(std::string_view type) const { return persistentCurrencyBonus[type].get(); }

std::optional<float> TeamLevel::tryGetBonusAsFromType(std::string_view bonusType, std::string_view bonusKey) const {
    const ASObject* kind = bonuses(bonusType);
    if (!kind || !kind->hasOwnProperty(bonusKey)) return std::nullopt;
    return kind->getFloat(bonusKey, 0);
}

std::int64_t TeamLevel::getPersistentBonusXp(std::int64_t baseXp, std::string_view xpType) const {
    if (baseXp == 0) return 0;
    const ASObject* percentage = bonuses("percentage");
    const ASObject* relative = bonuses("relative");
    // The key is chosen once for both kinds: a type with only a relative bonus of its own doesn't
    // also get the percentage of "allXP". An entry of 0 counts as none.
    const std::string_view key = gives(percentage, xpType) || gives(relative, xpType) ? xpType : kAllXP;
    std::int64_t bonus = 0;
    if (percentage && percentage->hasOwnProperty(key)) {
        // Fractions of a point are dropped: 15 XP at 0.1 gain 1.
        bonus += Round::towardZero<std::int64_t>(static_cast<double>(baseXp) * Convert::toDouble(percentage->get(key)));
    }
    if (relative && relative->hasOwnProperty(key)) bonus += relative->getLong(key, 0);
    return bonus;
}

CurrencySet TeamLevel::getPersistentBonusCurrency(const CurrencySet& baseCurrencySet) const {
    const ASObject* percentage = bonuses("percentage");
    const ASObject* relative = bonuses("relative");
    const auto holds = [](const ASObject* kind, std::string_view key) { return kind && kind->hasOwnProperty(key); };
    // Only one kind supplies the general soft currency bonus: relative if it has the key, even
    // when percentage has it too.
    const ASObject* softSource = holds(relative, kAllSoftC)     ? relative
                                 : holds(percentage, kAllSoftC) ? percentage
                                                                : nullptr;
    // The bonus of one kind; soft currencies that have none of their own get that of all.
    const auto bonusOf = [&](const ASObject* kind, std::string_view currency) -> Value {
        static constexpr std::string_view kSoft[] = {"sSoftC", "caSoftC", "cSoftC"};
        const bool standIn = kind && kind == softSource && std::ranges::find(kSoft, currency) != std::end(kSoft) &&
                             !gives(percentage, currency) && !gives(relative, currency);
        return kind ? kind->get(standIn ? kAllSoftC : currency) : Value();
    };

    CurrencySet bonus;
    for (const CurrencySet::Currency& currency : baseCurrencySet.curs) {
        if (currency.val <= 0) continue;
        const std::string_view name = CurrencySet::getCurrencyTypeName(currency.type);
        Value amount = currency.val;
        // The percentage applies to the base alone and the relative amount is added afterwards:
        // 200 with 0.1 and 5 becomes 220, then 225.
        if (const Value part = bonusOf(percentage, name); !part.isNull()) {
            amount = ASObject::combineRoundedPercentage(amount, part);
        }
        if (const Value more = bonusOf(relative, name); !more.isNull())
            amount = ASObject::combineAdditive(amount, more);
        // Rounds the total down and takes the base off again, which leaves 25 in that example.
        bonus.setCurrency(currency.type, Round::down<std::int64_t>(Convert::toDouble(amount)) - currency.val);
    }
    return bonus;
}

DESCRIBE(TeamLevel, FIELD(level), FIELD(xp), FIELD(rerollChance), FIELD(persistentCurrencyBonus),
         FIELD(levelUpCurrencyBonus), FIELD(rarityDropRateType), FIELD(rarityDropRate));

} // namespace ZOL
