// The one scene that the program shows: its root objects, searches through all of it, copies, and the reload by which
// the game starts over.
#pragma once

#include "platform/engine/SceneObject.h"

#include <functional>
#include <string_view>
#include <vector>

namespace engine {
class Template;
}

namespace engine::Scene {

const std::vector<SceneObject*>& roots();

// The first active object of that name, letters exact. With "/" the first name lies anywhere, the rest are its direct
// children.
SceneObject* find(std::string_view name);
// The first active object with this tag.
SceneObject* findTagged(std::string_view tag);

// The first component of a type on an active object.
template<class T>
T* findComponent() {
    for (const SceneObject* root : roots()) {
        if (!root->isActive()) continue;
        if (T* found = root->getBelow<T>()) return found;
    }
    return nullptr;
}

// A copy of a template, of any object inside one or of a live object, with all that is below it. References inside the
// tree point into the copy; meshes, materials, clips and templates are shared. Its name gets "(Clone)" added.
// All its created callbacks have run when the call returns.
SceneObject* instantiate(const SceneObject* source);
SceneObject* instantiate(const SceneObject* source, const Vector3& position, const Quaternion& rotation,
                         SceneObject* parent = nullptr);                  // the pose in the world, the scale its own
SceneObject* instantiate(const SceneObject* source, SceneObject* parent); // keeps the local pose

// Puts a copy of a whole scene file into the scene: its root nodes become root objects, under their own names.
void add(const Template& file);
// Seconds of the game since the scene was built.
float age();

// What builds the scene: called by every load, once the old objects are gone.
void setBuilder(std::function<void()> builder);
// The game starts over: at the end of the frame all objects are destroyed, except those below a root that is kept, and
// the scene is built anew. This only asks for it; asking twice changes nothing.
void reload();
void reloadIfAsked(); // for App

// Destroys everything.
void clear();

} // namespace engine::Scene
