#include "platform/skeletal/Skeleton.h"

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Json.h"

#include <algorithm>
#include <cmath>

namespace skeletal {

using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::Value;

namespace {

const ASObject& objectOf(const Value& value, const char* what) {
    if (!value.isObject()) throw QuenCore::FormatError(std::string(what) + " must be an object");
    return *value.object();
}

template<class Take>
void each(const Value& list, const char* what, Take take) {
    if (list.isNull()) return;
    if (!list.isArray()) throw QuenCore::FormatError(std::string(what) + " must be a list");
    for (const Value& element : *list.array()) take(element);
}

BonePose poseOf(const ASObject& keys, float scale) {
    return {keys.getFloat("x", 0), keys.getFloat("y", 0), keys.getFloat("rot", 0), keys.getFloat("scale", scale)};
}

// [[time, what], ...], in order of time.
template<class Key, class Make>
std::vector<Key> keysOf(const Value& list, Make make) {
    std::vector<Key> keys;
    each(list, "keys", [&](const Value& key) {
        if (!key.isArray() || key.array()->length() != 2) throw QuenCore::FormatError("a key must be [time, value]");
        keys.push_back({QuenCore::Convert::toFloat(key.array()->get(0)), make(key.array()->get(1))});
    });
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
    return keys;
}

BonePose changeAt(const std::vector<Animation::BoneKey>& keys, float time) {
    const auto after = std::find_if(keys.begin(), keys.end(), [&](const auto& key) { return key.time > time; });
    if (keys.empty()) return {};
    if (after == keys.begin()) return after->change;
    const auto before = std::prev(after);
    if (after == keys.end()) return before->change;
    const float share = (time - before->time) / (after->time - before->time);
    const BonePose &a = before->change, &b = after->change;
    return {std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share), std::lerp(a.rotation, b.rotation, share),
            std::lerp(a.scale, b.scale, share)};
}

} // namespace

Placement Placement::of(const BonePose& pose) {
    const float angle = pose.rotation * engine::kRadians, s = std::sin(angle) * pose.scale,
                c = std::cos(angle) * pose.scale;
    return {c, s, -s, c, pose.x, pose.y};
}

Placement Placement::operator*(const Placement& i) const {
    return {a * i.a + c * i.b, b * i.a + d * i.b,        a * i.c + c * i.d,
            b * i.c + d * i.d, a * i.tx + c * i.ty + tx, b * i.tx + d * i.ty + ty};
}

std::shared_ptr<const Skeleton> Skeleton::parse(std::string_view text) {
    const Value root = QuenCore::Json::decode(text);
    const ASObject& file = objectOf(root, "a skeleton");
    const auto skeleton = std::make_shared<Skeleton>();
    std::vector<std::string> names;
    const auto boneCalled = [&](const Value& name) {
        const auto found = std::find(names.begin(), names.end(), name.ToString());
        if (found == names.end()) throw QuenCore::FormatError("there is no bone \"" + name.ToString() + "\" yet");
        return static_cast<int>(found - names.begin());
    };
    each(file.get("bones"), "bones", [&](const Value& value) {
        const ASObject& bone = objectOf(value, "a bone");
        const Value& parent = bone.get("parent");
        skeleton->bones_.push_back({parent.isNull() ? -1 : boneCalled(parent), poseOf(bone, 1)});
        names.push_back(bone.get("name").ToString());
    });
    each(file.get("parts"), "parts", [&](const Value& value) {
        const ASObject& part = objectOf(value, "a part");
        skeleton->parts_.push_back({boneCalled(part.get("bone")), part.get("image").ToString(), part.getFloat("x", 0),
                                    part.getFloat("y", 0), part.getFloat("w", 0), part.getFloat("h", 0),
                                    part.getFloat("rot", 0)});
    });
    if (file.get("animations").isNull()) return skeleton;
    for (const auto& [name, value] : objectOf(file.get("animations"), "animations")) {
        const ASObject& source = objectOf(value, "an animation");
        Animation& animation = skeleton->animations_[std::string(name)];
        animation.length = std::max(source.getFloat("length", 0), 0.0f);
        if (!source.get("bones").isNull())
            for (const auto& [bone, keys] : objectOf(source.get("bones"), "bones"))
                animation.bones[boneCalled(Value(bone))] = keysOf<Animation::BoneKey>(
                    keys, [](const Value& change) { return poseOf(objectOf(change, "a change"), 0); });
        if (!source.get("parts").isNull())
            for (const auto& [part, keys] : objectOf(source.get("parts"), "parts"))
                animation.parts[QuenCore::Convert::toInt32(Value(part))] =
                    keysOf<Animation::PartKey>(keys, [](const Value& image) { return image.ToString(); });
    }
    return skeleton;
}

const Animation* Skeleton::find(std::string_view name) const {
    const auto found = animations_.find(name);
    return found == animations_.end() ? nullptr : &found->second;
}

void Skeleton::pose(const Animation* animation, float time, Pose& pose) const {
    pose.bones.resize(bones_.size());
    for (std::size_t i = 0; i < bones_.size(); ++i) {
        BonePose own = bones_[i].rest;
        if (animation) {
            if (const auto keys = animation->bones.find(static_cast<int>(i)); keys != animation->bones.end()) {
                const BonePose change = changeAt(keys->second, time);
                own = {own.x + change.x, own.y + change.y, own.rotation + change.rotation, own.scale + change.scale};
            }
        }
        const int parent = bones_[i].parent;
        pose.bones[i] =
            parent < 0 ? Placement::of(own) : pose.bones[static_cast<std::size_t>(parent)] * Placement::of(own);
    }
    pose.images.resize(parts_.size());
    for (std::size_t i = 0; i < parts_.size(); ++i) {
        pose.images[i] = &parts_[i].image;
        if (!animation) continue;
        const auto keys = animation->parts.find(static_cast<int>(i));
        if (keys == animation->parts.end()) continue;
        for (const Animation::PartKey& key : keys->second)
            if (key.time <= time) pose.images[i] = &key.image;
    }
}

} // namespace skeletal
