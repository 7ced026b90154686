// What a glTF file comes to before there are any objects: read in the background, put together on the main thread.
#pragma once

#include "core/ASObject.h"
#include "platform/engine/Maths.h"
#include "platform/engine/drawing/Clip.h"
#include "platform/engine/drawing/Mesh.h"
#include "platform/engine/drawing/Texture.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

class GltfFile;

struct TemplateParts {
    struct Surface {
        int material = -1; // none: -1
        bool isSkinned = false;
        bool operator==(const Surface&) const = default;
    };
    struct Drawing {
        MeshPtr mesh;
        std::vector<Surface> surfaces; // by sub-mesh
        std::vector<int> joints;       // nodes; none for what has no skin
    };
    struct Camera {
        bool orthographic = false;
        float fieldOfView = 60, size = 5, near = 0.3f, far = 1000;
    };
    struct Light {
        bool isPoint = false;
        Color color;
        float intensity = 1, range = 10;
    };
    struct Node {
        std::string name;
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::one;
        std::vector<int> children;
        int parent = -1;
        std::optional<Drawing> drawing;
        std::optional<Camera> camera;
        std::optional<Light> light;
        QuenCore::ObjectRef extras;

        // Cameras and lights of glTF look backwards: such a node is turned round, and what is below it back.
        bool isTurned() const { return camera || light; }
    };
    struct Material {
        std::string name;
        Color color;
        TexturePtr texture;
        std::string picture; // the file beside this one that holds the texture
        QuenCore::ObjectRef extras;
    };
    struct Animation {
        Ref<Clip> clip;
        int animator = -1; // the node that has claimed it; none: the root
    };

    std::vector<Node> nodes;
    std::vector<int> roots;
    std::vector<Material> materials;
    std::vector<Animation> animations;
};

// On any thread. An Error when the file is broken.
TemplateParts readTemplate(QuenCore::ByteView content);

// Its steps.
void readNodes(GltfFile& file, TemplateParts& parts);
void readMaterials(const GltfFile& file, TemplateParts& parts);
TemplateParts::Drawing readMesh(GltfFile& file, int mesh, int skin);
void readAnimations(GltfFile& file, TemplateParts& parts); // after the nodes

} // namespace engine
