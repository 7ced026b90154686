#include "cards/gear/GadgetEquipScreen.h"

#include "cards/gear/PartsNeededPanel.h"
#include "core/WhileAlive.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(GadgetEquipScreen);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/ComponentsGlobal.swf", "UI/ComponentsCombat_shared.swf",
                                   "UI/ComponentsShooter_shared.swf"};

} // namespace

std::shared_ptr<GadgetEquipScreen> GadgetEquipScreen::factory(std::shared_ptr<GadgetEquipDocument> document) {
    if (!document) return nullptr;
    const auto params = std::make_shared<Params>();
    params->document = std::move(document);
    return UIUtil::createScreen<GadgetEquipScreen>("UI/Global_CardModal_GadgetEquip.swf:Global_CardModal_GadgetEquip",
                                                   true, params);
}

GadgetEquipScreen::GadgetEquipScreen() = default;
GadgetEquipScreen::~GadgetEquipScreen() = default;

void GadgetEquipScreen::onMovieLoaded() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().load(file);
    _document = params<Params>().document;
    if (const auto room = find("vignette")) room->add("click", movie::Listener(life(), [this] { destroyScreen(); }));
    _scrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    updateContents();
}

void GadgetEquipScreen::updateContents() {
    UIUtil::setUIText(_movie, "header/card_name_text", _document->getName());
    _parts = nullptr;
    _scrollArea->Contents->removeAllChildren();
    addInfoPanel();
    if (const auto part = _document->getPart()) _parts = PartsNeededPanel::factory(*this, part->item, part->count);
    layOutParts(0);
}

void GadgetEquipScreen::addInfoPanel() {
    const auto info = _document->getInfoData();
    constexpr int kFew = 2, kRows = 6;
    const auto panel =
        std::make_shared<MovieClip>(std::string("UI/Global_CardModal_GadgetEquip.swf:") +
                                    (info.stats.size() > kFew ? "GadgetEquip_InfoLrg" : "GadgetEquip_Info"));
    _scrollArea->Contents->addChild(panel);
    GlobalUI::setRarity(panel->find<MovieClip>("info/frame"), info.rarity);
    GlobalUI::setIconHelperClearIconScale(panel->find<MovieClip>("info/icn_gadget"), _document->iconPath, 250, 250, 0);
    UIUtil::setUIText(panel, "info/info_top/componentlvl_txt", info.requiresText);
    InfoPanelStat::updateAll(panel->child<MovieClip>("stats"), info.stats, kRows);

    const auto box = panel->child<MovieClip>("equip");
    box->gotoAndStop(_document->isEquipped ? "equipped" : "equip");
    if (_document->isEquipped) {
        UIUtil::setUIText(box, "equip_box/equipped_txt", LocaleManager::text("gadget_equipt_info_button_equipped"));
    } else {
        _buttonEquip = UIUtil::createButton(
            box, "equipped_btn", [this] { equip(); }, {}, LocaleManager::text("gadget_equipt_info_button_equip"));
        _buttonEquip->setEnabled(info.canEquip);
    }
    _infoHeight = panel->height();
}

void GadgetEquipScreen::layOutParts(float scrollTo) {
    if (_parts) _parts->layOut(_scrollArea->Contents, _infoHeight, true);
    _scrollArea->updateClamp();
    _scrollArea->TweenToLocal({0, scrollTo}, 1);
}

// ---- what its buttons do

void GadgetEquipScreen::equip() {
    UiEvents::playSound("kUIComponentEquipped");
    _document->equip()->done(whileAlive(this, [this] { destroyScreen(); }));
}

void GadgetEquipScreen::craft(const std::string& item) {
    UserManager::instance()
        ->purchaseItem(item, 1, flavour() == ItemSources::Flavour::SHOOTER ? "sh" : "ca")
        ->done(whileAlive(this, [this] {
            if (_parts) _parts->refresh();
            if (_buttonEquip) _buttonEquip->setEnabled(_document->getInfoData().canEquip);
        }));
}

// ---- life

void GadgetEquipScreen::onUpdate(float dt) { _scrollArea->onUpdate(dt); }

void GadgetEquipScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    if (auto* hud = MainHudTopWrapper::instance())
        hud->set(this, flavour() == ItemSources::Flavour::SHOOTER ? HubLoop::Shooter : HubLoop::CombatArmy, true, false,
                 false);
}

void GadgetEquipScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    if (!destroyed()) updateContents();
}

void GadgetEquipScreen::onTutorialEvent(const ASObject& data) {
    if (data.get("id").ToString() == "tut_deck_gear") _scrollArea->setEnabled(false);
}

void GadgetEquipScreen::onDestroy() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().unload(file);
}

} // namespace ZOL
