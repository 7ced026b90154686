// What a GadgetEquipScreen shows and what its buttons do: for a component of a card, a weapon or a piece of armor. It
// is asked anew whenever something may have changed, and answers from the player's records.
#pragma once

#include "cards/gear/GadgetEquipHelper.h"
#include "cards/gear/GadgetEquipScreen.h"
#include "core/Promise.h"
#include "defs/UnitDefs.h"

#include <optional>

namespace ZOL {

class GadgetEquipDocument {
public:
    using InfoData = GadgetEquipScreen::InfoData;
    using PartsNeededData = GadgetEquipScreen::PartsNeededData;
    using CollectData = GadgetEquipScreen::CollectData;
    using CollectSubDataType = GadgetEquipScreen::CollectSubDataType;

    virtual ~GadgetEquipDocument() = default;

    virtual void onConstruction() {} // before anything is drawn: loads the movies of its icons
    virtual void onDestroy() {}
    virtual void setMainHudTop(BaseScreen& screen) = 0;
    virtual std::string getName() const = 0;
    virtual std::optional<InfoData> getInfoData() const = 0;
    virtual std::unique_ptr<PartsNeededData> getPanelData() const = 0; // null: nothing to gather
    // What a component in its place turns into after the next promotion; none: there is none better.
    virtual std::optional<InfoData> getNextData() const = 0;
    virtual std::unique_ptr<CollectData> getNextSources() const = 0; // of the part that it will take; null: none

    // ---- buttons. A disabled one tells of its clicks too.
    virtual void onInfoButton(GadgetEquipScreen& screen, bool enabled) = 0;
    virtual PromisePtr onPartNeededButton(const std::string& itemID) = 0; // null: nothing happens
    virtual void onCollectRaidButton(GadgetEquipScreen& /*screen*/, bool /*enabled*/,
                                     const std::vector<std::string>& /*arrayCampaign*/) {}
    virtual void onCollectMissionButton(GadgetEquipScreen& screen, bool enabled, const std::string& campaignID,
                                        CollectSubDataType type) = 0;
};

// What the three documents of the game have in common.
class GadgetEquipDocumentBase : public GadgetEquipDocument {
public:
    using State = GadgetEquipScreen::State;
    using Status = GearSlot::Status;

    void onConstruction() override;
    void onDestroy() override;
    void setMainHudTop(BaseScreen& screen) override;
    std::unique_ptr<PartsNeededData> getPanelData() const override;
    std::unique_ptr<CollectData> getNextSources() const override;
    void onInfoButton(GadgetEquipScreen& screen, bool enabled) override;
    PromisePtr onPartNeededButton(const std::string& itemID) override;
    void onCollectMissionButton(GadgetEquipScreen& screen, bool enabled, const std::string& campaignID,
                                CollectSubDataType type) override;

protected:
    using Flavour = ItemSources::Flavour;
    GadgetEquipDocumentBase(Flavour flavour, Status gearSlotState, std::string iconPath)
        : _flavour(flavour), _state(gearSlotState == Status::EQUIPPED ? State::EQUIPPED : State::GATHER),
          _iconPath(std::move(iconPath)) {}

    virtual const CostSet* nextCost() const = 0; // of the next level; null: there is none
    virtual PromisePtr equip() = 0;              // one level more; null: there is none

    bool hasPart() const; // for the next level
    std::unique_ptr<PartsNeededData> nextPart() const;
    // "From level 5", as a warning while the thing hasn't got so far.
    static std::string requiresLevel(bool isReached, std::int32_t level);

    const Flavour _flavour;
    const State _state;
    const std::string _iconPath;
};

class GadgetEquipDocumentUnit : public GadgetEquipDocumentBase {
public:
    // Null when the component has no levels.
    static std::shared_ptr<GadgetEquipDocumentUnit> factory(ZOLCore::CardDefRef cardDef,
                                                            const std::string& componentName, Status gearSlotState,
                                                            const std::string& iconPath);
    GadgetEquipDocumentUnit(ZOLCore::CardDefRef cardDef, std::string componentName, Status gearSlotState,
                            std::string iconPath)
        : GadgetEquipDocumentBase(Flavour::COMBAT_ARMY, gearSlotState, std::move(iconPath)),
          _cardDef(std::move(cardDef)), _componentName(std::move(componentName)) {}

    std::string getName() const override;
    std::optional<InfoData> getInfoData() const override;
    std::optional<InfoData> getNextData() const override;

    // 0.37 is shown as 40, 0.07 as 7.
    static double roundToSignificantDigits(double d, int digits);

private:
    using Row = ZOLCore::UnitClassComponentDef;
    // The present level's row and the next one's; null: there is none.
    const Row* _currentComponentDef() const { return row(0); }
    const Row* _nextComponentDef() const { return row(1); }
    const Row* row(std::int32_t above) const;
    InfoData describe(const Row& shown) const;
    std::vector<InfoStatData> getStats(const Row& shown) const;
    const CostSet* nextCost() const override;
    PromisePtr equip() override;

    const ZOLCore::CardDefRef _cardDef;
    const std::string _componentName;
};

// For weapons and armor, which differ in the texts that tell of their power.
class GadgetEquipDocumentGear : public GadgetEquipDocumentBase {
public:
    std::string getName() const override;
    std::optional<InfoData> getInfoData() const override;
    std::optional<InfoData> getNextData() const override;

protected:
    struct Names {
        const char *current, *base;       // numbers that texts ask for: "{curWeapon-damage}"
        const char *power, *powerUpgrade; // texts
    };
    GadgetEquipDocumentGear(const Names& names, std::string componentID, Status gearSlotState, std::string iconPath)
        : GadgetEquipDocumentBase(Flavour::SHOOTER, gearSlotState, std::move(iconPath)),
          _componentID(std::move(componentID)), _names(names) {}

    virtual const GearData& piece() const = 0;
    virtual ObjectRef presentNumbers() const = 0;
    virtual std::vector<const ASObject*> wornStats() const { return {}; } // what else counts for it
    const GearComponentDef* _nextComponentDef() const { return row(1); }

private:
    const GearComponentDef* row(std::int32_t above) const; // that many levels above the present one
    InfoData describe(const GearComponentDef& shown, bool isNext) const;
    ObjectRef numbers(bool isNext) const; // that the texts of stats ask for
    ObjectRef nextNumbers() const;        // as they will be
    const CostSet* nextCost() const override;

    const std::string _componentID;
    const Names _names;
};

class GadgetEquipDocumentWeapon : public GadgetEquipDocumentGear {
public:
    GadgetEquipDocumentWeapon(std::shared_ptr<WeaponData> weaponData, std::string componentID, Status gearSlotState,
                              std::string iconPath);

private:
    const GearData& piece() const override { return *_weaponData; }
    ObjectRef presentNumbers() const override;
    std::vector<const ASObject*> wornStats() const override;
    PromisePtr equip() override;

    const std::shared_ptr<WeaponData> _weaponData;
};

class GadgetEquiptDocumenArmor : public GadgetEquipDocumentGear {
public:
    GadgetEquiptDocumenArmor(std::shared_ptr<ArmorData> armorData, std::string componentID, Status gearSlotState,
                             std::string iconPath);

private:
    const GearData& piece() const override { return *_armorData; }
    ObjectRef presentNumbers() const override;
    PromisePtr equip() override;

    const std::shared_ptr<ArmorData> _armorData;
};

} // namespace ZOL
