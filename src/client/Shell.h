// What all layers may ask of the running game.
#pragma once

#include "core/Joint.h"

#include <cstdint>
#include <string>

namespace ZOL {

// An error that ends the game in progress. With a restart button the player reads the message first; without one the
// error is reported to the server and the game starts over at once.
struct FatalError {
    std::string message;
    bool showRestart = false;
    std::string title = {};      // empty: the usual one
    std::string stackTrace = {}; // empty: where the error is raised
    bool isRefusal = false;      // of one call, by the server: the game could go on without it
};

namespace Shell {

inline Joint<void(const FatalError&)> onFatalError{"Shell.onFatalError"};
inline Joint<void()> resetGame{"Shell.resetGame"};
inline Joint<std::string(const std::string& key)> text{"Shell.text", [](const std::string& key) { return key; }};

// ---- how the player comes and goes
inline std::int64_t pauseChangedCounter = 0, focusChangedCounter = 0; // since the process began
inline int pendingResumeCount = 0;                                    // session checks under way after a return
inline bool pauseResetCheck = false; // he is away to buy something: no reset however long it takes

} // namespace Shell

} // namespace ZOL
