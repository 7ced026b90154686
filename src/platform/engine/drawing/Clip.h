// Recorded motion of a tree of objects: for each node, named by its path below the animator, values at some times.
#pragma once

#include "platform/engine/Asset.h"
#include "platform/engine/Curve.h"
#include "platform/engine/Maths.h"

#include <string>
#include <vector>

namespace engine {

enum class Wrap { Default, Once, Loop, Clamp }; // Default: as the clip itself says; Once and Clamp keep the last frame

class Clip : public Asset {
public:
    enum class Value : std::uint8_t { Position, Rotation, Scale, FieldOfView };

    struct Track {
        std::string path; // empty: the animator's own object
        Value value;
        int timeline;
        std::vector<Vector4> keys; // one for each time; between them they blend evenly
    };

    // A place between two keys.
    struct Moment {
        int key = 0, next = 0;
        float share = 0; // of the next one
    };

    const char* kindName() const override { return "Clip"; }

    Wrap wrap = Wrap::Once;
    bool playsByItself = false; // in every copy of the model that it comes with

    // Tracks of equal times share one timeline, which makes them cheap to play. Times rise from 0; keys are as many.
    void addTrack(std::string path, Value value, const std::vector<float>& times, std::vector<Vector4> keys);
    void addFieldOfView(std::string path, const Curve& curve);

    float length() const { return length_; } // seconds
    const std::vector<Track>& tracks() const { return tracks_; }
    const std::vector<std::vector<float>>& timelines() const { return timelines_; }
    Moment momentAt(int timeline, float time) const;

private:
    float length_ = 0;
    std::vector<Track> tracks_;
    std::vector<std::vector<float>> timelines_;
};

} // namespace engine
