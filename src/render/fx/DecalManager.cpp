#include "render/fx/DecalManager.h"

#include "content/ResourceManager.h"
#include "core/Log.h"

namespace ZOL {

void DecalManager::startFrame() {
    _inFrame = true;
    for (DecalMesh* mesh : _meshList) mesh->startFrame();
}

void DecalManager::endFrame() {
    _inFrame = false;
    for (DecalMesh* mesh : _meshList) mesh->endFrame();
}

void DecalManager::clear() {
    for (DecalMesh* mesh : _meshList) mesh->clear();
    _meshList.clear();
    _meshes.clear();
    _pool.clear();
}

void DecalManager::onDestroyed() {
    if (_inFrame) endFrame();
    clear();
    VexoSingleton::onDestroyed();
}

DecalMesh& DecalManager::add(const std::string& name, engine::MaterialPtr material) {
    auto& mesh = _meshes[name] = std::make_unique<DecalMesh>(std::move(material), _pool);
    _meshList.push_back(mesh.get());
    return *mesh;
}

DecalMesh& DecalManager::getMesh(const std::string& name) {
    if (const auto known = _meshes.find(name); known != _meshes.end()) return *known->second;
    const ResourcePtr resource = ResourceManager::instance()->loadResource(name);
    engine::MaterialPtr material = resource ? resource->peek<engine::Material>() : nullptr;
    if (!material) Log::ErrorFormat("Failed to find decal material {0}", name);
    return add(name, std::move(material));
}

DecalMesh& DecalManager::getMesh(engine::Material& mat) {
    const auto known = _meshes.find(mat.name);
    return known != _meshes.end() ? *known->second : add(mat.name, &mat);
}

} // namespace ZOL
