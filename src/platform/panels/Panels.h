// Windows of developer tools, above the game: Dear ImGui, fed with the game's fingers and keys.
//     _window = panels::show([this] {
//         if (ImGui::Begin("Scene", &_isOpen)) ImGui::SliderFloat("Fog", &_fog, 0, 300);
//         ImGui::End();
//     });
// It is drawn in every frame as long as `_window` lives. What touches a window doesn't reach the game, nor do keys
// while somebody types into it. Sizes are units of the game's design, 1080 of which always fit beside each other:
// `units(40)` are pixels.
#pragma once

#include <imgui.h>

#include <functional>
#include <memory>

namespace panels {

using Panel = std::shared_ptr<const std::function<void()>>;

[[nodiscard]] Panel show(std::function<void()> draw);

float units(float count);

} // namespace panels
