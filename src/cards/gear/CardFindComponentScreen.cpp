#include "cards/gear/CardFindComponentScreen.h"

#include "cards/gear/CardFindComponentDocuments.h"
#include "cards/gear/RaidRows.h"
#include "core/WhileAlive.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CardFindComponentScreen);

using movie::MovieClip;

namespace {

constexpr const char* kIcons = "UI/ComponentsGlobal.swf";
constexpr int kMaxStars = 6;
constexpr float _kBottomPadding = 44, kComponentSize = 250;

} // namespace

std::shared_ptr<CardFindComponentScreen>
CardFindComponentScreen::factory(std::shared_ptr<CardFindComponentDocument> documentParam) {
    if (!documentParam) return nullptr;
    return UIUtil::createScreen<CardFindComponentScreen>(
        "UI/Global_CardModal_FindComponent.swf:Global_CardModal_FindComponent", true,
        {.document = std::move(documentParam)});
}

void CardFindComponentScreen::onMovieLoaded() {
    keepMovie(kIcons);
    loadedMovieClip = _movie;
    _infoDnaEvoRankBar.emplace(find("info_dna_evo"), "rank_bar", [this](bool enabled) {
        document().onDnaEvoButton(*this, enabled);
        updateContent();
    });
    _infoDnaRankBar.emplace(find("info_dna"), "xp_bar", [this](bool enabled) {
        document().onDnaButton(*this, enabled);
        updateContent();
    });
    UIUtil::setUIText(_movie, "raid_collect/txt", LocaleManager::text("card_find_component_collect"));
    if (const auto bounds = find("bounds")) _top = bounds->bottom();
    _raidAllClip = std::make_shared<MovieClip>("UI/KestroComponents_shared.swf:RaidCollect_shared");
    _raidAllButton = std::make_unique<Button>(_raidAllClip->child<MovieClip>("btn_collect"),
                                              [this](bool enabled) { _onRaidAllButton(enabled); });
    _raidAllButton->setText(LocaleManager::text("card_find_component_raid_all"));
    updateContent();
    openWindow(document().getData().headerText);
}

void CardFindComponentScreen::updateContent() {
    const Data data = document().getData();
    soughtItem = data.itemName;
    _arrayRaidCampaignId = data.arrayRaidCampaignId;
    updateInfo(data.mode);
    for (const MovieClipPtr& row : _listCreatedMovieClip) loadedMovieClip->removeChild(row);
    _listCreatedMovieClip.clear();
    _nextY = _top;
    _updateFindComponent(data.arrayCollectData);
    _updateFindStoreData(data.storeData);
    _updateRaidAll(data);
    if (const auto bounds = loadedMovieClip->child("bounds")) bounds->setHeight(_nextY + _kBottomPadding - bounds->y());
}

// ---- the item

void CardFindComponentScreen::updateInfo(Mode mode) {
    const auto panel = [&](const char* name, Mode ownMode) {
        const auto clip = loadedMovieClip->child<MovieClip>(name);
        if (clip) clip->setVisible(mode == ownMode);
        return mode == ownMode ? clip : nullptr;
    };
    if (const auto component = panel("info_component", Mode::COMPONENT)) {
        const SubDataComponent data = document().getSubDataComponent();
        UIUtil::setUIText(component, "component_info/componentlvl_txt", data.requiresText);
        UIUtil::setUIText(component, "component_info/componentnum_txt", data.avaliable);
        const auto icon = component->child<MovieClip>("icn_component");
        GlobalUI::setRarity(component->find<MovieClip>("icn_component/frame"), data.rarity);
        GlobalUI::putIcon(icon, data.iconPath, {.box = {kComponentSize, kComponentSize}});
    }
    if (const auto evolution = panel("info_dna_evo", Mode::DNA_EVO)) {
        const SubDataDnaEvo data = document().getSubDataDnaEvo();
        GlobalUI::putIcon(evolution->child<MovieClip>("card_evo_icn"), data.iconPath,
                          {.fit = GlobalUI::Fit::AsIs, .offset = 0});
        GlobalUI::updateStars(evolution->child<MovieClip>("evo_stars"), data.evolutionLevel, data.evolutionLevel,
                              kMaxStars, false);
        showBar(*_infoDnaEvoRankBar, data);
    }
    if (const auto item = panel("info_dna", Mode::DNA)) {
        const SubDataDna data = document().getSubDataDna();
        GlobalUI::putIcon(item->child<MovieClip>("card_xp_icn"), data.iconPath,
                          {.fit = GlobalUI::Fit::AsIs, .offset = 0});
        UIUtil::setUIText(item, "level_txt", data.headerText);
        showBar(*_infoDnaRankBar, data);
    }
}

void CardFindComponentScreen::showBar(ProgressBarAdd& bar, const SubDataDna& data) {
    bar.bar().setTextA(data.barTextA);
    bar.bar().setTextB(data.barTextB);
    bar.bar().setAmountNormalised(data.barPercentage);
    bar.button().setEnabled(data.buttonEnabled);
    bar.button().setVisible(data.buttonEnabled); // there is nothing to add
}

// ---- the places

void CardFindComponentScreen::addRow(const MovieClipPtr& row) {
    const auto bounds = loadedMovieClip->child("bounds");
    loadedMovieClip->addChild(row);
    row->setPosition(bounds ? bounds->x() : 0, _nextY);
    _nextY += row->child("bg") ? RaidRows::heightOf(row) : row->height();
    _listCreatedMovieClip.push_back(row);
}

void CardFindComponentScreen::_updateFindComponent(const std::vector<CollectData>& rows) {
    for (const CollectData& item : rows)
        addRow(RaidRows::make({.isUnlocked = item.enabled,
                               .isHunt = item.isHunt,
                               .iconPath = item.iconPath,
                               .chapterName = item.chapterName,
                               .levelName = item.levelName,
                               .attemptsText = item.attemptsText,
                               .buttonText = item.buttonText},
                              [this, id = item.campaignId, onButton = item.delegateOnButton](bool enabled) {
                                  if (onButton) onButton(*this, enabled, id);
                              }));
}

void CardFindComponentScreen::_updateFindStoreData(const StoreData& store) {
    if (store.locked) return;
    addRow(RaidRows::makeStore(LocaleManager::text("card_find_component_store_purchase"),
                               LocaleManager::text("card_find_component_store_go"),
                               [this, store](bool enabled) { store.delegateOnStoreButton(*this, enabled, store); }));
}

void CardFindComponentScreen::_updateRaidAll(const Data& data) {
    _raidAllButton->setVisible(!data.arrayCollectData.empty());
    _raidAllButton->setEnabled(!data.arrayRaidCampaignId.empty());
    addRow(_raidAllClip);
}

// ---- raids

void CardFindComponentScreen::_onRaidAllButton(bool enabled) {
    if (!enabled) {
        UIUtil::InfoPanelFormated(this, "raid_heading", "raid_none");
        return;
    }
    onRaidStart();
    const PromisePtr raid = document().onRaidButton(*this, _arrayRaidCampaignId);
    if (!raid) return onRaidFinish();
    raid->then(whileAlive(this, [this] { updateContent(); }), whileAlive(this, [this] {
                   onRaidFinish();
                   updateContent();
               }));
}

void CardFindComponentScreen::onRaidStart() {
    if (!_raidBusyScreen) _raidBusyScreen = UIUtil::showBusyCircle();
}
void CardFindComponentScreen::onRaidFinish() {
    if (const ScreenPtr busy = std::exchange(_raidBusyScreen, nullptr)) busy->destroyScreen();
}

// ---- life

void CardFindComponentScreen::onNavFocusAdded() { showScreen(true); }

void CardFindComponentScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    if (!destroyed() && loadedMovieClip) updateContent();
}

void CardFindComponentScreen::onDestroy() { onRaidFinish(); }

} // namespace ZOL
