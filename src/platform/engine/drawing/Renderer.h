// What draws something of the scene. It has one list of material slots: sub-mesh n of a mesh is drawn with slot n.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/drawing/Material.h"

namespace engine {

class Picture;

class Renderer : public Component {
public:
    bool castsShadows = true; // a material that writes no depth never does
    bool receivesShadows = true;
    int lightmap = -1;                 // its place in sceneLighting().lightmaps; -1: none
    Vector4 lightmapPlace{1, 1, 0, 0}; // scale and offset in that picture

    // The slots as they are: what is changed in these materials shows wherever else they are used. Empty slots draw
    // nothing.
    const std::vector<MaterialPtr>& materials() const { return materials_; }
    Material* material() const { return materials_.empty() ? nullptr : materials_.front().get(); }
    void setMaterials(std::vector<MaterialPtr> materials) { materials_ = std::move(materials); }
    void setMaterial(MaterialPtr material) { setMaterial(0, std::move(material)); }
    void setMaterial(int slot, MaterialPtr material);

    // The same slots, each replaced at the first call by a copy for this renderer alone.
    const std::vector<MaterialPtr>& ownMaterials();
    Material* ownMaterial() { return ownMaterials().empty() ? nullptr : materials_.front().get(); }

    virtual Bounds bounds() const = 0; // in the world

    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

protected:
    friend class Picture;

    // Before each camera looks where things are.
    virtual void follow() {}
    // Adds what there is to draw. The materials, poses and meshes stay as they are until the picture is done.
    virtual void draw(Picture& picture) = 0;

private:
    std::vector<MaterialPtr> materials_;
    std::vector<MaterialPtr> own_; // by slot: the copy made for this renderer
};

} // namespace engine
