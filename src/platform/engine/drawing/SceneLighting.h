// The light that belongs to no lamp: ambient light, fog, lightmaps and the settings of shadows. It holds for the whole
// process and stays until it is set again.
#pragma once

#include "platform/engine/drawing/Material.h"

namespace engine {

struct SceneLighting {
    // From all sides alike, or by the direction that a surface faces:
    //     const auto before = sceneLighting().ambient;
    //     sceneLighting().ambient = Color(0.8f, 0.8f, 0.8f);
    struct Ambient {
        Color sky = Color::white, equator = Color::white, ground = Color::white;

        Ambient() = default;
        Ambient(const Color& flat) : Ambient(flat, flat, flat) {}
        Ambient(const Color& sky, const Color& equator, const Color& ground)
            : sky(sky), equator(equator), ground(ground) {}
    } ambient;

    struct Fog {
        bool on = false;
        Color color;
        float start = 0, end = 0; // units from the camera
        bool operator==(const Fog&) const = default;
    } fog;

    std::vector<TexturePtr> lightmaps; // renderers name theirs by its place

    int shadowResolution = 2;   // 0 to 3: 512, 1024, 2048, 4096 pixels
    float shadowDistance = 100; // units from the camera

    // Kept for the game, never drawn: the sky of a level is a dome in its model.
    MaterialPtr sky;
    float reflectionIntensity = 0;
};

SceneLighting& sceneLighting();

} // namespace engine
