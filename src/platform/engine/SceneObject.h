// An object of the scene, or of a template: a name, a place in the tree, a pose and components.
//     auto* grid = SceneObject::create("Grid");
//     grid->add<MeshRenderer>()->setMaterial(material);
//     grid->setParent(city->object(), Keep::LocalPose);
// Every change counts at once: the next read, search or ray cast sees it.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/engine/Ref.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class Keep { WorldPose, LocalPose };

// What is switched off between the start of a search and what it finds; the start itself always counts.
enum class Inactive { Skip, Include };

class SceneObject final : public Referable {
public:
    // At the scene's root, or below the parent: there with the pose of its own that a new object has, none.
    static SceneObject* create(std::string name, SceneObject* parent = nullptr);

    std::string name;
    std::string tag;
    int layer = 0;         // 0 to 31, for drawing and for physics: see Layers.h
    bool isStatic = false; // this and the next are kept, without effect
    int hideFlags = 0;

    // Carried out at the end of the frame's updates, with all that is below it then; or at once.
    void destroy();
    void destroyNow();

    // Its own switch, and whether all above it are on too. Nothing runs, is drawn or hit below one that is off.
    bool isActive() const { return active_; }
    bool isActiveInScene() const { return live_; }
    void setActive(bool active);

    // --- Tree. None as parent is the scene's root. New children go to the end.
    SceneObject* parent() const { return parent_; }
    void setParent(SceneObject* parent, Keep keep = Keep::WorldPose);
    const std::vector<SceneObject*>& children() const { return children_; } // copy it where the loop may change it
    int childCount() const { return int(children_.size()); }
    SceneObject* child(int index) const;         // none outside
    bool isWithin(const SceneObject* top) const; // that object itself or anywhere below it
    SceneObject* root();

    // A root object can outlive the loading of scenes, with all that is below it.
    void keepThroughLoads() { isKept_ = true; }
    bool isKeptThroughLoads() const { return isKept_; }

    // --- Pose
    const Vector3& localPosition() const { return localPosition_; }
    const Quaternion& localRotation() const { return localRotation_; }
    const Vector3& localScale() const { return localScale_; }
    void setLocalPosition(const Vector3& position);
    void setLocalRotation(const Quaternion& rotation);
    void setLocalScale(const Vector3& scale);
    void setLocalPose(const Vector3& position, const Quaternion& rotation);

    Vector3 position() const { return toWorld().position(); }
    const Quaternion& rotation() const;
    Vector3 scale() const; // as far as turned and stretched parents let one tell
    void setPosition(const Vector3& position);
    void setRotation(const Quaternion& rotation);
    void setPose(const Vector3& position, const Quaternion& rotation);

    Vector3 right() const { return rotation() * Vector3::right; }
    Vector3 up() const { return rotation() * Vector3::up; }
    Vector3 forward() const { return rotation() * Vector3::forward; }

    const Matrix& toWorld() const;
    Matrix toLocal() const { return toWorld().inverse(); }

    // For physics: the components here hear of moves (Component::onMoved) from now on.
    void watchMoves() { isWatched_ = true; }

    void move(const Vector3& offset); // along its own axes
    void lookAt(const Vector3& point, const Vector3& up = Vector3::up);

    // --- Searching below this object by names joined with "/": the first child of each name. Empty: the object itself.
    SceneObject* find(std::string_view path) const;

    // --- Components, in order. T may be a base class.
    const std::vector<Component*>& components() const { return components_; }

    template<class T>
    T* add() {
        return static_cast<T*>(add(ComponentType::of<T>()));
    }
    Component* add(const ComponentType& type);

    // On the object itself, whatever is switched off.
    template<class T>
    T* get() const {
        for (Component* component : components_) {
            if (T* found = as<T>(component)) return found;
        }
        return nullptr;
    }
    // On the object or the nearest one above it.
    template<class T>
    T* getAbove() const {
        for (const SceneObject* object = this; object; object = object->parent_) {
            if (T* found = object->get<T>()) return found;
        }
        return nullptr;
    }
    // On the object or below it: itself first, then child by child with all below each.
    template<class T>
    T* getBelow(Inactive inactive = Inactive::Skip) const {
        if (T* found = get<T>()) return found;
        for (const SceneObject* child : children_) {
            if (inactive == Inactive::Skip && !child->active_) continue;
            if (T* found = child->getBelow<T>(inactive)) return found;
        }
        return nullptr;
    }
    template<class T>
    std::vector<T*> getAllBelow(Inactive inactive = Inactive::Skip) const {
        std::vector<T*> found;
        collect(found, inactive);
        return found;
    }

private:
    friend class Life;
    friend class TreeCopy;

    SceneObject() = default;
    ~SceneObject() override = default;

    template<class T>
    static T* as(Component* component) {
        return dynamic_cast<T*>(component);
    }
    template<class T>
    void collect(std::vector<T*>& found, Inactive inactive) const {
        for (Component* component : components_) {
            if (T* fitting = as<T>(component)) found.push_back(fitting);
        }
        for (const SceneObject* child : children_) {
            if (inactive == Inactive::Include || child->active_) child->collect(found, inactive);
        }
    }

    void poseChanged();
    void refreshPose() const;
    void fitToWorld(const Matrix& toWorld, const Quaternion& rotation);

    SceneObject* parent_ = nullptr;
    std::vector<SceneObject*> children_;
    std::vector<Component*> components_;

    Vector3 localPosition_;
    Quaternion localRotation_;
    Vector3 localScale_ = Vector3::one;
    // Made anew when asked for. Where it is stale, it is so in everything below.
    mutable Matrix toWorld_;
    mutable Quaternion rotation_;
    mutable bool stale_ = false;

    bool active_ = true;
    bool live_ = false;   // in the scene, and no switch above it is off
    bool isRoot_ = false; // of the scene
    bool isKept_ = false;
    bool isWatched_ = false;
    bool doomed_ = false; // to be destroyed at the next flush
    bool dying_ = false;  // its destruction has begun
};

} // namespace engine
