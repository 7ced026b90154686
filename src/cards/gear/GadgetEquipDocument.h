// What the page of one piece of gear shows, and what its button does: for a component of a card, a weapon or a piece of
// armor. Asked anew whenever something may have changed.
#pragma once

#include "cards/gear/ItemSources.h"
#include "cards/model/CardData.h"
#include "cards/model/GearData.h"
#include "core/Promise.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"
#include "ui/GlobalUI.h"
#include "ui/InfoPanelStat.h"

#include <optional>

namespace ZOL {

class GadgetEquipDocument {
public:
    using Status = GlobalUI::GearSlotState; // of the slot that was pressed
    struct InfoData {
        std::string requiresText; // the level that it asks for
        int rarity = 0;
        std::vector<InfoStatData> stats;
        bool canEquip = false;
    };
    struct Part {
        std::string item;
        std::int64_t count = 0;
    };

    GadgetEquipDocument(ItemSources::Flavour flavour, Status status, std::string iconPath)
        : flavour(flavour), isEquipped(status == Status::EQUIPPED), iconPath(std::move(iconPath)) {}
    virtual ~GadgetEquipDocument() = default;

    virtual std::string getName() const = 0;
    virtual InfoData getInfoData() const = 0;
    virtual std::optional<Part> getPart() const = 0; // that the next level takes
    virtual PromisePtr equip() = 0;

    const ItemSources::Flavour flavour;
    const bool isEquipped; // there is nothing to be done now
    const std::string iconPath;

protected:
    // The first item that there is.
    static std::optional<Part> partOf(const CostSet* cost);
    static bool hasPart(const CostSet* cost); // or none is needed
    static std::string requires_(std::int32_t present, std::int32_t unlockLevel);
};

class GadgetEquipDocumentUnit : public GadgetEquipDocument {
public:
    // Null when the component has no levels.
    static std::shared_ptr<GadgetEquipDocumentUnit> factory(ZOLCore::CardDefRef card, const std::string& component,
                                                            Status status, std::string iconPath);
    GadgetEquipDocumentUnit(ZOLCore::CardDefRef card, std::string component, Status status, std::string iconPath)
        : GadgetEquipDocument(ItemSources::Flavour::COMBAT_ARMY, status, std::move(iconPath)), _card(std::move(card)),
          _component(std::move(component)) {}

    std::string getName() const override;
    InfoData getInfoData() const override;
    std::optional<Part> getPart() const override;
    PromisePtr equip() override;

private:
    using Row = ZOLCore::UnitClassComponentDef;
    const Row* row(std::int32_t above) const; // that many levels above the present one
    std::vector<InfoStatData> getStats(const Row& shown) const;

    const ZOLCore::CardDefRef _card;
    const std::string _component;
};

// For weapons and armor alike.
class GadgetEquipDocumentGear : public GadgetEquipDocument {
public:
    GadgetEquipDocumentGear(std::shared_ptr<GearData> piece, std::string component, Status status, std::string iconPath)
        : GadgetEquipDocument(ItemSources::Flavour::SHOOTER, status, std::move(iconPath)), _piece(std::move(piece)),
          _component(std::move(component)) {}

    std::string getName() const override;
    InfoData getInfoData() const override;
    std::optional<Part> getPart() const override;
    PromisePtr equip() override;

private:
    const GearComponentDef* row(std::int32_t above) const;
    ObjectRef numbers() const; // that the texts of stats ask for

    const std::shared_ptr<GearData> _piece;
    const std::string _component;
};

} // namespace ZOL
