// One picture of one camera, from the first callback to the last drawing.
#pragma once

#include "platform/engine/drawing/CameraView.h"
#include "platform/engine/drawing/DrawList.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/ShadowMap.h"

#include <optional>

namespace engine {

class Camera;
class Renderer;

class Picture {
public:
    // Pictures may be asked for while another one is being made.
    static void make(Camera& camera);
    static Picture* current(); // whose after-render callbacks are running

    const CameraView& view() const { return *view_; }
    QuadStream& quads() { return list_.quads(); }

    // ---- for renderers: what they draw

    // What is the same for all parts of an object.
    struct Thing {
        Matrix toWorld;
        Vector3 center; // of its bounds: decides its order and its lamps
        int layer = 0;
        bool castsShadows = true, receivesShadows = true;
        int lightmap = -1;
        Vector4 lightmapPlace{1, 1, 0, 0};
        const BonesBlock* bones = nullptr; // none: skinned materials may bring theirs
    };
    void add(const Thing& thing, Mesh& mesh, std::span<const MaterialPtr> materials);
    void add(const Thing& thing, Mesh& mesh, int subMesh, const Material& material);
    void addQuads(const Thing& thing, int first, int count, const Material& material);

    // Triangles with corners in world space, drawn at once, as this camera sees them.
    void drawNow(const Material& material, std::span<const StreamVertex> corners);

private:
    struct Seen {
        Renderer* renderer;
        Bounds bounds;
        bool isVisible;
        bool castsShadow = false;
    };

    void render(Camera& camera);
    void findVisible();
    void tellRenderers();
    void findShadows();
    void gather();
    void drawShadows();
    void startDrawing() const;
    void clear() const;

    void add(const Thing& thing, DrawList::Drawing drawing, const Material& material);
    void place(const Thing& thing, const Material& material, DrawList::Drawing& drawing);
    void addLight(const Thing& thing, DrawList::Drawing& drawing, ObjectBlock& block) const;

    Ref<Camera> camera_;
    std::optional<CameraView> view_;
    LayerMask mask_;
    std::vector<Seen> seen_; // on these layers
    LightChoice lights_;
    FrameBlock frame_, lightFrame_;
    DrawList list_, now_;
    ShadowMap shadowMap_;
    int shadowSize_ = 0;   // pixels
    bool isSmall_ = false; // a small world's shadows have fewer pixels and harder edges

    // For what is being added now.
    bool isVisible_ = false, castsShadow_ = false;
};

} // namespace engine
