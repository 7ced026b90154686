// What other threads have for the main thread: delivered at the start of the next frame, in order of arrival.
#pragma once

#include <functional>
#include <string>

namespace engine {

// Any thread may call these two.
void callOnMainThread(std::function<void()> call);
// A text for all components on an object of the scene that know this method (Component::onMessage). Dropped, with a
// warning, when there is none.
void postMessage(std::string object, std::string method, std::string text);
// The same at once, on the main thread.
void sendMessage(const std::string& object, const std::string& method, const std::string& text);

// For App: delivers what has arrived until now.
void deliverToMainThread();

} // namespace engine
