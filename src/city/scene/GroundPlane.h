// Something flat on the ground that fades in and out. What it looks like is a matter of those who derive from it.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/MeshRenderer.h"

#include <string>

namespace ZOL {

class GroundPlane {
public:
    void setParent(engine::SceneObject* parent) { _planeObj->setParent(parent, engine::Keep::LocalPose); }
    void setMaterial(const engine::Material& material); // a copy of it
    void setAlpha(float alpha);

    void fadeIn() { _targetAlpha = 0.6f; }
    void fadeOut() { _targetAlpha = 0; }
    void fadeOutDispose(); // and ends what it shows
    void onUpdate();       // every frame
    virtual void dispose();
    void destroy();

protected:
    explicit GroundPlane(const std::string& name);
    virtual ~GroundPlane() = default;
    GroundPlane(const GroundPlane&) = delete;

    void showColor();

    engine::Ref<engine::SceneObject> _planeObj;
    engine::MeshPtr _mesh; // null once it is destroyed
    engine::MaterialPtr _material;
    engine::Color _baseColor; // its alpha is the fade's

private:
    engine::Ref<engine::MeshRenderer> _renderer;
    bool _disposeOnFade = false;
    float _targetAlpha = 0, _alpha = 0;
};

} // namespace ZOL
