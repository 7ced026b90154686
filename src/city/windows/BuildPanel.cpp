#include "city/windows/BuildPanel.h"

#include "city/windows/CityWindows.h"
#include "platform/movie/Stage.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

SCREEN_TYPE(BuildPanel);

using CityWindows::city;
using movie::MovieClip;

std::shared_ptr<BuildPanel> BuildPanel::factory(std::function<bool(const CityUnitDef& unitDef)> hasRoom,
                                                BuildingSelectedCallback onBuildingSelected,
                                                BuildingPanelCloseCallback onBuildingClosed) {
    return UIUtil::createScreen<BuildPanel>("UI/BuildMenu.swf:BuildMenu", true,
                                            BuildPanelCreateParams{.hasRoom = std::move(hasRoom),
                                                                   .onBuildingSelected = std::move(onBuildingSelected),
                                                                   .onBuildingClosed = std::move(onBuildingClosed)});
}

void BuildPanel::onMovieLoaded() {
    _scrollClip = find("anim/scroll");
    _scrollArea = std::make_unique<ScrollArea>(_scrollClip, ScrollArea::Direction::VERTICAL, true);
    _scrollArea->setEnabled(true);
    _movie->gotoAndPlay("open");
    UIUtil::setUIText(_movie, "anim/header/title_text", LocaleManager::text("build_screen_title"));
    _closeBtn = UIUtil::createButton(_movie, "anim/header/close_button", [this] { destroyScreen(); });
    _populateBuildingList();
    _scrollClip->add("mouseDown", {this, &BuildPanel::onMouseDown});
}

void BuildPanel::onUpdate(float dt) { _scrollArea->onUpdate(dt); }

void BuildPanel::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::City, {.mode = MainHudTop::Mode::SUB_SML});
}

void BuildPanel::onDestroy() {
    if (const auto& closed = params<BuildPanelCreateParams>().onBuildingClosed) closed();
}

// ---- the list

void BuildPanel::_populateBuildingList() {
    const auto& hasRoom = params<BuildPanelCreateParams>().hasRoom;
    for (const auto& [type, levels] : cityDefs().unitDefs) {
        if (levels.empty() || !levels.front().buildable) continue;
        const auto clip = std::make_shared<MovieClip>("UI/BuildMenu.swf:BuildingListTypes");
        _buildingDefs.push_back({&levels.front(), clip, UIUtil::createButton(clip, "buy_btn", {})});
        _buildingDefs.back().hasRoom = !hasRoom || hasRoom(levels.front());
        _buildingDefs.back().buyButton->setCurrency(Button::Currency::CS);
        _buildingDefs.back().buyButton->setInteractive(false);
        _buildingDefs.back().update();
    }
    std::ranges::stable_sort(_buildingDefs, {},
                             [](const BuildingDefItem& item) { return std::pair(!item.canBuild, item.unitDef->sort); });

    float y = 0;
    for (BuildingDefItem& item : _buildingDefs) {
        item.clip->name = item.unitDef->name;
        item.clip->setPosition(0, y);
        y += item.clip->height() + kItemGap;
        _scrollArea->Contents->addChild(item.clip);
        if (!item.canBuild) continue;
        item.clip->add("mouseDown", movie::Listener(life(), [this, &item] { _pressedItem = &item; }));
        item.clip->add("mouseUp", movie::Listener(life(), [this, &item] {
                           if (std::exchange(_pressedItem, nullptr) == &item) _selectItem(item);
                       }));
    }
    _scrollArea->Reset();
    _scrollArea->Clamp.height = y - _scrollArea->ClipRect().height + kBotScrollAreaPadding;
}

void BuildPanel::BuildingDefItem::update() {
    const auto text = [this](const char* field, const std::string& words) { UIUtil::setUIText(clip, field, words); };
    const bool isFull = city().atMaxBuildings(*unitDef);
    const bool areEnough = city().cityData.maxVillagerCount >= unitDef->reqVillagers;
    canBuild = !isFull && areEnough && hasRoom;
    const bool isNew = std::ranges::find(city().pendingUnitUnlocks, unitDef) != city().pendingUnitUnlocks.end();
    clip->gotoAndStop(isNew ? "unlockable" : canBuild ? "unlocked" : "locked");

    text("building_name", LocaleManager::text(unitDef->name));
    UIUtil::setUITextMultiline(clip, "building_descr", true);
    text("building_descr", LocaleManager::text(unitDef->desc));
    CityWindows::showCityIcon(UIUtil::findUIElem<MovieClip>(clip, "building_anchor"),
                              (areEnough || isFull) && !unitDef->icon.empty() ? unitDef->icon
                                                                              : "IconBuildingLocked_shared");
    if (isFull)
        text("building_lock_text", LocaleManager::text("build_panel_lock_max_built"));
    else if (!areEnough)
        text("building_lock_text",
             LocaleManager::text("build_panel_lock_villager_text", {{"level", unitDef->reqVillagers}}));
    else if (!hasRoom)
        text("building_lock_text", LocaleManager::text("build_confirm_blocked"));
    else if (isNew)
        text("building_lock_text", LocaleManager::text("building_unlock_text"));
    if (!canBuild) {
        UIUtil::setUIVisible(clip, "lock", true);
        UIUtil::setUIVisible(clip, "building_lock_text", true);
    }
    // How many there are is not counted here.
    UIUtil::setUIVisible(clip, "building_count_bg", false);
    UIUtil::setUIVisible(clip, "building_count_text", false);

    const CostSet cost = city().getUnitBuildCost(*unitDef);
    buyButton->setEnabled(canBuild && city().canAffordCostSet(cost));
    CityWindows::showPrice(*buyButton, cost);

    UIUtil::setUIVisible(clip, "building_type", !unitDef->primaryStats.empty());
    CityWindows::showMainStat(UIUtil::findUIElem<MovieClip>(clip, "building_type/icon"),
                              UIUtil::findUIElem(clip, "building_type/txt"), *unitDef);
    const ResourceDef* resource = cityDefs().resourceDefs.find(unitDef->resourceFocus);
    CityWindows::showSharedIcon(UIUtil::findUIElem<MovieClip>(clip, "building_resource"),
                                resource ? resource->icon : "");
}

void BuildPanel::_selectItem(BuildingDefItem& item) {
    if (_scrolled || _scrollArea->dragged() || destroyed()) return;
    if (std::erase(city().pendingUnitUnlocks, item.unitDef)) {
        UiEvents::playSound("kUIUnlock");
        item.update();
        return;
    }
    if (const auto& selected = params<BuildPanelCreateParams>().onBuildingSelected) selected(*item.unitDef);
    destroyScreen();
}

// ---- a tap or a scroll

void BuildPanel::onMouseDown() {
    _scrolled = false;
    _scrollMouseStartPos = _scrollClip->mouseY();
    movie::Stage* stage = _scrollClip->stage();
    if (!stage || !_pressedOn.expired()) return;
    _pressedOn = stage->weak_from_this();
    stage->add("mouseMove", {this, &BuildPanel::onMouseMove});
    stage->add("mouseUp", {this, &BuildPanel::onMouseUp});
}

// Another finger may rest there, and never quite still.
void BuildPanel::onMouseMove() {
    if (!_scrollArea->dragged()) return;
    if (std::abs(_scrollClip->mouseY() - _scrollMouseStartPos) >= cityDefs().buildPanelDragThresh) _scrolled = true;
}

void BuildPanel::onMouseUp() {
    if (const auto stage = _pressedOn.lock()) {
        stage->remove("mouseMove", {this, &BuildPanel::onMouseMove});
        stage->remove("mouseUp", {this, &BuildPanel::onMouseUp});
    }
    _pressedOn.reset();
}

} // namespace ZOL
