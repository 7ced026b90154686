/*
 * Watches for one condition and reports it to the mission as an event. init reads the kind and
 * what that kind needs; Update tests it while the trigger is active, and _onTriggered sends a
 * SEventTrigger with the action and the affected IDs, which receivers compare with their own. With
 * doOnce the first firing is the last; without it the trigger fires again at each update in which
 * its test holds.
 */
#include "shooter/level/STrigger.h"

#include "shooter/level/LevelData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"

namespace ZOL {

void STrigger::init(const ASObject& data) {
    _type = static_cast<TriggerType>(data.getInteger("t", 0));
    if (_type < TriggerType::Radial || _type > TriggerType::KillUnique)
        throw ArgumentError("there is no kind " + data.get("t").ToString());
    // An action that can't be parsed counts as Activate.
    _action = EnumTable::parseOr(data.get("action").ToString(), TriggerAction::Activate);
    if (_action == TriggerAction::LaunchTutorial) tutorial = data.get("tutorial").ToString();
    pos = readVector(data.get("p"));
    _triggerIds = ShooterID::Factory::DeserializeAll(data.get("affect"));
    if (_type == TriggerType::Radial) {
        radius = SFix::Parse(data.get("r"));
        height = SFix::Parse(data.get("h"));
    }
    if (_type == TriggerType::Timer) _timer = SFix::Parse(data.get("time"));
    _conditions = readConditions(data);
    doOnce = Convert::toBool(data.get("once"));
    const bool isTriggered = Convert::toBool(data.get("isTriggered")); // by a path, later
    _beginAfterAlert = !isTriggered && Convert::toBool(data.get("beginAfterAlert"));
    // isTriggered wins over beginAfterAlert. Such a trigger ignores the alert and stays off until
    // someone outside sets active.
    active = !isTriggered && !_beginAfterAlert;
    filters.Deserialize(data.get("filters"));
    id = registerID(data.get("id"));
}

ShooterConditions::Conditions STrigger::readConditions(const ASObject& data) const {
    ShooterConditions::Conditions conditions;
    if (_type == TriggerType::Kill)
        conditions.push_back(ShooterConditions::numDead({.count = data.getInteger("kills", 0)}));
    if (_type == TriggerType::Generic) ShooterConditions::addConditions(conditions, data.get("generic"));
    // Each named target adds its own condition to the list that Update hands to allHold.
    if (_type == TriggerType::KillUnique)
        for (const ShooterID target : ShooterID::Factory::DeserializeAll(data.get("uniqueTargets")))
            conditions.push_back(ShooterConditions::uniqueDead(target));
    return conditions;
}

void STrigger::Update(SFix dt) {
    if (_triggerDone() || !active) return;
    switch (_type) {
    case TriggerType::Radial: watchTargets(); break;
    case TriggerType::Timer:
        _timer -= dt;
        if (_timer < SFix::Zero) _onTriggered();
        break;
    default:
        if (allHold(_conditions, shooterManager.curObjective, shooterManager)) _onTriggered();
    }
}

void STrigger::watchTargets() {
    Scratch<Target*> candidates;
    // The category list narrows the search. With unique targets enabled it could miss some of
    // them, so all targets are taken; canUse decides on each one either way.
    if (filters.enabled && !filters.enableUniqueTargets)
        shooterManager.getTargetsByCategory(filters.categoryMask, *candidates);
    else
        *candidates = shooterManager.getTargets();
    for (const Target* target : *candidates) {
        if (!filters.canUse(*target)) continue;
        _checkTriggerTarget(*target);
        // Stops a doOnce trigger from firing again for a second target in the same update. Without
        // doOnce, each target inside fires it.
        if (_triggerDone()) return;
    }
}

void STrigger::_checkTriggerTarget(const Target& target) {
    // pos is the middle of the height: with a height of 4 a target must be less than 2 above or
    // below. The radius itself still counts as inside.
    const SFix half = height / SFix(2.0f);
    const FixedVector3 away = target.curPos - FixedVector3(pos);
    if (away.y < half && away.y > -half && FixedVector3::LengthSqXZ(away) <= radius * radius) _onTriggered();
}

void STrigger::_onTriggered() {
    if (_action == TriggerAction::LaunchTutorial) TutorialManager::instance()->startTutorial(tutorial, true);
    if (_action == TriggerAction::GlobalRetreat) shooterManager.addEvent(ShootEventType::GlobalRetreat, true);
    // Sent for every action, also after a tutorial or a retreat was started above.
    shooterManager.addEvent(std::make_shared<SEventTrigger>(_action, _triggerIds));
    _timesTriggered++;
    if (onTriggered) onTriggered(*this);
}

void STrigger::onShootEvent(const ShootEvent& ev) {
    if (ev.eventType == ShootEventType::Alert && _beginAfterAlert) active = true;
}

} // namespace ZOL
