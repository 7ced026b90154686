// Plays a flat figure on its object: drawn where the object stands, unlit, over what lies further back.
#pragma once

#include "platform/engine/drawing/Renderer.h"
#include "platform/skeletal/Skeleton.h"

#include <map>
#include <memory>
#include <string>

namespace skeletal {

void registerComponents(); // once, before any figure is loaded

// Draws the latest pose, also while the animation is off.
class SkeletonRenderer : public engine::Renderer {
public:
    void show(std::shared_ptr<const Skeleton> skeleton);
    Pose& pose() { return pose_; }

    engine::Bounds bounds() const override;

protected:
    void draw(engine::Picture& picture) override;

private:
    engine::Material* materialOf(const std::string& image);

    std::shared_ptr<const Skeleton> skeleton_;
    Pose pose_;
    std::map<std::string, engine::MaterialPtr> pictures_;
};

// Switched off, the figure keeps its pose.
class SkeletonAnimation : public engine::Component {
public:
    // Writing either starts anew.
    const std::string& animationName() const { return name_; }
    void setAnimationName(std::string name);
    bool loop() const { return loop_; }
    void setLoop(bool loop);

    bool hasAnimation(std::string_view name) const;
    // Replaces what plays. There is one track.
    void setAnimation(int track, std::string name, bool loop);

    void visitFields(engine::Fields& fields) override;
    void onCreated() override;
    void onFrame() override;

private:
    void restart();

    std::string file_, name_;
    bool loop_ = false;
    std::shared_ptr<const Skeleton> skeleton_;
    const Animation* animation_ = nullptr;
    float time_ = 0;
    engine::Ref<SkeletonRenderer> renderer_;
};

} // namespace skeletal
