/*
 * Searches, copies and rebuilds the tree of objects under the roots that Life keeps. The searches
 * by name and tag go depth first from root to root and skip whatever is switched off. Copies are
 * built by TreeCopy apart from the scene, then linked, and refreshed last, so that callbacks meet
 * a finished tree. A reload is only noted when asked for; reloadIfAsked() later destroys the roots
 * that are not kept, restarts the age and runs the builder.
 */
#include "platform/engine/Scene.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Guard.h"
#include "platform/engine/Life.h"
#include "platform/engine/resources/Template.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace engine {

// Copies a tree in two steps: first all objects and components, then their fields, whose references may point to any of
// them.
class TreeCopy {
public:
    explicit TreeCopy(const SceneObject& source) : root_(copyObject(source, nullptr)) {
        for (const auto& [from, to] : components_) {
            Fields::copy(*from, *to, [this](Referable* target) {
                const auto found = copies_.find(target);
                // What is not in the tree, such as a shared asset or an object elsewhere, is not
                // in the map and stays as it is.
                return found == copies_.end() ? target : found->second;
            });
        }
    }

    SceneObject* root() const { return root_; }

private:
    SceneObject* copyObject(const SceneObject& from, SceneObject* parent) {
        SceneObject* to = Life::makeObject(from.name);
        // The top copy stays unlinked, as a link to no parent would make it a root of the scene at
        // once. The callers place it when its fields are filled.
        if (parent) Life::link(*to, parent);
        copies_[&from] = to;
        to->tag = from.tag;
        to->layer = from.layer;
        to->isStatic = from.isStatic;
        to->hideFlags = from.hideFlags;
        to->active_ = from.active_;
        to->setLocalPose(from.localPosition_, from.localRotation_);
        to->setLocalScale(from.localScale_);
        for (Component* component : from.components_) {
            Component* copy = Life::makeComponent(component->type(), *to);
            copy->enabled_ = component->enabled_;
            copies_[component] = copy;
            components_.emplace_back(component, copy);
        }
        for (const SceneObject* child : from.children_) copyObject(*child, to);
        return to;
    }

    std::unordered_map<const Referable*, Referable*> copies_;
    std::vector<std::pair<Component*, Component*>> components_;
    // Declared last on purpose: its initializer runs copyObject(), which fills the two members
    // above, and members are constructed in the order of their declaration.
    SceneObject* root_;
};

namespace Scene {

namespace {

std::function<void()> builder;
bool reloadAsked = false;
float builtAt = 0;

SceneObject* findBelow(const SceneObject& top, std::string_view first, std::string_view rest) {
    if (!top.isActive()) return nullptr;
    if (top.name == first) {
        // With nothing left of the path this is top itself. Otherwise the check below also covers
        // switches between top and what was found. If either fails, the search goes on to other
        // objects of the same name.
        SceneObject* found = top.find(rest);
        if (found && found->isActiveInScene()) return found;
    }
    for (const SceneObject* child : top.children()) {
        if (SceneObject* found = findBelow(*child, first, rest)) return found;
    }
    return nullptr;
}

SceneObject* findTaggedBelow(const SceneObject& top, std::string_view tag) {
    if (!top.isActive()) return nullptr;
    if (top.tag == tag) return const_cast<SceneObject*>(&top);
    for (const SceneObject* child : top.children()) {
        if (SceneObject* found = findTaggedBelow(*child, tag)) return found;
    }
    return nullptr;
}

void destroyAll(QuenCore::FunctionRef<bool(const SceneObject& root)> isMeant) {
    // Again, as destroyed callbacks may leave new objects behind; but not for ever.
    for (int round = 0; round < 10; round++) {
        bool found = false;
        // Goes through a copy of the list, since destroying a root changes the list itself. A
        // callback may also have destroyed a root further on in the copy, hence the test.
        for (SceneObject* root : std::vector(roots())) {
            if (root->isDestroyed() || !isMeant(*root)) continue;
            root->destroyNow();
            found = true;
        }
        if (!found) break;
    }
    Life::flush();
}

// Holds references, so it may not outlive the call whose arguments it points to.
struct Pose {
    const Vector3& position;
    const Quaternion& rotation;
};

SceneObject* copy(const SceneObject* source, SceneObject* parent, const Pose* pose = nullptr) {
    if (!source || source->isDestroyed()) return nullptr;
    SceneObject* root = TreeCopy(*source).root();
    root->name += "(Clone)";
    Life::link(*root, parent && !parent->isDestroyed() ? parent : nullptr);
    // Comes after the link, because setPose() works out the local pose from the parent, and before
    // the refresh, so that callbacks see the final place.
    if (pose) root->setPose(pose->position, pose->rotation);
    Life::refresh(*root);
    return root;
}

} // namespace

const std::vector<SceneObject*>& roots() { return Life::roots(); }

SceneObject* find(std::string_view name) {
    // "Door/Handle" gives end 4 and the rest "Handle". For "Door" there is no slash, so end
    // becomes the size, 4, and the rest is empty; "Door/" comes to the same.
    const size_t end = std::min(name.find('/'), name.size());
    const std::string_view rest = name.substr(std::min(end + 1, name.size()));
    for (const SceneObject* root : roots()) {
        if (SceneObject* found = findBelow(*root, name.substr(0, end), rest)) return found;
    }
    return nullptr;
}

SceneObject* findTagged(std::string_view tag) {
    for (const SceneObject* root : roots()) {
        if (SceneObject* found = findTaggedBelow(*root, tag)) return found;
    }
    return nullptr;
}

SceneObject* instantiate(const SceneObject* source) { return copy(source, nullptr); }

SceneObject* instantiate(const SceneObject* source, SceneObject* parent) { return copy(source, parent); }

SceneObject* instantiate(const SceneObject* source, const Vector3& position, const Quaternion& rotation,
                         SceneObject* parent) {
    const Pose pose{position, rotation};
    return copy(source, parent, &pose);
}

void add(const Template& file) {
    SceneObject* top = TreeCopy(*file.root()).root();
    std::vector<SceneObject*> added{top};
    if (file.nodeName) {
        top->name = *file.nodeName;
    } else { // one more object holds them together
        added = top->children();
        for (SceneObject* object : added) Life::unlink(*object);
        // Only after the children are unlinked, or they would be destroyed along with it.
        top->destroyNow();
    }
    for (SceneObject* object : added) Life::link(*object, nullptr);
    // A loop of its own, so that whatever the first refresh sets off finds all the new roots in
    // the scene already.
    for (SceneObject* object : added) Life::refresh(*object);
}

// Until the first reload builtAt is 0 and this is the whole game time.
float age() { return Clock::gameTime() - builtAt; }

void setBuilder(std::function<void()> build) { builder = std::move(build); }

void reload() { reloadAsked = true; }

void reloadIfAsked() {
    // The request is cleared before the work, so a reload() called by a destroyed callback or by
    // the builder holds for the next time instead of being lost.
    if (!std::exchange(reloadAsked, false)) return;
    destroyAll([](const SceneObject& root) { return !root.isKeptThroughLoads(); });
    // Set ahead of the builder, which may itself ask for age().
    builtAt = Clock::gameTime();
    if (builder) guarded(builder);
}

void clear() {
    destroyAll([](const SceneObject&) { return true; });
}

} // namespace Scene
} // namespace engine
