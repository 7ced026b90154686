// One account's records as missions, prices and rewards change them. Nothing is stored before save().
#pragma once

#include "core/Chance.h"
#include "localserver/Accounts.h"
#include "localserver/Definitions.h"
#include "localserver/Events.h"
#include "rules/BattleMissionData.h"
#include "rules/CardRules.h"
#include "rules/EventStats.h"
#include "rules/Rewards.h"
#include "shooter/defs/UserMissionData.h"
#include "shooter/defs/WeaponStatistics.h"

#include <string>
#include <vector>

namespace localserver {

class Call;
struct Server;

class Player : public ZOL::RewardedPlayer {
public:
    // `call`: what he does now, for whatever counts that he spends gems.
    Player(Server& server, std::string account, Call* call = nullptr);
    void save();

    // The only way to spend anything. Refused when there isn't enough.
    void pay(const ZOL::CostSet& cost);
    // With what its tables give this time: who calls twice gets two different ones. Nothing for an id without a reward.
    std::optional<ZOL::RewardSummary> expandReward(std::string_view rewardID) const;
    std::optional<ZOL::RewardSummary> expand(const ZOL::RewardSet& reward) const;
    // What the game data may ask of him here: team level, cookies, cards, items, quests.
    std::int32_t teamLevel() const; // as clients count: from 1 on
    bool meetsRequirements(const std::vector<ZOL::ConditionChecksTest>& tests) const;
    // What took part gains experience: cards by their types, gear by the ids of the pieces.
    void receive(const ZOL::RewardSet& reward, const std::vector<std::string>& cards = {},
                 std::vector<std::string> gear = {});

    // Uses items up for the experience in them.
    void useItems(const QuenCore::ASObject& items, const std::vector<std::string>& cards,
                  std::vector<std::string> gear);

    std::int64_t itemsEver(std::string_view itemName) const; // how many he has got, used up or not

    std::vector<std::string> currentDeck() const;
    std::vector<ZOLCore::UnitClassIdentifier> ownedCards() const;
    std::int64_t vehicleXP() const { return battleStore_->getLong("vehXP", 0); }
    void setCapacity(const std::string& storage, std::int64_t capacity);
    std::optional<ZOL::CardProgress> card(const std::string& type) const; // none: the player lacks it
    void changeCard(const std::string& type, const ZOL::CardProgress& card, std::int64_t vehicleXP);

    // ---- the shooter's gear. `kind` is "weapon" or "armor".
    struct Piece {
        std::string id, definition;
        QuenCore::ObjectRef record;
    };
    std::optional<Piece> piece(const char* kind, const std::string& id) const;
    bool owns(const char* kind, std::string_view definition) const;
    void addPiece(const char* kind, const Gear& piece); // does nothing when he has one
    static ZOL::GearProgress progressOf(const Piece& piece, const Definitions::Gear& gear) {
        return ZOL::GearProgress::read(*piece.record, gear.rows.components);
    }
    void changePiece(const Piece& piece, const ZOL::GearProgress& progress);
    void equip(const std::string& slot, const std::string& id);
    // What he wears for a mission: a weapon in each slot that has one, those of the first slot being what gates look
    // at.
    std::vector<std::string> wornWeapons(const std::string& range) const;
    std::vector<std::string> wornArmor() const;
    std::int64_t weaponPower(const std::string& id) const;
    void countUse(const std::string& weapon, const ZOL::WeaponStatistics& use);

    // ---- events against other players
    ZOL::EventStats eventStats(const EventPeriod& period) const;
    ZOL::EventStats storedStats(const std::string& id) const; // of the event's last run, if he has not been in this one
    void setEventStats(const EventPeriod& period, const ZOL::EventStats& stats) { putStats(period.id(), stats); }
    QuenCore::ObjectRef eventStore() const; // as clients take it
    std::int64_t refreshOffset() const { return battleStore_->getLong("pvpRefreshOffset", 0); }

    ZOL::BattleMissions missions;
    QuenCore::ASMap<std::string, std::shared_ptr<ZOL::UserMissionData>> shooterMissions;
    void setCityScore(std::int64_t score) { details_->put("csMetaScore", score); }

private:
    ZOL::OwnedGear ownedGear() const;
    std::int64_t getTeamXP() const override;
    void addCurrencies(const ZOLCore::CurrencySet& amounts) override;
    void addGearXP(std::int64_t armorXP, std::int64_t weaponXP) override;
    void addCardXP(const std::string& type, std::int64_t xp) override;
    void addVictoryPoints(std::int64_t points) override;
    void addItem(std::string_view name, std::int64_t count, bool ignoreSpace) override;
    bool addCard(const std::string& type, std::int32_t evolution) override;
    std::int32_t upgradeCardEvolution(const std::string& type, std::int32_t evolution) override;
    void awardVillagers(const QuenCore::ASObject& villagerData) override;
    void addArmor(const Gear& piece) override { addPiece("armor", piece); }
    void addWeapon(const Gear& piece) override { addPiece("weapon", piece); }

    void putStats(const std::string& id, const ZOL::EventStats& stats);
    ZOLCore::CurrencyData currencies() const;
    void setCurrencies(const ZOLCore::CurrencyData& currencies);
    // The record of a stack, by the name under which clients keep it. Null for what isn't kept in stacks.
    QuenCore::ObjectRef stackOf(std::string_view itemName);
    std::int64_t gearPower() const; // of all of it
    void sendToGate();

    QuenCore::Value scopeOf(std::string_view scope) const;

    Call* const call_;
    std::int64_t gemsSpent_ = 0; // and not counted yet
    Accounts& accounts_;
    const std::string account_;
    const Definitions& definitions_;
    QuenCore::Chance& chance_;
    const std::int64_t now_; // s
    std::vector<std::string> gearInUse_;
    bool gearHasChanged_ = false;
    // Sections of the account.
    std::vector<QuenCore::ObjectRef> newVillagers_; // who will wait at the city's gate
    QuenCore::ObjectRef details_, battleStore_, battleCards_, inventory_, gear_, equipped_;
};

Player playerOf(Call& call);                                   // who sends it
QuenCore::ObjectRef itemsOf(Call& call, const char* argument); // item → count, none below 0

// Both together. The value of a card is its evolution, so the higher one stays.
ZOL::RewardSummary addReward(const ZOL::RewardSummary& a, const ZOL::RewardSummary& b);

} // namespace localserver
