// What the layers below the application need from it. Start-up fills it in; without, nothing happens and texts are
// their keys.
#pragma once

#include "core/ASObject.h"

#include <functional>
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

struct Shell {
    std::function<void(const FatalError&)> onFatalError = [](const FatalError&) {};
    std::function<void()> resetGame = [] {};
    std::function<std::string(const std::string& key)> text = [](const std::string& key) { return key; };

    static Shell& get() {
        static Shell shell;
        return shell;
    }
};

} // namespace ZOL
