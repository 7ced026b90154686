// The blocks in the column of a GadgetEquipScreen. Each fills a clip from the screen's records and tells the screen of
// its buttons.
#pragma once

#include "cards/gear/GadgetEquipScreen.h"
#include "ui/Button.h"

#include <optional>

namespace ZOL {

// On top: the component itself, and the button that puts it on.
class GadgetEquipScreen::InfoPanel {
public:
    InfoPanel(GadgetEquipScreen& screen, const InfoData& infoData);

    void _update(const InfoData& infoData);
    const MovieClipPtr& movie() const { return _movie; }

private:
    GadgetEquipScreen& _screen;
    const MovieClipPtr _movie;
    std::unique_ptr<Button> _buttonEquip; // null: it is in its place
};

// Below one that is in its place: what comes after it.
MovieClipPtr makeNextPanel(const std::optional<GadgetEquipScreen::InfoData>& nextData);

// Where an item is found.
class GadgetEquipScreen::CollectPanel {
public:
    CollectPanel(GadgetEquipScreen& screen, const CollectData& collectData);

    void refresh(const CollectData& collectData);
    // These take what is shown into the column, from there on, and give the end of it; the rest leaves the column.
    float updateMovieClipsOnScrollContents(float heightStart, const MovieClipPtr& scrollContents, bool show);
    const MovieClipPtr& movie() const { return _movie; }

private:
    void addTile(const CollectSubData& subData, const std::string& itemID, float x, float& y);

    GadgetEquipScreen& _screen;
    const MovieClipPtr _movie;
    const std::vector<std::string> _arrayRaidCampaignID;
    std::unique_ptr<Button> _raidButton; // hidden
};

// An item that is needed, with up to four ingredients; the next ones are in rows of their own.
class GadgetEquipScreen::PartsNeededPanel {
public:
    PartsNeededPanel(GadgetEquipScreen& screen, const PartsNeededData& partsNeededData, bool topLevel);
    ~PartsNeededPanel();

    void refresh(const PartsNeededData& partsNeededData); // texts, counts and buttons; what is open stays so
    float updateMovieClipsOnScrollContents(float heightStart, const MovieClipPtr& scrollContents, bool parentShow);
    void hideOtherGearSlot(const PartsNeededPanelGearSlot& clickedOnSlot);
    void setShow(bool show);  // with its further rows
    void moveArrows(float x); // to the middle of the part above that this is about
    const MovieClipPtr& movie() const { return _movie; }

private:
    GadgetEquipScreen& _screen;
    const MovieClipPtr _movie, _chart;
    const std::string _itemID;
    const bool _topLevel;
    bool _show;
    std::unique_ptr<Button> _button; // makes one
    std::vector<std::unique_ptr<PartsNeededPanelGearSlot>> _listPartsNeededPanelGearSlot;
    std::unique_ptr<CollectPanel> _collectPanel;      // null: it isn't found anywhere
    std::unique_ptr<PartsNeededPanel> _overflowPanel; // the next ingredients
};

// An ingredient. A press shows its own recipe below the row, and hides those of the others.
class GadgetEquipScreen::PartsNeededPanelGearSlot {
public:
    PartsNeededPanelGearSlot(GadgetEquipScreen& screen, PartsNeededPanel& parent, MovieClipPtr part,
                             const PartsNeededSubData& partData);

    void refresh(const PartsNeededSubData& partData);
    float updateMovieClipsOnScollContents(float heightStart, const MovieClipPtr& scrollContents, bool parentShow);
    void setShow(bool show);

private:
    void _onPress(GearSlot::Status status);

    GadgetEquipScreen& _screen;
    PartsNeededPanel& _parent;
    const MovieClipPtr _part;
    GearSlot _gearSlot;
    std::unique_ptr<PartsNeededPanel> _childPartsNeededPanel; // null for an unknown item
    bool _show = false;
};

} // namespace ZOL
