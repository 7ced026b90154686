/*
 * Keeps a stack of cameras and switches them so that the last one shows.
 */
#include "render/camera/CameraManager.h"

namespace ZOL {

void CameraManager::drop(const engine::Camera* camera) {
    std::erase_if(_cameraStack, [camera](const auto& own) { return !own || own.get() == camera; });
}

void CameraManager::pushCamera(engine::Camera* camera) {
    // A camera that is pushed again moves to the top instead of standing there twice. Entries that
    // are gone leave too, so back() is a live camera.
    drop(camera);
    if (!_cameraStack.empty()) _cameraStack.back()->setEnabled(false);
    camera->setEnabled(true);
    _cameraStack.emplace_back(camera);
}

void CameraManager::removeCamera(engine::Camera* camera) {
    camera->setEnabled(false);
    drop(camera);
    if (!_cameraStack.empty()) _cameraStack.back()->setEnabled(true);
}

} // namespace ZOL
