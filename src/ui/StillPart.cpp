/*
 * Renders a part of the scene into a texture once and shows that picture from then on, with the
 * part itself switched off. It is drawn again after show or when the display changes its size.
 */
#include "ui/StillPart.h"

#include "client/RenderTextureUtil.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"

#include <utility>
#include <vector>

namespace ZOL {

void StillPart::show(engine::SceneObject* part) {
    _part = part;
    _picture = nullptr;
}

void StillPart::onBeforeRender(engine::Camera& camera) {
    // Cameras that render into a texture are left alone.
    if (!_part || !_part->parent()->isActiveInScene() || camera.target) return;
    const int width = engine::Display::width(), height = engine::Display::height();
    if (!_picture || _picture->width() != width || _picture->height() != height) draw(camera, width, height);
    engine::Graphics::fill(_picture->surface());
}

void StillPart::draw(engine::Camera& camera, int width, int height) {
    std::vector<int> layers;
    _part->setActive(true);
    // On a layer of its own the part is all that the narrowed mask lets the camera see.
    RenderTextureUtil::updateLayer(*_part, engine::kLayerStill, &layers);
    const auto smooth = engine::create<engine::RenderTexture>(width, height, 24, engine::RenderTexture::Format::Argb32,
                                                              engine::Display::surface().form().samples);
    const auto mask = std::exchange(camera.mask, engine::LayerMask::of(engine::kLayerStill));
    const auto clear = std::exchange(camera.clear, engine::Camera::Clear::Color);
    camera.target = smooth;
    engine::Picture::make(camera);
    // The camera goes on to its normal render, so its target, clear mode and mask must be as
    // before.
    camera.target = nullptr;
    camera.clear = clear;
    camera.mask = mask;
    RenderTextureUtil::restoreLayer(*_part, layers);
    _part->setActive(false);
    // Without the samples, which take most of the memory.
    _picture = engine::create<engine::RenderTexture>(width, height, 0);
    engine::Graphics::copy(*smooth, _picture.get());
}

} // namespace ZOL
