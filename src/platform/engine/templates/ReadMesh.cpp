/*
 * Turns one mesh of a glTF file, with its skin if it has one, into an engine mesh and the
 * materials and joints that go with it. Pieces are read in file order: their vertices run together
 * into common streams, while their triangles stay apart, one sub-mesh for each piece. After the
 * last piece the streams are evened out and handed to the mesh, followed by the bind poses of a
 * skin.
 */
#include "platform/engine/templates/GltfFile.h"
#include "platform/engine/templates/TemplateParts.h"

#include <algorithm>
#include <limits>

namespace engine {

namespace {

// The streams of all pieces of a mesh, one after the other. A piece that lacks a stream which another has gets zeros.
struct Streams {
    // The vertices set the measure: in the end each other stream is either empty or just as long.
    std::vector<Vector3> vertices, normals;
    std::array<std::vector<Vector2>, Mesh::kUvChannels> uvs;
    std::vector<Color> colors;
    std::vector<BoneWeight> weights;

    // Call it before the piece's own points join the vertices, whose size is then the number of
    // earlier points. If a first piece of 100 points has no colours and a second of 20 has, the
    // stream becomes 100 fillers and then 20 colours.
    template<class T>
    void append(std::vector<T>& stream, const std::vector<T>& more, const T& filler = {}) {
        if (more.empty()) return;
        stream.resize(vertices.size(), filler);
        stream.insert(stream.end(), more.begin(), more.end());
    }
    // Closes the gap left by pieces that came after the last one with the stream. A stream that no
    // piece has stays empty.
    void fillUp() {
        const auto fill = [&](auto& stream, auto filler) {
            if (!stream.empty()) stream.resize(vertices.size(), filler);
        };
        fill(normals, Vector3::up);
        for (auto& uv : uvs) fill(uv, Vector2());
        fill(colors, Color::white);
        fill(weights, BoneWeight());
    }
};

// Each vertex has four bones, and their weights are scaled to a sum of 1: 2, 1, 1, 0 becomes 0.5,
// 0.25, 0.25, 0.
std::vector<BoneWeight> readWeights(GltfFile& file, int joints, int weights) {
    const std::vector<std::uint32_t> bones = file.integers(joints, 4);
    const std::vector<float> shares = file.numbers(weights, 4);
    if (bones.size() != shares.size()) GltfFile::refuse("its skin has not as many weights as joints");
    std::vector<BoneWeight> all(bones.size() / 4);
    for (size_t i = 0; i < all.size(); i++) {
        float sum = 0;
        for (size_t part = 0; part < 4; part++) sum += shares[i * 4 + part];
        for (size_t part = 0; part < 4; part++) {
            all[i].bones[part] = int(std::min(bones[i * 4 + part], 255u));
            // Without any weight the vertex hangs wholly on its first bone, and nothing is divided
            // by zero.
            all[i].weights[part] = sum > 0 ? shares[i * 4 + part] / sum : part == 0;
        }
    }
    return all;
}

std::vector<Color> readColors(GltfFile& file, int accessor) {
    // Colours may come without alpha, as three numbers each instead of four; alpha is then 1.
    const int parts = GltfFile::at(file.model().accessors, accessor, "accessor").type == TINYGLTF_TYPE_VEC3 ? 3 : 4;
    const std::vector<float> numbers = file.numbers(accessor, parts);
    std::vector<Color> colors(numbers.size() / size_t(parts));
    for (size_t i = 0; i < colors.size(); i++) {
        const float* from = &numbers[i * size_t(parts)];
        colors[i] = {from[0], from[1], from[2], parts == 4 ? from[3] : 1};
    }
    return colors;
}

// The two strongest bones of each vertex as a colour: number, weight, number, weight. Such meshes can be merged without
// their skins.
std::vector<Color32> packedSkin(const std::vector<BoneWeight>& weights) {
    std::vector<Color32> packed;
    for (const BoneWeight& weight : weights) {
        std::array<size_t, 4> order{0, 1, 2, 3};
        std::ranges::stable_sort(order, [&](size_t a, size_t b) { return weight.weights[a] > weight.weights[b]; });
        const float first = weight.weights[order[0]], second = weight.weights[order[1]];
        // The two shares add up to 255: weights of 0.6 and 0.2 give 191 and 64. The lower bound
        // keeps two zero weights from dividing by zero.
        const auto share = std::uint8_t(std::lround(255 * first / std::max(first + second, 1e-6f)));
        packed.emplace_back(std::uint8_t(weight.bones[order[0]]), share, std::uint8_t(weight.bones[order[1]]),
                            std::uint8_t(255 - share));
    }
    return packed;
}

class MeshReader {
public:
    MeshReader(GltfFile& file, int mesh, int skin)
        : file_(file), source_(GltfFile::at(file.model().meshes, mesh, "mesh")), skin_(skin) {}

    // Good for one call, as the drawing is moved out at the end.
    TemplateParts::Drawing read() {
        drawing_.mesh = create<Mesh>();
        drawing_.mesh->name = source_.name;
        for (const tinygltf::Primitive& primitive : source_.primitives) {
            // glTF means triangles when no mode is given. Lines and points are passed over and get
            // neither sub-mesh nor surface.
            if (primitive.mode == TINYGLTF_MODE_TRIANGLES || primitive.mode == -1) addPiece(primitive);
        }
        streams_.fillUp();
        fillMesh();
        return std::move(drawing_);
    }

private:
    int find(const tinygltf::Primitive& primitive, const std::string& attribute) const {
        const auto found = primitive.attributes.find(attribute);
        return found == primitive.attributes.end() ? -1 : found->second;
    }

    void addPiece(const tinygltf::Primitive& primitive) {
        const std::vector<Vector3> points = file_.points(find(primitive, "POSITION"));
        // An attribute the piece lacks adds nothing here, and Streams fills the gap. One that is
        // there needs a value for each point, because a triangle's corner picks from all streams
        // with the same number.
        const auto read = [&](const std::string& name, auto& stream, auto reader, auto filler) {
            const int accessor = find(primitive, name);
            if (accessor < 0) return;
            const auto more = reader(accessor);
            if (more.size() != points.size()) GltfFile::refuse("a mesh has streams of different lengths");
            streams_.append(stream, more, filler);
        };
        read(
            "NORMAL", streams_.normals, [&](int at) { return file_.points(at); }, Vector3::up);
        for (int i = 0; i < Mesh::kUvChannels; i++) {
            read(
                "TEXCOORD_" + std::to_string(i), streams_.uvs[size_t(i)], [&](int at) { return file_.uvs(at); },
                Vector2());
        }
        read(
            "COLOR_0", streams_.colors, [&](int at) { return readColors(file_, at); }, Color::white);
        if (skin_ >= 0 && find(primitive, "JOINTS_0") >= 0) {
            const int weights = find(primitive, "WEIGHTS_0");
            read(
                "JOINTS_0", streams_.weights, [&](int at) { return readWeights(file_, at, weights); }, BoneWeight());
        }
        addTriangles(primitive.indices, std::uint32_t(points.size()));
        // Only now, since append and addTriangles both take the size of this stream as the place
        // where the piece begins.
        streams_.vertices.insert(streams_.vertices.end(), points.begin(), points.end());
        // Checked here because the builder later uses the number as an index without checking it.
        if (primitive.material >= 0) GltfFile::at(file_.model().materials, primitive.material, "material");
        drawing_.surfaces.push_back({primitive.material, skin_ >= 0});
    }

    // The mirrored axis has turned the triangles round: they are turned back here.
    void addTriangles(int indices, std::uint32_t count) {
        std::vector<std::uint32_t> corners;
        if (indices >= 0) {
            corners = file_.integers(indices, 1);
        } else {
            for (std::uint32_t i = 0; i < count; i++) corners.push_back(i);
        }
        // Corners left over from the last whole triangle are dropped: 11 become 9.
        corners.resize(corners.size() / 3 * 3);
        const auto first = std::uint32_t(streams_.vertices.size());
        for (std::uint32_t& corner : corners) {
            // Compared before the shift, as afterwards a wrong corner could pass for a vertex of
            // another piece.
            if (corner >= count) GltfFile::refuse("a triangle names a vertex that isn't there");
            corner += first;
        }
        for (size_t i = 0; i < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
        triangles_.push_back(std::move(corners));
    }

    void fillMesh() {
        Mesh& mesh = *drawing_.mesh;
        mesh.setVertices(streams_.vertices);
        mesh.setNormals(streams_.normals);
        for (int i = 0; i < Mesh::kUvChannels; i++) mesh.setUv(streams_.uvs[size_t(i)], i);
        // Any value but null switches it on, even false. The packed weights then take the place of
        // the vertex colours, and the mesh gets no bone weights.
        const bool isPacked = !GltfFile::extrasOf(source_.extras_json_string)->get("packskin").isNull();
        if (isPacked) {
            mesh.setColors(packedSkin(streams_.weights));
        } else {
            mesh.setColors(streams_.colors);
            mesh.setBoneWeights(streams_.weights);
        }
        mesh.setSubMeshCount(int(triangles_.size()));
        for (size_t i = 0; i < triangles_.size(); i++) mesh.setTriangles(triangles_[i], int(i));
        if (skin_ >= 0) addSkin();
    }

    void addSkin() {
        const tinygltf::Skin& skin = GltfFile::at(file_.model().skins, skin_, "skin");
        drawing_.joints = skin.joints;
        std::vector<Matrix> bindPoses(skin.joints.size());
        // glTF may leave the bind poses out, and each joint then has a default Matrix. Poses
        // beyond the number of joints are cut off below.
        if (skin.inverseBindMatrices >= 0) bindPoses = file_.matrices(skin.inverseBindMatrices);
        if (bindPoses.size() < skin.joints.size()) GltfFile::refuse("a skin has fewer bind poses than joints");
        bindPoses.resize(skin.joints.size());
        drawing_.mesh->setBindPoses(bindPoses);
    }

    GltfFile& file_;
    // Refers into the file's model, so the file must outlive the reader.
    const tinygltf::Mesh& source_;
    int skin_;
    TemplateParts::Drawing drawing_;
    Streams streams_;
    // By sub-mesh, in step with the surfaces of the drawing.
    std::vector<std::vector<std::uint32_t>> triangles_;
};

} // namespace

TemplateParts::Drawing readMesh(GltfFile& file, int mesh, int skin) { return MeshReader(file, mesh, skin).read(); }

} // namespace engine
