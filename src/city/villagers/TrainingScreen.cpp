/*
 * Shows the villager in a training building, his stats now and after training, and the progress of
 * a running session, with one button that either starts or collects. onMovieLoaded finds the
 * activity by the building's unit GUID, builds the widgets and runs a first update; from then on
 * onUpdate reads the building and the activity afresh each time. `_shown` remembers whose stats
 * fill the panel, so that they are written again only for another villager or after a collection.
 * Choosing a student closes this screen and puts another under the same parent.
 */
#include "city/villagers/TrainingScreen.h"

#include "city/state/CityContext.h"
#include "city/villagers/WorkerAssignScreen.h"
#include "city/windows/CityWindows.h"
#include "render/preview/Vignette.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(TrainingScreen);

using movie::MovieClip;

std::shared_ptr<TrainingScreen> TrainingScreen::factory(City& city, BuildingUnit& target,
                                                        std::function<void()> openNext) {
    return UIUtil::createScreen<TrainingScreen>("UI/CS_Training.swf:TrainingScreen", true,
                                                {.city = &city, .target = &target, .openNext = std::move(openNext)});
}

void TrainingScreen::onMovieLoaded() {
    _city = params<TrainingInfoCreateParams>().city;
    _target = params<TrainingInfoCreateParams>().target;
    _activity = _city->getContext()->findActivityForUnit<TrainingActivity>(_target->unitGUID);
    // The callback captures `this`, so onDestroy has to remove it by this key before the screen is
    // gone.
    _worldInteract = _city->onWorldInteract.add([this] { destroyScreen(); });
    _movie->gotoAndPlay("open");
    UIUtil::setUIVisible(_movie, "close_btn", false);

    const auto around = find("vignette");
    const auto shade = Vignette::create();
    // Index 0 puts the shade behind whatever else the vignette clip holds. A press on that clip
    // closes the screen.
    around->addChildAt(shade, 0);
    shade->updateTargetCut();
    around->add("mouseDown", {this, &TrainingScreen::onBackPressed});

    _sectionHeader = CitySectionHeader::factory(_movie, *_target, CitySectionHeader::groupOf(*_target), *this,
                                                params<TrainingInfoCreateParams>().openNext);
    _upgradeButton = UIUtil::createButton(_movie, "worker_upgrade/btn_upgrade", [this] { _onTrainingCommenced(); });
    _dragTarget = std::make_shared<CityWorkerHeader>(find("worker_list"), *this, *_city, *_target, nullptr);
    _dragTarget->ExtendDragArea(find("building_drop"));
    _dragTarget->onFreePlacePressed = [this] { chooseStudent(); };
    // Fills the screen without waiting for the next update. It comes last because onUpdate uses
    // `_dragTarget` and `_upgradeButton` unchecked.
    onUpdate(0);
}

void TrainingScreen::onUpdate(float) {
    // Has to stay ahead of the rest, because student() dereferences `_target` without a check.
    if (!_target) return destroyScreen(); // torn down
    _dragTarget->updateUI();
    if (_sectionHeader) _sectionHeader->update();
    const VillagerPtr villager = student();
    UIUtil::setUIVisible(_movie, "worker_upgrade", villager != nullptr);
    // Compares pointers, not stats. If the building empties, `_shown` stays, and the panel is
    // merely hidden until somebody is there again.
    if (villager && villager != _shown) _populateStats(villager);
    _updateProgressBar();
}

void TrainingScreen::onDestroy() {
    _city->onWorldInteract.remove(_worldInteract);
    _dragTarget->clearUI();
}

VillagerPtr TrainingScreen::student() const {
    // Only the first unit in the building counts. An empty list and an empty first entry both lead
    // to null.
    const VillagerUnit* figure = _target->villagers.empty() ? nullptr : _target->villagers.front().get();
    return figure ? figure->villager : nullptr;
}

// In place of this screen.
void TrainingScreen::chooseStudent() {
    // The parent is read and the next screen built while this one is still attached. After
    // destroyScreen() only these two locals are used.
    BaseScreen* parent = getParent();
    const auto choice = WorkerAssignScreen::factory(*_city, *_target);
    destroyScreen();
    if (parent) parent->addChild(choice);
}

// ---- what he would learn

void TrainingScreen::_populateStats(const VillagerPtr& villager) {
    _shown = villager;
    const auto panel = find("worker_upgrade");
    // Ranks count from 0 but are shown from 1: at rank 2 the panel says 3 now and 4 next, and the
    // button says 4 too.
    const auto rank = [&](int number) { return ASObject::make({{"level", villager->rank + number}}); };
    UIUtil::setUIText(panel, "current_rank_text", LocaleManager::text("training_rank", rank(1).get()));
    UIUtil::setUIText(panel, "next_rank_text", LocaleManager::text("training_rank", rank(2).get()));
    const StatMap learned =
        villager->def ? villager->def->calculateTrainingBonus(villager->rank, villager->archetype) : StatMap();
    const auto& stats = cityDefs().villagerStats;
    // Clips are found by position, `stat_0` beside `next_stat_0` and so on, so the movie needs a
    // pair for each entry in villagerStats, in the same order.
    for (std::size_t i = 0; i < stats.size(); ++i) {
        const auto show = [&](const char* row, std::int64_t value) {
            UIUtil::updateStats(panel->child<MovieClip>(row + std::to_string(i)), {.index = int(i), .value = value});
        };
        show("stat_", villager->stats[stats[i]]);
        show("next_stat_", villager->stats[stats[i]] + learned[stats[i]]);
    }
    _upgradeButton->setText(LocaleManager::text("training_confirm", rank(2).get()));
}

void TrainingScreen::_updateProgressBar() {
    const VillagerPtr villager = _activity ? _activity->getActiveVillager() : nullptr;
    UIUtil::setUIVisible(_movie, "training_progress", villager != nullptr);
    const bool isDone = _activity && _activity->canCollect();
    // Enabled to collect a finished session, or to start one when a student is present and nobody
    // is training. Without an activity it stays disabled.
    _upgradeButton->setEnabled(isDone || (student() && !villager && _activity));
    if (!villager) return;
    // At least 1, so that the division below never has a zero divisor. With a duration of 200 and
    // 50 left, the bar stands at 1 - 50/200 = 0.75; more time left than the duration gives a
    // negative number, which the clamp turns into 0.
    const auto length = float(std::max<std::int64_t>(1, _activity->getDuration(*villager)));
    const float left = float(std::max<std::int64_t>(0, _activity->getActualTimeLeft()));
    UIUtil::setUIText(_movie, "training_progress/time_txt",
                      isDone ? LocaleManager::text("complete_activity_time") : _activity->getTimeLeftAsString());
    UIUtil::setProgressBar(find("training_progress/progress_bar"), std::clamp(1 - left / length, 0.0f, 1.0f));
}

void TrainingScreen::_onTrainingCommenced() {
    if (!_activity) return;
    // Collecting goes before starting, so a finished session is never passed over for a new one.
    if (_activity->canCollect()) {
        if (_activity->collectActivity()) UiEvents::playSound("kCityCollectTraining");
        // The same villager is usually still here, and onUpdate would skip him as already shown.
        // Clearing this makes it write his new rank and stats.
        _shown = nullptr;
    } else if (const VillagerPtr villager = student()) {
        _activity->startTraining(villager);
    }
}

} // namespace ZOL
