// Plays clips on its object and what is below it. Scenery plays by itself; the game's figures switch states on, sample
// them by hand and switch them off again.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Clip.h"

#include <array>
#include <memory>

namespace engine {

class Camera;
class ClipAnimator;

// One clip in the hands of an animator.
class ClipState {
public:
    enum class Blend {
        Mean,
        Additive
    }; // Additive: what has changed since the clip's first frame, on top of the others

    std::string name;
    Ref<Clip> clip; // may be none
    float time = 0; // seconds; runs on beyond the length
    float speed = 1;
    float weight = 1;
    bool enabled = false;
    Wrap wrap = Wrap::Default;
    Blend blend = Blend::Mean;

    float length() const { return clip ? clip->length() : 0; }
    Wrap wrapMode() const { return wrap != Wrap::Default ? wrap : clip ? clip->wrap : Wrap::Once; }

    // With at least one limit, only these objects move and what is below them. Change them while the state is off.
    void addLimit(SceneObject* top);
    void removeLimit(SceneObject* top);

private:
    friend class ClipAnimator;

    float frameTime() const; // what the wrap mode makes of the time
    bool moves(const SceneObject& node) const;

    std::vector<int> nodes_; // by track: its place in the animator's list
    bool isBound_ = false;
    std::vector<Ref<SceneObject>> limits_;
};

class ClipAnimator : public Component {
public:
    // In the order of adding; they stay where they are.
    const std::vector<std::unique_ptr<ClipState>>& states() const { return states_; }
    ClipState* find(std::string_view name) const; // none if missing
    ClipState* add(Ref<Clip> clip, std::string name);
    ClipState* add(Ref<Clip> clip) { return add(clip, clip ? clip->name : std::string()); }

    // Writes the pose of all states that are on, at once. Neither times nor states change; without any that is on the
    // pose stays.
    void sample();
    void stop(); // all off, at time 0; the pose stays

    // Moves all animators of the scene that play by themselves.
    static void advanceAll(float seconds);

    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

private:
    // What moves. The arrays go by Clip::Value.
    struct Node {
        Ref<SceneObject> object;
        Ref<Camera> camera;
        std::array<Vector4, 4> rest, values;
        std::array<float, 4> weights{}; // of all states that move it; 0: it stays as it is
    };

    void bind(ClipState& state);
    int numberOf(SceneObject& object);
    bool addAll(ClipState::Blend blend); // whether there were any
    void add(const ClipState& state);
    static void finishMean(Node& node);
    static void addOnTop(Node& node, int kind, const Vector4& first, const Vector4& now, float weight);
    void write();

    std::vector<std::unique_ptr<ClipState>> states_;
    std::vector<Node> nodes_;
    std::vector<Clip::Moment> moments_; // of the state being added, by timeline
};

} // namespace engine
