#include "datacheck/Ground.h"

#include "core/ASArray.h"
#include "datacheck/Glb.h"

namespace datacheck {

using namespace QuenCore;

namespace {

ObjectRef row(const ObjectRef& root, std::string_view list, std::int32_t index) {
    return root->get(list).array()->get(index).as<ObjectRef>();
}

// A list of numbers in the file's second part.
struct Accessor {
    static constexpr std::int32_t kUnsignedInt = 5125; // glTF's "componentType" of numbers with 32 bits

    Accessor(const ObjectRef& root, std::int32_t index) {
        const ObjectRef accessor = row(root, "accessors", index);
        const ObjectRef view = row(root, "bufferViews", accessor->getInteger("bufferView", 0));
        start = std::size_t(view->getInteger("byteOffset", 0) + accessor->getInteger("byteOffset", 0));
        count = std::size_t(accessor->getInteger("count", 0));
        isWide = accessor->getInteger("componentType", 0) == kUnsignedInt;
    }
    std::size_t start, count;
    bool isWide;
};

} // namespace

Ground::Ground(std::string_view glb) {
    const auto [root, numbers] = Glb(glb);
    const ObjectRef primitive = row(root, "meshes", 0)->get("primitives").array()->get(0).as<ObjectRef>();
    const Accessor places(root, primitive->get("attributes").object()->getInteger("POSITION", 0));
    const Accessor indices(root, primitive->getInteger("indices", 0));
    for (std::size_t i = 0; i < indices.count; i++) {
        const std::size_t corner = indices.isWide ? numberAt<std::uint32_t>(numbers, indices.start + i * 4)
                                                  : numberAt<std::uint16_t>(numbers, indices.start + i * 2);
        const std::size_t at = places.start + corner * 3 * sizeof(float);
        corners_.push_back({-numberAt<float>(numbers, at), numberAt<float>(numbers, at + 2 * sizeof(float))});
    }
}

bool Ground::has(float x, float z) const {
    for (std::size_t i = 0; i + 2 < corners_.size(); i += 3) {
        bool isLeft = false, isRight = false;
        for (std::size_t k = 0; k < 3; k++) {
            const Corner &from = corners_[i + k], &to = corners_[i + (k + 1) % 3];
            const float side = (to.x - from.x) * (z - from.z) - (to.z - from.z) * (x - from.x);
            isLeft |= side > 0;
            isRight |= side < 0;
        }
        if (!isLeft || !isRight) return true;
    }
    return false;
}

float Ground::shareOf(float x, float z, float radius) const {
    constexpr int kSteps = 10;
    int all = 0, found = 0;
    for (int i = -kSteps; i <= kSteps; i++) {
        for (int k = -kSteps; k <= kSteps; k++) {
            if (i * i + k * k > kSteps * kSteps) continue;
            all++;
            found += has(x + radius * float(i) / kSteps, z + radius * float(k) / kSteps);
        }
    }
    return float(found) / float(all);
}

} // namespace datacheck
