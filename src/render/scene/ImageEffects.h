// Components for a camera's object that change its whole picture.
#pragma once

#include "core/EnumTable.h"
#include "core/Namespaces.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Material.h"

namespace ZOL {

class Saturation : public engine::Component {
public:
    float saturation = 1; // 0: grey
    engine::Color mult = engine::Color::white;
    engine::ShaderPtr shader; // without one the component switches itself off

    engine::Material& material();

    void visitFields(engine::Fields& fields) override;
    void onStarted() override;
    void onDisabled() override { m_Material = nullptr; }
    void onPicture(engine::Texture& source, engine::RenderTexture* target) override;

private:
    engine::MaterialPtr m_Material;
};

// Draws lines round the figures: their shaders leave a mask in a second picture, whose edges come on top.
class Outline : public engine::Component {
public:
    enum class DownsampleSize { None = 1, Quarter = 2, Eighth = 4 }; // the mask's sides are divided by it

    engine::ShaderPtr Downsample, Combine;
    float Offset = 2; // pixels
    DownsampleSize Size = DownsampleSize::None;

    void visitFields(engine::Fields& fields) override;
    void onEnabled() override;
    void onBeforeRender(engine::Camera& camera) override;
    void onAfterRender(engine::Camera& camera) override;

private:
    engine::RenderTexturePtr _main, _mask, _smallMask;
    engine::RenderTexturePtr _backbuffer; // where the camera drew before; none: to the screen
    engine::MaterialPtr _downsampleMat, _combineMat;
};

const EnumTable& enumOf(Outline::DownsampleSize);

// Marks a camera in content.
class GrabScreen : public engine::Component {};

} // namespace ZOL
