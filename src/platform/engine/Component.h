// What makes an object of the scene do something. Derive from it and override the callbacks that you need:
//     class HackSpin : public engine::Component {
//     public:
//         engine::Vector3 spinAmount{0, 45, 0};
//         void onFrame() override { ... }
//     };
//     object->add<HackSpin>();
// Constructors only set fields: the component has no object yet, and copies are constructed too. All else belongs into
// onCreated.
#pragma once

#include "platform/engine/ComponentType.h"
#include "platform/engine/Ref.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

class Camera;
class Collider;
class Fields;
class RenderTexture;
class SceneObject;
class Texture;

class Component : public Referable {
public:
    ~Component() override;

    SceneObject* object() const { return object_; }
    const ComponentType& type() const { return *type_; }
    std::uint32_t number() const { return number_; } // in order of creation

    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool isRunning() const { return running_; } // enabled, on an active object, and created

    // Carried out at the end of the frame's updates, or at once.
    void destroy();
    void destroyNow();

    // The fields that templates set and copies take over: see Fields.h.
    virtual void visitFields(Fields&) {}

    // Once, inside the call that added the component or made its object; on an inactive object when that is first
    // switched on. Parents come before children.
    virtual void onCreated() {}
    // Whenever `isRunning` changes; the first time right after onCreated, the last time before onDestroyed.
    virtual void onEnabled() {}
    virtual void onDisabled() {}
    // Once, before the first frame: whoever made the component has set its fields by then.
    virtual void onStarted() {}
    virtual void onFixedStep() {}
    virtual void onFrame() {}
    virtual void onLateFrame() {}
    virtual void onDestroyed() {}

    // The application goes to the background or returns; gains or loses the focus; ends. The last may never come.
    virtual void onPause(bool) {}
    virtual void onFocus(bool) {}
    virtual void onQuit() {}

    virtual void onTriggerEnter(Collider&) {}
    virtual void onTriggerExit(Collider&) {}

    // A text from outside for this object: see postMessage. False when the method isn't known here.
    virtual bool onMessage(std::string_view /*method*/, const std::string& /*text*/) { return false; }

    // On a camera's object.
    virtual void onBeforeRender(Camera&) {}
    virtual void onAfterRender(Camera&) {}
    // Each finished picture: copy it to the target, null for the screen, with whatever changes.
    virtual void onPicture(Texture& /*source*/, RenderTexture* /*target*/) {}
    // On a renderer's object: once for each camera that is about to draw it.
    virtual void onWillDraw(Camera&) {}

private:
    // For physics: the object's pose is another one than when it was last read. Only notes that; see watchMoves.
    virtual void onMoved() {}

    friend class ComponentType;
    friend class Life;
    friend class SceneObject;
    friend class TreeCopy;

    const ComponentType* type_ = nullptr;
    SceneObject* object_ = nullptr;
    std::uint32_t number_ = 0;
    bool enabled_ = true;
    bool created_ = false;
    bool running_ = false;
    bool started_ = false;
    bool doomed_ = false; // to be destroyed at the next flush
    bool dying_ = false;  // its destruction has begun
};

} // namespace engine
