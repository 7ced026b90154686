// Activities, block modes and the frame.
#include "city/activities/ActionActivities.h"
#include "city/activities/ActivityKinds.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "core/Json.h"

#include <algorithm>

namespace ZOL {

// ---- who joins and leaves

ActivityPtr CityContext::createActivityFromObject(const ASObject& activityObj) {
    const std::string kind = activityObj.get("t").ToString();
    const ActivityDef* def = ActivityDefs::instance()->getActivityDef(kind);
    // The kind has to be known twice: in the data for its definition and in the class map for the
    // object that carries it out. If either lacks it, the entry is logged and dropped.
    if (!def) {
        Log::Error("Invalid activity type: " + kind);
        return nullptr;
    }
    const ActivityPtr activity = ActivityDefs::activityClassMap().make(kind);
    if (!activity) {
        Log::Error("Activity missing type mapping for: " + def->id);
        return nullptr;
    }
    // The checks below need the unit and the task, which are read from the object here.
    activity->setFromJSONObject(*this, *def, true, activityObj);
    const CityUnitPtr home = cityDef.getUnit(activity->unitGUID);
    // An activity without a unit is fine. One that names a unit is refused when the city doesn't
    // have it or when it has no type.
    const bool isHomeless = activity->unitGUID && (!home || !home->unitType);
    if (isHomeless || !activity->isKnown()) {
        Log::Error("An activity is left out, since its " + std::string(isHomeless ? "building" : "task") +
                   " isn't there: " + Json::encode(Value(activityObj.shallowClone())));
        // Nothing has been entered or registered up to here, so there is nothing to undo.
        return nullptr;
    }
    // An activity with the same id is replaced, and the former one must let go first. Unlike
    // registerActivity, this sends no ACTIVITY_ADDED, and none is sent for the removal of the
    // former one either.
    if (const ActivityPtr former = activities[activity->id]) former->deregister();
    activities.put(activity->id, activity);
    activity->register_();
    return activity;
}

bool CityContext::registerActivity(const ActivityPtr& activity) {
    // An id that is already present is refused, and the activity that holds it stays untouched.
    if (activities.find(activity->id)) return false;
    activities.put(activity->id, activity);
    // Listeners find the activity in the map already, but it isn't registered yet.
    dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_ADDED, activity));
    activity->register_();
    return true;
}

bool CityContext::removeActivity(const SGuid& activityID) {
    const ActivityPtr activity = activities[activityID];
    if (!activity) return false;
    // The map must stay as it is during the update, so the id only waits in a list, once even if
    // asked for repeatedly. True then means that the removal will follow; until then the activity
    // can still be found.
    if (_isUpdatingActivities) {
        if (isListed(activity)) _removeActivities.push_back(activityID);
        return true;
    }
    activities.delete_(activityID);
    // By now the activity is out of the map, and the local pointer keeps it alive for the
    // listeners and for deregister.
    dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_REMOVED, activity));
    activity->deregister();
    return true;
}

// True as long as the activity is not waiting in the list of removals, the reverse of what the
// name suggests.
bool CityContext::isListed(const ActivityPtr& activity) const {
    return std::ranges::find(_removeActivities, activity->id) == _removeActivities.end();
}

std::vector<ActivityPtr> CityContext::getActivitiesForUnit(const SGuid& unitGUID) const {
    // A list of its own, so callers may add or remove activities while they go through it.
    std::vector<ActivityPtr> found = activitiesOfType<Activity>();
    std::erase_if(found, [&](const ActivityPtr& activity) { return activity->unitGUID != unitGUID; });
    return found;
}

void CityContext::recalcCachedValues(const SGuid& unitGUID) {
    for (const ActivityPtr& activity : getActivitiesForUnit(unitGUID)) activity->updateCachedValues();
}

// ---- the frame

void CityContext::update(std::int64_t curTimeSecs) {
    updateActivities(curTimeSecs);
    // An end time of 0 or less means that the mode lasts until endBlockMode is called. The
    // activities have had their turn before, so in the frame in which the mode runs out they still
    // see it.
    if (hasBlockMode() && _blockModeEndTime > 0 && curTimeSecs >= _blockModeEndTime) endBlockMode();
}

void CityContext::updateActivities(std::int64_t curTimeSecs) {
    _isUpdatingActivities = true;
    // What is finished may begin something new: that one has its first turn next time.
    std::vector<ActivityPtr> present;
    // The copy holds the pointers, so activities may be registered during the loop without
    // disturbing it.
    for (const auto& [id, activity] : activities) present.push_back(activity);
    for (const ActivityPtr& activity : present) activity->update(curTimeSecs);
    _isUpdatingActivities = false;
    // The flag must be down before this, or removeActivity would only put the ids back on the
    // list. The exchange empties the list first, so the loop runs over a list that no listener can
    // change.
    for (const SGuid& id : std::exchange(_removeActivities, {})) removeActivity(id);
}

bool CityContext::startBlockMode(CityBlockMode blockMode, std::int64_t endTimeSecs) {
    // A mode that is running is neither replaced nor prolonged.
    if (hasBlockMode()) return false;
    _blockMode = blockMode;
    _blockModeEndTime = endTimeSecs;
    dispatchEvent(CityBlockEvent(CityEvent::BLOCK_MODE_STARTED, blockMode, endTimeSecs));
    return true;
}

bool CityContext::endBlockMode() {
    if (!hasBlockMode()) return false;
    // The mode is cleared before the event goes out, so a listener may start the next one right
    // away; the event still carries the one that has ended.
    const CityBlockMode ended = std::exchange(_blockMode, CityBlockMode::None);
    _blockModeEndTime = 0;
    dispatchEvent(CityBlockEvent(CityEvent::BLOCK_MODE_ENDED, ended, 0));
    return true;
}

// ---- times for reminders

std::int64_t CityContext::getTimeToNextScavengingFinish() const {
    return getTimeToNextActivityFinish<ScavengeActivity>();
}
std::int64_t CityContext::getTimeToNextResearchFinish() const {
    return getTimeToNextActivityFinish<ResearchActivity>();
}
std::int64_t CityContext::getTimeToNextTrainingFinish() const {
    return getTimeToNextActivityFinish<TrainingActivity>();
}
std::int64_t CityContext::getTimeToNextHealingFinish() const {
    return getTimeToNextActivityFinish<HealVillagerActivity>();
}
std::int64_t CityContext::getTimeToNextRecyclingFinish() const {
    return getTimeToNextActivityFinish<RecyclingActivity>();
}
std::int64_t CityContext::getTimeToNextDefendStart() const {
    const auto defend = findActivityOfType<DefendEventActivity>();
    // -1 stands for no such activity; the three methods after this one keep to the same rule.
    return defend ? defend->getTimeToNextDefendStart() : -1;
}
std::int64_t CityContext::getTimeToNextDefendFinish() const {
    const auto defend = findActivityOfType<DefendEventActivity>();
    return defend ? defend->getTimeToNextDefendFinish() : -1;
}
std::int64_t CityContext::getTimeToNextReliefStart() const {
    const auto relief = findActivityOfType<ReliefActivity>();
    return relief ? relief->getTimeToNextReliefStart() : -1;
}
std::int64_t CityContext::getTimeToNextReliefFinish() const {
    const auto relief = findActivityOfType<ReliefActivity>();
    return relief ? relief->getTimeToNextReliefFinish() : -1;
}

namespace {

// Two groups, since each has a handler of its own that takes another type of event.
constexpr const char *kActivityChanges[] = {CityEvent::ACTIVITY_UPDATED, CityEvent::ACTIVITY_REMOVED},
                     *kDefendChanges[] = {
                         CityEvent::ACTIVITY_DEFEND_TRIGGER_COUNTDOWN, CityEvent::ACTIVITY_DEFEND_LAST_CHANCE,
                         CityEvent::ACTIVITY_DEFEND_OUTCOME_BEGIN, CityEvent::ACTIVITY_DEFEND_OUTCOME_END};

// The places of the reminders in the data, by kind of activity.
const std::map<std::string_view, std::vector<int>> kReminders = {
    {ScavengeActivity::kKind, {4}},   {ResearchActivity::kKind, {5}},  {HealVillagerActivity::kKind, {6}},
    {TrainingActivity::kKind, {7}},   {RecyclingActivity::kKind, {8}}, {DefendEventActivity::kKind, {9, 10}},
    {ReliefActivity::kKind, {19, 20}}};

// Kinds without an entry in the table are passed over. An attack has two entries, so its reminders
// 9 and 10 are both set anew.
void reschedule(std::string_view kind) {
    const auto found = kReminders.find(kind);
    if (found == kReminders.end()) return;
    for (const int reminder : found->second) CityLinks::rescheduleReminder(reminder);
}

} // namespace

void CityContext::addSelfListeners() {
    for (const char* name : kActivityChanges) addEventListener(name, this, &CityContext::_recalcActivityNotifications);
    for (const char* name : kDefendChanges) addEventListener(name, this, &CityContext::_recalcDefendNotifications);
}

// Goes through the same names and handlers as addSelfListeners; whatever is added there has to be
// taken off here as well.
void CityContext::removeSelfListeners() {
    for (const char* name : kActivityChanges)
        removeEventListener(name, this, &CityContext::_recalcActivityNotifications);
    for (const char* name : kDefendChanges) removeEventListener(name, this, &CityContext::_recalcDefendNotifications);
}

// The event may come without an activity. The definition's id serves as the key of the table, so
// it has to equal the kind.
void CityContext::_recalcActivityNotifications(ActivityEvent& evt) {
    // Attacks have events of their own.
    if (evt.activity && evt.activity->def->id != DefendEventActivity::kKind) reschedule(evt.activity->def->id);
}

void CityContext::_recalcDefendNotifications(DefendActivityEvent&) { reschedule(DefendEventActivity::kKind); }

// ---- attacks

std::int32_t CityContext::getDefendEventCount() const {
    // Counts only attacks that have been triggered; those in another state are left out.
    return static_cast<std::int32_t>(std::ranges::count_if(activities.keys(), [this](const SGuid& id) {
        const auto defend = std::dynamic_pointer_cast<DefendEventActivity>(activities[id]);
        return defend && defend->state == DefendEventActivity::kDefendEventState_Triggered;
    }));
}

void CityContext::setDefendEventOutcome(std::int32_t outcome) {
    if (const auto defend = findActivityOfType<DefendEventActivity>()) defend->setNextOutcome(outcome);
}

std::string CityContext::getDefendEventOutcomeMessage() const {
    const auto defend = findActivityOfType<DefendEventActivity>();
    // Both the attack and the definition of its outcome may be missing, and either gives an empty
    // message.
    const DefendEventOutcomeDef* outcome = defend ? defend->getOutcomeDef() : nullptr;
    return outcome ? outcome->postgameMessage : "";
}

} // namespace ZOL
