/*
 * Keeps the material slots of a renderer and lists it in Running while it is enabled. Shared
 * materials stay in the slots until ownMaterials swaps them for copies, which own_ remembers by
 * slot.
 */
#include "platform/engine/drawing/Renderer.h"

#include "platform/engine/Fields.h"
#include "platform/engine/drawing/Running.h"

namespace engine {

void Renderer::setMaterial(int slot, MaterialPtr material) {
    if (slot < 0) return;
    // Slot 3 of an empty list makes four slots.
    if (size_t(slot) >= materials_.size()) materials_.resize(size_t(slot) + 1);
    materials_[size_t(slot)] = std::move(material);
}

const std::vector<MaterialPtr>& Renderer::ownMaterials() {
    constexpr std::string_view kMark = " (Instance)";
    own_.resize(materials_.size());
    for (size_t i = 0; i < materials_.size(); i++) {
        // A slot that already holds its copy is skipped, so repeated calls copy nothing; a
        // material set since then is copied anew.
        if (!materials_[i] || materials_[i] == own_[i]) continue;
        own_[i] = create<Material>(*materials_[i]);
        if (!own_[i]->name.ends_with(kMark)) own_[i]->name += kMark;
        materials_[i] = own_[i];
    }
    return materials_;
}

void Renderer::visitFields(Fields& fields) {
    fields("castShadows", castsShadows);
    fields("receiveShadows", receivesShadows);
    fields("materials", materials_);
    fields.copied(lightmap);
    fields.copied(lightmapPlace);
}

void Renderer::onEnabled() { Running<Renderer>::add(this); }
void Renderer::onDisabled() { Running<Renderer>::remove(this); }

} // namespace engine
