/*
 * Moves object trees between layers and makes cameras that draw into textures. drawStill uses both
 * layer functions around a single picture: it puts the part on a layer of its own, lets the given
 * camera draw only that layer, then restores camera and layers. updateLayer and restoreLayer
 * depend on walking the tree in the same order.
 */
#include "client/RenderTextureUtil.h"

#include "client/Globals.h"
#include "core/FunctionRef.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"

#include <utility>

namespace ZOL::RenderTextureUtil {

using engine::SceneObject;

namespace {

// Parents come before their children, in the order of children(). The saved layers carry no names,
// so this order alone says whose they are.
void onAll(SceneObject& object, QuenCore::FunctionRef<void(SceneObject&)> call) {
    call(object);
    for (SceneObject* child : object.children()) onAll(*child, call);
}

} // namespace

void updateLayer(SceneObject& object, int layer, std::vector<int>* oldLayers) {
    onAll(object, [=](SceneObject& part) {
        // Appends without clearing, while restoreLayer reads from index 0: the list should be
        // empty beforehand.
        if (oldLayers) oldLayers->push_back(part.layer);
        part.layer = layer;
    });
}

void restoreLayer(SceneObject& object, const std::vector<int>& oldLayers) {
    std::size_t index = 0;
    onAll(object, [&](SceneObject& part) {
        // Objects beyond the end of the list keep the layer they have.
        if (index < oldLayers.size()) part.layer = oldLayers[index++];
    });
}

engine::RenderTexturePtr drawStill(SceneObject& part, engine::Camera& camera) {
    const engine::Surface::Form screen = engine::Display::surface().form();
    std::vector<int> layers;
    // Switched on before the drawing, as the part may be inactive until now; it is off afterwards
    // in either case.
    part.setActive(true);
    updateLayer(part, engine::kLayerStill, &layers);
    const auto smooth = engine::create<engine::RenderTexture>(screen.width, screen.height, 24,
                                                              engine::RenderTexture::Format::Argb32, screen.samples);
    // The camera is borrowed: mask and clear are put back after the picture. Its target becomes
    // null rather than what it was, so it should be a camera without a texture.
    const auto mask = std::exchange(camera.mask, engine::LayerMask::of(engine::kLayerStill));
    const auto clear = std::exchange(camera.clear, engine::Camera::Clear::Color);
    camera.target = smooth;
    engine::Picture::make(camera);
    camera.target = nullptr;
    camera.clear = clear;
    camera.mask = mask;
    restoreLayer(part, layers);
    part.setActive(false);
    // Without the samples, which take most of the memory.
    const auto picture = engine::create<engine::RenderTexture>(screen.width, screen.height, 0);
    engine::Graphics::copy(*smooth, picture.get());
    return picture;
}

engine::Camera* setupRenderCam(const engine::RenderTexturePtr& texture, bool ortho, bool parent) {
    const ClientCore::Globals* game = parent ? ClientCore::Globals::instance() : nullptr;
    // Without a parent wanted, or without Globals, the object gets no parent.
    SceneObject* object = SceneObject::create("renderCam", game ? game->object() : nullptr);
    auto* camera = object->add<engine::Camera>();
    object->setLocalRotation(ortho ? engine::Quaternion::euler(45, 315, 0) : engine::Quaternion::euler(10, 200, 0));
    camera->orthographic = ortho;
    // The orthographic range reaches 15 units to either side of the camera, so things behind its
    // position are drawn as well.
    camera->near = ortho ? -15 : 0.1f;
    camera->far = ortho ? 15 : 3;
    camera->size = 2.9f;
    camera->fieldOfView = 20;
    camera->depth = -1;
    camera->target = texture;
    // Only things on this layer appear in the texture; updateLayer can put a whole tree there.
    camera->mask = engine::LayerMask::of(engine::kLayerRenderTarget);
    camera->background = engine::Color::clear;
    camera->clear = engine::Camera::Clear::Depth;
    return camera;
}

} // namespace ZOL::RenderTextureUtil
