#include "render/scene/ImageEffects.h"

#include "core/EnumTable.h"
#include "platform/engine/Fields.h"
#include "platform/engine/drawing/Graphics.h"

namespace ZOL {

using namespace engine;

DESCRIBE_ENUM(Outline::DownsampleSize, NAME(None), NAME(Quarter), NAME(Eighth));

// ---- colours

void Saturation::visitFields(Fields& fields) {
    fields("saturation", saturation);
    fields("mult", mult);
    fields("shader", shader);
}

Material& Saturation::material() {
    if (!m_Material) m_Material = create<Material>(shader);
    return *m_Material;
}

void Saturation::onStarted() {
    if (!shader) setEnabled(false);
}

void Saturation::onPicture(Texture& source, RenderTexture* target) {
    material().setNumber(Property::Saturation, saturation);
    material().setColor(Property::Multiplier, mult);
    Graphics::copy(source, target, &material());
}

// ---- lines round figures

void Outline::visitFields(Fields& fields) {
    fields("Downsample", Downsample);
    fields("Combine", Combine);
    fields("Offset", Offset);
    fields("Size", Size);
}

void Outline::onEnabled() {
    _downsampleMat = create<Material>(Downsample);
    _combineMat = create<Material>(Combine);
}

void Outline::onBeforeRender(Camera& camera) {
    _backbuffer = camera.target;
    if (!_main) {
        const Rect pixels = camera.pixels();
        const int width = int(pixels.width), height = int(pixels.height), part = int(Size);
        _main = create<RenderTexture>(width, height, 24);
        _mask = create<RenderTexture>(width, height, 0, RenderTexture::Format::R8);
        _smallMask = create<RenderTexture>(width / part, height / part, 0);
    }
    camera.target = _main;
    camera.secondTarget = _mask;
}

void Outline::onAfterRender(Camera& camera) {
    const Vector2 taps[] = {{Offset, Offset}, {-Offset, Offset}, {-Offset, -Offset}, {Offset, -Offset}};
    Graphics::copy(*_mask, _smallMask, _downsampleMat, taps);
    camera.target = _backbuffer;
    camera.secondTarget = nullptr;
    _combineMat->setTexture(Property::OutlineTexture, _smallMask);
    Graphics::copy(*_main, _backbuffer, _combineMat);
}

} // namespace ZOL
