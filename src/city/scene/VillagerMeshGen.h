// Puts villagers together from parts: a body, clothes, hair. Those who look alike share one mesh, and parts with one
// texture share one material.
#pragma once

#include "city/defs/VillagerDef.h"
#include "city/state/Villager.h"
#include "content/ResourceManager.h"
#include "platform/engine/drawing/Clip.h"
#include "platform/engine/drawing/Mesh.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class VillagerMeshGen {
public:
    using Parts = std::vector<std::string>; // a part's name for each slot of the data; empty: none

    VillagerMeshGen();
    ~VillagerMeshGen();
    void init();
    void destroy();

    static Parts getVillagerComponents(const Villager& villager);
    void mapTextures(const Villager& villager) { mapTextures(getVillagerComponents(villager)); }
    void mapTextures(const Parts& parts); // ahead of time

    // Null when there is no body of that gender.
    engine::SceneObject* generateModel(const Villager& villager, bool gpuSkinned);
    engine::SceneObject* generateModel(const std::string& modelName, int gender, const Parts& parts, bool addCollision,
                                       bool addAnimations, bool gpuSkinned);
    engine::MeshPtr generateMesh(int gender, const Parts& parts, std::vector<engine::MaterialPtr>& materials);

    int numUnique() const { return _numUnique; }
    int numShared() const { return _numShared; }
    std::int64_t accumulatedGenTime() const { return _accumulatedGenTime; } // ms that all models took

private:
    struct BaseModel { // a gender's bones and movements
        engine::Ref<engine::Template> source;
        engine::Ref<engine::SceneObject> boneRoot;
        std::vector<engine::Matrix> bindPoses;
        std::vector<std::string> bones; // their paths below the root
    };
    struct CachedComponent {
        engine::MeshPtr mesh;
        engine::MaterialPtr material; // of its texture
    };

    BaseModel getBaseModel(int gender) const;
    const BaseModel& baseOf(int gender) const { return gender == Villager::kGender_Male ? _maleBase : _femaleBase; }
    const CachedComponent* GetCachedComponent(const std::string& part); // null: it can't be drawn
    engine::MeshPtr findMesh(const VillagerComponentDef& def) const;
    engine::MaterialPtr getMaterialForTexture(const std::string& texture);

    BaseModel _maleBase, _femaleBase;
    ResourcePtr _dropShadow;
    engine::MaterialPtr _baseMat;
    std::map<std::string, CachedComponent, std::less<>> _componentMap;
    std::map<std::string, engine::MaterialPtr, std::less<>> villagerMaterials; // by texture
    std::map<std::string, engine::MeshPtr> _sharedMeshes;                      // by gender and parts
    std::vector<std::string> _loaded;                                          // resources to give back
    int _numUnique = 0, _numShared = 0;
    std::int64_t _accumulatedGenTime = 0;
};

// On models of the city that show a villager: with which parts.
class VillagerMeshSetup : public engine::Component {
public:
    int gender = 0;
    std::vector<std::string> components;
    std::vector<engine::Ref<engine::Clip>> animations;

    void visitFields(engine::Fields& fields) override;
    void setupModel(VillagerMeshGen& meshGen);
};

} // namespace ZOL
