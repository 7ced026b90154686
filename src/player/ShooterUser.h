// The player's side of the shooter: what he owns and wears, and how far he has come.
#pragma once

#include "core/Promise.h"
#include "net/GatewayCall.h"
#include "player/GearData.h"
#include "player/User.h"
#include "shooter/defs/UserMissionData.h"

#include <functional>
#include <optional>

namespace ZOL {

// What a player may do about his weapons and power before a mission.
enum class PowerGateState : std::int32_t { Unknown, Pass, LowAttackPower, InsufficientAttackPower };

struct SHPowerGateInfo {
    const ShooterCampaignDef* targetCampaignDef = nullptr;
    PowerGateState state = PowerGateState::Unknown;
    std::int64_t currentPower = 0; // of the weapon that it looks at; 0: there is none
    std::int64_t maxPower = 0;
    std::shared_ptr<WeaponData> weaponData;
};

class ShooterUser {
public:
    using WeaponRef = std::shared_ptr<WeaponData>;
    using ArmorRef = std::shared_ptr<ArmorData>;
    using PurchaseType = CostSet::PurchaseType;
    static constexpr const char* kUpgradeArmorComponent = "shUpArmor"; // a cookie

    // A mission that the server offers for a while.
    struct TrialData {
        std::int64_t timeEndSeconds = 0;
        std::string campaignID; // empty: none
    };

    void initData(const ASObject& obj); // the whole record of the user
    void postInit();                    // once the definitions are there

    // ---- what he has. Null for nothing.
    WeaponRef getWeaponData(std::string_view weaponID) const { return weapons[weaponID]; }
    ArmorRef getArmorData(std::string_view armorID) const { return armor[armorID]; }
    // His piece of a definition: the one that he wears, else the first. Null: he has none.
    WeaponRef findWeapon(std::string_view defID) const;
    ArmorRef findArmor(std::string_view defID) const;
    bool ownsWeapon(std::string_view defID) const { return findWeapon(defID) != nullptr; }
    bool ownsArmor(std::string_view defID) const { return findArmor(defID) != nullptr; }
    // The player can still be lent one.
    bool isValidTrialWeaponDefID(const Text& weaponDefID) const {
        return !weaponDefID.isNull() && !ownsWeapon(weaponDefID.view());
    }
    std::vector<WeaponRef> getWeaponsByType(std::string_view type) const;
    std::vector<WeaponRef> getWeaponsByUIInventoryFilter(std::string_view filter) const;
    std::vector<ArmorRef> getAllArmorBySlot(std::string_view slotType) const;
    std::int64_t calculateMetaScore() const; // the power of all of it

    // ---- what he wears: one weapon of each type, one piece of armor in each slot
    Text getActiveShooterEquips(std::string_view key) const; // an id
    bool isWorn(std::string_view id) const;
    WeaponRef getWeaponDataForRange(const Text& rangeType, std::size_t slotIndex) const;
    std::vector<WeaponRef> getAllWeaponDataForRange(const Text& rangeType, std::size_t slotIndex) const;
    std::vector<ArmorRef> getAllEquippedArmor() const; // by slots
    ArmorRef getEquippedArmorBySlot(std::string_view slotType) const;
    std::vector<const ASObject*> wornStats() const; // what it does for weapons
    bool canEquipArmor(const ArmorData* piece) const;

    // ---- power gates
    SHPowerGateInfo getPowerGateInfo(const ShooterCampaignDef& campaign) const; // of what he wears
    // Of what he has; without gates, none does.
    bool getAnyWeaponPassPowergate(const ShooterCampaignDef* campaign) const;
    bool isRegionUnlocked(std::int32_t region) const;

    // ---- the next steps, for both kinds of gear. Currencies don't count.
    static bool canEvolve(const GearData& piece);
    static bool canEvolveIgnoringCurrencySetCost(const GearData& piece); // has the items, and it costs some
    static bool canUpgradeComponent(const GearData& piece, std::string_view component); // by its level
    static bool canUpgradeWeapon(const WeaponData* weapon);
    static bool canPromote(const GearData& piece);
    static bool hasComponentReady(const GearData& piece);
    static bool canShowComponentUpgradeIcon(const GearData& piece, std::string_view component,
                                            PurchaseType purchaseType);
    static bool canShowUpgradeIcon(const GearData& piece);
    static bool canShowEvolveIcon(const GearData& piece);
    static bool canShowAddXPIcon(const GearData& piece);
    WeaponRef canEvolveAnyWeapon() const; // the first; null: none
    ArmorRef canEvolveAnyArmor() const;
    bool canUpgradeAnyWeapon() const;

    // ---- changes (GearCommands.cpp). The record changes at once, then the server hears of it. Promises are resolved
    // when that has happened, rejected when nothing has.
    bool equipWeapon(const WeaponData* weapon);
    bool equipArmor(const ArmorData& piece);
    PromisePtr purchaseWeapon(const std::string& weaponID, PurchaseType purchaseType);
    PromisePtr purchaseArmor(const std::string& armorDefID, PurchaseType purchaseType,
                             GatewayCall::CompleteCallback onSuccess = {}, GatewayCall::CompleteCallback onFail = {});
    bool promoteWeapon(const std::string& weaponID);
    bool promoteArmor(const std::string& armorID);
    PromisePtr evolveWeapon(const WeaponRef& weapon);
    PromisePtr evolveArmor(const ArmorRef& piece);
    // `component` is the next level's row.
    PromisePtr upgradeWeaponComponent(const WeaponRef& weapon, const WeaponComponent& component,
                                      PurchaseType purchaseType);
    PromisePtr upgradeArmorComponent(const ArmorRef& piece, const ShooterArmorComponentDef& component,
                                     PurchaseType purchaseType);
    PromisePtr doWeaponXPFusion(const WeaponRef& weapon, const ObjectRef& itemMap); // item → count
    PromisePtr doArmorXPFusion(const ArmorRef& piece, const ObjectRef& itemMap);

    // ---- missions (Raids.cpp, ShooterTrials.cpp)
    User::DailyAttemptsInfo getDailyAttempts(const ShooterCampaignDef& campaignDef) const;
    // Wins them without playing, each so many times. All or none; resolved when the raid is under way.
    PromisePtr performRaid(const std::vector<std::string>& arrayCampaignID, std::int32_t performCount,
                           User::RaidCallBack callback);
    // More attempts for today, for hard currency: only once all are used up.
    bool canResetDailyPVEMissions(const std::string& campaignID) const;
    PromisePtr resetDailyPVEMissions(const std::string& campaignID);
    // The weapon that a trial mission has lent.
    PromisePtr purchaseTrialWeapon(const std::string& campaignDefID, std::function<bool()> isWanted = {});
    // The mission whose weapon is lent today: at once, or when the server has answered.
    using DelegateGetRotatingTrialCampaign = std::function<void(const TrialData&)>;
    void getRotatingTrialCampaign(DelegateGetRotatingTrialCampaign delegateGetRotatingTrialCampaign);

    void tryRebuildAllWeapons();

    ASMap<std::string, WeaponRef> weapons; // by their ids
    ASMap<std::string, ArmorRef> armor;
    ASMap<std::string, std::string> activeShooterEquips; // type or slot → id
    ShooterMissions missionsData;                        // by campaign mission
    ObjectRef lastMissionResults = ASObject::make();     // "id", "won", "stars"
    std::optional<TrialData> trialData;
    bool trialDataWaitingResponce = false;

private:
    template<class Piece>
    std::shared_ptr<Piece> find(const ASMap<std::string, std::shared_ptr<Piece>>& pieces, std::string_view defID) const;
    void _onGetRotatingTrialCampaign(const Value& result);

    std::vector<DelegateGetRotatingTrialCampaign> trialCallbacks_; // who wait for the answer
};

} // namespace ZOL
