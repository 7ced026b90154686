// The life of objects and components, for the layer itself: who is in the scene, which callbacks run when, and when the
// memory of what was destroyed is free again.
//
// A component is constructed, then created (its object is in the scene and active for the first time), then enabled and
// disabled any number of times, started once before its first frame, and destroyed. Callbacks may do anything to the
// tree: each walk here collects first what it visits and asks again at each step whether it still holds. Memory stays
// until a flush that no callback is waiting for.
#pragma once

#include "core/FunctionRef.h"
#include "platform/engine/SceneObject.h"

#include <string>
#include <vector>

namespace engine {

class Life {
public:
    // An object with its components that nobody is told of: not in the scene yet, or part of a template.
    static SceneObject* makeObject(std::string name);
    static Component* makeComponent(const ComponentType& type, SceneObject& object);

    static void link(SceneObject& object, SceneObject* parent); // none: the scene's root
    static void unlink(SceneObject& object);
    static std::vector<SceneObject*>& roots();

    // After a switch, a parent or a place has changed: who is active now, and the callbacks that follow from it.
    static void refresh(SceneObject& top);
    static void refresh(Component& component);

    static void doom(SceneObject& object);
    static void doom(Component& component);
    static void destroy(SceneObject& top);
    static void destroy(Component& component);
    // Destroys what is doomed; frees memory when no callback is on the stack.
    static void flush();

    // The steps of a frame. Components run by their types' order, then by creation; one that is added joins the next.
    static void start();
    static void fixedStep();
    static void frame();
    static void lateFrame();

    // Running components that want to hear of triggers.
    static std::vector<Component*> triggerListeners();

    static void pause(bool paused);
    static void focus(bool focused);
    static void quit();

    static SceneObject* standIn();

private:
    struct Pass;
    struct State;
    static State& state();
    static void updateSwitches(SceneObject& object, std::vector<Component*>& components);
    static void collectNew(SceneObject& top, std::vector<SceneObject*>& objects);
    static void tell(ComponentType::Callback callback, QuenCore::FunctionRef<void(Component&)> call);
    static void freeMemory();
};

} // namespace engine
