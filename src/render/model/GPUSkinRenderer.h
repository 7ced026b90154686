// Draws an animated figure: the graphics card moves its mesh with the bones. The component sits beside the MeshHolder
// and the MeshRenderer of its object, and tells the materials where the bones are whenever a camera is about to draw
// them. Bones carry no scale; the figure as a whole may.
#pragma once

#include "platform/engine/drawing/MeshRenderer.h"
#include "render/model/ModelAnimInstance.h"

#include <optional>

namespace ZOL {

class GPUSkinRenderer : public engine::Component {
public:
    static constexpr int MaxBones = 32; // a mesh must have fewer
    static constexpr int kTransparentQueue = 3000;
    static constexpr float kLight2Scale = 1.3f;
    static constexpr engine::Color kDefaultAmbient{234 / 255.0f, 185 / 255.0f, 147 / 255.0f};
    static constexpr engine::Color kDefaultDirColor{196 / 255.0f, 117 / 255.0f, 73 / 255.0f};

    enum class ProjAdjustType { None, Shear };
    enum GpuBlendMode { Opaque, Transparent };

    // ---- what content says
    ProjAdjustType projAdjust = ProjAdjustType::Shear;
    float projShearFactor = 0;                           // this figure's share of the shear below
    std::vector<engine::Ref<engine::SceneObject>> bones; // in the order of the mesh's bind poses
    // The bones move with the placed figure. Otherwise they stay where they are and this object alone places it.
    bool localBoneCalculation = false;
    bool runtimeInsert = false; // packs the weights of a mesh that comes without

    // Has its pose worked out only when the figure is drawn, if it plays in SampleFromRender.
    std::weak_ptr<ModelAnimInstance> animInstance;

    // Of all figures of a battle, whose camera looks down steeply: they lean back by so much of their height, and
    // shrink. From the units' data.
    static float projShearScale, projShearShrink;
    engine::Vector2 curPreCalcShear() const { return _curPreCalcShear; } // leaning, shrinking

    // ---- setting up: by itself before the first drawing, or earlier for whoever needs the bones
    void init() {
        if (!_initialised) updateMesh();
    }
    void updateMesh();
    void updateSkin(); // tells the materials where the bones are now

    int numBones() const { return _numBones; }
    engine::MeshPtr mesh() const;
    void setMesh(engine::MeshPtr mesh);

    // ---- looks: these change the first material, which belongs to this figure alone. Null without one.
    engine::Material* mat() const;
    void setMat(engine::MaterialPtr material);
    void setColorTint(const engine::Color& c, bool setColor2);
    void resetColorTint();
    void enableTransparency(bool enable);
    void setOpacity(float opacity);
    void enableDirLight2(bool enable) { setKeyword("DIR_LIGHT_2", enable); }
    void enableAmbientBias(bool enable) { setKeyword("AMBIENT_BIAS", enable); }
    void enableCustomFog(bool enable) { setKeyword("CUSTOM_FOG", enable); }

    // ---- drawn without its MeshRenderer, where another object is
    void EnableManualDraw(engine::SceneObject* manualDrawT, const engine::Vector3& manualDrawOffset);
    void DisableManualDraw();
    void SetVisible(bool visible) { _isVisible = visible; } // while drawn so
    engine::Vector3 GetWorldPos() const;

    // Closes the count of figures that were drawn in this frame.
    static void updateSkinGlobals();
    static int prevTotalSkinUpdateCount, totalSkinUpdateCount;

    void visitFields(engine::Fields& fields) override;
    void onStarted() override { init(); }
    void onWillDraw(engine::Camera&) override { refresh(); }
    void onLateFrame() override;

private:
    engine::MeshRenderer* renderer() const;
    bool check(const engine::Mesh& mesh) const;
    bool packWeights(engine::Mesh& mesh) const;
    bool isSkipped() const;
    void refresh();
    void setKeyword(std::string_view keyword, bool on);

    mutable engine::Ref<engine::MeshRenderer> _renderer;
    mutable engine::Ref<engine::MeshHolder> _holder;
    int _numBones = 0;
    bool _initialised = false, _isComplete = false;
    std::optional<engine::Color> _tint;
    engine::Vector2 _curPreCalcShear;
    std::vector<engine::Vector4> _boneBmpArr, _boneBmrArr; // places and rotations

    // Figures may take turns, one slot a frame, if content says so.
    bool _frameSkip = false, _dynamicFrameSkip = false, _disableUpdate = false;
    int _updateFrame = 0;
    static int _nextUpdateFrame, skinUpateFrame;

    bool _manualDraw = false, _isVisible = true;
    engine::Ref<engine::SceneObject> _manualDrawTransform;
    engine::Vector3 _manualDrawOffset;
};

const EnumTable& enumOf(GPUSkinRenderer::ProjAdjustType);

} // namespace ZOL
