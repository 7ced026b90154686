// How answers from outside reach the game: on the main thread, between frames, in the order in which they were given,
// never inside the call that asked. The engine's queue stands behind it.
#pragma once

#include <functional>
#include <string>

namespace device {

struct MainThread {
    // A text for a method of an object of the scene; dropped when nobody is there any more. Any thread may post.
    std::function<void(std::string object, std::string method, std::string text)> postMessage;
    // Runs the function in the next frame.
    std::function<void(std::function<void()>)> call;
};

} // namespace device
