// A figure of flat pictures on bones, and how it moves. The file is JSON:
//
//   bones       [{name, parent, x, y, rot, scale}], parents first
//   parts       [{bone, image, x, y, w, h, rot}], back to front; x, y is the middle of the picture
//   animations  {name: {length, bones: {name: [[time, {x, y, rot, scale}], ...]},
//                               parts: {index: [[time, image or null], ...]}}}
//
// y runs up, angles are degrees anticlockwise, times seconds. Keys of bones are added to the rest pose and blend
// evenly; pictures change at once.
#pragma once

#include "platform/engine/Maths.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace skeletal {

struct BonePose {
    float x = 0, y = 0, rotation = 0, scale = 0;
};

// x' = a x + c y + tx, y' = b x + d y + ty.
struct Placement {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    static Placement of(const BonePose& pose);
    Placement operator*(const Placement& inner) const;
    engine::Vector2 apply(engine::Vector2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
};

struct Part {
    int bone = 0;
    std::string image;
    float x = 0, y = 0, width = 0, height = 0, rotation = 0;
};

struct Animation {
    struct BoneKey {
        float time;
        BonePose change;
    };
    struct PartKey {
        float time;
        std::string image; // empty: hidden
    };
    float length = 0;
    std::map<int, std::vector<BoneKey>> bones;
    std::map<int, std::vector<PartKey>> parts;
};

// What is seen at one moment.
struct Pose {
    std::vector<Placement> bones;
    std::vector<const std::string*> images; // by part; null or empty: hidden
};

class Skeleton {
public:
    // Raises an Error that names what is wrong.
    static std::shared_ptr<const Skeleton> parse(std::string_view text);

    const std::vector<Part>& parts() const { return parts_; }
    const Animation* find(std::string_view name) const; // null: there is none
    // Of the rest pose without an animation. `time` is within its length.
    void pose(const Animation* animation, float time, Pose& pose) const;

private:
    struct Bone {
        int parent = -1;
        BonePose rest;
    };
    std::vector<Bone> bones_;
    std::vector<Part> parts_;
    std::map<std::string, Animation, std::less<>> animations_;
};

} // namespace skeletal
