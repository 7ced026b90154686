#include "client/Globals.h"

#include "core/Errors.h"
#include "core/Log.h"

namespace ClientCore {

Globals* Globals::_instance = nullptr;

void Globals::onCreated() {
    _singletonsNode = engine::SceneObject::create("singletons", object());
    _singletonMap.clear();
    _instance = this;
    QuenCore::Log::Info("--> Globals static created");
}

void Globals::onDestroyed() {
    _singletonMap.clear();
    _singletonsNode = nullptr;
    if (_instance == this) _instance = nullptr;
    QuenCore::Log::Info("--> Globals static destroyed");
}

engine::Component* Globals::create(const engine::ComponentType& type) {
    engine::Component* singleton = _singletonsNode->add(type);
    QuenCore::Log::Info("-- creating singleton: " + type.name);
    addSingleton(singleton);
    return singleton;
}

void Globals::addSingleton(engine::Component* singleton) {
    QuenCore::Log::Info("--- adding singleton: " + singleton->type().name);
    if (!_singletonMap.emplace(&singleton->type(), singleton).second)
        throw QuenCore::ArgumentError("there is a " + singleton->type().name + " already");
}

engine::Component* Globals::get(const engine::ComponentType& type) const {
    const auto found = _singletonMap.find(&type);
    if (found != _singletonMap.end()) return found->second;
    QuenCore::Log::Error("-- NULL SINGLETON: " + type.name);
    return nullptr;
}

Globals* Globals::makeEditorGlobal() { return engine::SceneObject::create("EditorGlobals")->add<Globals>(); }

} // namespace ClientCore
