#include "cards/gear/GadgetEquipScreen.h"

#include "cards/gear/GadgetEquipDocument.h"
#include "cards/gear/GadgetEquipPanels.h"
#include "core/WhileAlive.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(GadgetEquipScreen);

// ---- ways in

GadgetEquipScreen::ScreenRef GadgetEquipScreen::factory(std::shared_ptr<GadgetEquipDocument> documentParam) {
    if (!documentParam) return nullptr;
    return UIUtil::createScreen<GadgetEquipScreen>("UI/Global_CardModal_GadgetEquip.swf:Global_CardModal_GadgetEquip",
                                                   true, {.document = std::move(documentParam)});
}

GadgetEquipScreen::ScreenRef GadgetEquipScreen::factoryUnit(ZOLCore::CardDefRef cardDef,
                                                            const std::string& componentName,
                                                            GearSlot::Status gearSlotState,
                                                            const std::string& iconPath) {
    return factory(GadgetEquipDocumentUnit::factory(std::move(cardDef), componentName, gearSlotState, iconPath));
}

GadgetEquipScreen::ScreenRef GadgetEquipScreen::factoryWeapon(std::shared_ptr<WeaponData> weaponData,
                                                              const std::string& componentID,
                                                              GearSlot::Status gearSlotState,
                                                              const std::string& iconPath) {
    return factory(
        std::make_shared<GadgetEquipDocumentWeapon>(std::move(weaponData), componentID, gearSlotState, iconPath));
}

GadgetEquipScreen::ScreenRef GadgetEquipScreen::factoryArmor(std::shared_ptr<ArmorData> armorData,
                                                             const std::string& componentID,
                                                             GearSlot::Status gearSlotState,
                                                             const std::string& iconPath) {
    return factory(
        std::make_shared<GadgetEquiptDocumenArmor>(std::move(armorData), componentID, gearSlotState, iconPath));
}

GadgetEquipScreen::GadgetEquipScreen() = default;
GadgetEquipScreen::~GadgetEquipScreen() = default;

// ---- contents

void GadgetEquipScreen::onMovieLoaded() {
    _document = params<GadgetEquiptScreenCreationParams>().document;
    _document->onConstruction();
    if (const auto room = find("vignette")) room->add("click", movie::Listener(life(), [this] { destroyScreen(); }));
    _scrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _updateContents();
}

void GadgetEquipScreen::_updateContents() {
    UIUtil::setUIText(_movie, "header/card_name_text", _document->getName());
    _partsNeededPanel = nullptr;
    _nextSources = nullptr;
    _infoPanel = nullptr;
    _scrollArea->Contents->removeAllChildren();
    _heightStartPanelWrapper = 0;
    const auto panelData = _document->getPanelData();
    if (const auto infoData = _document->getInfoData()) {
        _infoPanel = std::make_unique<InfoPanel>(*this, *infoData);
        _scrollArea->Contents->addChild(_infoPanel->movie());
        _heightStartPanelWrapper = _infoPanel->movie()->height();
        if (infoData->state == State::EQUIPPED) _showNext();
    }
    if (panelData) _partsNeededPanel = std::make_unique<PartsNeededPanel>(*this, *panelData, true);
    _scrollArea->setEnabled(!_isScrollLocked && (panelData || _nextSources)); // the component alone stands still
    _updateScrollAreaVisiblity(nullptr, false);
}

void GadgetEquipScreen::_showNext() {
    const MovieClipPtr next = makeNextPanel(_document->getNextData());
    _scrollArea->Contents->addChild(next);
    next->setPosition(0, _heightStartPanelWrapper);
    const auto sources = _document->getNextSources();
    if (!sources) return;
    _nextSources = std::make_unique<CollectPanel>(*this, *sources);
    _nextSources->updateMovieClipsOnScrollContents(next->bottom(), _scrollArea->Contents, true);
}

void GadgetEquipScreen::_updateScrollAreaVisiblity(const movie::MovieClip* movieClipOwningButtonJustClicked,
                                                   bool childrenMadeVisible) {
    if (_partsNeededPanel)
        _partsNeededPanel->updateMovieClipsOnScrollContents(_heightStartPanelWrapper, _scrollArea->Contents, true);
    float target = 0;
    if (const auto* row = movieClipOwningButtonJustClicked) target = childrenMadeVisible ? row->bottom() : row->y();
    _scrollArea->updateClamp();
    _scrollArea->TweenToLocal({0, target}, 1);
}

void GadgetEquipScreen::_refreshData() {
    const auto panelData = _document->getPanelData();
    if (panelData && _partsNeededPanel) _partsNeededPanel->refresh(*panelData);
    const auto infoData = _document->getInfoData(); // what was made may be what it waits for
    if (infoData && _infoPanel) _infoPanel->_update(*infoData);
}

// ---- what its buttons do

void GadgetEquipScreen::onEquiptButton(bool enabled) { _document->onInfoButton(*this, enabled); }

void GadgetEquipScreen::onPartsNeededButton(bool enabled, const std::string& itemID) {
    if (!enabled) {
        UIUtil::InfoPanelFormated(this, "requirements", "requirements_materials");
        return;
    }
    const PromisePtr bought = _document->onPartNeededButton(itemID);
    _refreshData();
    if (bought && bought->isPending()) bought->done(whileAlive(this, [this] { _refreshData(); }));
}

void GadgetEquipScreen::onCollectRaidButton(bool enabled, const std::vector<std::string>& arrayCampaign) {
    _document->onCollectRaidButton(*this, enabled, arrayCampaign);
}

void GadgetEquipScreen::onCollectMissionButton(bool enabled, const std::string& campaignID, CollectSubDataType type) {
    _document->onCollectMissionButton(*this, enabled, campaignID, type);
}

// ---- life

void GadgetEquipScreen::onUpdate(float dt) { _scrollArea->onUpdate(dt); }

void GadgetEquipScreen::onNavFocusAdded() {
    if (_document) _document->setMainHudTop(*this);
}

void GadgetEquipScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    // A mission may have changed what the player has; a message hasn't, and the page stays where he reads it.
    if (!destroyed() && !dynamic_cast<const PopupScreen*>(&screen)) _updateContents();
}

void GadgetEquipScreen::onTutorialEvent(const ASObject& data) {
    if (data.get("id").ToString() != "tut_deck_gear") return;
    _isScrollLocked = true;
    _scrollArea->setEnabled(false);
}

void GadgetEquipScreen::onDestroy() {
    if (_document) _document->onDestroy();
}

} // namespace ZOL
