/*
 * Keeps the list of lights that are on and picks from it those that light an object.
 * LightChoice::gather() must run first; sunOf(), lampsNear() and shadowCaster() answer from what
 * it collected. The choice holds bare pointers and the lamps' positions at that moment, so it has
 * to be gathered anew after lights move, change or go away.
 */
#include "platform/engine/drawing/Light.h"

#include "platform/engine/Fields.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Running.h"

#include <algorithm>

namespace engine {

namespace {

// Green counts most and blue least: white at intensity 1 gives 1, pure blue at intensity 5 only
// 0.5.
float brightness(const Light& light) {
    return light.intensity * (0.3f * light.color.r + 0.6f * light.color.g + 0.1f * light.color.b);
}

// The lightmap already holds the light of a baked one, which would otherwise count twice.
bool reaches(const Light& light, int layer, bool hasLightmap) {
    return light.mask.has(layer) && !(hasLightmap && light.bakedIndex >= 0);
}

} // namespace

DESCRIBE_ENUM(Light::Kind, NAME(Directional), NAME(Point));
DESCRIBE_ENUM(Light::Shadows, NAME(None), NAME(Hard), NAME(Soft));

const std::vector<Light*>& Light::all() { return Running<Light>::all(); }
void Light::onEnabled() { Running<Light>::add(this); }
void Light::onDisabled() { Running<Light>::remove(this); }

void Light::visitFields(Fields& fields) {
    fields("kind", kind);
    fields("color", color);
    fields("intensity", intensity);
    fields("range", range);
    fields("shadows", shadows);
    fields("mask", mask);
    fields.copied(bakedIndex);
}

void LightChoice::gather(LayerMask seen) {
    suns_.clear();
    lamps_.clear();
    shadowCaster_ = nullptr;
    for (const Light* light : Light::all()) {
        if ((light->mask & seen) == 0 || light->intensity <= 0) continue;
        if (light->kind == Light::Kind::Directional) {
            // Insertion before the first darker sun keeps the brightest in front and equal ones in
            // the order they came.
            const auto darker = std::find_if(suns_.begin(), suns_.end(), [light](const Light* other) {
                return brightness(*other) < brightness(*light);
            });
            suns_.insert(darker, light);
        } else if (light->range > 0) {
            lamps_.emplace_back(light, light->object()->position());
        }
    }
    // The brightest sun that has shadows, which need not be the brightest of all.
    for (const Light* sun : suns_) {
        if (!shadowCaster_ && sun->shadows != Light::Shadows::None) shadowCaster_ = sun;
    }
}

const Light* LightChoice::sunOf(int layer, bool hasLightmap) const {
    for (const Light* sun : suns_) {
        if (reaches(*sun, layer, hasLightmap)) return sun;
    }
    return nullptr;
}

// Compares squared distances, which saves the roots and gives the same order. A new nearest lamp
// pushes the former one to second place: 9, 4, 6 leave 4 and 6. Places that no lamp takes stay
// null.
std::array<const Light*, 2> LightChoice::lampsNear(const Vector3& place, int layer, bool hasLightmap) const {
    std::array<const Light*, 2> nearest{};
    std::array<float, 2> distances{INFINITY, INFINITY};
    for (const auto& [lamp, at] : lamps_) {
        const float away = (at - place).lengthSquared();
        if (away >= distances[1] || !reaches(*lamp, layer, hasLightmap)) continue;
        const int rank = away < distances[0] ? 0 : 1;
        if (rank == 0) nearest[1] = nearest[0], distances[1] = distances[0];
        nearest[rank] = lamp, distances[rank] = away;
    }
    return nearest;
}

} // namespace engine
