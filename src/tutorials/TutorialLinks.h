// What the general steps of tutorials need of single modes.
#pragma once

#include "core/ASObject.h"
#include "core/Joint.h"
#include "platform/engine/Maths.h"

#include <optional>
#include <string>

namespace ZOL::TutorialLinks {

using namespace QuenCore;

// Each mode holds what moves in it, or lets it go on: "pauseGame", and stories while they are told.
inline Joint<void(bool pause)> doPause{"TutorialLinks.doPause"};

// Where a city unit stands that a step names by "type" ("temporary" ones, too) or by "id", in the world.
inline Joint<std::optional<engine::Vector3>(const ASObject& step)> placeInCity{"TutorialLinks.placeInCity"};

// "enableScrollArea": whoever knows the list "target" locks it, or lets it go.
inline Joint<void(const std::string& target, bool enable)> enableScrollArea{"TutorialLinks.enableScrollArea"};

// Gives the account the state of one that the server keeps for this, then starts over.
inline Joint<void(const std::string& preset, bool showPopup)> resetToPreset{"TutorialLinks.resetToPreset"};

} // namespace ZOL::TutorialLinks
