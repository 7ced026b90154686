#include "city/scene/CitySequence.h"

#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CitySequenceAction.h"
#include "city/scene/VillagerUnit.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

DESCRIBE(CitySequenceDef, FIELD(name, Key("#id")), FIELD(category), FIELD(building), FIELD(requiredUnits),
         FIELD(chance), FIELD(maxPlaying), FIELD(copyActions), FIELD(conditions),
         FIELD(actions, Key("sequence"), DynamicType<CitySequenceAction>("action", true)), FIELD(flagObj, Key("flag")));

void CitySequenceDef::deserialised() {
    constexpr std::pair<const char*, Flags> kNames[] = {{"Uninterruptible", Uninterruptible},
                                                        {"AvoidRepeat", AvoidRepeat},
                                                        {"CanSteal", CanSteal},
                                                        {"HoldPose", HoldPose},
                                                        {"MustBeAssigned", MustBeAssigned}};
    flags = None;
    for (const auto& [flagName, flag] : kNames)
        if (flagObj && Convert::toInt32(flagObj->get(flagName)) != 0) flags |= flag;
}

void CitySequences::setFromJSONObject(const ASObject& city) {
    _all.clear();
    const Value& defs = city.get("sequenceDefs");
    if (!defs.isObject()) return;
    ASMap<std::string, std::shared_ptr<CitySequenceDef>> byName;
    for (const auto& [name, value] : *defs.object()) {
        if (!value.isObject()) continue;
        const auto def = std::make_shared<CitySequenceDef>();
        Json::reflectJson(*value.object(), *def);
        def->name = name;
        byName.put(def->name, def);
        _all.push_back(def);
    }
    for (const auto& def : _all)
        if (const auto* original = byName.find(def->copyActions)) def->actions = (*original)->actions;
}

// ---- one that plays

DynamicUnit* CitySequenceInstance::unit(int index) const {
    return index >= 0 && index < int(units.size()) ? units[std::size_t(index)].get() : nullptr;
}

void CitySequenceInstance::bind(DynamicUnit& unit) {
    unit.setSequence(this);
    units.emplace_back(&unit);
}

void CitySequenceInstance::unbind(const DynamicUnit& unit) {
    std::erase_if(units, [&](const auto& other) {
        if (other.get() == &unit) other->setSequence(nullptr);
        return !other || other.get() == &unit;
    });
}

// ---- choosing

CitySequenceOwner::CitySequenceOwner(City& city, CitySequenceTarget* target)
    : _city(city), _building(dynamic_cast<BuildingUnit*>(target)), _target(target) {}

CitySequenceOwner::~CitySequenceOwner() {
    for (const auto& instance : _instances)
        for (const auto& unit : instance->units)
            if (unit) unit->setSequence(nullptr);
}

bool CitySequenceOwner::isFree(std::string_view what, const DynamicUnit* unit) const {
    if (!unit || !unit->sequence()) return true;
    Log::Error("Attempting to play sequence " + std::string(what) + " on villager that is already playing " +
               unit->sequence()->def->name);
    return false;
}

bool CitySequenceOwner::playSequence(std::string_view category, DynamicUnit* unit) {
    if (!isFree(category, unit)) return false;
    for (const bool avoidLast : {true, false}) {
        RandomChoice<DefPtr> choice(nullptr);
        for (const auto& def : CitySequences::all())
            if (_checkSequenceConditions(*def, category, unit, avoidLast)) choice.offer(def, def->chance);
        if (!choice.isMade()) continue;
        start(choice.chosen(), unit);
        return true;
    }
    return false;
}

bool CitySequenceOwner::playNamedSequence(std::string_view name, DynamicUnit* unit) {
    if (!isFree(name, unit)) return false;
    const auto def =
        std::ranges::find(CitySequences::all(), name, [](const auto& d) { return std::string_view(d->name); });
    if (def == CitySequences::all().end() || !_checkSequenceConditions(**def, {}, unit, false)) return false;
    start(*def, unit);
    return true;
}

bool CitySequenceOwner::fitsBuilding(const CitySequenceDef& def) const {
    if (def.building.empty()) return true;
    return _building ? def.building == "any" || def.building == _building->unitDef->type : def.building == "none";
}

bool CitySequenceOwner::_checkSequenceConditions(const CitySequenceDef& def, std::string_view category,
                                                 DynamicUnit* unit, bool avoidLast) const {
    if (!category.empty() && category != def.category) return false;
    if (!fitsBuilding(def)) return false;
    if (def.maxPlaying > 0 && _getInstanceCount(def) >= def.maxPlaying) return false;
    if ((unit != nullptr) != (def.requiredUnits > 0)) return false;
    if (avoidLast && def.has(CitySequenceDef::AvoidRepeat) && _lastPlayedSequence.get() == &def) return false;
    for (const auto& condition : def.conditions)
        if (!condition.check(*this, unit)) return false;
    if (def.requiredUnits > 1 && int(stealable(unit).size()) < def.requiredUnits - 1) return false;
    return std::ranges::all_of(def.actions, [&](const auto& action) { return action->canStartSequence(*this, def); });
}

int CitySequenceOwner::_getInstanceCount(const CitySequenceDef& def) const {
    return int(std::ranges::count_if(_instances, [&](const auto& instance) { return instance->def.get() == &def; }));
}

std::vector<VillagerUnit*> CitySequenceOwner::stealable(const DynamicUnit* primary) const {
    std::vector<VillagerUnit*> found;
    const auto* villager = dynamic_cast<const VillagerUnit*>(primary);
    if (!villager) return found;
    for (const auto& candidate : _target ? _target->getVillagers() : _city.villagers)
        if (candidate && _canStealVillagerForSequence(*villager, *candidate)) found.push_back(candidate);
    return found;
}

bool CitySequenceOwner::_canStealVillagerForSequence(const VillagerUnit& primary, const VillagerUnit& candidate) {
    if (&candidate == &primary || !candidate.villager || !primary.villager) return false;
    const CitySequenceInstance* playing = candidate.sequence();
    return candidate.villager->unit == primary.villager->unit && playing &&
           !playing->def->has(CitySequenceDef::Uninterruptible) && playing->def->has(CitySequenceDef::CanSteal) &&
           distance(candidate.localPosition, primary.localPosition) < 3;
}

// ---- playing

void CitySequenceOwner::start(const DefPtr& def, DynamicUnit* unit) {
    if (_freelist.empty()) {
        _freelist.push_back(std::make_unique<CitySequenceInstance>());
        _freelist.back()->owner = this;
    }
    _instances.push_back(std::move(_freelist.back()));
    _freelist.pop_back();
    CitySequenceInstance& instance = *_instances.back();
    instance.def = def;
    instance.currentAction = -1;
    instance.currentDurationLeft = 0;
    instance.requestStop = false;
    if (def->requiredUnits > 0) {
        instance.bind(*unit);
        for (int i = 1; i < def->requiredUnits; ++i) {
            RandomChoice<VillagerUnit*> choice(nullptr);
            for (VillagerUnit* candidate : stealable(unit)) choice.offer(candidate, 1);
            VillagerUnit* chosen = choice.chosen();
            if (!chosen) break;
            chosen->sequence()->owner->stopSequence(chosen->sequence(), false);
            instance.bind(*chosen);
        }
    }
    for (const auto& action : def->actions) action->startSequence(*this, instance);
    _lastPlayedSequence = def;
}

void CitySequenceOwner::update(float timeDelta) {
    for (_updating = 0; _updating < _instances.size(); ++_updating) {
        CitySequenceInstance* instance = _instances[_updating].get();
        if (step(*instance, timeDelta)) continue;
        // It may have been stopped by one of its own actions.
        if (_updating < _instances.size() && _instances[_updating].get() == instance) {
            _finishSequence(*instance);
            release(_updating);
        }
    }
}

bool CitySequenceOwner::step(CitySequenceInstance& instance, float timeDelta) {
    const auto isPlaying = [&] { return _updating < _instances.size() && _instances[_updating].get() == &instance; };
    for (;;) {
        if (instance.currentAction >= 0 &&
            !instance.def->actions[std::size_t(instance.currentAction)]->update(*this, instance, timeDelta))
            return true;
        if (!isPlaying()) return true;
        if (!advance(instance)) return false;
        const auto action = instance.def->actions[std::size_t(instance.currentAction)];
        action->trigger(*this, instance);
        if (!isPlaying()) return true;
        if (instance.def->requiredUnits >= 1 && instance.units.empty() && stopSequence(&instance, false)) return true;
        instance.currentDurationLeft = Chance::shared().real(action->durationMin, action->durationMax);
    }
}

// To the next action whose conditions hold.
bool CitySequenceOwner::advance(CitySequenceInstance& instance) {
    const auto& actions = instance.def->actions;
    while (++instance.currentAction < int(actions.size())) {
        const auto& conditions = actions[std::size_t(instance.currentAction)]->conditions;
        if (std::ranges::all_of(conditions, [&](const auto& c) { return c.check(*this, instance.unit(0)); }))
            return true;
    }
    return false;
}

bool CitySequenceOwner::stopSequence(CitySequenceInstance* instance, bool forceStop) {
    if (!forceStop && instance->def->has(CitySequenceDef::Uninterruptible)) {
        if (!std::exchange(instance->requestStop, true))
            Log::Info("Attempted to stop uninterruptable sequence " + instance->ToString());
        return false;
    }
    const auto place = std::ranges::find(_instances, instance, &std::unique_ptr<CitySequenceInstance>::get);
    if (place == _instances.end()) return false;
    _finishSequence(*instance);
    release(std::size_t(place - _instances.begin()));
    return true;
}

void CitySequenceOwner::release(std::size_t index) {
    _freelist.push_back(std::move(_instances[index]));
    _instances.erase(_instances.begin() + std::ptrdiff_t(index));
    if (index <= _updating) --_updating; // the pass over them goes on with the next one
}

void CitySequenceOwner::stopAllSequences(std::string_view category, bool forceStop) {
    for (std::size_t i = _instances.size(); i-- > 0;) {
        if (i >= _instances.size()) continue; // others went with it
        const CitySequenceDef& def = *_instances[i]->def;
        if ((category.empty() || def.category == category) && (forceStop || !def.has(CitySequenceDef::Uninterruptible)))
            stopSequence(_instances[i].get(), forceStop);
    }
}

void CitySequenceOwner::_finishSequence(CitySequenceInstance& instance) {
    for (const auto& unit : instance.units) {
        if (!unit) continue;
        unit->setSequence(nullptr);
        if (!instance.def->has(CitySequenceDef::HoldPose)) {
            unit->cancelActions(true);
            if (unit->isVillager()) unit->setProp({});
        }
        if (unit->getAnimInstance()) unit->getAnimInstance()->clearDynamicEvents();
    }
    for (const auto& action : instance.def->actions) action->finishSequence(*this, instance);
    if (_building) _building->openRequestCount -= std::exchange(instance.openRequests, 0);
    instance.units.clear();
}

BuildingPoint* CitySequenceOwner::findPoint(std::string_view name, int index) const {
    return _target ? _target->getPoint(name, index) : nullptr;
}

} // namespace ZOL
