// A glTF 2.0 file, as text or binary, for the loader. It must hold all but its pictures itself: nothing is read beside
// it. What it says of its data is checked at each step, as files also come from the network.
//
// glTF is right-handed with the pictures' first row on top; what leaves the functions here is as the engine has it: the
// x axis turned round, v = 0 at the bottom.
#pragma once

#include "core/ASObject.h"
#include "core/Bytes.h"
#include "platform/engine/Maths.h"
#include "platform/engine/drawing/Image.h"

#include <tiny_gltf.h>

#include <cstdint>
#include <vector>

namespace engine {

class GltfFile {
public:
    explicit GltfFile(QuenCore::ByteView content); // an Error when it is broken

    const tinygltf::Model& model() const { return model_; }

    // The object that somebody has left in an "extras", or an empty one.
    static QuenCore::ObjectRef extrasOf(const std::string& json);

    // Numbers of an accessor, so many for each element; integers that stand for shares become these.
    std::vector<float> numbers(int accessor, int perElement);
    std::vector<std::uint32_t> integers(int accessor, int perElement);

    std::vector<Vector2> uvs(int accessor);
    std::vector<Vector3> points(int accessor);
    std::vector<Matrix> matrices(int accessor);

    static Vector3 mirrored(const Vector3& v) { return {-v.x, v.y, v.z}; }
    static Quaternion mirrored(const Quaternion& q) { return {q.x, -q.y, -q.z, q.w}; }

    QuenCore::ByteView viewed(int bufferView) const; // as it stands there

    Image image(int image) const;               // empty, with a line in the log, when it is broken
    std::string pictureBeside(int image) const; // the path of one that isn't inside; else empty

    // The element of a list, whose number comes from the file.
    template<class T>
    static const T& at(const std::vector<T>& list, int index, const char* what) {
        if (index < 0 || size_t(index) >= list.size()) refuse(std::string("there is no such ") + what);
        return list[size_t(index)];
    }
    [[noreturn]] static void refuse(const std::string& reason);

    // Before memory is taken for what the file asks for: little text can name much data.
    void charge(size_t count, size_t size);

private:
    struct Elements {
        const unsigned char* first;
        size_t count, stride;
        int type, size; // of each component
        bool normalized;
    };
    Elements elements(int accessor, int perElement);

    tinygltf::Model model_;
    size_t budget_; // bytes that may still be taken
};

} // namespace engine
