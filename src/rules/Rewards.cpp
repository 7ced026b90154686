#include "rules/Rewards.h"

#include "core/Convert.h"
#include "core/Log.h"
#include "defs/InventoryDefs.h"
#include "defs/UnitDefs.h"

namespace ZOL {

// ---- what a reward is worth

namespace {

// One of each definition stays; all others become parts.
RewardSet withoutDuplicates(RewardSet rewards, ObjectRef RewardSet::*pieces, OwnedGear::Kind& gear, const char* kind) {
    ObjectRef kept = ASObject::make();
    RewardSet allParts;
    for (const auto& [definition, value] : *(rewards.*pieces)) {
        const std::int64_t count = value.isObject() ? value.object()->getLong(RewardSet::kKey_Count, 0) : 0;
        if (count <= 0) continue;
        const bool isNew = gear.owned.emplace(definition).second;
        if (isNew) {
            ObjectRef piece = value.object()->copyDeep();
            piece->put(RewardSet::kKey_Count, 1);
            kept->put(definition, piece);
        }
        const std::int64_t duplicates = isNew ? count - 1 : count;
        if (duplicates == 0) continue;
        const std::int64_t evolution = value.object()->getLong(RewardSet::kKey_Evolution, 0);
        const std::optional<CostSet> cost = gear.cost ? gear.cost(definition, evolution) : std::nullopt;
        if (!cost) {
            Log::Error("could not find " + std::string(kind) + " def, this will throw on server");
            return rewards;
        }
        RewardSet parts;
        parts.items = cost->items;
        allParts = RewardSet::add(allParts, RewardSet::multiply(parts, duplicates));
    }
    rewards.*pieces = kept;
    return RewardSet::add(rewards, allParts);
}

// What reaching this evolution has cost: who has the card already gets that for another one. Null when there is no such
// card, or it never comes in this evolution.
ObjectRef tagsOf(std::string_view type, std::int32_t evolution, const ZOLCore::UnitDefs& units) {
    const auto* evolutions = units.getUnitEvolutions(type);
    if (!evolutions || evolution < 0 || evolution >= std::ssize(*evolutions)) return nullptr;
    CostSet cost;
    for (std::int32_t i = 0; i <= evolution; ++i)
        cost.appendCostSet((*evolutions)[static_cast<std::size_t>(i)].rankUpCost);
    return cost.items;
}

} // namespace

std::optional<RewardSummary> deterministicExpandRewardSet(const RewardSet& rewardSet, std::int64_t teamXP,
                                                          const TeamLevel::Levels& levels, OwnedGear gear) {
    if (!rewardSet.isFinalRewards()) {
        Log::Error("This function should only be called on reward sets that have no random (ie tables or rand items) "
                   "elements -- RewardSummarys returned from the server will not need to call this function.");
        return std::nullopt;
    }
    RewardSummary summary;
    RewardSet &base = summary.baseRewardSet, &bonus = summary.bonusRewardSet;
    base = RewardSet::add(rewardSet, {});
    const TeamLevel* level = TeamLevel::getTeamLevel(teamXP, levels);
    if (level && rewardSet.expandTeam) {
        bonus.cur = level->getPersistentBonusCurrency(base.cur);
        bonus.cardXP = level->getPersistentBonusXp(base.cardXP, "cardXP");
        bonus.armorXP = level->getPersistentBonusXp(base.armorXP, "armorXP");
        bonus.weaponXP = level->getPersistentBonusXp(base.weaponXP, "weaponXP");
    }
    for (RewardSet* set : {&base, &bonus}) *set = withoutDuplicates(*set, &RewardSet::weapons, gear.weapons, "weapon");
    for (RewardSet* set : {&base, &bonus}) *set = withoutDuplicates(*set, &RewardSet::armor, gear.armor, "armor");
    return summary;
}

std::optional<UsedItems> rewardOfItems(const ASObject& items, const InventoryDefs& definitions, std::int64_t teamXP,
                                       const TeamLevel::Levels& levels) {
    UsedItems used;
    for (const std::string_view name : items.keys()) {
        const std::int64_t count = items.getLong(name, 0);
        const auto definition = count > 0 ? definitions.findItem(name) : nullptr;
        if (!definition) continue;
        const auto one = deterministicExpandRewardSet(definition->reward, teamXP, levels, {});
        if (!one) return std::nullopt;
        used.cost.items->put(name, count);
        used.summary = RewardSummary::add(used.summary, {RewardSet::multiply(one->baseRewardSet, count),
                                                         RewardSet::multiply(one->bonusRewardSet, count)});
    }
    return CostSet::isEmpty(used.cost) ? std::nullopt : std::optional(used);
}

RewardSet withTagsForCards(RewardSet rewards, const EvolutionOf& owned, const ZOLCore::UnitDefs& units) {
    const ObjectRef cards = std::exchange(rewards.cards, ASObject::make());
    for (const auto& [type, value] : *cards) {
        const std::int32_t evolution = Convert::toInt32(value);
        RewardSet tags;
        tags.items = owned(type) >= evolution ? tagsOf(type, evolution, units) : nullptr;
        if (tags.items)
            rewards = RewardSet::add(rewards, tags);
        else
            rewards.cards->put(type, value);
    }
    return rewards;
}

// ---- what it changes

namespace {

std::vector<const TeamLevel*> addCurrencies(const CurrencySet& earned, RewardedPlayer& player,
                                            const TeamLevel::Levels& levels) {
    if (CurrencySet::isZero(earned)) return {};
    // Team XP among the gifts doesn't raise the level again.
    const auto reached = TeamLevel::getLevelUps(player.getTeamXP(), earned.teamXP().val, levels);
    CurrencySet all = earned;
    for (const TeamLevel* level : reached) {
        for (const CurrencySet::Currency& currency : earned.curs) {
            const std::string_view name = CurrencySet::getCurrencyTypeName(currency.type);
            if (const std::int32_t* gift = level->levelUpCurrencyBonus.find(name))
                all.addCurrency(currency.type, *gift);
        }
    }
    player.addCurrencies(all);
    return reached;
}

void addExperience(const RewardSet& rewards, const std::vector<std::string>& cards, RewardedPlayer& player) {
    player.addGearXP(rewards.armorXP, rewards.weaponXP);
    for (const std::string& card : cards) player.addCardXP(card, rewards.cardXP);
    if (rewards.caVP > 0) player.addVictoryPoints(rewards.caVP);
}

// A card that the player has already raises his own, or else comes as its tags.
void addCard(const std::string& type, std::int32_t evolution, RewardedPlayer& player, const ZOLCore::UnitDefs& units) {
    const ObjectRef tags = tagsOf(type, evolution, units);
    if (!tags) {
        Log::Error("a reward names card " + type + " in evolution " + std::to_string(evolution) +
                   ", which isn't there");
        return;
    }
    if (player.addCard(type, evolution) || player.upgradeCardEvolution(type, evolution) < evolution) return;
    for (const auto& [item, count] : *tags) player.addItem(item, Convert::toInt64(count), false);
}

// Each piece by itself. An entry is a count or a record.
void addGear(const ASObject& pieces, const std::function<void(const RewardedPlayer::Gear&)>& add) {
    for (const auto& [definition, value] : pieces) {
        RewardedPlayer::Gear piece{std::string(definition)};
        std::int64_t count = 0;
        if (value.isObject()) {
            const ASObject& record = *value.object();
            count = record.getLong(RewardSet::kKey_Count, 0);
            piece.xp = record.getLong(RewardSet::kKey_XP, 0);
            piece.evolution = record.getInteger(RewardSet::kKey_Evolution, 0);
            piece.rarity = record.getInteger(RewardSet::kKey_Rarity, 0);
        } else {
            count = Convert::toInt64(value);
        }
        for (; count > 0; --count) add(piece);
    }
}

} // namespace

std::vector<const TeamLevel*> applyReward(const RewardSet& rewards, const std::vector<std::string>* cards,
                                          RewardedPlayer& player, const TeamLevel::Levels& levels,
                                          const ZOLCore::UnitDefs& units) {
    const auto reached = addCurrencies(rewards.cur, player, levels);
    if (cards) addExperience(rewards, *cards, player);
    for (const auto& [item, count] : *rewards.items) player.addItem(item, Convert::toInt64(count), true);
    for (const auto& [type, evolution] : *rewards.cards)
        addCard(std::string(type), Convert::toInt32(evolution), player, units);
    if (rewards.villagerData->size() > 0) player.awardVillagers(*rewards.villagerData);
    addGear(*rewards.armor, [&player](const auto& piece) { player.addArmor(piece); });
    addGear(*rewards.weapons, [&player](const auto& piece) { player.addWeapon(piece); });
    return reached;
}

std::int64_t vehicleXPOfLevels(const ZOLCore::UnitDefs& units, std::string_view cardType, std::int32_t from,
                               std::int32_t to) {
    std::int64_t sum = 0;
    for (std::int32_t level = from; level < to; ++level)
        if (const auto* row = units.getUnitLevelDef(cardType, level)) sum += row->vehicleXP;
    return sum;
}

} // namespace ZOL
