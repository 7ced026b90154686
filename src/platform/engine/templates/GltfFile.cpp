/*
 * Has the library parse a glTF file from memory and hands out its data in the engine's types and
 * axes, throwing `FormatError` when something doesn't fit. `numbers` and `integers` go through
 * `elements`, which finds the accessor's bytes with `viewed`, checks type and extent and takes
 * their size from the file's one budget; `uvs`, `points` and `matrices` then reshape what
 * `numbers` gives. Pictures stay encoded until `image` is asked for one.
 */
#include "platform/engine/templates/GltfFile.h"

#include "core/Errors.h"
#include "core/Json.h"

#include <cmath>
#include <cstring>

namespace engine {

namespace {

constexpr size_t kMostData = size_t(256) << 20;
constexpr int kDeepestJson = 100;

// The reader of the library calls itself for each level.
void checkNesting(std::string_view json) {
    // 100 levels pass and the 101st is refused. Brackets inside a text don't count, hence
    // `inText`.
    int depth = 0;
    bool inText = false;
    for (size_t i = 0; i < json.size(); i++) {
        const char c = json[i];
        if (inText) {
            if (c == '\\') i++;
            if (c == '"') inText = false;
        } else if (c == '"') {
            inText = true;
        } else if (c == '{' || c == '[') {
            if (++depth > kDeepestJson) GltfFile::refuse("its JSON is nested too deeply");
        } else if (c == '}' || c == ']') {
            depth--;
        }
    }
}

template<class T>
T read(const unsigned char* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

std::uint32_t integerAt(const unsigned char* from, int type) {
    switch (type) {
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return *from;
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return read<std::uint16_t>(from);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return read<std::uint32_t>(from);
    }
    GltfFile::refuse("integers are of an unknown kind");
}

float numberAt(const unsigned char* from, int type, bool normalized) {
    // An unsigned byte of 51 becomes 51 / 255 = 0.2 when normalized and stays 51 otherwise. The
    // lower limit is for signed kinds, whose lowest value lies just beyond -1, as in -128 / 127.
    const auto share = [&](float value, float whole) { return normalized ? std::max(value / whole, -1.0f) : value; };
    switch (type) {
    case TINYGLTF_COMPONENT_TYPE_FLOAT: return read<float>(from);
    case TINYGLTF_COMPONENT_TYPE_BYTE: return share(read<std::int8_t>(from), 127);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return share(*from, 255);
    case TINYGLTF_COMPONENT_TYPE_SHORT: return share(read<std::int16_t>(from), 32767);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return share(read<std::uint16_t>(from), 65535);
    }
    GltfFile::refuse("numbers are of an unknown kind");
}

// Pictures are decoded by the engine, not by the library. It only keeps those that are written as text: of others it
// has not checked where they lie.
bool keepPicture(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* file, int size,
                 void*) {
    if (image->bufferView < 0) image->image.assign(file, file + size);
    return true;
}

} // namespace

void GltfFile::refuse(const std::string& reason) { throw QuenCore::FormatError(reason); }

void GltfFile::charge(size_t count, size_t size) {
    // Dividing can't overflow where count * size could. With 100 bytes left and a size of 16, 6
    // elements pass and leave 4 bytes; 7 are refused. `size` must not be 0. Nothing is given back,
    // so reading an accessor twice is charged twice.
    if (count > budget_ / size) refuse("it holds too much data");
    budget_ -= count * size;
}

GltfFile::GltfFile(QuenCore::ByteView content) : budget_(kMostData) {
    constexpr size_t kHeaderSize = 20; // of the file and its first part, which is the JSON text
    const bool isBinary = content.size() > kHeaderSize && std::memcmp(content.data(), "glTF", 4) == 0;
    const std::string_view text = QuenCore::textOf(content);
    if (isBinary) {
        // The length of the JSON part stands at byte 12. One that goes beyond the file is cut by
        // `substr`, and the start lies inside, as `isBinary` asks for more than 20 bytes.
        checkNesting(text.substr(kHeaderSize, read<std::uint32_t>(content.data() + 12)));
    } else {
        checkNesting(text);
    }

    tinygltf::TinyGLTF reader;
    reader.SetImageLoader(keepPicture, nullptr);
    reader.SetStoreOriginalJSONForExtrasAndExtensions(true);
    reader.SetFsCallbacks(
        {.FileExists = [](const std::string&, void*) { return false; },
         .ExpandFilePath = [](const std::string& path, void*) { return path; },
         .ReadWholeFile = [](std::vector<unsigned char>*, std::string*, const std::string&, void*) { return false; },
         .WriteWholeFile = nullptr,
         .user_data = nullptr});
    std::string error, warning;
    bool isRead = false;
    const auto size = static_cast<unsigned>(content.size());
    try {
        isRead = isBinary ? reader.LoadBinaryFromMemory(&model_, &error, &warning, content.data(), size)
                          : reader.LoadASCIIFromString(&model_, &error, &warning, text.data(), size, "");
    } catch (const std::exception& exception) {
        // What the library throws ends in the same `FormatError` as what it reports, with only the
        // first line of its text.
        error = exception.what();
    }
    if (!isRead) refuse(error.empty() ? "it is no glTF file" : error.substr(0, error.find('\n')));
}

QuenCore::ObjectRef GltfFile::extrasOf(const std::string& json) {
    QuenCore::Value extras = json.empty() ? QuenCore::Value() : QuenCore::Json::decode(json);
    return extras.isObject() ? std::move(extras).object() : QuenCore::ASObject::make();
}

QuenCore::ByteView GltfFile::viewed(int index) const {
    const tinygltf::BufferView& view = at(model_.bufferViews, index, "buffer view");
    const std::vector<unsigned char>& buffer = at(model_.buffers, view.buffer, "buffer").data;
    // Subtracting instead of adding the two keeps huge values from wrapping round. In a buffer of
    // 100 bytes, offset 90 passes with length 10 but not with 11.
    if (view.byteOffset > buffer.size() || view.byteLength > buffer.size() - view.byteOffset) {
        refuse("a buffer view reaches beyond its buffer");
    }
    // Points into `model_`, so it is valid only while this object lives.
    return {buffer.data() + view.byteOffset, view.byteLength};
}

GltfFile::Elements GltfFile::elements(int index, int perElement) {
    const tinygltf::Accessor& accessor = at(model_.accessors, index, "accessor");
    if (accessor.sparse.isSparse) refuse("sparse accessors aren't supported");
    QuenCore::ByteView data = viewed(accessor.bufferView);
    // An offset beyond the end leaves no bytes, which the test below refuses unless the count is
    // 0.
    data = data.subspan(std::min(accessor.byteOffset, data.size()));

    const int size = tinygltf::GetComponentSizeInBytes(std::uint32_t(accessor.componentType));
    if (size <= 0 || tinygltf::GetNumComponentsInType(std::uint32_t(accessor.type)) != perElement) {
        refuse("an accessor has the wrong type");
    }
    const size_t elementSize = size_t(size) * size_t(perElement);
    // The index is in range, since `viewed` has checked it. A stride of 0 means that the elements
    // lie close together.
    const size_t givenStride = model_.bufferViews[size_t(accessor.bufferView)].byteStride;
    const size_t stride = givenStride ? givenStride : elementSize;
    // The last element needs only its own size, not a whole stride. With 32 bytes, elements of 12
    // and a stride of 20, (32 - 12) / 20 = 1, so 2 elements fit and 3 don't. The test for
    // `elementSize` comes first to keep the subtraction from wrapping.
    if (accessor.count > 0 &&
        (data.size() < elementSize || accessor.count - 1 > (data.size() - elementSize) / stride)) {
        refuse("an accessor reaches beyond its data");
    }
    charge(accessor.count, elementSize);
    return {.first = data.data(),
            .count = accessor.count,
            .stride = stride,
            .type = accessor.componentType,
            .size = size,
            .normalized = accessor.normalized};
}

std::vector<float> GltfFile::numbers(int accessor, int perElement) {
    const Elements from = elements(accessor, perElement);
    std::vector<float> numbers;
    numbers.reserve(from.count * size_t(perElement));
    for (size_t i = 0; i < from.count; i++) {
        for (int part = 0; part < perElement; part++) {
            numbers.push_back(numberAt(from.first + i * from.stride + part * from.size, from.type, from.normalized));
            // A NaN would also slip through later tests such as that for sorted key times, as
            // "less than" is false for it on either side.
            if (!std::isfinite(numbers.back())) refuse("it has numbers without a value");
        }
    }
    return numbers;
}

std::vector<std::uint32_t> GltfFile::integers(int accessor, int perElement) {
    const Elements from = elements(accessor, perElement);
    std::vector<std::uint32_t> integers;
    integers.reserve(from.count * size_t(perElement));
    for (size_t i = 0; i < from.count; i++) {
        for (int part = 0; part < perElement; part++) {
            integers.push_back(integerAt(from.first + i * from.stride + part * from.size, from.type));
        }
    }
    return integers;
}

std::vector<Vector2> GltfFile::uvs(int accessor) {
    const std::vector<float> parts = numbers(accessor, 2);
    std::vector<Vector2> uvs(parts.size() / 2);
    for (size_t i = 0; i < uvs.size(); i++) uvs[i] = {parts[i * 2], 1 - parts[i * 2 + 1]};
    return uvs;
}

std::vector<Vector3> GltfFile::points(int accessor) {
    const std::vector<float> parts = numbers(accessor, 3);
    std::vector<Vector3> points(parts.size() / 3);
    for (size_t i = 0; i < points.size(); i++)
        points[i] = mirrored(Vector3{parts[i * 3], parts[i * 3 + 1], parts[i * 3 + 2]});
    return points;
}

std::vector<Matrix> GltfFile::matrices(int accessor) {
    const std::vector<float> parts = numbers(accessor, 16);
    std::vector<Matrix> matrices(parts.size() / 16);
    for (size_t i = 0; i < matrices.size(); i++) {
        for (int column = 0; column < 4; column++) {
            for (int row = 0; row < 4; row++) {
                // The parts come column by column. Turning x round on both sides changes the sign
                // where exactly one of row and column is 0: a shift of 2 along x (row 0, column 3)
                // becomes -2, while row 0, column 0 stays.
                const bool turns = (row == 0) != (column == 0);
                const float part = parts[i * 16 + size_t(column) * 4 + size_t(row)];
                matrices[i].at(row, column) = turns ? -part : part;
            }
        }
    }
    return matrices;
}

std::string GltfFile::pictureBeside(int index) const {
    const tinygltf::Image& image = at(model_.images, index, "image");
    // Bytes are there when the picture was written as text in the file itself, so such a one has
    // no path to give.
    return image.bufferView < 0 && image.image.empty() ? image.uri : "";
}

Image GltfFile::image(int index) const {
    const tinygltf::Image& image = at(model_.images, index, "image");
    const QuenCore::ByteView file = image.bufferView < 0 ? QuenCore::ByteView(image.image) : viewed(image.bufferView);
    return readImage(file, image.name.empty() ? "a picture" : image.name);
}

} // namespace engine
