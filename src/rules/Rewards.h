// What a reward is worth to a player and which records it changes. Client and server apply the same rules, each to its
// own records, so that they never have to compare them.
#pragma once

#include "defs/CostSet.h"
#include "defs/RewardSet.h"
#include "defs/TeamLevel.h"

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {
class UnitDefs;
}

namespace ZOL {

class InventoryDefs;

// A player has one piece of each weapon and armor. What he'd get twice comes as the parts that it is made of.
struct OwnedGear {
    struct Kind {
        std::set<std::string, std::less<>> owned; // definitions
        // What reaching this evolution has cost in all. None for a definition that doesn't exist.
        std::function<std::optional<CostSet>(std::string_view definition, std::int64_t evolution)> cost;
    };
    Kind weapons, armor;
};

// A reward with the bonus of the player's team level. None when something has to be drawn: only the server does that.
std::optional<RewardSummary> deterministicExpandRewardSet(const RewardSet& rewardSet, std::int64_t teamXP,
                                                          const TeamLevel::Levels& levels, OwnedGear gear);

// What it costs and brings to use up these items (item → count). They count one by one, as players use them. None when
// there is nothing to use, or something would have to be drawn.
struct UsedItems {
    CostSet cost;
    RewardSummary summary;
};
std::optional<UsedItems> rewardOfItems(const ASObject& items, const InventoryDefs& definitions, std::int64_t teamXP,
                                       const TeamLevel::Levels& levels);

// The cards that a player has already, in this evolution or a higher one, come as the tags that he gets for them: so he
// reads what he has won. `owned` gives the evolution of his card, −1 for none.
using EvolutionOf = std::function<std::int32_t(std::string_view cardType)>;
RewardSet withTagsForCards(RewardSet rewards, const EvolutionOf& owned, const ZOLCore::UnitDefs& units);

// A player's records, as rewards change them.
class RewardedPlayer {
public:
    virtual ~RewardedPlayer() = default;

    virtual std::int64_t getTeamXP() const = 0;
    virtual void addCurrencies(const CurrencySet& amounts) = 0;

    // Of what took part.
    virtual void addGearXP(std::int64_t armorXP, std::int64_t weaponXP) = 0;
    virtual void addCardXP(const std::string& type, std::int64_t xp) = 0;
    virtual void addVictoryPoints(std::int64_t points) = 0;

    virtual void addItem(std::string_view name, std::int64_t count, bool ignoreSpace) = 0;
    // False when the player has it. A new one also goes into each deck with room.
    virtual bool addCard(const std::string& type, std::int32_t evolution) = 0;
    // Never lowers it; gives the evolution so far.
    virtual std::int32_t upgradeCardEvolution(const std::string& type, std::int32_t evolution) = 0;
    virtual void awardVillagers(const ASObject& villagerData) = 0;

    struct Gear {
        std::string definition;
        std::int64_t xp = 0;
        std::int32_t evolution = 0, rarity = 0;
    };
    virtual void addArmor(const Gear& piece) = 0;
    virtual void addWeapon(const Gear& piece) = 0;
};

// Gives the team levels that the player has reached, lowest first. `cards` are those that fought; null: there was no
// fight, and nothing gains experience.
std::vector<const TeamLevel*> applyReward(const RewardSet& rewards, const std::vector<std::string>* cards,
                                          RewardedPlayer& player, const TeamLevel::Levels& levels,
                                          const ZOLCore::UnitDefs& units);

// What the battle vehicle gains when a card rises from one level to another.
std::int64_t vehicleXPOfLevels(const ZOLCore::UnitDefs& units, std::string_view cardType, std::int32_t from,
                               std::int32_t to);

} // namespace ZOL
