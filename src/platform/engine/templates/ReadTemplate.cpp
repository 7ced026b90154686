/*
 * Reads the bytes of a glTF file into plain parts, from which objects are made later. The nodes
 * come first, with their meshes, cameras and lights, and are tied into a tree; materials and
 * animations follow. Parts refer to each other by the file's own numbers, so nodes and materials
 * must keep their order, with none left out. Many of these numbers are checked on the way, so that
 * the builder can use them as indices.
 */
#include "platform/engine/templates/GltfFile.h"
#include "platform/engine/templates/TemplateParts.h"

#include <map>

namespace engine {

namespace {

constexpr int kDeepestTree = 200;

// A list that hasn't three numbers counts as not given, since glTF may leave out a translation or
// scale.
Vector3 vectorOf(const std::vector<double>& parts, const Vector3& otherwise) {
    return parts.size() == 3 ? Vector3{float(parts[0]), float(parts[1]), float(parts[2])} : otherwise;
}

Quaternion rotationOf(const std::vector<double>& parts) {
    if (parts.size() != 4) return {};
    // glTF gives x, y, z, w in this order. The length is brought to 1, as a rotation needs.
    return Quaternion{float(parts[0]), float(parts[1]), float(parts[2]), float(parts[3])}.normalized();
}

TemplateParts::Camera readCamera(const tinygltf::Camera& camera) {
    if (camera.type == "orthographic") {
        return {.orthographic = true,
                .size = float(camera.orthographic.ymag),
                .near = float(camera.orthographic.znear),
                .far = float(camera.orthographic.zfar)};
    }
    const float far = float(camera.perspective.zfar); // 0: none given
    // glTF gives the angle in radians, and the parts hold degrees: 0.7854 becomes about 45.
    return {.fieldOfView = float(camera.perspective.yfov) / kRadians,
            .near = float(camera.perspective.znear),
            .far = far > 0 ? far : 1000};
}

TemplateParts::Light readLight(const tinygltf::Light& light) {
    // Whatever isn't directional counts as a point light, a spot light too.
    TemplateParts::Light read{.isPoint = light.type != "directional", .intensity = float(light.intensity)};
    if (light.color.size() == 3) read.color = {float(light.color[0]), float(light.color[1]), float(light.color[2])};
    // Without a range the default of 10 stays.
    if (light.range > 0) read.range = float(light.range);
    return read;
}

// The number of the node's light, or -1.
int lightOf(const tinygltf::Node& node) {
    const auto extension = node.extensions.find("KHR_lights_punctual");
    if (extension == node.extensions.end() || !extension->second.Has("light")) return -1;
    return extension->second.Get("light").GetNumberAsInt();
}

// Below that depth walks through the tree would run out of stack, and a ring would never end.
void checkTree(const TemplateParts& parts, int node, int depth) {
    // A root has depth 0, so a chain of 201 nodes passes and one of 202 is refused.
    if (depth > kDeepestTree) GltfFile::refuse("its nodes lie too deep");
    for (const int child : parts.nodes[size_t(node)].children) checkTree(parts, child, depth + 1);
}

// Ties parents and children both ways and finds the roots. All nodes must have been read, because
// a child may have a lower or a higher number than its parent.
void link(GltfFile& file, TemplateParts& parts) {
    for (size_t i = 0; i < parts.nodes.size(); i++) {
        for (const int child : file.model().nodes[i].children) {
            GltfFile::at(parts.nodes, child, "node");
            TemplateParts::Node& below = parts.nodes[size_t(child)];
            // This also catches a child that is listed twice and a node that names itself. With
            // two parents a node would be built twice, and the builder keeps one object for each
            // number.
            if (below.parent >= 0 || size_t(child) == i) GltfFile::refuse("a node has two parents");
            below.parent = int(i);
            parts.nodes[i].children.push_back(child);
        }
    }
    const tinygltf::Model& model = file.model();
    if (model.scenes.empty()) {
        for (size_t i = 0; i < parts.nodes.size(); i++) {
            if (parts.nodes[i].parent < 0) parts.roots.push_back(int(i));
        }
    } else {
        // The default scene is -1 when none is named, which leads to the first one. Nodes that the
        // scene doesn't reach stay in the list, so that the numbers still fit, but are under no
        // root.
        parts.roots = GltfFile::at(model.scenes, std::max(model.defaultScene, 0), "scene").nodes;
    }
    for (const int root : parts.roots) {
        if (GltfFile::at(parts.nodes, root, "node").parent >= 0) GltfFile::refuse("a node has two parents");
        checkTree(parts, root, 0);
    }
}

} // namespace

void readNodes(GltfFile& file, TemplateParts& parts) {
    const tinygltf::Model& model = file.model();
    // Two nodes with mesh 2 and skin 0 share one engine mesh. Mesh 2 with another skin is read
    // again, as the bind poses belong to the mesh.
    std::map<std::pair<int, int>, TemplateParts::Drawing> drawings; // by mesh and skin: nodes may share them
    for (const tinygltf::Node& from : model.nodes) {
        if (!from.matrix.empty()) GltfFile::refuse("the node " + from.name + " has a matrix, which can't be animated");
        TemplateParts::Node& node = parts.nodes.emplace_back();
        node.name = from.name;
        node.position = GltfFile::mirrored(vectorOf(from.translation, {}));
        node.rotation = GltfFile::mirrored(rotationOf(from.rotation));
        // Not mirrored like the two above: turning an axis round leaves the scale along it as it
        // was.
        node.scale = vectorOf(from.scale, Vector3::one);
        node.extras = GltfFile::extrasOf(from.extras_json_string);
        if (from.mesh >= 0) {
            const auto [drawing, isNew] = drawings.try_emplace({from.mesh, from.skin});
            if (isNew) drawing->second = readMesh(file, from.mesh, from.skin);
            node.drawing = drawing->second;
            // The builder looks up its objects by these numbers, so each must name a node.
            for (const int joint : node.drawing->joints) GltfFile::at(model.nodes, joint, "joint");
        }
        if (from.camera >= 0) node.camera = readCamera(GltfFile::at(model.cameras, from.camera, "camera"));
        if (const int light = lightOf(from); light >= 0) {
            node.light = readLight(GltfFile::at(model.lights, light, "light"));
        }
    }
    // Must come before the turning below, which asks for each node's parent.
    link(file, parts);

    // 180 degrees about y, which is its own opposite.
    const Quaternion turn{0, 1, 0, 0};
    // A turned node gets the turn after its own rotation, and its children get it before theirs,
    // which cancels it for them. A child at (1, 2, 3) goes to (-1, 2, -3) in the turned frame and
    // so stays where it was. A light below a camera gets both.
    for (TemplateParts::Node& node : parts.nodes) {
        if (node.parent >= 0 && parts.nodes[size_t(node.parent)].isTurned()) {
            node.position = turn * node.position;
            node.rotation = turn * node.rotation;
        }
        if (node.isTurned()) node.rotation = node.rotation * turn;
    }
}

void readMaterials(const GltfFile& file, TemplateParts& parts) {
    const tinygltf::Model& model = file.model();
    std::map<int, TexturePtr> textures;
    const auto textureOf = [&](int index) {
        const auto [texture, isNew] = textures.try_emplace(index);
        if (!isNew) return texture->second;
        const tinygltf::Texture& from = GltfFile::at(model.textures, index, "texture");
        Image image = file.image(from.source);
        // The empty entry stays in the map, so that the next material with this texture doesn't
        // try the image again.
        if (image.empty()) return texture->second;
        texture->second = create<Texture>(std::move(image), true);
        texture->second->name = model.images[size_t(from.source)].name;
        if (from.sampler >= 0) {
            const tinygltf::Sampler& sampler = GltfFile::at(model.samplers, from.sampler, "sampler");
            if (sampler.wrapS == TINYGLTF_TEXTURE_WRAP_CLAMP_TO_EDGE) texture->second->wrap = Texture::Wrap::Clamp;
            if (sampler.magFilter == TINYGLTF_TEXTURE_FILTER_NEAREST) texture->second->filter = Texture::Filter::Point;
        }
        return texture->second;
    };
    for (const tinygltf::Material& from : model.materials) {
        TemplateParts::Material& material = parts.materials.emplace_back();
        material.name = from.name;
        material.extras = GltfFile::extrasOf(from.extras_json_string);
        const tinygltf::PbrMetallicRoughness& base = from.pbrMetallicRoughness;
        if (base.baseColorFactor.size() == 4) {
            const std::vector<double>& color = base.baseColorFactor;
            material.color = {float(color[0]), float(color[1]), float(color[2]), float(color[3])};
        } else {
            material.color = Color::white;
        }
        if (const int texture = base.baseColorTexture.index; texture >= 0) {
            // A picture in a file of its own is only noted by its path, and the builder gets it
            // from the store. Otherwise the texture is made here.
            material.picture = file.pictureBeside(GltfFile::at(model.textures, texture, "texture").source);
            if (material.picture.empty()) material.texture = textureOf(texture);
        }
    }
}

TemplateParts readTemplate(QuenCore::ByteView content) {
    GltfFile file(content);
    TemplateParts parts;
    readNodes(file, parts);
    readMaterials(file, parts);
    readAnimations(file, parts);
    return parts;
}

} // namespace engine
