/*
 * Simulates particles on the CPU and draws each as a quad turned to the camera. Enabling registers
 * a system with Running, through which advanceAll() reaches it; a step ages and moves the
 * particles, removes the dead ones, then asks births() for a number and calls bear() that often.
 * Particles are kept in world space when world is set, else in the object's space, and bear(),
 * bounds() and draw() must agree on that. draw() changes no particle.
 */
#include "platform/engine/drawing/ParticleSystem.h"

#include "platform/engine/Fields.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Picture.h"
#include "platform/engine/drawing/Running.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr int kMostParticles = 10000; // whatever content asks for

// A source of its own: how effects look must not change what the game draws by lot.
float chance(float low = 0, float high = 1) {
    // One state for all systems, with a fixed start, so each run goes through the same sequence.
    // The shifts never lead from a nonzero state to zero, where it would stick. The upper 24 bits
    // fit a float exactly and give a share from 0 to just below 1.
    static std::uint32_t state = 0x9E3779B9;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return low + (high - low) * float(state >> 8) / float(1 << 24);
}

float chance(const ParticleSystem::Range& range) { return chance(range[0], range[1]); }

Vector3 chanceInSphere() {
    // An even height and an even turn spread directions evenly over the sphere. The cube root then
    // spreads the distance evenly over the volume: half of all points lie beyond 0.79 of the
    // radius.
    const float height = chance(-1, 1), turn = chance(0, 2 * kPi), out = std::sqrt(1 - height * height);
    return Vector3{out * std::cos(turn), height, out * std::sin(turn)} * std::cbrt(chance());
}

} // namespace

DESCRIBE_ENUM(ParticleSystem::Shape, NAME(Cone), NAME(Sphere), NAME(Box));

// ---- playing

void ParticleSystem::play() {
    // Only a run that has reached its end starts over; a paused one goes on from where it stood.
    if (!isPlaying_ && time_ >= duration && !loop) time_ = 0;
    isPlaying_ = true;
    isPaused_ = false;
}

void ParticleSystem::advanceAll(float seconds) {
    for (ParticleSystem* system : Running<ParticleSystem>::all()) system->advance(seconds);
}

void ParticleSystem::advance(float seconds) {
    if (isPaused_) return;
    for (Particle& p : particles_) {
        p.age += seconds;
        // Gravity pulls along y of the space the particles are kept in, so without world it turns
        // with the object. The new velocity already moves the particle in this step.
        p.velocity.y -= gravity * seconds;
        p.place += p.velocity * seconds;
        p.rotation += p.spin * seconds;
    }
    // Before the births, so that the dead make room under the limit.
    std::erase_if(particles_, [](const Particle& p) { return p.age >= p.life; });
    // A stopped system bears nothing more, but its particles live out their time; a paused one
    // stands still altogether.
    if (!isPlaying_) return;
    // Births that find no room are dropped, not owed to the next step.
    for (int i = births(seconds); i > 0 && count() < std::min(max, kMostParticles); i--) bear();
    // Checked after the births, so that the last step still brings those due before the end.
    if (!loop && time_ >= duration) isPlaying_ = false;
}

// Also moves the system's own time on.
int ParticleSystem::births(float seconds) {
    const float from = time_;
    time_ += seconds;
    const float most = float(clamp(max, 0, kMostParticles));
    // Without a loop only the time before the end counts: with a duration of 1, a step of 0.25
    // from 0.9 is paid for 0.1.
    owed_ += emits ? rate * (loop ? seconds : clamp(duration - from, 0.0f, seconds)) : 0;
    // The order of the arguments matters: std::min and std::max return the first one when a
    // comparison with NaN fails, so NaN passes the inner call and becomes 0 in the outer. The
    // upper limit keeps a very long step from bearing without bounds.
    owed_ = std::max(0.0f, std::min(owed_, most + 1)); // not a number: none
    int born = int(owed_ + 0.001f);                    // sums of frame times fall a little short
    // The fraction is carried over. At 20 a second and 30 steps a second, 0.67 is owed after the
    // first step and 1.33 after the second, which bears one and keeps 0.33.
    owed_ -= float(born);
    // A loop passes its end, where its bursts begin again.
    const float passed = loop && time_ >= duration && duration > 0 ? time_ - duration : -1;
    for (const auto [at, number] : bursts) {
        // The start of the step is included and its end is not, so a burst on the border between
        // two steps fires once. With a looped duration of 2, a step from 1.9 to 2.1 fires bursts
        // at 1.95 and, as passed is 0.1, also at 0.05.
        if (emits && ((at >= from && at < time_) || at < passed)) born += int(std::max(0.0f, std::min(number, most)));
    }
    if (passed >= 0) time_ = std::fmod(time_, duration);
    return born;
}

void ParticleSystem::bear() {
    Vector3 place, way = Vector3::forward;
    if (shape == Shape::Cone) {
        // The square root spreads places evenly over the disc. The lean grows with the distance
        // from the axis: with an angle of 30, a particle halfway out leans by 15 degrees and one
        // at the rim by 30.
        const float turn = chance(0, 2 * kPi), out = std::sqrt(chance()), lean = angle * kRadians * out;
        const Vector3 side{std::cos(turn), std::sin(turn), 0};
        place = side * (radius * out);
        way = side * std::sin(lean) + Vector3::forward * std::cos(lean);
    } else if (shape == Shape::Sphere) {
        place = chanceInSphere() * radius;
        // With a radius of 0 the place gives no direction, so one is drawn by lot.
        way = place.lengthSquared() > 0 ? place.normalized() : chanceInSphere().normalized();
    } else {
        place = {box.x * chance(-0.5f, 0.5f), box.y * chance(-0.5f, 0.5f), box.z * chance(-0.5f, 0.5f)};
    }
    Vector3 velocity = way * chance(speed);
    float size = chance(startSize);
    // Place, velocity and size are fixed in the world at birth, so the object can move on without
    // dragging them along. Otherwise draw() applies the object's transform anew each time.
    if (world) {
        const Matrix& toWorld = object()->toWorld();
        place = toWorld.point(place);
        velocity = toWorld.direction(velocity);
        size *= object()->scale().x;
    }
    particles_.push_back({place, velocity, 0, chance(lifetime), size, chance(rotation), chance(spin)});
}

// ---- looks

Color ParticleSystem::colorAt(float share) const {
    // Each key holds its share of life and then four colour parts; the search expects the keys in
    // rising order.
    if (colorOverLife.empty()) return color;
    size_t next = 0;
    while (next < colorOverLife.size() && colorOverLife[next][0] <= share) next++;
    const auto &a = colorOverLife[next > 0 ? next - 1 : 0],
               &b = colorOverLife[std::min(next, colorOverLife.size() - 1)];
    // Before the first key and after the last, both ends are the same key, and the test avoids
    // dividing by zero. Between keys at 0 and 0.5, a share of 0.25 gives 0.5.
    const float t = b[0] > a[0] ? (share - a[0]) / (b[0] - a[0]) : 0;
    return color * lerp(Color(a[1], a[2], a[3], a[4]), Color(b[1], b[2], b[3], b[4]), t);
}

Bounds ParticleSystem::bounds() const {
    if (particles_.empty()) return {object()->position(), {}};
    Bounds all{particles_.front().place, {}};
    float largest = 0;
    for (const Particle& p : particles_) {
        all.enclose(p.place);
        largest = std::max(largest, p.size + stretch * p.velocity.length());
    }
    // The curve itself is not looked at; having one simply doubles the margin.
    const float reach = largest * (sizeOverLife.count() ? 2.0f : 1.0f);
    all.extents += Vector3{reach, reach, reach};
    return world ? all : all.transformed(object()->toWorld());
}

namespace {

// By half its size, looking as before: else the ground on which smoke rises would cut it in two.
void bringForward(Vector3& place, float& half, const CameraView& view) {
    if (view.orthographic) {
        // Without perspective, moving towards the camera changes no size on screen, so half stays
        // as it is.
        place -= view.forward * half;
        return;
    }
    const Vector3 away = place - view.eye;
    // At distance 10 with half a size of 1, both distance and size shrink to 0.9 of what they
    // were, which looks the same from the eye. The limit of 0.5 keeps a close particle from being
    // moved past the eye.
    const float left = 1 - std::min(half / std::max(away.length(), kSmallest), 0.5f);
    place = view.eye + away * left;
    half *= left;
}

} // namespace

void ParticleSystem::draw(Picture& picture) {
    if (particles_.empty() || !material()) return;
    const CameraView& view = picture.view();
    const Matrix toWorld = world ? Matrix() : object()->toWorld();
    const float scale = world ? 1 : object()->scale().x;
    const int columns = clamp(sheet[0], 1, 64), rows = clamp(sheet[1], 1, 64), pictures = columns * rows;
    // The picture's quads are shared, so the start is noted in order to hand over just those added
    // here.
    const int first = picture.quads().count();

    for (const Particle& p : particles_) {
        const float share = p.life > 0 ? clamp01(p.age / p.life) : 1;
        float half = p.size * scale / 2 * (sizeOverLife.count() ? sizeOverLife.at(share) : 1);
        Vector3 place = toWorld.point(p.place);
        Color seen = colorAt(share);
        // Fades out near the camera: with nearest at 2, a particle is gone at distance 2, half
        // visible at 3 and full from 4 on.
        if (nearest > 0) seen.a *= clamp01((place - view.eye).length() / nearest - 1);
        if (seen.a <= 0) continue;
        if (stretch <= 0) bringForward(place, half, view);
        const float turn = p.rotation * kRadians;
        Vector3 right = (view.right * std::cos(turn) + view.up * std::sin(turn)) * half;
        Vector3 up = (view.up * std::cos(turn) - view.right * std::sin(turn)) * half;
        if (stretch > 0) { // along its way, its flat side to the camera
            const Vector3 way = toWorld.direction(p.velocity);
            // The whole length becomes the size plus speed times stretch, the same sum that
            // bounds() allows for.
            up = way.normalized() * (half + way.length() * stretch / 2);
            right = cross(way, view.orthographic ? view.forward : place - view.eye).normalized() * half;
        }
        // Rows of the sheet count from the top.
        const int number = std::min(int(share * float(pictures)), pictures - 1);
        const float width = 1 / float(columns), height = 1 / float(rows);
        // On a sheet of 4 columns and 2 rows, a share of 0.7 picks picture 5: column 1 of the
        // lower row, so u is 0.25 and v is 0. A share of 1 is held at the last picture.
        const float u = width * float(number % columns), v = 1 - height * float(number / columns + 1);
        const Color32 tint(seen);
        StreamVertex* corners = picture.quads().add();
        corners[0] = {place - right - up, {u, v}, tint};
        corners[1] = {place - right + up, {u, v + height}, tint};
        corners[2] = {place + right + up, {u + width, v + height}, tint};
        corners[3] = {place + right - up, {u + width, v}, tint};
    }
    picture.addQuads({.center = bounds().center, .layer = object()->layer}, first, picture.quads().count() - first,
                     *material());
}

// ---- life

void ParticleSystem::onEnabled() {
    Renderer::onEnabled();
    Running<ParticleSystem>::add(this);
    if (playOnStart) play();
}

// A pooled effect shows none of its past.
void ParticleSystem::onDisabled() {
    Renderer::onDisabled();
    Running<ParticleSystem>::remove(this);
    clear();
    isPlaying_ = false;
    time_ = 0;
}

void ParticleSystem::visitFields(Fields& fields) {
    Renderer::visitFields(fields);
    fields("duration", duration);
    fields("loop", loop);
    fields("playOnStart", playOnStart);
    fields("rate", rate);
    fields("bursts", bursts);
    fields("lifetime", lifetime);
    fields("speed", speed);
    // The names given here need not match the members: startSize goes by the name size.
    fields("size", startSize);
    fields("rotation", rotation);
    fields("spin", spin);
    fields("color", color);
    fields("gravity", gravity);
    fields("shape", shape);
    fields("angle", angle);
    fields("radius", radius);
    fields("box", box);
    fields("world", world);
    fields("sizeOverLife", sizeOverLife);
    fields("colorOverLife", colorOverLife);
    fields("sheet", sheet);
    fields("stretch", stretch);
    fields("nearest", nearest);
    fields("max", max);
    fields.copied(emits);
}

} // namespace engine
