/*
 * Keeps the scene's roots and drives components through their callbacks. A change in the tree goes
 * through refresh(), which works out what is live, creates and enables components and queues them
 * for start() and the passes of a frame. Destruction has stages: doom() queues, flush() destroys,
 * which calls the last callbacks and buries the objects, and freeMemory() deletes them once no
 * guarded call is running. The lists hold raw pointers, so they stay valid only because memory is
 * freed in that one place, after the lists have been cleared of what is gone.
 */
#include "platform/engine/Life.h"

#include "platform/engine/Guard.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace engine {

// All components whose class has one of the callbacks of a frame.
struct Life::Pass {
    ComponentType::Callback callback;
    void (Component::*call)();
    std::vector<Component*> members{}; // in the order of their calls
    std::vector<Component*> added{};   // join at the next run

    static bool comesBefore(const Component* a, const Component* b) {
        return a->type_->order != b->type_->order ? a->type_->order < b->type_->order : a->number_ < b->number_;
    }

    // Sorts the newcomers and merges them into the members, which are sorted already: orders 1 and
    // 3 joined by a 2 become 1, 2, 3. What callbacks add during a run goes to `added`, so the loop
    // in run() never sees `members` change.
    void join() {
        std::sort(added.begin(), added.end(), comesBefore);
        const auto old = members.insert(members.end(), added.begin(), added.end());
        std::inplace_merge(members.begin(), old, members.end(), comesBefore);
        added.clear();
    }

    void run() {
        join();
        for (Component* component : members) {
            // Asked for each component right before its call, as an earlier one may have switched
            // it off. One with an onStarted() is passed over until start() has been through it.
            if (component->running_ && component->started_) guarded([&] { (component->*call)(); });
        }
    }

    void forgetDestroyed() {
        const auto isGone = [](const Component* component) { return component->isDestroyed(); };
        std::erase_if(members, isGone);
        std::erase_if(added, isGone);
    }
};

struct Life::State {
    // One of the two is set, the other is null.
    struct Doomed {
        SceneObject* object;
        Component* component;
    };

    std::vector<SceneObject*> roots;
    std::vector<Doomed> doomed;
    std::vector<Component*> waiting;  // for their start
    std::vector<Component*> switched; // by the calls of refresh that are running
    std::vector<SceneObject*> buriedObjects;
    std::vector<Component*> buriedComponents;
    std::uint32_t components = 0; // made so far
    Pass fixedStep{ComponentType::FixedStep, &Component::onFixedStep};
    Pass frame{ComponentType::Frame, &Component::onFrame};
    Pass lateFrame{ComponentType::LateFrame, &Component::onLateFrame};
    // Has no call of its own and is never run; triggerListeners() only uses its sorted list.
    Pass triggers{ComponentType::Trigger, nullptr};
    std::array<Pass*, 4> passes{&fixedStep, &frame, &lateFrame, &triggers};
};

Life::State& Life::state() {
    // Never deleted, so it can still be used by destructors that run at the program's exit.
    static auto& instance = *new State;
    return instance;
}

std::vector<SceneObject*>& Life::roots() { return state().roots; }

// --- Coming into being

SceneObject* Life::makeObject(std::string name) {
    auto* object = new SceneObject;
    object->name = std::move(name);
    return object;
}

Component* Life::makeComponent(const ComponentType& type, SceneObject& object) {
    Component* component = type.make();
    component->type_ = &type;
    component->object_ = &object;
    component->number_ = state().components++;
    // A type without that callback counts as started from the outset and never waits in start().
    component->started_ = !type.has(ComponentType::Started);
    object.components_.push_back(component);
    return component;
}

// Only enters the object in the lists. It must not be in another one at the time, and callbacks
// follow only with a refresh().
void Life::link(SceneObject& object, SceneObject* parent) {
    object.parent_ = parent;
    object.isRoot_ = !parent;
    (parent ? parent->children_ : roots()).push_back(&object);
    object.poseChanged();
}

void Life::unlink(SceneObject& object) {
    std::erase(object.parent_ ? object.parent_->children_ : roots(), &object);
    object.parent_ = nullptr;
    object.isRoot_ = false;
}

// --- Switches

void Life::updateSwitches(SceneObject& object, std::vector<Component*>& components) {
    // An object outside the scene has neither a parent nor isRoot_, so it isn't live however its
    // own switch stands. The parent's live_ has to be up to date, hence the parent is set before
    // its children are visited.
    const bool live = object.active_ && (object.parent_ ? object.parent_->live_ : object.isRoot_) && !object.dying_;
    // Children depend on this object only through live_, so if that stays the same, nothing below
    // needs a visit.
    if (live == object.live_) return;
    object.live_ = live;
    components.insert(components.end(), object.components_.begin(), object.components_.end());
    for (SceneObject* child : object.children_) updateSwitches(*child, components);
}

void Life::refresh(SceneObject& top) {
    std::vector<Component*>& components = state().switched;
    const size_t first = components.size();
    updateSwitches(top, components);
    // Callbacks may switch others meanwhile: those come behind, and are gone again when they return.
    for (size_t i = first, end = components.size(); i < end; i++) refresh(*components[i]);
    components.resize(first);
}

void Life::refresh(Component& component) {
    const SceneObject& object = *component.object_;
    // Happens once, when the object is first live, even if the component itself is disabled.
    if (object.live_ && !component.created_ && !component.isDestroyed()) {
        component.created_ = true;
        for (Pass* pass : state().passes) {
            if (component.type_->has(pass->callback)) pass->added.push_back(&component);
        }
        guarded([&] { component.onCreated(); });
    }
    // Worked out after onCreated(), which may have switched or destroyed things.
    const bool runs = object.live_ && component.enabled_ && component.created_ && !component.dying_;
    if (runs == component.running_) return;
    // Set before the callback, so that a refresh from within it finds nothing changed and doesn't
    // call it twice.
    component.running_ = runs;
    // Switched on, off and on again before start(), a component waits twice; start() skips the
    // second entry.
    if (runs && !component.started_) state().waiting.push_back(&component);
    guarded([&] { runs ? component.onEnabled() : component.onDisabled(); });
}

// --- Destruction

void Life::doom(SceneObject& object) {
    // The flag keeps an object from being queued twice.
    if (std::exchange(object.doomed_, true)) return;
    state().doomed.push_back({&object, nullptr});
}

void Life::doom(Component& component) {
    if (std::exchange(component.doomed_, true)) return;
    state().doomed.push_back({nullptr, &component});
}

// The object and what is below it, parents first, without those that are being destroyed already.
void Life::collectNew(SceneObject& object, std::vector<SceneObject*>& objects) {
    if (!std::exchange(object.dying_, true)) objects.push_back(&object);
    for (SceneObject* child : object.children_) collectNew(*child, objects);
}

void Life::destroy(SceneObject& top) {
    if (top.dying_) return;
    std::vector<SceneObject*> objects;
    size_t done = 0;
    // With three objects the first round handles 0 to 2 and the second finds nothing new and ends.
    // If a callback has added a child, there are four, and another round handles the last.
    while (collectNew(top, objects), done < objects.size()) { // again, as callbacks may have added more
        // All of them are marked as dying by now, so this disables their running components before
        // onDestroyed() is called.
        refresh(top);
        const std::vector<SceneObject*> found(objects.begin() + std::ptrdiff_t(done), objects.end());
        for (const SceneObject* object : found) {
            // A copy, because callbacks may add or remove components. Those never created hear
            // nothing of their end.
            for (Component* component : std::vector(object->components_)) {
                if (component->created_ && !component->dying_) {
                    component->dying_ = true;
                    guarded([&] { component->onDestroyed(); });
                }
            }
        }
        done = objects.size();
    }

    // Needs the parent, so it comes before the loop that clears the links. Only the top has to
    // leave a list outside this tree.
    unlink(top);
    for (SceneObject* object : objects) {
        for (Component* component : object->components_) {
            component->markGone();
            state().buriedComponents.push_back(component);
        }
        object->markGone();
        object->components_.clear();
        object->children_.clear();
        object->parent_ = nullptr;
        state().buriedObjects.push_back(object);
    }
}

void Life::destroy(Component& component) {
    if (std::exchange(component.dying_, true)) return;
    refresh(component);
    if (component.created_) guarded([&] { component.onDestroyed(); });
    // The object's destruction has buried it then, and a second entry would delete it twice.
    if (component.isDestroyed()) return; // with its object, meanwhile
    std::erase(component.object_->components_, &component);
    component.markGone();
    state().buriedComponents.push_back(&component);
}

void Life::flush() {
    auto& doomed = state().doomed;
    // An index and a copy of the entry, as the vector may move when callbacks add to it. Entries
    // destroyed in the meantime still have their memory and are passed over by destroy().
    for (size_t i = 0; i < doomed.size(); i++) { // destroyed callbacks may add to it
        const auto [object, component] = doomed[i];
        object ? destroy(*object) : destroy(*component);
    }
    doomed.clear();
    // Within a guarded call, what is buried stays until a later flush.
    if (!isGuarding()) freeMemory();
}

void Life::freeMemory() {
    if (state().buriedComponents.empty() && state().buriedObjects.empty()) return;
    // Before the deletion below, since isDestroyed() reads the components and the lists must not
    // keep pointers to freed ones.
    for (Pass* pass : state().passes) pass->forgetDestroyed();
    std::erase_if(state().waiting, [](const Component* component) { return component->isDestroyed(); });

    // Destructors may destroy more, which then waits for the next flush.
    const auto components = std::exchange(state().buriedComponents, {});
    const auto objects = std::exchange(state().buriedObjects, {});
    for (Component* component : components) {
        if (component->isReferred()) component->leaveStandIn(component->type_->standIn());
        delete component;
    }
    for (SceneObject* object : objects) {
        object->leaveStandIn(standIn());
        delete object;
    }
}

// One shared object, marked as gone from the start and never freed.
SceneObject* Life::standIn() {
    static SceneObject& instance = []() -> SceneObject& {
        auto* object = new SceneObject;
        object->markGone();
        return *object;
    }();
    return &instance;
}

// --- The steps of a frame

void Life::start() {
    // Goes on until nobody waits: what an onStarted() switches on is started in this same call, in
    // a batch of its own. Order holds only within a batch.
    while (!state().waiting.empty()) {
        auto ready = std::exchange(state().waiting, {});
        std::sort(ready.begin(), ready.end(), Pass::comesBefore);
        for (Component* component : ready) {
            if (!component->running_ || component->started_) continue; // waits again once it is switched on
            // Set before the call, so an onStarted() that throws isn't called again.
            component->started_ = true;
            guarded([&] { component->onStarted(); });
        }
    }
}

void Life::fixedStep() { state().fixedStep.run(); }
void Life::frame() { state().frame.run(); }
void Life::lateFrame() { state().lateFrame.run(); }

// Joins here, as no run does it for this pass. The result is a copy, so later changes to the
// members don't disturb a caller's loop over it.
std::vector<Component*> Life::triggerListeners() {
    state().triggers.join();
    std::vector<Component*> listeners;
    std::ranges::copy_if(state().triggers.members, std::back_inserter(listeners), &Component::isRunning);
    return listeners;
}

// For callbacks without a pass: walks the tree from the roots, so the types' order doesn't count.
// Components are collected first and asked again before each call, as an earlier one may have
// stopped them.
void Life::tell(ComponentType::Callback callback, QuenCore::FunctionRef<void(Component&)> call) {
    std::vector<Component*> all;
    for (const SceneObject* root : roots()) root->collect(all, Inactive::Skip);
    for (Component* component : all) {
        if (component->running_ && component->type_->has(callback)) guarded([&] { call(*component); });
    }
}

void Life::pause(bool paused) {
    tell(ComponentType::Pause, [&](Component& component) { component.onPause(paused); });
}

void Life::focus(bool focused) {
    tell(ComponentType::Focus, [&](Component& component) { component.onFocus(focused); });
}

// Only tells them; nothing is destroyed here.
void Life::quit() {
    tell(ComponentType::Quit, [](Component& component) { component.onQuit(); });
}

} // namespace engine
