/*
 * Draws the row of worker places of one building and turns taps on them into pop-ups, details or
 * assignments. updateUI goes over the slots again and again: an open place shows its villager or
 * an invitation to add one, the rest show a lock. Each slot keeps the portrait icon it got from
 * the city's icon pool until another villager takes the place or it is released. A tap records the
 * place in _assignIndex, and assignVillager later acts on that place, so the tap has to come first
 * unless the first place is meant.
 */
#include "city/villagers/CityWorkerHeader.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "core/Log.h"
#include "platform/movie/Layout.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

// The rows of villagers in buildings mark the stat that counts there.
void showStat(const MovieClipPtr& clip, const Villager& villager, int index, const CityUnitDef* building) {
    // An index past the known stats leaves the clip as it is, so a detail row without a stat isn't
    // touched.
    if (std::size_t(index) >= cityDefs().villagerStats.size()) return;
    const std::string& id = cityDefs().villagerStats[std::size_t(index)];
    const bool isPrimary = building && !building->primaryStats.empty() && building->primaryStats.front() == id;
    UIUtil::updateStats(
        clip, {.index = index, .value = villager.stats[id], .boost = villager.equipStats[id], .isPrimary = isPrimary});
}

// Index of the building's first primary stat in the global list, as showStat expects it. A
// building without one, or with a stat that isn't listed, falls back to 0, the first stat.
int mainStatOf(const CityUnitDef& building) {
    if (building.primaryStats.empty()) return 0;
    const auto found = std::ranges::find(cityDefs().villagerStats, building.primaryStats.front());
    return found == cityDefs().villagerStats.end() ? 0 : int(found - cityDefs().villagerStats.begin());
}

} // namespace

CityWorkerHeader::CityWorkerHeader(const Clip& clip, BaseScreen& screen, City& city, BuildingUnit& unit,
                                   const Clip& workerList)
    : DragTarget(clip), _screen(screen), _city(city), _unit(&unit), _workerList(workerList) {
    // Counted at the highest level if there is one, so that places which are still locked can be
    // seen too.
    const int most = unit.unitDef->maxLevel ? unit.unitDef->maxLevel->maxVillagers : unit.unitDef->maxVillagers;
    for (int i = 0; i < kMaxVillagerIcons; ++i) {
        const auto slot = clip->find<MovieClip>("WorkerIconContainer/worker_0" + std::to_string(i + 1));
        if (!slot) break;
        slot->setVisible(i < most);
        if (i >= most) continue;
        // Every hidden place moves the others right by half a width: with 2 of 4 in use each moves
        // by one whole width, with 3 by half of one.
        slot->setX(slot->x() + float(kMaxVillagerIcons - most) * 0.5f * slot->width()); // the row stays in the middle
        slot->add("mouseDown", movie::Listener(life(), [this, i] { onMouseDown(i); }));
        for (const char* end : {"mouseUp", "mouseLeave"}) slot->add(end, {this, &CityWorkerHeader::onMouseUp});
        slot->add("click", movie::Listener(life(), [this, i] { onMouseClick(i); }));
        // Hidden places are all at the end, so an index in _slots is also the index of the place
        // in the building.
        _slots.push_back({slot});
    }
    updateUI();
}

// A candidate hides whoever really works there, whatever the index. Otherwise null means that the
// place is free or that its figure has no villager.
VillagerPtr CityWorkerHeader::villagerAt(int index) const {
    if (villagerCandidate) return villagerCandidate;
    if (index >= std::ssize(_unit->villagers)) return nullptr;
    const VillagerUnit* figure = _unit->villagers[std::size_t(index)];
    return figure ? figure->villager : nullptr;
}

void CityWorkerHeader::updateUI() {
    if (!_unit) return;
    for (int i = 0; i < std::ssize(_slots); ++i) {
        Slot& slot = _slots[std::size_t(i)];
        const VillagerPtr villager = isOpen(i) ? villagerAt(i) : nullptr;
        if (villager) {
            const char* candidate = _unit->unitDef->hasSubType(CityUnitDef::kType_Healing) ? "healing" : "training";
            slot.clip->gotoAndStop(villagerCandidate ? candidate : "worker");
            showVillager(slot, villager);
        } else {
            // A place that has become empty gives its icon back before it changes its look.
            release(slot);
            slot.clip->gotoAndStop(isOpen(i) ? "add" : "locked");
        }
    }
    _city.cityIcons->flushPendingVillagers();
}

void CityWorkerHeader::showVillager(Slot& slot, const VillagerPtr& villager) {
    UIUtil::setUIText(slot.clip, "worker_name", villager->firstName);
    if (const auto ground = slot.clip->child<MovieClip>("rarity_bg"))
        ground->gotoAndStop(VillagerScreenUtil::getRarityFrame(*villager));
    VillagerScreenUtil::updateHealth(villager, slot.clip->child<MovieClip>("hearts"));
    if (const auto rank = slot.clip->child<MovieClip>("rank")) rank->gotoAndStop(villager->rank + 2);
    // The row has room for one stat, so it shows the one that matters most in this building.
    showStat(slot.clip->child<MovieClip>("stat_a"), *villager, mainStatOf(*_unit->unitDef), _unit->unitDef);
    const auto frame = slot.clip->find<MovieClip>("avatar/worker_icon");
    if (frame) frame->gotoAndStop(_city.getContext()->canVillagerLevelUp(*villager) ? "levelUp" : "worker");

    auto* figure = _city.getUnitOfType<VillagerUnit>(villager->id);
    // updateUI may run every frame, so the icon is fetched anew only when the figure has changed.
    // The texts, hearts and rank above are refreshed each time.
    if (slot.icon && slot.icon->unit.get() == figure) return;
    release(slot);
    slot.icon = _city.cityIcons->addVillagerToIcons(figure);
    if (frame)
        CityWorkerIconsHelper::replaceMovieClipWithBitmapFromIcon(frame->child<MovieClip>("avatar").get(), slot.icon);
}

void CityWorkerHeader::release(Slot& slot) {
    // The slot forgets the icon in the same step, so a second call does nothing.
    if (slot.icon) _city.cityIcons->removeVillagerIcon(std::exchange(slot.icon, nullptr));
}

void CityWorkerHeader::clearUI() {
    for (Slot& slot : _slots) release(slot);
    onMouseUp();
}

// ---- fingers

void CityWorkerHeader::onMouseDown(int index) {
    // Takes away a pop-up that is still open, since _popup can hold only one.
    onMouseUp();
    if (isOpen(index)) return;
    const auto* levels = cityDefs().unitDefs.find(_unit->unitDef->type);
    std::string level = "unknown";
    // Finds the first level with room for this place: if the levels hold 1, 2, 2 and 3 villagers,
    // index 2 gives level 4. The text stays "unknown" if no level is big enough.
    for (std::size_t i = 0; levels && i < levels->size() && level == "unknown"; ++i)
        if ((*levels)[i].maxVillagers > index) level = std::to_string(i + 1);
    _popup = UIUtil::instantiateSharedSymbol("PopupSmall_shared");
    UIUtil::setUIText(_popup, "base/txt", LocaleManager::text("villager_locked", {{"lev", level}}));
    const MovieClipPtr& top = _screen.getMovieClip();
    const Clip& slot = _slots[std::size_t(index)].clip;
    // The middle of the slot's upper edge, brought into the coordinates of the screen's movie,
    // because the pop-up becomes a child of that and not of the slot.
    const movie::Point place = top->globalToLocal(slot->localToGlobal({slot->width() / 2, 0}));
    top->addChild(_popup);
    const float half = _popup->width() / 2, margin = _popup->height() / 10;
    // Keeps the pop-up within the screen near the edges: at 200 wide and 100 high, x is at least
    // 100 + 10 = 110.
    _popup->setPosition(std::clamp(place.x, half + margin, movie::Screen::kWidth - half - margin), place.y);
    _popup->gotoAndPlay("open");
}

void CityWorkerHeader::onMouseUp() {
    // May run with nothing open, as on a leave after an up, and then does nothing.
    if (const Clip popup = std::exchange(_popup, nullptr)) popup->detach();
}

void CityWorkerHeader::onMouseClick(int index) {
    if (!isOpen(index)) return;
    // Stored before any of the returns below, as assignVillager needs it whether the place is free
    // or taken.
    _assignIndex = index;
    // A free place goes to the callback if there is one. Without it the code goes on and merely
    // empties the details.
    if (!villagerAt(index) && onFreePlacePressed) return onFreePlacePressed();
    const auto anchor = _workerList ? _workerList->find<MovieClip>("assigned_worker/anchor") : nullptr;
    if (!anchor) return;
    anchor->removeAllChildren();
    const VillagerPtr villager = villagerAt(index);
    if (!villager) return;
    _slots[std::size_t(index)].clip->gotoAndStop("reassign");
    const auto detail = std::make_shared<MovieClip>("UI/ComponentsCity_shared.swf:Worker_shared");
    // Only the inner worker_info part is filled and hung on the anchor; the clip around it serves
    // to load it.
    fillWorkerClip(detail->child<MovieClip>("worker_info"), villager);
    anchor->addChild(detail->child("worker_info"));
}

void CityWorkerHeader::fillWorkerClip(const Clip& detail, const VillagerPtr& villager) const {
    if (const auto ground = detail->child<MovieClip>("rarity_bg"))
        ground->gotoAndStop(VillagerScreenUtil::getRarityFrame(*villager));
    UIUtil::setUIText(detail, "worker_name_text", villager->firstName);
    VillagerScreenUtil::updateHealth(villager, detail->child<MovieClip>("hearts"));
    constexpr const char* kRows[] = {"stat_a", "stat_b", "stat_c", "stat_d"};
    for (int i = 0; i < std::ssize(kRows); ++i)
        showStat(detail->child<MovieClip>(kRows[i]), *villager, i, _unit->unitDef);
    const auto [text, color, assigned] = VillagerScreenUtil::getAssignedText(_city, villager);
    UIUtil::setUIText(detail, "building_text", text);
    UIUtil::setUITextColor(detail, "building_text", color);
    UIUtil::setUIVisible(detail, "action_btn", false);
}

void CityWorkerHeader::assignVillager(const VillagerPtr& villager) {
    if (!villager || !_unit) return;
    Log::Info("assignVillager " + villager->ToString());
    CityContext& context = *_city.getContext();
    // A candidate is only a preview, so it is dropped and counts as nobody: the villager is then
    // assigned afresh. Without a candidate the tapped place decides: the same villager there is
    // taken out, another one is swapped with him, and a free place is filled.
    const VillagerPtr current = std::exchange(villagerCandidate, nullptr) ? nullptr : villagerAt(_assignIndex);
    if (current == villager)
        context.unassignVillager(villager->id, true);
    else if (current)
        context.swapVillagers(villager, current);
    else
        context.assignVillager(villager->id, _unit->unitGUID, false, true);
    // Shows the new state at once and not just with the next frame.
    updateUI();
    UiEvents::playSound(villager->gender == Villager::kGender_Male ? "kWorkerAssignedMaleWorkerList"
                                                                   : "kWorkerAssignedFemaleWorkerList");
}

} // namespace ZOL
