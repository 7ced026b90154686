// A light of the scene: the sun, or a lamp. Each object is lit by the brightest sun that reaches its layer, which alone
// casts shadows, and by the two nearest lamps.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Layers.h"
#include "platform/engine/Maths.h"

#include <array>
#include <cstdint>
#include <vector>

namespace QuenCore {
class EnumTable;
}

namespace engine {

class Light : public Component {
public:
    enum class Kind { Directional, Point };
    enum class Shadows { None, Hard, Soft };

    Kind kind = Kind::Directional; // a directional one shines along its object's forward axis
    Color color = Color::white;
    float intensity = 1;
    float range = 10; // a lamp gives no light there
    Shadows shadows = Shadows::None;
    LayerMask mask;      // what it reaches
    int bakedIndex = -1; // a baked light skips what has a lightmap; -1: not baked

    // Those that are on.
    static const std::vector<Light*>& all();

    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;
};

const QuenCore::EnumTable& enumOf(Light::Kind);
const QuenCore::EnumTable& enumOf(Light::Shadows);

// The lights as one camera's picture needs them.
class LightChoice {
public:
    void gather(LayerMask seen);

    const Light* sunOf(int layer, bool hasLightmap) const; // none in the dark
    // The one whose shadows are drawn, if any.
    const Light* shadowCaster() const { return shadowCaster_; }
    // None where there are fewer.
    std::array<const Light*, 2> lampsNear(const Vector3& place, int layer, bool hasLightmap) const;

private:
    std::vector<const Light*> suns_; // the brightest first
    std::vector<std::pair<const Light*, Vector3>> lamps_;
    const Light* shadowCaster_ = nullptr;
};

} // namespace engine
