// The host of all managers. It carries them on one object of the scene and knows each by its exact class. When the
// scene is loaded anew, host and managers go, and the game's start makes new ones.
#pragma once

#include "platform/engine/SceneObject.h"

#include <unordered_map>

namespace ClientCore {

class Globals : public engine::Component {
public:
    static Globals* instance() { return _instance; }

    // Makes a manager. Its Init runs later, before the first frame, when all of them exist.
    template<class T>
    T* createSingleton() {
        return static_cast<T*>(create(engine::ComponentType::of<T>()));
    }
    // Registers one that exists already. A second one of a class is an ArgumentError.
    void addSingleton(engine::Component* singleton);
    // Null, with an error in the log, when there is none.
    template<class T>
    T* getSingleton() const {
        return static_cast<T*>(get(engine::ComponentType::of<T>()));
    }

    // A host for tools that don't run the game.
    static Globals* makeEditorGlobal();

    void onCreated() override;
    void onDestroyed() override;

private:
    engine::Component* create(const engine::ComponentType& type);
    engine::Component* get(const engine::ComponentType& type) const;

    static Globals* _instance;
    engine::Ref<engine::SceneObject> _singletonsNode;
    std::unordered_map<const engine::ComponentType*, engine::Component*> _singletonMap;
};

} // namespace ClientCore
