/*
 * Makes the objects of a template from the parts of a glTF file, in passes. All objects of the
 * tree come first, then what they draw and the components named in "extras", then the animations,
 * and last the settings of those components. The order matters because bones and references may
 * point to any object, even one made later. A list by node number connects the passes; it holds
 * null for nodes outside the tree.
 */
#include "platform/engine/templates/TemplateBuilder.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Layers.h"
#include "platform/engine/Life.h"
#include "platform/engine/drawing/Band.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/ParticleSystem.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/RigidBody.h"
#include "platform/engine/resources/MaterialFile.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "platform/engine/sound/AudioSource.h"

#include <algorithm>
#include <filesystem>

namespace engine {

using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::Value;

namespace {

// The game's skin renderer: it draws through a plain one and has the bones itself.
constexpr std::string_view kGameSkin = "GPUSkinRenderer";

// An entry is an object with a "type" or the bare name itself; anything else gives an empty name.
// The result points into the entry's text, so the entry must outlive it.
std::string_view typeOf(const Value& component) {
    const Value& type = component.isObject() ? component.object()->get("type") : component;
    return type.isText() ? type.text() : std::string_view();
}

bool hasComponent(const ASObject& extras, std::string_view type) {
    const ASArray* components = extras.getArray("components");
    return components &&
           std::ranges::any_of(components->values(), [&](const Value& value) { return typeOf(value) == type; });
}

void readSwitches(const ASObject& extras, SceneObject& object) {
    // Without a value the object keeps the state it was made with.
    if (const Value& active = extras.get("active"); !active.isNull()) {
        object.setActive(QuenCore::Convert::toBool(active));
    }
    if (const Value& tag = extras.get("tag"); tag.isText()) object.tag = tag.text();
    object.isStatic = QuenCore::Convert::toBool(extras.get("static"));
    const Value& layer = extras.get("layer");
    object.layer = layer.isText() ? layerNamed(layer.text()) : QuenCore::Convert::toInt32(layer);
    // Layers go from 0 to 31. A 32 is logged and becomes 0, so one wrong layer doesn't stop the
    // build.
    if (object.layer < 0 || object.layer > 31) {
        QuenCore::Log::Warn(object.name + ": there is no layer " + layer.ToString());
        object.layer = 0;
    }
}

// Those of the layer itself; the game adds its own.
void addLayerTypes() {
    // A static local is set up a single time, even with several threads, so building many
    // templates registers the types once.
    static const bool once = [] {
        ComponentType::add<AudioSource, BoxCollider, Camera, CapsuleCollider, ClipAnimator, Joint, Light, LineRenderer,
                           MeshCollider, MeshHolder, MeshRenderer, ParticleSystem, RigidBody, SkinnedRenderer,
                           SphereCollider, TrailRenderer>();
        return true;
    }();
    (void)once;
}

template<class T>
T* make(SceneObject& object) {
    // The cast holds because the component is made from the type of T itself.
    return static_cast<T*>(Life::makeComponent(ComponentType::of<T>(), object));
}

// Gives the first clip of that name, or null. Inactive objects are searched too, since a template
// may have parts that are switched off.
Referable* clipIn(const SceneObject& root, std::string_view name) {
    for (const ClipAnimator* animator : root.getAllBelow<ClipAnimator>(Inactive::Include)) {
        if (const ClipState* state = animator->find(name)) return state->clip;
    }
    return nullptr;
}

// Plain holders are searched before skinned renderers, so if both have a mesh of that name, the
// holder's is taken.
Referable* meshIn(const SceneObject& root, std::string_view name) {
    for (const MeshHolder* holder : root.getAllBelow<MeshHolder>(Inactive::Include)) {
        if (holder->mesh && holder->mesh->name == name) return holder->mesh;
    }
    for (const SkinnedRenderer* renderer : root.getAllBelow<SkinnedRenderer>(Inactive::Include)) {
        if (renderer->mesh && renderer->mesh->name == name) return renderer->mesh;
    }
    return nullptr;
}

} // namespace

void TemplateBuilder::build(Template& target) {
    addLayerTypes();
    root_ = target.root();
    objects_.resize(parts_.nodes.size());
    // A single root node becomes the template's root itself, with its pose, switches and
    // components. If there are several, each becomes a child of the root, which keeps its own
    // pose.
    if (parts_.roots.size() == 1) {
        makeObject(parts_.roots[0], *root_);
        target.nodeName = parts_.nodes[size_t(parts_.roots[0])].name;
    } else {
        for (const int root : parts_.roots) makeChild(root, *root_);
    }
    for (size_t i = 0; i < objects_.size(); i++) {
        if (!objects_[i]) continue;
        addDrawing(parts_.nodes[i], *objects_[i]);
        addComponents(parts_.nodes[i], *objects_[i]);
    }
    addAnimations();
    // Only now, because settings may name any object or component of the template, and all of them
    // exist by this point.
    for (const Entry& entry : entries_) {
        Fields::read(*entry.component, *entry.settings, [this](const ASObject& reference) { return refer(reference); });
    }
}

// Takes turns with makeObject, one level of the tree at a time. The reader's limit on the depth
// keeps this recursion short.
void TemplateBuilder::makeChild(int node, SceneObject& parent) {
    SceneObject* child = Life::makeObject(parts_.nodes[size_t(node)].name);
    Life::link(*child, &parent);
    makeObject(node, *child);
}

void TemplateBuilder::makeObject(int number, SceneObject& object) {
    const TemplateParts::Node& node = parts_.nodes[size_t(number)];
    // The later passes, bones and "joint" references find the object through this entry.
    objects_[size_t(number)] = &object;
    object.setLocalPose(node.position, node.rotation);
    object.setLocalScale(node.scale);
    readSwitches(*node.extras, object);
    for (const int child : node.children) makeChild(child, object);
}

void TemplateBuilder::addDrawing(const TemplateParts::Node& node, SceneObject& object) {
    if (node.drawing) {
        // If the extras name the game's skin renderer, the mesh goes to a plain holder and
        // renderer here, and addComponents passes the joints to that component instead.
        const bool hasOwnBones = !node.drawing->joints.empty() && !hasComponent(*node.extras, kGameSkin);
        Renderer* renderer;
        if (hasOwnBones) {
            auto* skinned = make<SkinnedRenderer>(object);
            skinned->mesh = node.drawing->mesh;
            // In the order of the skin's joints, because the bone numbers in the vertex weights
            // count along this list.
            for (const int joint : node.drawing->joints) skinned->bones.push_back(objects_[size_t(joint)]);
            // There is a first bone, as hasOwnBones rules out an empty list.
            skinned->rootBone = skinned->bones[0];
            renderer = skinned;
        } else {
            make<MeshHolder>(object)->mesh = node.drawing->mesh;
            renderer = make<MeshRenderer>(object);
        }
        std::vector<MaterialPtr> materials;
        // One for each sub-mesh, in the same order; surfaces that are alike get the same material.
        for (const TemplateParts::Surface& surface : node.drawing->surfaces) materials.push_back(material(surface));
        renderer->setMaterials(std::move(materials));
    }
    if (node.camera) {
        auto* camera = make<Camera>(object);
        camera->orthographic = node.camera->orthographic;
        camera->fieldOfView = node.camera->fieldOfView;
        camera->size = node.camera->size;
        camera->near = node.camera->near;
        camera->far = node.camera->far;
    }
    if (node.light) {
        auto* light = make<Light>(object);
        light->kind = node.light->isPoint ? Light::Kind::Point : Light::Kind::Directional;
        light->color = node.light->color;
        light->intensity = node.light->intensity;
        light->range = node.light->range;
    }
}

MaterialPtr TemplateBuilder::material(const TemplateParts::Surface& surface) {
    // A reference into the map, so assigning to it also stores the material for the next surface.
    // Material 3 on a skin and on a plain mesh is made twice, under {3, true} and {3, false},
    // because the shaders differ.
    MaterialPtr& material = materials_[{surface.material, surface.isSkinned}];
    if (material) return material;
    const char* shader = surface.isSkinned ? "Skinned" : "Standard";
    if (surface.material < 0) return material = create<Material>(Shader::find(shader));

    const TemplateParts::Material& from = parts_.materials[size_t(surface.material)];
    material = makeMaterial(from.name, *from.extras, shader);
    material->setMainColor(from.color);
    material->setMainTexture(from.picture.empty() ? from.texture : textureBeside(from.picture));
    // Comes last, so that the settings in the extras are applied on top of the colour and texture
    // from glTF.
    applySettings(*material, *from.extras, store_);
    return material;
}

// An asset like any other, so that all models that name it share it.
TexturePtr TemplateBuilder::textureBeside(const std::string& path) {
    // The path starts from the template's own folder: for the key "models/car/car.glb",
    // "../rust.png" becomes "models/rust.png".
    const std::filesystem::path whole = (std::filesystem::path(key_).parent_path() / path).lexically_normal();
    Ref<Asset> found = store_.loadFor(whole.string());
    // Here the same name is tried without its ending, such as "models/rust". It works on a copy,
    // since replace_extension changes the path it is called on.
    if (!found) found = store_.loadFor(std::filesystem::path(whole).replace_extension().string()); // packaged
    if (!found) QuenCore::Log::Warn(key_ + ": there is no picture " + path);
    return Resources::as<Texture>(found);
}

// --- Components of "extras"

void TemplateBuilder::addComponents(const TemplateParts::Node& node, SceneObject& object) {
    const ASArray* components = node.extras->getArray("components");
    if (!components) return;
    for (const Value& value : *components) {
        const ComponentType* type = ComponentType::find(typeOf(value));
        // Such an entry is logged and passed over, and the others are still made.
        if (!type || !value.isObject()) {
            QuenCore::Log::Warn(object.name + ": there is no component type \"" + std::string(typeOf(value)) + "\"");
            continue;
        }
        // A deep copy, because the settings are changed below while the node's extras must stay as
        // they were read.
        QuenCore::ObjectRef settings = value.copyDeep().object();
        Component* component = componentFor(object, *type);
        if (const Value& enabled = settings->get("enabled"); !enabled.isNull()) {
            component->setEnabled(QuenCore::Convert::toBool(enabled));
        }
        settings->delete_("clips"); // they are the animator's already
        // The bones go in as references such as {"joint": 4}, which refer turns into objects in
        // the last pass. A list that the extras give themselves is kept.
        if (type->name == kGameSkin && node.drawing && !settings->hasOwnProperty("bones")) {
            const auto bones = ASArray::make();
            for (const int joint : node.drawing->joints) bones->push(ASObject::make({{"joint", joint}}));
            settings->put("bones", bones);
        }
        entries_.push_back({component, std::move(settings)});
    }
}

// What glTF has given the node gets its settings here; anything else is added.
Component* TemplateBuilder::componentFor(SceneObject& object, const ComponentType& type) {
    // addDrawing must have run before, or its camera, light or renderer wouldn't be found and a
    // second one would be made. Two entries of such a type land on the same component, while two
    // of another type make two components.
    const bool isGivenByFile = type.id == typeid(Camera) || type.id == typeid(Light) ||
                               type.id == typeid(MeshRenderer) || type.id == typeid(SkinnedRenderer);
    if (isGivenByFile) {
        for (Component* component : object.components()) {
            if (&component->type() == &type) return component;
        }
    }
    return Life::makeComponent(type, object);
}

// Runs after the components, so that a ClipAnimator named in the extras is used and no second one
// is made.
void TemplateBuilder::addAnimations() {
    for (const TemplateParts::Animation& animation : parts_.animations) {
        SceneObject* object = animation.animator < 0 ? root_ : objects_[size_t(animation.animator)];
        // The node that claims the animation may lie outside the tree; the animation is then left
        // out.
        if (!object) continue;
        auto* animator = object->get<ClipAnimator>();
        if (!animator) animator = make<ClipAnimator>(*object);
        animator->add(animation.clip)->enabled = animation.clip->playsByItself;
    }
}

// Looks for "joint", then "asset", then "object", and the first one present decides. {"joint": 4}
// gives the object of node 4.
Referable* TemplateBuilder::refer(const ASObject& reference) {
    if (const Value& joint = reference.get("joint"); !joint.isNull()) return objects_[size_t(joint.as<int>())];

    if (const Value& asset = reference.get("asset"); asset.isText()) {
        const Ref<Asset> found = store_.loadFor(asset.text());
        const Value& clip = reference.get("clip");
        const Value& mesh = reference.get("mesh");
        // Without "clip" and "mesh" the asset itself is meant. With one of them the asset is a
        // template to search, and "clip" goes first if both are there. A name that isn't found in
        // it gives null.
        if (!found || (clip.isNull() && mesh.isNull())) return found;
        const Template& source = *Resources::as<Template>(found);
        return clip.isNull() ? meshIn(*source.root(), mesh.text()) : clipIn(*source.root(), clip.text());
    }

    const std::string_view path = reference.get("object").text();
    SceneObject* object = root_->find(path);
    // Unlike a clip or mesh that isn't found, a missing object or component ends the build with an
    // error.
    if (!object) throw QuenCore::KeyNotFoundError("there is no object " + std::string(path));
    const Value& type = reference.get("type");
    // Without a "type" the object itself is meant, otherwise its first component whose type has
    // exactly this name.
    if (type.isNull()) return object;
    for (Component* component : object->components()) {
        if (component->type().name == type.text()) return component;
    }
    throw QuenCore::KeyNotFoundError(std::string(path) + " has no " + type.ToString());
}

} // namespace engine
