// Makes a template's objects of the parts that were read.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/resources/AssetStore.h"
#include "platform/engine/templates/TemplateParts.h"

#include <map>
#include <string>
#include <vector>

namespace engine {

class Template;

class TemplateBuilder {
public:
    // `key` is the template's name in the store.
    TemplateBuilder(TemplateParts parts, AssetStore& store, std::string key)
        : parts_(std::move(parts)), store_(store), key_(std::move(key)) {}

    // Fills the template. Others that refer to it while it is made get it as it is then.
    void build(Template& target);

private:
    struct Entry {
        Component* component;
        QuenCore::ObjectRef settings;
    };

    void makeChild(int node, SceneObject& parent);
    void makeObject(int node, SceneObject& object);
    void addDrawing(const TemplateParts::Node& node, SceneObject& object);
    void addComponents(const TemplateParts::Node& node, SceneObject& object);
    Component* componentFor(SceneObject& object, const ComponentType& type);
    void addAnimations();

    MaterialPtr material(const TemplateParts::Surface& surface);
    TexturePtr textureBeside(const std::string& path);
    Referable* refer(const QuenCore::ASObject& reference);

    TemplateParts parts_;
    AssetStore& store_;
    std::string key_;
    SceneObject* root_ = nullptr;
    std::vector<SceneObject*> objects_;                     // by node; none for those outside the tree
    std::vector<Entry> entries_;                            // whose fields wait until everything is there
    std::map<std::pair<int, bool>, MaterialPtr> materials_; // by number and whether it is on a skin
};

} // namespace engine
