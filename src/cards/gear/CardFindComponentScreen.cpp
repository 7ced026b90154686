#include "cards/gear/CardFindComponentScreen.h"

#include "cards/model/Inventory.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "missions/RaidResultsScreen.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(CardFindComponentScreen);

using movie::MovieClip;

namespace {

constexpr const char* kIcons = "UI/ComponentsGlobal.swf";
constexpr std::size_t kMostMissions = 3;
constexpr int kMaxStars = 6;
constexpr float kBottomPadding = 20;

MovieClipPtr makeRow(const char* symbol) {
    return std::make_shared<MovieClip>(std::string("UI/KestroComponents_shared.swf:") + symbol);
}
float heightOf(const MovieClipPtr& row) {
    const auto ground = row->child("bg");
    return ground ? ground->height() : row->height();
}

} // namespace

std::shared_ptr<CardFindComponentScreen> CardFindComponentScreen::factory(ItemSources::Flavour flavour, Wanted wanted) {
    if (!wanted.item) return nullptr;
    const auto params = std::make_shared<Params>();
    params->flavour = flavour;
    params->wanted = std::move(wanted);
    return UIUtil::createScreen<CardFindComponentScreen>(
        "UI/Global_CardModal_FindComponent.swf:Global_CardModal_FindComponent", true, params);
}

CardFindComponentScreen::Wanted CardFindComponentScreen::wantedFor(const CostSet* evolutionCost,
                                                                   std::int32_t evolutionLevel) {
    if (evolutionCost)
        for (const std::string_view name : evolutionCost->items->keys())
            if (const auto item = Inventory::definitionOf(name))
                return {item, evolutionCost->items->getLong(name, 0), evolutionLevel};
    return {};
}

void CardFindComponentScreen::onMovieLoaded() {
    movie::MovieLibrary::shared().load(kIcons);
    for (const char* other : {"info_component", "info_dna"}) UIUtil::setUIVisible(_movie, other, false);
    UIUtil::setUIVisible(_movie, "info_dna_evo", true);
    _rankBar.emplace(find("info_dna_evo"), "rank_bar", nullptr);
    _rankBar->button().setVisible(false);
    UIUtil::setUIText(_movie, "raid_collect/txt", LocaleManager::text("card_find_component_collect"));
    if (const auto bounds = find("bounds")) _top = bounds->bottom();
    _raidAllClip = makeRow("RaidCollect_shared");
    _raidAllButton = UIUtil::createButton(
        _raidAllClip, "btn_collect", [this] { raidAll(); }, {}, LocaleManager::text("card_find_component_raid_all"));
    loadedMovieClip = _movie;
    updateContent();
    wrapInTemplateModal(LocaleManager::text(wanted().item->name.str()), [this] { onBackPressed(); });
    show();
}

void CardFindComponentScreen::updateContent() {
    const auto panel = loadedMovieClip->child<MovieClip>("info_dna_evo");
    const std::int64_t count = UserManager::user->inventory->getItemCount(wanted().item), target = wanted().count;
    GlobalUI::setIconHelperClearIcon(panel->child<MovieClip>("card_evo_icn"),
                                     kIcons + (":" + wanted().item->icon.str()));
    GlobalUI::updateStars(panel->child<MovieClip>("evo_stars"), wanted().evolutionLevel, wanted().evolutionLevel,
                          kMaxStars, false);
    _rankBar->bar().setTextA(std::to_string(count));
    _rankBar->bar().setTextB("/" + std::to_string(target));
    _rankBar->bar().setAmountNormalised(target > 0 ? float(count) / float(target) : 0);

    for (const MovieClipPtr& row : _rows) loadedMovieClip->removeChild(row);
    _rows.clear();
    _raidable.clear();
    _nextY = _top;
    const std::string_view item = wanted().item->itemName.view();
    auto missions = ItemSources::eliteMissionsRaidedFor(flavour(), item);
    if (missions.empty()) missions = ItemSources::missionsPaying(flavour(), item);
    if (missions.size() > kMostMissions) missions.resize(kMostMissions);
    for (const auto& mission : missions) {
        if (mission.isRaidable) _raidable.push_back(mission.campaignID);
        const MovieClipPtr row = ItemSources::makeRow(*this, flavour(), mission);
        addRow(row, heightOf(row));
    }
    if (const auto place = ItemSources::storeSelling(item)) addStore(*place);
    const bool hasElite = std::ranges::any_of(missions, &ItemSources::Mission::isElite);
    if (hasElite) addRow(_raidAllClip, _raidAllClip->height());
    _raidAllButton->setEnabled(!_raidable.empty());
    if (const auto bounds = loadedMovieClip->child("bounds")) bounds->setHeight(_nextY + kBottomPadding - bounds->y());
}

void CardFindComponentScreen::addRow(const MovieClipPtr& row, float height) {
    loadedMovieClip->addChild(row);
    row->setPosition(0, _nextY);
    _nextY += height;
    _rows.push_back(row);
}

void CardFindComponentScreen::addStore(const ItemSources::StorePlace& place) {
    const MovieClipPtr row = makeRow("RaidStoreItem_shared");
    UIUtil::setUIText(row, "store_txt", LocaleManager::text("card_find_component_store_purchase"));
    UIUtil::keepButton(UIUtil::createButton(
        row, "btn_store",
        [this, place] {
            showScreen(false);
            MainHudTopWrapper::openStore(*this, place.loop, place.group.c_str());
        },
        {}, LocaleManager::text("card_find_component_store_go")));
    addRow(row, heightOf(row));
}

// ---- raids

void CardFindComponentScreen::raidAll() {
    if (_raidBusyScreen || _raidable.empty()) return;
    _raidBusyScreen = UIUtil::showBusyCircle();
    const auto onEnd = [this](bool success, const User::RaidRewards& rewards, const auto& teamLevelUps) {
        onRaidFinish();
        if (!success) return Log::Error("Raid could not be performed");
        addChild(RaidResultsScreen::factory(RaidScreen::Loop::COMBAT, rewards, teamLevelUps));
    };
    UserManager::user->performRaid(_raidable, 1, whileAlive(this, User::RaidCallBack(onEnd)))
        ->fail(whileAlive(this, [this] { onRaidFinish(); }));
}

void CardFindComponentScreen::onRaidFinish() {
    if (const ScreenPtr busy = std::exchange(_raidBusyScreen, nullptr)) busy->destroyScreen();
    updateContent();
}

// ---- life

void CardFindComponentScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    showScreen(true);
}

void CardFindComponentScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    if (!destroyed() && loadedMovieClip) updateContent();
}

void CardFindComponentScreen::onDestroy() { movie::MovieLibrary::shared().unload(kIcons); }

} // namespace ZOL
