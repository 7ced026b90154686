/*
 * Keeps an object's place in the tree and its pose, and leaves creation, linking and destruction
 * to Life. The local pose is what is stored; the world matrix and rotation are derived from it and
 * the parents when read. A pose setter marks the object and all below it as stale through
 * poseChanged(), and the next read refreshes the ancestors first, then the object. Setters in
 * world terms convert to the parent's space and go through the local ones.
 */
#include "platform/engine/SceneObject.h"

#include "core/Log.h"
#include "platform/engine/Life.h"

namespace engine {

namespace {

// How far the matrix stretches each axis of something turned like this.
Vector3 scaleOf(const Matrix& matrix, const Quaternion& rotation) {
    // A dot product instead of the column's length keeps the sign: unturned, a first column of
    // (-2, 0, 0) gives -2, so mirroring survives.
    return {dot(rotation * Vector3::right, matrix.columns[0].xyz()),
            dot(rotation * Vector3::up, matrix.columns[1].xyz()),
            dot(rotation * Vector3::forward, matrix.columns[2].xyz())};
}

} // namespace

SceneObject* SceneObject::create(std::string name, SceneObject* parent) {
    SceneObject* object = Life::makeObject(std::move(name));
    Life::link(*object, parent && !parent->isDestroyed() ? parent : nullptr);
    Life::refresh(*object);
    return object;
}

void SceneObject::destroy() {
    if (!isDestroyed()) Life::doom(*this);
}

void SceneObject::destroyNow() {
    if (!isDestroyed()) Life::destroy(*this);
}

void SceneObject::setActive(bool active) {
    if (isDestroyed() || active == active_) return;
    active_ = active;
    Life::refresh(*this);
}

// --- Tree

void SceneObject::setParent(SceneObject* parent, Keep keep) {
    if (isDestroyed() || dying_) return;
    if (parent && parent->isDestroyed()) parent = nullptr;
    // No parent is a change of nothing only for a root of the scene. An object that is in no tree
    // yet also has none, and still has to be linked.
    if (parent == parent_ && (parent || isRoot_)) return;
    // Also true for the object itself. A loop in the tree would keep root(), isWithin() and
    // refreshPose() from ever ending.
    if (parent && parent->isWithin(this)) {
        QuenCore::Log::Error("can't put " + name + " below itself, into " + parent->name);
        return;
    }
    // Copies, taken before the link changes: both getters return references to values that are
    // worked out anew under the next parent.
    const Matrix world = toWorld();
    const Quaternion turned = rotation();
    Life::unlink(*this);
    Life::link(*this, parent);
    if (keep == Keep::WorldPose) fitToWorld(world, turned);
    Life::refresh(*this);
}

SceneObject* SceneObject::child(int index) const {
    return index >= 0 && index < childCount() ? children_[size_t(index)] : nullptr;
}

bool SceneObject::isWithin(const SceneObject* top) const {
    for (const SceneObject* object = this; object; object = object->parent_) {
        if (object == top) return true;
    }
    return false;
}

SceneObject* SceneObject::root() {
    SceneObject* object = this;
    while (object->parent_) object = object->parent_;
    return object;
}

SceneObject* SceneObject::find(std::string_view path) const {
    const SceneObject* object = this;
    while (!path.empty()) {
        const size_t end = std::min(path.find('/'), path.size());
        const std::string_view wanted = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        const SceneObject* next = nullptr;
        for (const SceneObject* child : object->children_) {
            // The first child of that name is final: if "A/B" meets an A without B, a second A is
            // not tried.
            if (child->name == wanted) {
                next = child;
                break;
            }
        }
        if (!next) return nullptr;
        object = next;
    }
    return const_cast<SceneObject*>(object);
}

// --- Components

Component* SceneObject::add(const ComponentType& type) {
    if (isDestroyed()) return type.standIn();
    Component* component = Life::makeComponent(type, *this);
    Life::refresh(*component);
    return component;
}

// --- Pose

void SceneObject::setLocalPosition(const Vector3& position) {
    if (isDestroyed()) return;
    localPosition_ = position;
    poseChanged();
}

void SceneObject::setLocalRotation(const Quaternion& rotation) {
    if (isDestroyed()) return;
    localRotation_ = rotation.normalized(); // turned a little each frame, it would grow
    poseChanged();
}

void SceneObject::setLocalScale(const Vector3& scale) {
    if (isDestroyed()) return;
    localScale_ = scale;
    poseChanged();
}

void SceneObject::setLocalPose(const Vector3& position, const Quaternion& rotation) {
    setLocalPosition(position);
    setLocalRotation(rotation);
}

void SceneObject::setPosition(const Vector3& position) {
    setLocalPosition(parent_ ? parent_->toLocal().point(position) : position);
}

void SceneObject::setRotation(const Quaternion& rotation) {
    // The world's rotation is parent * local, so the parent's is taken off on the left: under a
    // parent turned 90 degrees about y, a wanted 120 becomes 30.
    setLocalRotation(parent_ ? parent_->rotation().inverse() * rotation : rotation);
}

void SceneObject::setPose(const Vector3& position, const Quaternion& rotation) {
    setPosition(position);
    setRotation(rotation);
}

void SceneObject::fitToWorld(const Matrix& toWorld, const Quaternion& rotation) {
    // Needs the new parent to be linked already. World scale 2 below a parent of scale 4 becomes
    // 0.5. A skew, from a parent both turned and unevenly stretched, does not fit into three
    // numbers and is lost.
    const Matrix local = parent_ ? parent_->toLocal() * toWorld : toWorld;
    localPosition_ = local.position();
    localRotation_ = (parent_ ? parent_->rotation().inverse() * rotation : rotation).normalized();
    localScale_ = scaleOf(local, localRotation_);
}

const Matrix& SceneObject::toWorld() const {
    if (stale_) refreshPose();
    return toWorld_;
}

const Quaternion& SceneObject::rotation() const {
    if (stale_) refreshPose();
    return rotation_;
}

Vector3 SceneObject::scale() const { return scaleOf(toWorld(), rotation()); }

void SceneObject::refreshPose() const {
    toWorld_ = Matrix::pose(localPosition_, localRotation_, localScale_);
    rotation_ = localRotation_;
    if (parent_) {
        // Refreshes a stale parent first, so a fresh object never has a stale one above it.
        // poseChanged() depends on that.
        toWorld_ = parent_->toWorld() * toWorld_;
        rotation_ = parent_->rotation() * rotation_;
    }
    stale_ = false;
}

void SceneObject::poseChanged() {
    // Everything below is stale already, so it can stop here. For the same reason onMoved() comes
    // once for several moves in a row, until somebody reads the pose again.
    if (stale_) return;
    stale_ = true;
    if (isWatched_) {
        for (Component* component : components_) component->onMoved();
    }
    for (SceneObject* child : children_) child->poseChanged();
}

// The offset is turned but not scaled: at scale 3, (0, 0, 1) still moves it by one unit of the
// world.
void SceneObject::move(const Vector3& offset) { setPosition(position() + rotation() * offset); }

void SceneObject::lookAt(const Vector3& point, const Vector3& up) {
    setRotation(Quaternion::look(point - position(), up));
}

} // namespace engine
