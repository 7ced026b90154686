// What all layers may ask of the running game.
#pragma once

#include "core/Joint.h"

#include <string>

namespace ZOL {

// An error that ends the game in progress. With a restart button the player reads the message first; without one the
// error is reported to the server and the game starts over at once.
struct FatalError {
    std::string message;
    bool showRestart = false;
    std::string title = {};      // empty: the usual one
    std::string stackTrace = {}; // empty: where the error is raised
};

namespace Shell {

using QuenCore::Joint;

inline Joint<void(const FatalError&)> onFatalError{"Shell.onFatalError"};
inline Joint<void()> resetGame{"Shell.resetGame"};
inline Joint<std::string(const std::string& key)> text{"Shell.text", [](const std::string& key) { return key; }};

} // namespace Shell

} // namespace ZOL
