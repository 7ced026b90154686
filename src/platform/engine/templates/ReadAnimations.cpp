/*
 * Turns each animation of a glTF file into a clip whose keys can be blended evenly. It looks up
 * the node that animates the clip, then for each channel finds the path to the moved node, reads
 * times and values and brings them into the engine's axes; wrap mode, autoplay and field of view
 * come from the extras. Curves and steps are rewritten as plain keys on the way. Nodes with names,
 * parents and extras, and the roots, must be in `parts` before `readAnimations` is called, as
 * animators and paths are found there.
 */
#include "platform/engine/templates/GltfFile.h"
#include "platform/engine/templates/TemplateParts.h"

#include "core/Convert.h"
#include "core/Log.h"
#include "core/Round.h"
#include "platform/engine/Fields.h"

#include <algorithm>

namespace engine {

namespace {

struct Track {
    std::vector<float> times;
    std::vector<Vector4> keys;
};

// What the engine blends evenly between keys is made of what glTF holds or curves between them.
void hold(Track& track) {
    // Keys A at 0 and B at 1 become A at 0, A at 1 and B at 1: the value stands still, then jumps
    // between two keys of the same time.
    Track held;
    for (size_t i = 0; i < track.keys.size(); i++) {
        if (i > 0) {
            held.times.push_back(track.times[i]);
            held.keys.push_back(track.keys[i - 1]);
        }
        held.times.push_back(track.times[i]);
        held.keys.push_back(track.keys[i]);
    }
    track = std::move(held);
}

// The keys are slope in, value and slope out of each time.
void flatten(Track& track, GltfFile& file) {
    constexpr float perSecond = 30;
    // Taken before the loop below, as two keys far apart are enough to ask for a huge number of
    // samples. 2 seconds count as 60 keys.
    file.charge(size_t(QuenCore::Round::up<std::int64_t>((track.times.back() - track.times.front()) * perSecond)),
                sizeof(Vector4));
    std::array<Curve, 4> curves;
    for (size_t part = 0; part < 4; part++) {
        const auto get = [&](size_t key) { return (&track.keys[key].x)[part]; };
        std::vector<Curve::Key> keys;
        for (size_t i = 0; i < track.times.size(); i++) {
            // Key 1 has its slope in at 3, its value at 4 and its slope out at 5; the curve's key
            // takes the value first.
            keys.push_back({track.times[i], get(i * 3 + 1), get(i * 3), get(i * 3 + 2)});
        }
        curves[part] = Curve(std::move(keys));
    }
    const float first = track.times.front(), last = track.times.back();
    track = {};
    // The last time becomes a key itself: from 0 to 0.05 the times are 0, 0.033 and 0.05. A single
    // time gives one key.
    for (int i = 0; track.times.empty() || track.times.back() < last; i++) {
        const float time = std::min(first + float(i) / perSecond, last);
        track.times.push_back(time);
        track.keys.push_back({curves[0].at(time), curves[1].at(time), curves[2].at(time), curves[3].at(time)});
    }
}

class AnimationReader {
public:
    AnimationReader(GltfFile& file, TemplateParts& parts) : file_(file), parts_(parts) {}

    void read(const tinygltf::Animation& from) {
        TemplateParts::Animation& animation = parts_.animations.emplace_back();
        animation.clip = create<Clip>();
        animation.clip->name = from.name;
        animation.animator = animatorOf(from.name);
        for (const tinygltf::AnimationChannel& channel : from.channels) {
            if (channel.target_path != "weights" && channel.target_node >= 0) addTrack(animation, from, channel);
        }
        readExtras(*animation.clip, *GltfFile::extrasOf(from.extras_json_string));
    }

private:
    // The node whose ClipAnimator names the clip; none: -1.
    int animatorOf(const std::string& clip) const {
        // The first node in the list wins when several name the clip.
        for (size_t i = 0; i < parts_.nodes.size(); i++) {
            const QuenCore::Value& components = parts_.nodes[i].extras->get("components");
            if (!components.isArray()) continue;
            for (const QuenCore::Value& component : *components.array()) {
                if (!component.isObject()) continue;
                const QuenCore::Value& clips = component.object()->get("clips");
                if (clips.isArray() && clips.array()->contains(clip)) return int(i);
            }
        }
        return -1;
    }

    // The names from below `top` to the node, or from below the template's root.
    std::optional<std::string> pathBelow(int top, int node) const {
        std::string path;
        // With several roots there is one more object above them.
        const int end = top >= 0 ? top : parts_.roots.size() == 1 ? parts_.roots[0] : -1;
        // For a "foot" under a "leg" under the animator this gives "leg/foot"; the animator itself
        // has the empty path. Running past a root without meeting `end` means that the node lies
        // elsewhere.
        for (; node != end; node = parts_.nodes[size_t(node)].parent) {
            if (node < 0) return std::nullopt;
            path = parts_.nodes[size_t(node)].name + (path.empty() ? "" : "/") + path;
        }
        return path;
    }

    Track readTrack(const tinygltf::AnimationSampler& sampler, int partsPerKey) {
        Track track{.times = file_.numbers(sampler.input, 1)};
        const std::vector<float> numbers = file_.numbers(sampler.output, partsPerKey);
        const auto perKey = size_t(partsPerKey);
        for (size_t i = 0; i < numbers.size() / perKey; i++) {
            const float* from = &numbers[i * perKey];
            track.keys.push_back({from[0], from[1], from[2], partsPerKey == 4 ? from[3] : 0});
        }
        const bool isCurved = sampler.interpolation == "CUBICSPLINE";
        // Curves hold three values for each time. Empty times are refused here, before `flatten`
        // asks for the first and last; equal times may follow each other.
        if (track.times.empty() || track.keys.size() != track.times.size() * (isCurved ? 3 : 1) ||
            !std::ranges::is_sorted(track.times) || track.times[0] < 0) {
            GltfFile::refuse("an animation's times and values don't fit together");
        }
        if (isCurved) flatten(track, file_);
        if (sampler.interpolation == "STEP") hold(track);
        return track;
    }

    void addTrack(TemplateParts::Animation& animation, const tinygltf::Animation& from,
                  const tinygltf::AnimationChannel& channel) {
        const TemplateParts::Node& node = GltfFile::at(parts_.nodes, channel.target_node, "node");
        const std::optional<std::string> path = pathBelow(animation.animator, channel.target_node);
        if (!path) {
            QuenCore::Log::Warn("clip " + from.name + " moves " + node.name + ", which isn't below its animator");
            return;
        }
        const bool isRotation = channel.target_path == "rotation";
        Track track = readTrack(GltfFile::at(from.samplers, channel.sampler, "sampler"), isRotation ? 4 : 3);
        // As the nodes themselves: mirrored, and turned with cameras and lights.
        const Quaternion turn{0, 1, 0, 0};
        // A turned node carries an extra half turn about y, which its children must undo. With
        // such a parent, the place (1, 2, 3) is mirrored to (-1, 2, 3) and then turned to (1, 2,
        // -3).
        const bool isParentTurned = node.parent >= 0 && parts_.nodes[size_t(node.parent)].isTurned();
        // Scale needs no change: mirroring x and half turns about y leave the lengths along the
        // axes as they are.
        Clip::Value value = Clip::Value::Scale;
        if (isRotation) {
            value = Clip::Value::Rotation;
            Vector4 last;
            for (Vector4& key : track.keys) {
                Quaternion rotation = GltfFile::mirrored(Quaternion{key.x, key.y, key.z, key.w}.normalized());
                if (isParentTurned) rotation = turn * rotation;
                if (node.isTurned()) rotation = rotation * turn;
                key = {rotation.x, rotation.y, rotation.z, rotation.w};
                if (dot(key, last) < 0) key = -key; // the same rotation, by the shorter way
                // Kept after the change of sign, so that the next key is compared with this one as
                // it is stored.
                last = key;
            }
        } else if (channel.target_path == "translation") {
            value = Clip::Value::Position;
            for (Vector4& key : track.keys) {
                const Vector3 place = GltfFile::mirrored(key.xyz());
                key = {isParentTurned ? turn * place : place, 0};
            }
        }
        animation.clip->addTrack(*path, value, track.times, std::move(track.keys));
    }

    static void readExtras(Clip& clip, const QuenCore::ASObject& extras) {
        const QuenCore::Value& wrap = extras.get("wrap");
        if (wrap.isText()) {
            const std::string_view name = wrap.text();
            // Unknown names mean Once; without a text the clip keeps the mode it was made with.
            clip.wrap = name == "loop" ? Wrap::Loop : name == "clamp" ? Wrap::Clamp : Wrap::Once;
        }
        clip.playsByItself = QuenCore::Convert::toBool(extras.get("default"));
        const QuenCore::Value& fov = extras.get("fov");
        if (!fov.isObject()) return;
        for (const auto& [path, curve] : *fov.object()) {
            clip.addFieldOfView(std::string(path), Fields::curveOf(curve));
        }
    }

    // Not const, since reading a track takes from the file's budget.
    GltfFile& file_;
    TemplateParts& parts_;
};

} // namespace

void readAnimations(GltfFile& file, TemplateParts& parts) {
    AnimationReader reader(file, parts);
    for (const tinygltf::Animation& animation : file.model().animations) reader.read(animation);
}

} // namespace engine
