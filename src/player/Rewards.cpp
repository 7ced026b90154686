// Rewards reach the player's record here. The server has applied them to its own already, by the same rules.
#include "rules/Rewards.h"

#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"
#include "defs/RewardContext.h"
#include "defs/RewardTable.h"
#include "defs/UnitDefs.h"
#include "player/AnalyticsManager.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/ConditionChecks.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

class RewardedUser : public RewardedPlayer {
public:
    RewardedUser(User& user, const RewardContext* context)
        : user_(user), context_(context),
          vehicleLevel_(context ? BattleCards::vehicleLevel(user.battleUserStore->battleVehicleXP) : 0) {}

    OwnedGear ownedGear() const {
        OwnedGear gear;
        for (const auto& [id, weapon] : user_.shUser->weapons) gear.weapons.owned.insert(weapon->defID.str());
        for (const auto& [id, armor] : user_.shUser->armor) gear.armor.owned.insert(armor->defID.str());
        gear.weapons.cost = [defs = ShooterDefs::instance()](std::string_view definition, std::int64_t evolution) {
            return defs->costOf(definition, evolution);
        };
        gear.armor.cost = [defs = ShooterArmorDefs::instance()](std::string_view definition, std::int64_t evolution) {
            return defs->costOf(definition, evolution);
        };
        return gear;
    }

private:
    std::int64_t getTeamXP() const override { return user_.teamXP(); }
    void addCurrencies(const CurrencySet& amounts) override { user_.addCurrencyTransaction(amounts); }

    void addGearXP(std::int64_t armorXP, std::int64_t weaponXP) override {
        for (const auto& armor : context_->armorsData) armor->addXP(static_cast<std::int32_t>(armorXP));
        for (const auto& weapon : context_->weaponsData) weapon->addXP(static_cast<std::int32_t>(weaponXP));
    }
    // Whichever raises the battle vehicle, one popup shows how far it has come through all of them.
    void addCardXP(const std::string& type, std::int64_t xp) override {
        user_.battleCards->addCardXP(type, xp, vehicleLevel_);
    }
    void addVictoryPoints(std::int64_t points) override {
        user_.battleUserStore->incrVP(points, context_->caPVPEvent.get(), context_->caPVPMilestone.get(),
                                      context_->serverRes.get());
    }

    void addItem(std::string_view name, std::int64_t count, bool ignoreSpace) override {
        user_.inventory->addItem(name, count, false, false, ignoreSpace);
    }

    bool addCard(const std::string& type, std::int32_t evolution) override {
        BattleCards& cards = *user_.battleCards;
        if (!cards.addCard(type, evolution)) return false;
        user_.newCards.insert(type);
        const ZOLCore::DataSetRef data = DataDefs::data();
        const std::int32_t current = cards.getCurrentDeckID();
        for (std::int32_t deck = 0; deck < BattleCards::kMaxUserDecks; ++deck) {
            cards.loadDeck(deck);
            const auto card = data->unitDefs->getCardDef(*cards.getUserCardIdentifier(type), *data);
            if (!card || std::ssize(cards.deckCards) >= data->cardDefs->maxDeckSize ||
                BattleCards::hasCardInDeck(type, cards.deckCards))
                continue;
            cards.addCardToDeck(card);
            cards.saveDeck(deck, false, false);
        }
        cards.loadDeck(current);
        return true;
    }
    std::int32_t upgradeCardEvolution(const std::string& type, std::int32_t evolution) override {
        return user_.battleCards->upgradeCardEvolution(type, evolution);
    }

    void awardVillagers(const ASObject& villagerData) override { UserManager::awardVillagers(villagerData); }

    void addArmor(const Gear& piece) override { addPiece(user_.shUser->armor, piece); }
    void addWeapon(const Gear& piece) override { addPiece(user_.shUser->weapons, piece); }
    // One that the player has already keeps its progress.
    template<class Piece>
    static void addPiece(ASMap<std::string, std::shared_ptr<Piece>>& pieces, const Gear& piece) {
        for (const auto& [id, owned] : pieces)
            if (owned->defID == piece.definition) return;
        const auto owned = std::make_shared<Piece>(
            piece.definition, Piece::MakeClientData(piece.definition, piece.xp, piece.evolution, piece.rarity));
        pieces.put(piece.definition, owned);
        owned->postInit();
    }

    User& user_;
    const RewardContext* const context_;
    const std::int32_t vehicleLevel_; // before the reward
};

} // namespace

void UserManager::applyRewardSummary(const RewardSummary& rewardSummary, TeamLevels& levelUpsOut,
                                     const RewardContext* rewardContext) {
    std::vector<std::string> cards;
    if (rewardContext)
        for (const auto& card : rewardContext->cards) cards.push_back(card->id.baseType.str());
    RewardedUser player(*user, rewardContext);
    levelUpsOut = applyReward(rewardSummary.allRewards(), rewardContext ? &cards : nullptr, player,
                              CommonDefs::instance()->teamLevels, DataDefs::units());
    for (const TeamLevel* reached : levelUpsOut) onTeamLevelUp(reached->level);
}

void UserManager::applyRewardSummary(const RewardSummary& rewardSummary, const RewardContext* rewardContext) {
    TeamLevels reached;
    applyRewardSummary(rewardSummary, reached, rewardContext);
    for (std::size_t i = 0; i < reached.size(); ++i)
        showTeamLevelUp(*reached[i], kTeamLevelUpScreenID + std::to_string(i));
}

// Pieces and cards go by their definitions on both sides: the server's names for them aren't needed.
void UserManager::applyRewardSummaryGuidObj(const RewardSummary& rewardSummary, const ASObject* /*guidList*/,
                                            const RewardContext* rewardContext) {
    applyRewardSummary(rewardSummary, rewardContext);
}

void UserManager::applyRewardSet(const RewardSet& rewards, const RewardContext* rewardContext) {
    if (const auto summary = deterministicExpandRewardSet(rewards, user->teamXP()))
        applyRewardSummary(*summary, rewardContext);
}

std::optional<RewardSummary> UserManager::deterministicExpandRewardSet(const RewardSet& rewardSet,
                                                                       std::int64_t teamXP) {
    return ZOL::deterministicExpandRewardSet(rewardSet, teamXP, CommonDefs::instance()->teamLevels,
                                             RewardedUser(*user, nullptr).ownedGear());
}

RewardSet UserManager::expandTestPossibleRewardAllTables(const RewardSet& rewardSet) {
    ConditionChecks::UserContext userContext;
    return expandPossibleRewards(rewardSet, CommonDefs::instance()->rewardTables, [&](const auto& tests) {
        return ConditionChecks::meetsRequirements(tests, userContext);
    });
}

void UserManager::onTeamLevelUp(std::int32_t newLevel) {
    if (newLevel == 5 || newLevel == 10 || newLevel == 15) AnalyticsManager::sendLevelComplete(newLevel);
}

} // namespace ZOL
