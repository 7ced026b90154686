/*
 * Builds villagers' figures from separate parts: a skeleton for the gender, one merged mesh and a
 * material for each texture. init has to come first, because generateModel gives null without a
 * skeleton. From there the parts go through GetCachedComponent to a mesh and a material each, and
 * generateMesh merges them or hands out a mesh that an equal villager already uses. Skeletons are
 * copied for each figure, while meshes and materials are shared through the maps. destroy empties
 * those maps and gives the loaded resources back, and VillagerMeshSetup uses the same way for
 * models with parts and clips of their own.
 */
#include "city/scene/VillagerMeshGen.h"

#include "city/state/CityDefs.h"
#include "client/Util.h"
#include "core/Date.h"
#include "core/Log.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Layers.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "render/model/GPUSkinRenderer.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;
using engine::Inactive;
using engine::SceneObject;
using engine::Vector3;

namespace {

constexpr const char* kBaseMatName = "Materials/CitySim/Villagers/BaseMat";

// Climbs from the bone to the root and joins the names on the way back. A hand below an arm below
// the root becomes "Arm/Hand", without the root's own name, and the root itself gives an empty
// path.
std::string FindParentPath(const SceneObject* bone, const SceneObject* root) {
    if (bone == root) return {};
    if (!bone->parent() || bone->parent() == root) return bone->name;
    return FindParentPath(bone->parent(), root) + "/" + bone->name;
}

// Parts are drawn with their own normals, and colours that hold the bones' weights.
void checkStreams(const engine::Mesh& mesh, const VillagerComponentDef& def) {
    // Only reports; the mesh is used all the same.
    if (mesh.normals().empty()) Log::Error("Mesh: " + def.meshPath + " doesn't have normals - please export them");
    if (mesh.colors().size() < mesh.uv().size()) Log::Error("Component " + def.modelPath + " has missing color stream");
}

// Several meshes as one, with a sub-mesh for each material.
class Merge {
public:
    void add(const engine::Mesh& mesh, int subMesh) {
        // Corners count from the start of their own mesh, so they are moved by the vertices
        // already there: after a part with 100 vertices, corner 5 of the next becomes 105. It has
        // to be read before the new vertices are appended.
        const auto first = std::uint32_t(vertices.size());
        if (int(triangles.size()) <= subMesh) triangles.resize(std::size_t(subMesh) + 1);
        for (const std::uint32_t corner : mesh.triangles()) triangles[std::size_t(subMesh)].push_back(first + corner);
        const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
        // The four lists run side by side, one entry for each vertex, so a part must bring as many
        // normals, uvs and colours as vertices, or the values of later parts would slide.
        append(vertices, mesh.vertices());
        append(normals, mesh.normals());
        append(uvs, mesh.uv());
        append(colors, mesh.colors()); // they hold the bones' weights
    }
    engine::MeshPtr finish(const std::string& name, const std::vector<engine::Matrix>& bindPoses) const {
        auto mesh = engine::create<engine::Mesh>();
        mesh->name = name;
        mesh->setBindPoses(bindPoses);
        // Triangles come last, as their corners refer to the vertices and their sub-mesh must lie
        // within the count set just before.
        mesh->setVertices(vertices);
        mesh->setNormals(normals);
        mesh->setUv(uvs);
        mesh->setColors(std::span<const engine::Color32>(colors));
        mesh->setSubMeshCount(int(triangles.size()));
        for (int i = 0; i < int(triangles.size()); ++i) mesh->setTriangles(triangles[std::size_t(i)], i);
        mesh->upload(false);
        return mesh;
    }

private:
    std::vector<Vector3> vertices, normals;
    std::vector<engine::Vector2> uvs;
    std::vector<engine::Color32> colors;
    std::vector<std::vector<std::uint32_t>> triangles;
};

} // namespace

VillagerMeshGen::VillagerMeshGen() = default;
VillagerMeshGen::~VillagerMeshGen() = default;

// Loads what all figures share. The position in villagerPoses decides the gender: 0 is the male
// skeleton, 1 the female.
void VillagerMeshGen::init() {
    _maleBase = getBaseModel(0);
    _femaleBase = getBaseModel(1);
    _dropShadow = ResourceManager::instance()->loadResource(cityDefs().villagerDropShadow);
    if (const ResourcePtr base = ResourceManager::instance()->loadResource(kBaseMatName))
        _baseMat = base->peek<engine::Material>();
}

void VillagerMeshGen::destroy() {
    // Holds textures and models under the names they were loaded with. The maps and the base
    // material are emptied as well, so a later init starts from nothing.
    for (const std::string& name : _loaded) ResourceManager::instance()->unloadResource(name);
    _loaded.clear();
    _componentMap.clear();
    villagerMaterials.clear();
    _sharedMeshes.clear();
    _maleBase = _femaleBase = {};
    _baseMat = nullptr;
    for (const std::string& name : cityDefs().villagerPoses) ResourceManager::instance()->unloadResource(name);
    ResourceManager::instance()->unloadResource(cityDefs().villagerDropShadow);
    ResourceManager::instance()->unloadResource(kBaseMatName);
}

// ---- bones and movements

VillagerMeshGen::BaseModel VillagerMeshGen::getBaseModel(int gender) const {
    // An empty BaseModel stands for failure throughout, and generateModel recognises it by the
    // missing boneRoot.
    if (gender >= int(cityDefs().villagerPoses.size())) return {};
    const std::string& pose = cityDefs().villagerPoses[std::size_t(gender)];
    const ResourcePtr resource = ResourceManager::instance()->loadResource(pose);
    BaseModel base;
    if (resource) base.source = resource->peek<engine::Template>();
    if (!base.source) {
        Log::Error("Failed to load bind pose: " + pose);
        return {};
    }
    const SceneObject* root = base.source->root();
    std::vector<engine::Ref<SceneObject>> bones;
    // The pose may have been made for either way of skinning. Both branches yield the same three
    // things: the bones, their root and the bind poses that belong to them.
    if (const auto* skin = root->getBelow<GPUSkinRenderer>(Inactive::Include)) {
        if (!skin->mesh() || skin->bones.empty()) {
            Log::Error("Fatal error: missing MeshFilter on gpu skin mesh - " + pose);
            return {};
        }
        bones = skin->bones;
        base.boneRoot = bones.front();
        base.bindPoses = skin->mesh()->bindPoses();
    } else {
        const auto* drawn = root->getBelow<engine::SkinnedRenderer>(Inactive::Include);
        if (!drawn || !drawn->mesh || drawn->bones.empty()) {
            Log::Error("Fatal error: missing base villager mesh - " + pose);
            return {};
        }
        bones = drawn->bones;
        base.boneRoot = drawn->rootBone ? drawn->rootBone : bones.front();
        base.bindPoses = drawn->mesh->bindPoses();
    }
    // The settings may name another root than the mesh does. If that path leads nowhere, the root
    // found above stays.
    if (gender < int(cityDefs().villagerBoneRoots.size()) &&
        !cityDefs().villagerBoneRoots[std::size_t(gender)].empty()) {
        const std::string& path = cityDefs().villagerBoneRoots[std::size_t(gender)];
        if (SceneObject* named = root->find(path))
            base.boneRoot = named;
        else
            Log::Error("Error: invalid bone root path for villager mesh - " + pose + " - " + path);
    }
    // Kept as paths, not pointers, because every figure gets a fresh copy of the skeleton in which
    // its own bones must be found. The root has to be settled by now, as the paths start from it,
    // and their order must stay that of the bind poses.
    for (const auto& bone : bones) base.bones.push_back(FindParentPath(bone, base.boneRoot));
    return base;
}

// ---- parts

VillagerMeshGen::Parts VillagerMeshGen::getVillagerComponents(const Villager& villager) {
    // An empty slot still gets an entry, so that the position in the list remains the slot's
    // number.
    Parts parts;
    for (int slot = 0; slot < int(cityDefs().villagerComponentNames.size()); ++slot) {
        const std::string* part = villager.getComponent(slot);
        parts.push_back(part ? *part : std::string());
    }
    return parts;
}

void VillagerMeshGen::mapTextures(const Parts& parts) {
    // Reports parts that are unknown or lack a texture, and makes the materials for the rest in
    // advance. A part without a mesh needs no texture and passes silently.
    for (const std::string& part : parts) {
        if (part.empty()) continue;
        const VillagerComponentDef* def = cityDefs().components.find(part);
        if (!def)
            Log::Error("Failed to load villager component: " + part);
        else if (!def->meshPath.empty() && def->texture.empty())
            Log::Error("Missing texture for villager component: " + part);
        else if (!def->meshPath.empty())
            getMaterialForTexture(def->texture);
    }
}

engine::MaterialPtr VillagerMeshGen::getMaterialForTexture(const std::string& texture) {
    // The entry is made before anything is loaded and stays null on failure, so a missing texture
    // is tried and reported only once and later calls get null.
    const auto [place, isNew] = villagerMaterials.try_emplace(texture);
    if (!isNew || !_baseMat) return place->second;
    const ResourcePtr resource = ResourceManager::instance()->loadResource(texture);
    const engine::TexturePtr picture = resource ? resource->peek<engine::Texture>() : nullptr;
    if (!picture) {
        Log::Error("Failed to load Texture: " + texture);
        return nullptr;
    }
    // Noted only after the texture was found, so that destroy doesn't give back what never came.
    _loaded.push_back(texture);
    engine::MaterialPtr& material = place->second;
    // A copy of the base material, so each texture has its own and the base stays unchanged.
    material = engine::create<engine::Material>(*_baseMat);
    material->setMainTexture(picture);
    material->setColor("_ambientColor", VexoUtil::ToColor(cityDefs().villagerAmbient));
    material->setColor("_dirColor", VexoUtil::ToColor(cityDefs().villagerLight1));
    material->setColor("_dirColor2", VexoUtil::ToColor(cityDefs().villagerLight2));
    material->setNumber("dirLight2I", cityDefs().villagerLight2Intensity);
    return material;
}

engine::MeshPtr VillagerMeshGen::findMesh(const VillagerComponentDef& def) const {
    const ResourcePtr resource = ResourceManager::instance()->loadResource(def.modelPath);
    const auto source = resource ? resource->peek<engine::Template>() : nullptr;
    if (!source) {
        Log::Error("failed to load resource: " + def.modelPath);
        return nullptr;
    }
    // A model may hold many meshes, and the one wanted is known by its name, which must equal
    // meshPath. Holders without a mesh are reported and passed over. Skinned renderers are
    // searched before plain holders, so they win if both have the name.
    const auto look = [&](const auto& owners, const char* kind) -> engine::MeshPtr {
        for (const auto* owner : owners) {
            if (!owner->mesh)
                Log::Error("Null mesh for " + def.modelPath + " in " + kind + " " + owner->object()->name);
            else if (owner->mesh->name == def.meshPath)
                return owner->mesh;
        }
        return nullptr;
    };
    engine::MeshPtr found =
        look(source->root()->getAllBelow<engine::SkinnedRenderer>(Inactive::Include), "SkinnedMeshRenderer");
    if (!found) found = look(source->root()->getAllBelow<engine::MeshHolder>(Inactive::Include), "MeshFilter");
    if (!found)
        Log::Error("Failed to find mesh: " + def.modelPath + " - " + def.meshPath);
    else
        checkStreams(*found, def);
    return found;
}

const VillagerMeshGen::CachedComponent* VillagerMeshGen::GetCachedComponent(const std::string& part) {
    // Failures are remembered too: a part without a usable mesh or material is looked up once and
    // then gives null each time.
    const auto [place, isNew] = _componentMap.try_emplace(part);
    CachedComponent& component = place->second;
    if (isNew) {
        const VillagerComponentDef* def = cityDefs().components.find(part);
        if (def && !def->texture.empty() && !def->modelPath.empty()) {
            component.mesh = findMesh(*def);
            if (component.mesh) _loaded.push_back(def->modelPath);
            component.material = getMaterialForTexture(def->texture);
        }
    }
    return component.mesh && component.material ? &component : nullptr;
}

// Fills materials even when the mesh is already known, because the caller needs them for the
// renderer. Equal keys mean the same parts in the same order, so the materials come out in the
// order of the shared mesh's sub-meshes.
engine::MeshPtr VillagerMeshGen::generateMesh(int gender, const Parts& parts,
                                              std::vector<engine::MaterialPtr>& materials) {
    std::string key = gender == Villager::kGender_Male ? "M" : "F";
    std::vector<std::pair<const engine::Mesh*, int>> pieces; // with their sub-meshes
    for (std::size_t slot = 0; slot < std::min(parts.size(), cityDefs().villagerComponentNames.size()); ++slot) {
        const CachedComponent* component = parts[slot].empty() ? nullptr : GetCachedComponent(parts[slot]);
        if (!component) continue;
        const auto known = std::ranges::find(materials, component->material);
        // Parts with the same material share a sub-mesh. For a new one the search ends at the
        // list's end, and that distance is just the place it gets in the next line: with two
        // materials known, it is 2.
        pieces.emplace_back(component->mesh.get(), int(known - materials.begin()));
        if (known == materials.end()) materials.push_back(component->material);
        // Only parts that are really drawn enter the key, such as "M.hat.coat", so figures that
        // differ in an unusable part still share a mesh.
        key += "." + parts[slot];
    }
    engine::MeshPtr& shared = _sharedMeshes[key];
    if (shared) {
        ++_numShared;
        return shared;
    }
    ++_numUnique;
    Merge merge;
    for (const auto& [mesh, subMesh] : pieces) merge.add(*mesh, subMesh);
    // Writes through the reference into _sharedMeshes, so the next figure with this key finds it.
    return shared = merge.finish(key, baseOf(gender).bindPoses);
}

// ---- the whole

SceneObject* VillagerMeshGen::generateModel(const Villager& villager, bool gpuSkinned) {
    return generateModel("villager", villager.gender, getVillagerComponents(villager), true, true, gpuSkinned);
}

SceneObject* VillagerMeshGen::generateModel(const std::string& modelName, int gender, const Parts& parts,
                                            bool addCollision, bool addAnimations, bool gpuSkinned) {
    const BaseModel& base = baseOf(gender);
    if (!base.boneRoot) return nullptr; // told when it was loaded
    const std::int64_t start = Date::currentTimeMillis();
    mapTextures(parts);
    SceneObject* root = SceneObject::create(modelName);
    // Copies the bone root with everything below it, so each figure can move by itself though the
    // mesh is shared.
    SceneObject* boneRoot = engine::Scene::instantiate(base.boneRoot, root);
    boneRoot->name = base.boneRoot->name;
    std::vector<engine::Ref<SceneObject>> bones;
    for (const std::string& path : base.bones) bones.emplace_back(boneRoot->find(path));

    std::vector<engine::MaterialPtr> materials;
    const engine::MeshPtr mesh = generateMesh(gender, parts, materials);
    SceneObject* drawn = SceneObject::create(modelName, root);
    // Both ways get the same mesh, materials and bones. The first leaves the skinning to
    // GPUSkinRenderer beside an ordinary renderer, the second to the engine's skinned one.
    if (gpuSkinned) {
        drawn->add<engine::MeshHolder>()->mesh = mesh;
        drawn->add<engine::MeshRenderer>()->setMaterials(materials);
        drawn->add<GPUSkinRenderer>()->bones = bones;
    } else {
        auto* renderer = drawn->add<engine::SkinnedRenderer>();
        renderer->mesh = mesh;
        renderer->setMaterials(materials);
        renderer->rootBone = bones.front();
        renderer->bones = bones;
    }
    if (const auto shadow = _dropShadow ? _dropShadow->peek<engine::Template>() : nullptr)
        engine::Scene::instantiate(shadow->root(), gpuSkinned ? drawn : root)->name = shadow->root()->name;
    if (addCollision) {
        const Vector3 size = mesh->bounds.size();
        // Width and depth are averaged to make a square base: a figure 2 wide with its arms out
        // and 1 deep gets a side of 1.5.
        const float side = (size.x + size.z) / 2;
        auto* box = drawn->add<engine::BoxCollider>();
        box->setSize({side, size.y, side});
        box->setCenter(mesh->bounds.center);
        drawn->layer = engine::kLayerVillagerUnit;
    }
    // The movements come from the same pose as the skeleton, so their bone names fit. A clip is
    // added under its own name, and states without one are left out.
    const auto* movements = base.source->root()->getBelow<engine::ClipAnimator>(Inactive::Include);
    if (addAnimations && movements) {
        auto* animator = root->add<engine::ClipAnimator>();
        for (const auto& state : movements->states())
            if (state->clip) animator->add(state->clip, state->clip->name);
    }
    _accumulatedGenTime += Date::currentTimeMillis() - start;
    return root;
}

// ---- models that show a villager

void VillagerMeshSetup::visitFields(engine::Fields& fields) {
    // Parts, gender and clips are set on the object itself here, not taken from a villager.
    fields("gender", gender);
    fields("components", components);
    fields("animations", animations);
}

void VillagerMeshSetup::setupModel(VillagerMeshGen& meshGen) {
    // Neither a collider nor the clips of the pose are wanted, as this is only for show and brings
    // its own animations. The parts are read by slot, like those of a villager.
    SceneObject* model = meshGen.generateModel(object()->name, gender, components, false, false, true);
    if (!model) return;
    model->setParent(object());
    // Without clips no animator is added, and the model stays in the pose of its skeleton.
    if (animations.empty()) return;
    auto* animator = model->add<engine::ClipAnimator>();
    for (const auto& clip : animations)
        if (clip) animator->add(clip, clip->name);
}

} // namespace ZOL
