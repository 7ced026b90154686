/*
 * Builds the blocks of the gadget screen and stacks them in the scroll area. A panel for an item
 * owns slots for its ingredients, and a slot owns the panel of what its ingredient is made of, so
 * the panels mirror the tree of the data. Constructors choose clips and create children; refresh
 * only puts new values into what is there. A press on a slot changes what is open and then tells
 * the screen. The layout walks the whole tree, handing the next free height from block to block
 * and adding or removing clips.
 */
#include "cards/gear/GadgetEquipPanels.h"

#include "cards/gear/RaidRows.h"
#include "core/Culture.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr std::size_t kFewStats = 2;
constexpr float kGadgetSize = 250, kPartSize = 120;
constexpr float kBelowTiles = 36, kBetweenBlocks = 24;

MovieClipPtr makeClip(const char* symbol) {
    return std::make_shared<MovieClip>(std::string("UI/Global_CardModal_GadgetEquip.swf:") + symbol);
}

void pointTo(const MovieClipPtr& block, GadgetEquipScreen::ArrowToParent place) {
    using Arrow = GadgetEquipScreen::ArrowToParent;
    const auto arrow = block->child<MovieClip>("section_arrow");
    if (!arrow) return;
    // The frame number needs PART_0 to PART_3 to be consecutive: PART_2 gives "part_2".
    if (place < Arrow::PART_0 || place > Arrow::PART_3) return arrow->gotoAndStop("centred");
    arrow->gotoAndStop("part_" + std::to_string(int(place) - int(Arrow::PART_0)));
}

void moveArrow(const MovieClipPtr& block, float x) {
    if (const auto arrow = block->child<MovieClip>("section_arrow")) arrow->setX(x);
}

// Gives the lower edge of the last figure.
float fillInfo(const MovieClipPtr& panel, const GadgetEquipScreen::InfoData& infoData) {
    GlobalUI::setRarity(panel->find<MovieClip>("info/frame"), infoData.rarity);
    GlobalUI::putIcon(panel->find<MovieClip>("info/icn_gadget"), infoData.iconPath,
                      {.offset = 0, .box = {kGadgetSize, kGadgetSize}});
    UIUtil::setUIText(panel, "info/info_top/componentlvl_txt", infoData.requiresText);
    return InfoPanelStat::updateAll(panel->child<MovieClip>("stats"), infoData.stats);
}

float place(const MovieClipPtr& block, const MovieClipPtr& scrollContents, float y, bool isShown) {
    if (!isShown) {
        // A hidden block may never have been added, so only a child of the scroll area is taken
        // out. It uses no height.
        if (block->parent() == scrollContents.get()) scrollContents->removeChild(block);
        return y;
    }
    scrollContents->addChild(block);
    block->setPosition(0, y);
    return y + block->height();
}

} // namespace

// ---- the component

GadgetEquipScreen::InfoPanel::InfoPanel(GadgetEquipScreen& screen, const InfoData& infoData)
    : _screen(screen),
      _movie(makeClip(infoData.stats.size() > kFewStats ? "GadgetEquip_InfoLrg" : "GadgetEquip_Info")) {
    const auto equip = _movie->child<MovieClip>("equip");
    // The form is settled once: an equipped component gets a text, and _buttonEquip stays null,
    // which _update relies on. The size of the clip is fixed at construction too.
    const bool isEquipped = infoData.state == State::EQUIPPED;
    equip->gotoAndStop(isEquipped ? "equipped" : "equip");
    if (isEquipped) {
        UIUtil::setUIText(equip, "equip_box/equipped_txt", LocaleManager::text("gadget_equipt_info_button_equipped"));
    } else {
        // The callback holds this, so the panel must stay at its address while the button lives. A
        // click on the disabled button makes no sound but still reaches the screen.
        _buttonEquip = std::make_unique<Button>(equip->child<MovieClip>("equipped_btn"), [this](bool enabled) {
            if (enabled) UiEvents::playSound("kUIComponentEquipped");
            _screen.onEquiptButton(enabled);
        });
        _buttonEquip->setText(LocaleManager::text("gadget_equipt_info_button_equip"));
    }
    _update(infoData);
}

void GadgetEquipScreen::InfoPanel::_update(const InfoData& infoData) {
    fillInfo(_movie, infoData);
    if (!_buttonEquip) return;
    _buttonEquip->setEnabled(infoData.equipButtonEnable);
    _buttonEquip->setTextAmount(Culture::number(std::int64_t(infoData.price)));
    _buttonEquip->setCurrency(infoData.currency);
    colorPrice(*_buttonEquip, infoData.canPay);
}

MovieClipPtr makeNextPanel(const std::optional<GadgetEquipScreen::InfoData>& nextData) {
    const MovieClipPtr panel = makeClip(nextData ? "GadgetEquip_Next" : "GadgetEquip_Best");
    UIUtil::setUIText(panel, "title", LocaleManager::text(nextData ? "gadget_equipt_next" : "gadget_equipt_best"));
    if (!nextData) return panel;
    const float bottom = fillInfo(panel, *nextData) + kBelowTiles;
    const auto ground = panel->child<MovieClip>("ground");
    // The ground only grows. If the last figure ends at 400, bottom is 436, and a ground that
    // starts at 20 becomes 416 high.
    if (bottom > ground->bottom()) ground->setHeight(bottom - ground->y());
    return panel;
}

// ---- where to find it

GadgetEquipScreen::CollectPanel::CollectPanel(GadgetEquipScreen& screen, const CollectData& collectData)
    : _screen(screen), _movie(makeClip("GadgetEquip_Find")), _arrayRaidCampaignID(collectData.arrayRaidCampaignID) {
    const auto heading = _movie->child<MovieClip>("raid_collect");
    UIUtil::setUIText(heading, "txt",
                      LocaleManager::text("gadget_equipt_find_collect", {{"name", collectData.itemName}}));
    _raidButton = std::make_unique<Button>(heading->child<MovieClip>("btn_collect"), [this](bool enabled) {
        _screen.onCollectRaidButton(enabled, _arrayRaidCampaignID);
    });
    _raidButton->setText(LocaleManager::text("gadget_equipt_find_raid"));
    _raidButton->setVisible(false);
    float y = heading->bottom();
    // addTile moves y on by the height of each tile, so the ground can be sized only after this
    // loop.
    for (const CollectSubData& tile : collectData.arraySubData) addTile(tile, collectData.itemID, heading->x(), y);
    const auto ground = _movie->child<MovieClip>("ground");
    ground->setHeight(y + kBelowTiles - ground->y());
    refresh(collectData);
}

void GadgetEquipScreen::CollectPanel::addTile(const CollectSubData& subData, const std::string& itemID, float x,
                                              float& y) {
    using Type = CollectSubDataType;
    if (subData.type == Type::NONE) return;
    // The ids are copied because the data is only borrowed for this call, while a click comes
    // later. The screen is held by reference and has to outlive the tile.
    const auto onButton = [&screen = _screen, type = subData.type, campaignID = subData.campaignID,
                           itemID](bool enabled) {
        // Set before the screen is told, so that its handler already finds the item there.
        screen.soughtItem = itemID;
        screen.onCollectMissionButton(enabled, campaignID, type);
    };
    const auto tile = subData.type == Type::STORE
                          ? RaidRows::makeStore(LocaleManager::text("gadget_equipt_find_purchase_text"),
                                                LocaleManager::text("gadget_equipt_find_purchase_button"), onButton)
                          : RaidRows::make({.isUnlocked = !subData.locked,
                                            .isHunt = subData.isHunt,
                                            .iconPath = subData.iconPath,
                                            .chapterName = subData.chappterText,
                                            .levelName = subData.missionText,
                                            .buttonText = subData.buttonText},
                                           onButton);
    _movie->addChild(tile);
    tile->setPosition(x, y);
    y += RaidRows::heightOf(tile);
}

void GadgetEquipScreen::CollectPanel::refresh(const CollectData& collectData) {
    // The tiles and raid ids stay as the constructor made them; only the arrow follows new data.
    pointTo(_movie, collectData.arrowToParent);
}

float GadgetEquipScreen::CollectPanel::updateMovieClipsOnScrollContents(float heightStart,
                                                                        const MovieClipPtr& scrollContents, bool show) {
    // The gap belongs to a shown block only: one of height 150 placed at 200 gives 374, a hidden
    // one gives back 200.
    return place(_movie, scrollContents, heightStart, show) + (show ? kBetweenBlocks : 0);
}

// ---- an item

GadgetEquipScreen::PartsNeededPanel::PartsNeededPanel(GadgetEquipScreen& screen, const PartsNeededData& data,
                                                      bool topLevel)
    : _screen(screen), _movie(makeClip(data.arraySubData.empty() ? "GadgetEquip_BasePart" : "GadgetEquip_Parts")),
      _chart(_movie->find<MovieClip>("parts_main/parts_chart")), _itemID(data.itemID), _topLevel(topLevel),
      _show(topLevel) {
    _button = std::make_unique<Button>(_chart->child<MovieClip>("upgrade_soft_btn"),
                                       [this](bool enabled) { _screen.onPartsNeededButton(enabled, _itemID); });
    // The parts of the chart are there from the frame on that has so many.
    if (!data.arraySubData.empty()) _chart->gotoAndStop("parts_" + std::to_string(data.arraySubData.size()));
    // Making a slot also makes the panel below it, so the whole tree under the item is created
    // here, closed branches included.
    for (std::size_t i = 0; i < data.arraySubData.size(); i++)
        if (const auto part = _chart->child<MovieClip>("part_" + std::to_string(i)))
            _listPartsNeededPanelGearSlot.push_back(
                std::make_unique<PartsNeededPanelGearSlot>(_screen, *this, part, data.arraySubData[i]));
    if (data.collectData) _collectPanel = std::make_unique<CollectPanel>(_screen, *data.collectData);
    // With the same topLevel, the further row starts open or closed together with this one.
    if (data.overflowData) _overflowPanel = std::make_unique<PartsNeededPanel>(_screen, *data.overflowData, topLevel);
    // Comes last because slots don't fill themselves in: their amounts and icons are set through
    // this call.
    refresh(data);
}
// Slots own panels in turn. Both types are complete here, as unique_ptr needs in order to destroy
// them.
GadgetEquipScreen::PartsNeededPanel::~PartsNeededPanel() = default;

void GadgetEquipScreen::PartsNeededPanel::refresh(const PartsNeededData& data) {
    pointTo(_movie, data.arrowToParent);
    UIUtil::setUIText(_movie, "parts_main/title", LocaleManager::text("gadget_equipt_parts_title"));
    UIUtil::setUIText(_chart, "info_top/componentlvl_txt", data.lableText);
    UIUtil::setUIText(_chart, "info_top/componentnum_txt", data.avaliableText);
    UIUtil::setUITextColor(_chart, "info_top/componentnum_txt", amountColor(data.hasEnough));
    GlobalUI::putIcon(_chart->find<MovieClip>("part_primary/icn_part"), data.iconPath,
                      {.offset = 0, .box = {kPartSize, kPartSize}});
    _button->setVisible(data.buttonVisible);
    _button->setEnabled(data.buttonEnabled);
    _button->setText(data.buttonTextA);
    _button->setTextAmount(data.buttonTextB);
    _button->setCurrency(data.buttonCurrency);
    if (data.buttonEnabled) colorPrice(*_button, data.canPay);
    if (_collectPanel && data.collectData) _collectPanel->refresh(*data.collectData);
    // The constructor skips a part that the clip lacks, so there can be fewer slots than entries.
    for (std::size_t i = 0; i < std::min(data.arraySubData.size(), _listPartsNeededPanelGearSlot.size()); i++)
        _listPartsNeededPanelGearSlot[i]->refresh(data.arraySubData[i]);
    if (_overflowPanel && data.overflowData) _overflowPanel->refresh(*data.overflowData);
}

float GadgetEquipScreen::PartsNeededPanel::updateMovieClipsOnScrollContents(float heightStart,
                                                                            const MovieClipPtr& scrollContents,
                                                                            bool parentShow) {
    // Handed down as parentShow, so one closed level hides everything below it. Hidden branches
    // are still visited, since that is how their clips leave the scroll area.
    const bool isShown = parentShow && _show;
    // A raw material below the row that needs it only tells where it is found.
    const bool hasOwnRow = _topLevel || !_listPartsNeededPanelGearSlot.empty() || !_collectPanel;
    // Below the row come the opened ingredients, then the sources, then the further row, each
    // starting where the last ended. Without a row of its own, a raw material's sources begin at
    // heightStart.
    float y = place(_movie, scrollContents, heightStart, isShown && hasOwnRow);
    for (const auto& slot : _listPartsNeededPanelGearSlot)
        y = slot->updateMovieClipsOnScollContents(y, scrollContents, isShown);
    if (_collectPanel) y = _collectPanel->updateMovieClipsOnScrollContents(y, scrollContents, isShown);
    return _overflowPanel ? _overflowPanel->updateMovieClipsOnScrollContents(y, scrollContents, isShown) : y;
}

void GadgetEquipScreen::PartsNeededPanel::hideOtherGearSlot(const PartsNeededPanelGearSlot& clickedOnSlot) {
    // Reaches the slots of this row only; a further row is a panel with its own list.
    for (const auto& slot : _listPartsNeededPanelGearSlot)
        if (slot.get() != &clickedOnSlot) slot->setShow(false);
}

void GadgetEquipScreen::PartsNeededPanel::setShow(bool show) {
    // Only remembers the state; clips change at the next layout. Slots further down keep theirs,
    // so what was open there shows again when this panel is reopened.
    _show = show;
    if (_overflowPanel) _overflowPanel->setShow(show);
}

void GadgetEquipScreen::PartsNeededPanel::moveArrows(float x) {
    moveArrow(_movie, x);
    // A nested raw material may show nothing but its sources, so their arrow has to move too.
    if (_collectPanel) moveArrow(_collectPanel->movie(), x);
}

// ---- an ingredient

GadgetEquipScreen::PartsNeededPanelGearSlot::PartsNeededPanelGearSlot(GadgetEquipScreen& screen,
                                                                      PartsNeededPanel& parent, MovieClipPtr part,
                                                                      const PartsNeededSubData& partData)
    : _screen(screen), _parent(parent), _part(std::move(part)),
      _gearSlot(_part->child<MovieClip>("gear_slot"), [this](GearSlot::Status status) { _onPress(status); }) {
    if (!partData.partsNeededData) return;
    _childPartsNeededPanel = std::make_unique<PartsNeededPanel>(_screen, *partData.partsNeededData, false);
    // Needs the chart to be on the frame for its number of parts already. A part at 300 that is 80
    // wide puts the arrow at 340; blocks are placed at x 0, so that fits the child's clip as well.
    const movie::Rect place = _part->bounds(*_parent.movie()); // the fewer there are, the nearer to the middle
    _childPartsNeededPanel->moveArrows(place.x + place.width / 2);
}

void GadgetEquipScreen::PartsNeededPanelGearSlot::refresh(const PartsNeededSubData& partData) {
    UIUtil::setUIText(_part, "partsnum_txt", partData.lable);
    // In this data EQUIPPED means that enough is in stock.
    UIUtil::setUITextColor(_part, "partsnum_txt", amountColor(partData.state == GearSlot::Status::EQUIPPED));
    if (_childPartsNeededPanel && partData.partsNeededData) _childPartsNeededPanel->refresh(*partData.partsNeededData);
    _gearSlot.update(partData.iconPath, partData.rarity, partData.state, false);
}

float GadgetEquipScreen::PartsNeededPanelGearSlot::updateMovieClipsOnScollContents(float heightStart,
                                                                                   const MovieClipPtr& scrollContents,
                                                                                   bool parentShow) {
    if (!_childPartsNeededPanel) return heightStart;
    return _childPartsNeededPanel->updateMovieClipsOnScrollContents(heightStart, scrollContents, parentShow);
}

void GadgetEquipScreen::PartsNeededPanelGearSlot::setShow(bool show) {
    _show = show;
    // The slot's own flag serves the toggle in _onPress, the panel's serves the layout, so both
    // change together.
    if (_childPartsNeededPanel) _childPartsNeededPanel->setShow(show);
}

void GadgetEquipScreen::PartsNeededPanelGearSlot::_onPress(GearSlot::Status status) {
    if (status == GearSlot::Status::EMPTY) return;
    // A second press closes the slot again. The slot and its neighbours are changed before the
    // screen is told, so it gets the final state.
    setShow(!_show);
    _parent.hideOtherGearSlot(*this);
    _screen._updateScrollAreaVisiblity(_parent.movie().get(), _show);
}

} // namespace ZOL
