// The shield of a unit: a mesh that goes along with a bone of the figure until the shield breaks. Then it falls, tips
// over and fades away.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Material.h"
#include "render/model/GPUSkinRenderer.h"

#include <memory>
#include <string_view>

namespace ZOLBattle {
class BattleState;
}

namespace ZOL {

class VisAttach {
public:
    enum class State { Attached, Falling, Fading, Hidden };

    // Null, with a line in the log, when the figure lacks the mesh or the bone.
    static std::unique_ptr<VisAttach> CreateNew(GPUSkinRenderer* parentSkin, engine::SceneObject* parentTransform,
                                                engine::SceneObject* root, std::string_view meshNode,
                                                std::string_view bone);

    void update(const ZOLBattle::BattleState* bstate);       // every frame; the state tells how high the ground is
    void detach(const engine::Vector3& vel, float fadeRate); // opacity lost each second
    void overrideShader(const engine::ShaderPtr& shader);

    State state() const { return _state; }
    engine::Material* material() const { return _attachObjMat.get(); } // null when nothing draws it

private:
    void follow();
    void fall(const ZOLBattle::BattleState* bstate);
    void _updateDetachFade();

    engine::Ref<GPUSkinRenderer> _parentSkin;
    engine::Ref<engine::SceneObject> _parentTransform, _attachObject, _attachBone;
    engine::Matrix _attachOffset; // the mesh as the bone sees it
    engine::MaterialPtr _attachObjMat;
    State _state = State::Attached;

    engine::Vector3 _detachVel;
    float _detachFade = 1, _detachFadeRate = 1;
    float _detachHeight = 0; // where it began to fall
    float _detachBlend = 0;  // how far it has tipped over
    engine::Quaternion _detachStartRot, _detachEndRot;
};

// Where a point of a figure is once the figure leans back: see GPUSkinRenderer.
inline engine::Vector3 sheared(const engine::Vector3& p, engine::Vector2 shear) {
    return {p.x, p.y - p.y * shear.y, p.z + p.y * shear.x};
}

} // namespace ZOL
