/*
 * Turns decoded data into definitions of a model's clips and shares them by name, with a count of
 * their users. loadDef takes the model's own file first and then adds the common table's entries
 * to the same clips, so the table has to be there before a model is first loaded: a definition
 * already in the map isn't built again. Events are sorted after they are read, which the players
 * of clips rely on. Each loadDef that gives a definition needs one unloadDef, and the last of
 * these takes it out of the map.
 */
#include "render/model/AnimDefs.h"

#include "client/Util.h"
#include "content/ResourceManager.h"
#include "core/ASArray.h"
#include "core/Log.h"
#include "render/CachedFile.h"
#include "render/fx/ParticleManager.h"

#include <algorithm>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

namespace {

Vector3 vectorIn(const ASObject& o, std::string_view key) { return Util::toVector3(o.getArray(key)); }

} // namespace

// ---- one clip

AnimDef::AnimDef(const ASObject& def) {
    if (const ASArray* given = def.getArray("events")) {
        // None leaves the type to the event's own data. Entries that aren't objects are dropped.
        for (const Value& event : *given)
            if (AnimEventRef read = AnimEvent::parseObj(event, AnimEventType::None)) events.push_back(read);
        sortEvents();
    }
    if (const ASArray* locators = def.getArray("loc")) {
        for (const Value& given : *locators) {
            if (!given.isObject()) continue;
            const ASObject& locator = *given.object();
            _staticLocators.put(locator.get("n").ToString(),
                                {vectorIn(locator, "p"), Util::toQuaternion(locator.getArray("r"))});
        }
    }
    if (def.hasOwnProperty("rMove")) readRootMotion(def);
}

// Reached only if the clip has "rMove". Whether there is a stretch depends on "rStart" alone:
// without it the other values of the stretch aren't read, and moveCompleteTime stays at -1.
void AnimDef::readRootMotion(const ASObject& def) {
    totalMove = vectorIn(def, "rMove");
    if (const ASArray* turn = def.getArray("rRot")) totalRotation = Util::toQuaternion(turn);
    if (!def.hasOwnProperty("rStart")) return;
    doesScale = true;
    scaleStartTime = def.getFloat("rStart", 0);
    scaleStartPos = vectorIn(def, "rStartP");
    scaleEndTime = def.getFloat("rEnd", 0);
    scaleEndPos = vectorIn(def, "rEndP");
    moveCompleteTime = def.getFloat("rComplete", -1);
}

bool AnimDef::tryGetStaticLocator(std::string_view locName, Vector3& position, Quaternion& rotation) const {
    const Locator* found = _staticLocators.find(locName);
    std::tie(position, rotation) =
        found ? std::tuple(found->position, found->rotation) : std::tuple(Vector3(), Quaternion{0, 0, 0, 0});
    return found;
}

// Stable, so events of the same time keep the order in which they were added. AnimInstance stops
// at the first event beyond its window and would miss earlier ones behind it in an unsorted list.
void AnimDef::sortEvents() { std::ranges::stable_sort(events, {}, &AnimEvent::time); }

std::string AnimDef::ToString() const { return "Anim with " + std::to_string(events.size()) + " events"; }

// ---- one model

ModelAnimDef::ModelAnimDef(std::string name, const ASObject* def) : defName(std::move(name)) {
    if (!def) return;
    rootBonePath = def->get("root").ToString();
    const ASObject* clips = def->getObject("anims");
    if (!clips) return;
    // A clip whose entry is no object still gets an empty definition, so that getAnimDef finds
    // something for it.
    for (const auto& [clip, anim] : *clips)
        anims.put(std::string(clip),
                  anim.isObject() ? std::make_shared<AnimDef>(*anim.object()) : std::make_shared<AnimDef>());
}

void ModelAnimDef::addEvents(const ASObject& clips) {
    for (const auto& [clip, given] : clips) {
        if (!given.isObject()) continue;
        AnimDefPtr anim = anims[clip];
        // The table may name clips that the model's own file lacks.
        if (!anim) anim = anims.put(std::string(clip), std::make_shared<AnimDef>());
        if (const ASArray* sounds = given.object()->getArray("sound")) {
            for (const Value& sound : *sounds)
                if (AnimEventRef event = AnimEvent::parseObj(sound, AnimEventType::sound))
                    anim->events.push_back(event);
        }
        if (const ASArray* effects = given.object()->getArray("effect")) {
            for (const Value& effect : *effects) addEffect(*anim, effect);
        }
        anim->sortEvents();
    }
}

// Effects may end at a moment of their clip, and whenever the clip named as their group is replaced.
void ModelAnimDef::addEffect(AnimDef& anim, const Value& def) {
    const AnimEventRef start = AnimEvent::parseObj(def, AnimEventType::effect);
    if (!start) return;
    anim.events.push_back(start);

    const float stopTime = def.object()->getFloat("stoptime", 0);
    const Value& group = def.object()->get("group");
    if (stopTime == 0 && !group.isText()) return;
    // The stop is a copy with its own time and with StopEffect as its sole flag, so a PlayOnce of
    // the start doesn't keep it out of later rounds. An effect with time 0.2 and stoptime 1.5
    // gives a start at 0.2 and a stop at 1.5.
    const auto stop = std::make_shared<AnimEvent>(*start);
    stop->time = stopTime;
    stop->flags = AnimEvent::StopEffect;
    if (stopTime != 0) anim.events.push_back(stop);
    if (!group.isText() || stop->defStr.empty()) return;
    const std::string name(group.text());
    std::vector<AnimEventRef>* stops = fxGroupStopEvents.find(name);
    if (!stops) stops = &fxGroupStopEvents.put(name, {});
    // One stop for each effect is enough, however many entries of the group start it.
    if (std::ranges::find(*stops, stop->defStr, &AnimEvent::defStr) == stops->end()) stops->push_back(stop);
}

// Stop events are of the effect type too, so an effect with a stop time is loaded twice here.
// unloadResources walks the same lists, and the calls match in number as long as no events are
// added in between.
void ModelAnimDef::preloadResources() const {
    for (const auto& [clip, anim] : anims)
        for (const AnimEventRef& event : anim->events)
            if (event->type == AnimEventType::effect)
                ParticleManager::instance()->poolResource(ResourceManager::instance()->loadResource(event->defStr));
}

void ModelAnimDef::unloadResources() const {
    ResourceManager* resources = ResourceManager::instance();
    if (!resources) return; // the game ends, and has let go of everything
    for (const auto& [clip, anim] : anims)
        for (const AnimEventRef& event : anim->events)
            if (event->type == AnimEventType::effect) resources->unloadResource(event->defStr);
}

// ---- the common table

void AnimationManager::init(const ASObject& defs) {
    const Value& given = defs.get("events");
    events = given.isObject() ? Value(given).object() : nullptr;
}

ObjectRef AnimationManager::getEventDefs(std::string_view model) const {
    // Both cases yield one temporary Value, which the reference keeps alive until the function
    // returns.
    const Value& found = events ? events->get(model) : Value();
    return found.isObject() ? Value(found).object() : nullptr;
}

// ---- all models

namespace {

std::string fileOf(const std::string& model) { return "anims/" + model + ".jsn"; }

} // namespace

std::optional<std::string> AnimDefs::getAnimFileData(const std::string& name) { return cachedText(fileOf(name)); }

ModelAnimDefPtr AnimDefs::loadDef(const std::string& name, bool allowEmpty) {
    if (name.empty()) return nullptr;
    if (const ModelAnimDefPtr* known = _defs.find(name)) {
        (*known)->refCount++;
        return *known;
    }
    const ObjectRef file = cachedObject(fileOf(name));
    const AnimationManager* table = AnimationManager::instance();
    const ObjectRef events = table ? table->getEventDefs(name) : nullptr;
    if (!file && !events) {
        // Nothing is put into the map here, so a later call looks for the model's data again.
        if (!allowEmpty) return nullptr;
        Log::InfoFormat("Creating empty AnimDef for {0}", name);
    }
    const auto def = std::make_shared<ModelAnimDef>(name, file.get());
    def->refCount = 1;
    if (events) def->addEvents(*events);
    return _defs.put(name, def);
}

void AnimDefs::unloadDef(const ModelAnimDefPtr& def) {
    if (!def) return;
    // After unloadAll another one may go by this name.
    if (_defs[def->defName] == def) return unloadDef(def->defName);
    Log::Error("Attempted to unload anim def " + def->defName + " that isn't loaded");
}

void AnimDefs::unloadDef(const std::string& name) {
    // This copy keeps the definition alive over the deletion, since `name` may be its own defName.
    const ModelAnimDefPtr def = _defs[name];
    if (!def) return Log::Error("Attempted to unload anim def " + name + " that isn't loaded");
    if (--def->refCount < 1) _defs.delete_(name);
}

void AnimDefs::unloadAll() {
    for (const auto& [name, def] : _defs) def->refCount = 0;
    _defs.clear();
}

} // namespace ZOL
