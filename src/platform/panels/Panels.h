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
#include <optional>
#include <string>
#include <string_view>

namespace panels {

using Panel = std::shared_ptr<const std::function<void()>>;

[[nodiscard]] Panel show(std::function<void()> draw);

float units(float count);

// To be called in each frame: the game's picture shrinks to this width, in the upper left corner of the screen, and can
// be played there.
void shrinkGame(float width);

// To be called while letters mean something although no field is open.
void wantText();
bool isTyping(); // somebody wants letters

// ---- for scripts
// By this name they find the widget that was drawn last.
void nameLast(const std::string& name);
// Its middle, in pixels from the upper left corner; none when it can't be seen. Windows in front come first.
std::optional<ImVec2> find(const std::string& name);
bool shows(std::string_view words); // one that has them in its name can be seen
// Where a place of the game's picture is on the screen.
ImVec2 onScreen(ImVec2 inGame);

} // namespace panels
