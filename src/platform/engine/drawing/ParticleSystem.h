// One emitter with its particles. Particles are born only in the frame's particle step, never inside a call: effects
// are switched on first and placed after.
#pragma once

#include "platform/engine/Curve.h"
#include "platform/engine/drawing/Renderer.h"

namespace QuenCore {
class EnumTable;
}

namespace engine {

class ParticleSystem : public Renderer {
public:
    using Range = std::array<float, 2>;     // the lowest and the highest; each particle gets its own
    enum class Shape { Cone, Sphere, Box }; // born in it, flying along the forward axis or, from a sphere, outwards

    // ---- what content says; times in seconds, lengths in units, angles in degrees
    float duration = 1;
    bool loop = false;
    bool playOnStart = true;
    bool emits = true;
    float rate = 10;             // births a second
    std::vector<Vector2> bursts; // time, count
    Range lifetime{1, 1}, speed{1, 1}, startSize{1, 1}, rotation{}, spin{};
    Color color = Color::white;
    float gravity = 0; // units a second, each second, downwards
    Shape shape = Shape::Cone;
    float angle = 25, radius = 0.1f; // the cone opens by this angle to each side
    Vector3 box = Vector3::one;
    bool world = false;                              // particles stay behind when the object moves on
    Curve sizeOverLife;                              // factors over the share of its life; none: 1
    std::vector<std::array<float, 5>> colorOverLife; // share, r, g, b, a: factors
    std::array<int, 2> sheet{1, 1}; // columns and rows of pictures in the texture, shown one after the other
    float stretch = 0;              // how many seconds of its way a particle covers; 0: it faces the camera
    float nearest = 0;              // m from the eye: closer ones aren't seen, those twice as far are as ever
    int max = 100;

    // ---- playing
    void play();
    void pause() { isPaused_ = true; }
    void stop() { isPlaying_ = false; } // those alive live on
    void clear() { particles_.clear(); }
    bool isPlaying() const { return isPlaying_ || !particles_.empty(); }
    float time() const { return time_; }
    void setTime(float time) { time_ = time; }
    int count() const { return int(particles_.size()); }

    // For all running systems of the scene.
    static void advanceAll(float seconds);

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

protected:
    void draw(Picture& picture) override;

private:
    struct Particle {
        Vector3 place, velocity; // in the object's space or in the world
        float age, life, size, rotation, spin;
    };

    void advance(float seconds);
    int births(float seconds);
    void bear();
    Color colorAt(float share) const;

    std::vector<Particle> particles_;
    bool isPlaying_ = false, isPaused_ = false;
    float time_ = 0;
    float owed_ = 0; // parts of a birth
};

const QuenCore::EnumTable& enumOf(ParticleSystem::Shape);

} // namespace engine
