/*
 * Blends the clips of all enabled states into one pose and writes it to the objects. Each state's
 * tracks are bound to numbered nodes, which the states share, so that their values meet there. A
 * sample first sums the mean states by weight, divides by the weights, then puts the additive
 * states on top, and writes only what some state has moved. Time advances separately: a sample
 * reads the states' times but leaves them alone.
 */
#include "platform/engine/drawing/ClipAnimator.h"

#include "platform/engine/Fields.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Running.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr int kPosition = int(Clip::Value::Position), kRotation = int(Clip::Value::Rotation),
              kScale = int(Clip::Value::Scale), kFieldOfView = int(Clip::Value::FieldOfView);

// Blended rotations aren't of length 1, so they have to pass through here before use.
Quaternion quaternionOf(const Vector4& v) { return Quaternion{v.x, v.y, v.z, v.w}.normalized(); }

// A rotation and its negative are the same: sums take the one that is nearer.
void addTo(Vector4& sum, const Vector4& value, float weight, int kind) {
    const bool isFarWay = kind == kRotation && dot(sum, value) < 0;
    sum = sum + value * (isFarWay ? -weight : weight);
}

// The next key goes through addTo, so that a rotation takes the shorter way between two keys.
Vector4 keyAt(const Clip::Track& track, const Clip::Moment& moment) {
    Vector4 value = track.keys[size_t(moment.key)] * (1 - moment.share);
    addTo(value, track.keys[size_t(moment.next)], moment.share, int(track.value));
    return value;
}

} // namespace

// ---- one state

float ClipState::frameTime() const {
    // With a length of 2, time 5 gives 1 in a loop and 2 otherwise. Times below 0 stay on the
    // first frame, and a clip without length never reaches the division.
    const float end = length();
    if (time <= 0 || end <= 0) return 0;
    return wrapMode() == Wrap::Loop ? std::fmod(time, end) : std::min(time, end);
}

void ClipState::addLimit(SceneObject* top) {
    limits_.emplace_back(top);
    // Limits count only while binding, so the next sample has to bind the state again.
    isBound_ = false;
}

void ClipState::removeLimit(SceneObject* top) {
    std::erase(limits_, top);
    isBound_ = false;
}

// A limit whose object is gone matches nothing but still counts as a limit: the state then moves
// nothing rather than everything.
bool ClipState::moves(const SceneObject& node) const {
    return limits_.empty() || std::any_of(limits_.begin(), limits_.end(),
                                          [&node](const Ref<SceneObject>& top) { return top && node.isWithin(top); });
}

// ---- all of them

ClipState* ClipAnimator::find(std::string_view name) const {
    // Names may repeat, since add() doesn't check them: the first one added wins.
    for (const auto& state : states_) {
        if (state->name == name) return state.get();
    }
    return nullptr;
}

ClipState* ClipAnimator::add(Ref<Clip> clip, std::string name) {
    auto state = std::make_unique<ClipState>();
    state->clip = std::move(clip);
    state->name = std::move(name);
    return states_.emplace_back(std::move(state)).get();
}

void ClipAnimator::stop() {
    for (const auto& state : states_) {
        state->enabled = false;
        state->time = 0;
    }
}

void ClipAnimator::advanceAll(float seconds) {
    for (ClipAnimator* animator : Running<ClipAnimator>::all()) {
        bool plays = false;
        for (const auto& state : animator->states_) {
            if (!state->enabled) continue;
            // The time isn't wrapped here, frameTime() does that. It also runs on for a state with
            // no weight or no clip.
            state->time += state->speed * seconds;
            plays = true;
        }
        // An animator with no state on isn't sampled, so a pose that was set otherwise stays.
        if (plays) animator->sample();
    }
}

void ClipAnimator::sample() {
    // The order matters: the mean must be finished before additive states build on it, and the
    // weights must start at 0, because they show whether a value is still left over from the last
    // sample.
    for (Node& node : nodes_) node.weights = {};
    const bool hasMean = addAll(ClipState::Blend::Mean);
    for (Node& node : nodes_) finishMean(node);
    const bool hasMore = addAll(ClipState::Blend::Additive);
    if (hasMean || hasMore) write();
}

bool ClipAnimator::addAll(ClipState::Blend blend) {
    bool any = false;
    for (const auto& state : states_) {
        if (!state->enabled || state->weight <= 0 || !state->clip || state->blend != blend) continue;
        // Binding waits until a state is first needed. A path that finds no object then stays
        // unbound until the state's limits change.
        if (!state->isBound_) bind(*state);
        add(*state);
        any = true;
    }
    return any;
}

void ClipAnimator::add(const ClipState& state) {
    const Clip& clip = *state.clip;
    moments_.clear();
    // Looked up once for each timeline, not for each track.
    for (int i = 0; i < int(clip.timelines().size()); i++) moments_.push_back(clip.momentAt(i, state.frameTime()));
    for (size_t i = 0; i < state.nodes_.size(); i++) {
        if (state.nodes_[i] < 0) continue;
        const Clip::Track& track = clip.tracks()[i];
        const Vector4 key = keyAt(track, moments_[size_t(track.timeline)]);
        Node& node = nodes_[size_t(state.nodes_[i])];
        const int kind = int(track.value);
        if (state.blend == ClipState::Blend::Additive) {
            addOnTop(node, kind, track.keys.front(), key, state.weight);
        } else if (node.weights[kind] == 0) {
            node.values[kind] = key * state.weight;
        } else {
            addTo(node.values[kind], key, state.weight, kind);
        }
        node.weights[kind] += state.weight;
    }
}

// Divides the weighted sum by its weights: positions 10 at weight 1 and 20 at weight 3 sum to 70,
// and 70 / 4 = 17.5. Rotations skip this, as normalizing them later has the same effect.
void ClipAnimator::finishMean(Node& node) {
    for (int kind = 0; kind < 4; kind++) {
        // Without any state that says more, what comes on top starts from the rest pose: else it would pile up.
        if (node.weights[kind] == 0)
            node.values[kind] = node.rest[kind];
        else if (kind != kRotation)
            node.values[kind] = node.values[kind] * (1 / node.weights[kind]);
    }
}

// The change from the clip's first frame to now, as far as its weight goes.
void ClipAnimator::addOnTop(Node& node, int kind, const Vector4& first, const Vector4& now, float weight) {
    Vector4& value = node.values[kind];
    if (kind == kRotation) {
        // The turn from the first frame to now, in the node's own space: hence it is multiplied on
        // the right.
        const Quaternion change = quaternionOf(first).inverse() * quaternionOf(now);
        value = (quaternionOf(value) * slerp({}, change, weight)).parts();
    } else if (kind == kScale) {
        // Scales multiply instead of adding: from 2 to 3 at weight 0.5 the factor is 1 + (1.5 - 1)
        // * 0.5 = 1.25. A first scale of 0 has no ratio and changes nothing.
        const auto grown = [weight](float from, float to) { return from != 0 ? 1 + (to / from - 1) * weight : 1; };
        value = {value.x * grown(first.x, now.x), value.y * grown(first.y, now.y), value.z * grown(first.z, now.z), 0};
    } else {
        value = value + (now - first) * weight;
    }
}

void ClipAnimator::write() {
    for (const Node& node : nodes_) {
        SceneObject* moved = node.object;
        // The entry of an object that is gone stays in the list, because states refer to nodes by
        // their place in it.
        if (!moved) continue;
        const auto& [position, rotation, scale, fieldOfView] = node.values;
        // Only what has weight is written, so a clip that only turns a node leaves its position
        // and scale to others.
        const bool moves = node.weights[kPosition] > 0, turns = node.weights[kRotation] > 0;
        if (moves && turns)
            moved->setLocalPose(position.xyz(), quaternionOf(rotation));
        else if (moves)
            moved->setLocalPosition(position.xyz());
        else if (turns)
            moved->setLocalRotation(quaternionOf(rotation));
        if (node.weights[kScale] > 0) moved->setLocalScale(scale.xyz());
        if (node.weights[kFieldOfView] > 0 && node.camera) node.camera->fieldOfView = fieldOfView.x;
    }
}

// ---- what the tracks move

void ClipAnimator::bind(ClipState& state) {
    // One entry for each track, in the order of the tracks, since add() uses the same index for
    // both; -1 marks a track that moves nothing.
    state.isBound_ = true;
    state.nodes_.clear();
    for (const Clip::Track& track : state.clip->tracks()) {
        SceneObject* node = object()->find(track.path);
        state.nodes_.push_back(node && state.moves(*node) ? numberOf(*node) : -1);
    }
}

// States that move the same object get the same node, which is what lets them blend. Numbers are
// handed out rather than pointers, because the list may move in memory as it grows.
int ClipAnimator::numberOf(SceneObject& object) {
    for (size_t i = 0; i < nodes_.size(); i++) {
        if (nodes_[i].object == &object) return int(i);
    }
    Node& node = nodes_.emplace_back();
    node.object = &object;
    node.camera = object.get<Camera>();
    // The rest pose is the one found when the object is first bound; it isn't taken again later.
    node.rest = {Vector4(object.localPosition(), 0), object.localRotation().parts(), Vector4(object.localScale(), 0),
                 Vector4(node.camera ? node.camera->fieldOfView : 0, 0, 0, 0)};
    // An additive state may bind a new node after finishMean() has run, so the node has to start
    // out with usable values.
    node.values = node.rest;
    return int(nodes_.size()) - 1;
}

// ---- life

void ClipAnimator::visitFields(Fields& fields) {
    // A copy has the same clips in new states.
    const auto get = [this] {
        std::vector<std::pair<std::string, Ref<Clip>>> clips;
        for (const auto& state : states_) clips.emplace_back(state->name, state->clip);
        return clips;
    };
    fields.copied(get, [this](const std::vector<std::pair<std::string, Ref<Clip>>>& clips) {
        // Only names and clips carry over: the new states start at time 0 with full weight, and
        // are on only if their clip plays by itself.
        for (const auto& [name, clip] : clips) add(clip, name)->enabled = clip && clip->playsByItself;
    });
}

// This list is what advanceAll() goes through; sample() called by hand doesn't depend on it.
void ClipAnimator::onEnabled() { Running<ClipAnimator>::add(this); }
void ClipAnimator::onDisabled() { Running<ClipAnimator>::remove(this); }

} // namespace engine
