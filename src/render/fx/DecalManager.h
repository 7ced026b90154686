// Flat pictures on the ground: shadows below figures, marks, beams of light. They last for one frame: whoever wants one
// adds it in each frame, between startFrame and endFrame.
//     DecalManager::instance()->getDropShadowMesh().addFlatDecal(place, {1, 0, 1});
#pragma once

#include "client/VexoSingleton.h"
#include "core/Namespaces.h"
#include "render/fx/DecalMesh.h"

#include <map>
#include <string>

namespace ZOL {

class DecalManager : public ClientCore::VexoSingleton<DecalManager> {
public:
    void startFrame(); // first thing in a frame
    void endFrame();   // when the camera is in its place, before it draws
    void clear();      // the meshes too: ask for them anew in each frame

    // Of a packaged material, or of one at hand.
    DecalMesh& getMesh(const std::string& name);
    DecalMesh& getMesh(engine::Material& mat);
    DecalMesh& getDropShadowMesh(bool debug = false) { return getMesh(debug ? kDebugShadow : kDropShadow); }

    void onDestroyed() override;

private:
    inline static const std::string kDropShadow = "Materials/DropShadow", kDebugShadow = "Materials/DropShadow_Debug";

    DecalMesh& add(const std::string& name, engine::MaterialPtr material);

    DecalMeshPool _pool;
    std::map<std::string, std::unique_ptr<DecalMesh>> _meshes; // by path or by the material's name
    std::vector<DecalMesh*> _meshList;                         // in the order of their making
    bool _inFrame = false;
};

} // namespace ZOL
