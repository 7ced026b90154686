// The page of a weapon or of a piece of armor. Both get better by the same rules and differ in their looks, their
// numbers and the names of their commands.
#pragma once

#include "cards/info/CardInfoDocument.h"
#include "cards/info/UpgradeScreens.h"
#include "cards/info/XPItems.h"
#include "player/GearData.h"

namespace ZOL {

class CardInfoDocumentGear : public CardInfoDocument, public std::enable_shared_from_this<CardInfoDocumentGear> {
public:
    void onConstruction() override;
    void onDestroy() override;
    void onDataChange() override;
    void onUpdate(float dt) override { _xpItems.update(dt); }
    void setMainHudTop(BaseScreen& screen) override;
    void onNavFocusRemoved() override { _xpItems.send(); }

    std::string getHeaderPowerIconPath() const override;
    std::string getHeaderPower() const override;
    bool onHeaderNavigation(bool next) override;

    GearSlotData getMainGearSlotData(int gearIndex) const override;
    void onMainGearButton(CardInfoScreen& screen, bool enabled, int gearIndex) override;

    bool getLocked() const override { return !piece(); }
    int getRarity() const override { return piece() ? piece()->rarity : 0; }
    bool getPromoteButtonEnabled() const override;
    void onPromoteButton(CardInfoScreen& screen, bool enabled) override;
    Amount getInfoLevelNum() const override;
    Amount getXPBarText() const override;
    float getInfoLevelBarPercentage() const override;
    bool getInfoLevelBarButtonEnabled() const override { return piece() && !_getAtMaxLevel(); }
    bool hasXPItems() const override;
    void onBtnAddXPClick(CardInfoScreen& screen) override;
    InfoEvolve getInfoEvolve() const override;
    void onBtnAddDNAClick(CardInfoScreen& screen) override { showWhereToFind(screen); }
    void onInfoEvolveButton(CardInfoScreen& screen, bool enabled) override;
    void onInfoFindButton(CardInfoScreen& screen, bool enabled) override {
        if (enabled) showWhereToFind(screen);
    }

protected:
    struct Kind {
        const char *command, *id; // "shooter/weaponXPFusion", "weaponID"
        const char* typeText;
        const char* starsKey; // where the device remembers how many stars were shown
    };
    explicit CardInfoDocumentGear(const Kind& kind);

    // ---- what the two differ in
    using PieceRef = std::shared_ptr<GearData>;
    virtual PieceRef piece() const = 0; // null: it isn't the player's
    virtual GearRows rows() const = 0;
    virtual const GearDefs& defs() const = 0;
    virtual const PowerDef* power() const = 0;
    virtual std::vector<PieceRef> neighbours() const = 0; // among which the arrows lead
    virtual void show(const PieceRef& other) = 0;
    virtual RewardContext rewardContext() const = 0;
    virtual bool promote() = 0;
    virtual PromisePtr evolve() = 0;
    virtual MovieClipPtr getClipCurrent() const = 0;
    virtual MovieClipPtr getClipBeforeUpgrade(actionType action) const = 0; // which has been made
    virtual MovieClipPtr getClipAfterUpgrade(actionType action) const = 0;
    virtual void _populateStatsOnPromote(const MovieClipPtr& statsClip) const = 0;
    virtual void _populateStatsOnEvolve(const MovieClipPtr& statsClip) const = 0;

    const std::string& oldPowerText() const { return _oldPowerText; } // before the last upgrade

private:
    bool _getAtMaxLevel() const;
    struct Span {
        std::int32_t have = 0, of = 0;
    };
    Span experience() const;         // within the level
    const CostSet* nextCost() const; // of the next star; null: there is none
    void ask(CardInfoScreen& screen, actionType action, const CostSet* cost);
    void onPromoteDisabledClick(CardInfoScreen& screen) const; // what is missing
    void onInfoEvolveDisabledClick(CardInfoScreen& screen) const;
    void showWhereToFind(CardInfoScreen& screen) const;

    const Kind _kind;
    XPItems _xpItems;
    std::string _oldPowerText;
};

class CardInfoDocumentWeapon : public CardInfoDocumentGear {
public:
    using WeaponRef = std::shared_ptr<WeaponData>;
    // `weapon` is null for one that the player lacks. The arrows lead to his others with that filter.
    CardInfoDocumentWeapon(WeaponRef weapon, WeaponDefs::WeaponRef def, std::string uiInventoryFilter);
    ~CardInfoDocumentWeapon() override;

    void onDestroy() override;
    void onDataChange() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;
    std::string getRoleIcon() const override;
    std::string getHeaderName() const override;
    CardType getMainCardType() const override { return CardType::WEAPON; }
    void createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr& renderTarget) override;
    void updateMainMovieClip() override;
    CardStatManager::CardStat getStat0() const override;
    CardStatManager::CardStat getStat1() const override;
    void onBtnStatsClick(CardInfoScreen& screen) override;

private:
    PieceRef piece() const override { return _weaponData; }
    GearRows rows() const override { return _weaponDef->rows(); }
    const GearDefs& defs() const override { return ShooterDefs::instance()->weapons; }
    const PowerDef* power() const override { return _statDef ? &_statDef->power : nullptr; }
    std::vector<PieceRef> neighbours() const override;
    void show(const PieceRef& other) override;
    RewardContext rewardContext() const override;
    bool promote() override;
    PromisePtr evolve() override;
    MovieClipPtr getClipCurrent() const override;
    MovieClipPtr getClipBeforeUpgrade(actionType action) const override;
    MovieClipPtr getClipAfterUpgrade(actionType action) const override;
    void _populateStatsOnPromote(const MovieClipPtr& statsClip) const override;
    void _populateStatsOnEvolve(const MovieClipPtr& statsClip) const override;

    WeaponRef _weaponData;
    WeaponDefs::WeaponRef _weaponDef;
    WeaponDefs::StatsRef _statDef;
    const std::string _uiInventoryFilter;
    std::unique_ptr<class RenderWeaponToMovieClip> _renderWeapon;
};

class CardInfoDocumentArmor : public CardInfoDocumentGear {
public:
    using ArmorRef = std::shared_ptr<ArmorData>;
    // The arrows lead to the player's others for that slot.
    CardInfoDocumentArmor(ArmorRef armor, ShooterArmorDefs::ArmorRef def, std::string slotType);

    void onDataChange() override;
    std::string getRoleIcon() const override;
    std::string getHeaderName() const override;
    CardType getMainCardType() const override { return CardType::ARMOR; }
    void createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr& renderTarget) override;
    void updateMainMovieClip() override;
    CardStatManager::CardStat getStat0() const override;
    CardStatManager::CardStat getStat1() const override;
    void onBtnStatsClick(CardInfoScreen& screen) override;

private:
    PieceRef piece() const override { return _armorData; }
    GearRows rows() const override { return _armorDef->rows(); }
    const GearDefs& defs() const override { return *ShooterArmorDefs::instance(); }
    const PowerDef* power() const override { return _statDef ? &_statDef->power : nullptr; }
    std::vector<PieceRef> neighbours() const override;
    void show(const PieceRef& other) override;
    RewardContext rewardContext() const override;
    bool promote() override;
    PromisePtr evolve() override;
    MovieClipPtr getClipCurrent() const override;
    MovieClipPtr getClipBeforeUpgrade(actionType action) const override;
    MovieClipPtr getClipAfterUpgrade(actionType action) const override;
    void _populateStatsOnPromote(const MovieClipPtr& statsClip) const override;
    void _populateStatsOnEvolve(const MovieClipPtr& statsClip) const override;

    ArmorRef _armorData;
    void showStats(const MovieClipPtr& statsClip, std::int32_t rarityBefore, std::int32_t evolutionBefore) const;

    ShooterArmorDefs::ArmorRef _armorDef;
    ShooterArmorDefs::StatsRef _statDef;
    const std::string _slotType;
    MovieClipPtr _anchor; // of its picture
};

} // namespace ZOL
