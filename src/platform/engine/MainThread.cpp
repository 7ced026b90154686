/*
 * Hands work from other threads to the thread that calls deliverToMainThread. All of them append
 * to one mutex-guarded queue, and a posted message is such a call that owns its three strings. The
 * object is looked up when the call runs, not when it is posted.
 */
#include "platform/engine/MainThread.h"

#include "core/Log.h"
#include "platform/engine/Guard.h"
#include "platform/engine/Scene.h"

#include <mutex>
#include <utility>
#include <vector>

namespace engine {

namespace {

// Never destroyed: threads may post until the very end.
struct Queue {
    std::mutex lock;
    std::vector<std::function<void()>> calls;
};

Queue& queue() {
    static auto& instance = *new Queue;
    return instance;
}

} // namespace

void sendMessage(const std::string& name, const std::string& method, const std::string& text) {
    bool known = false;
    if (const SceneObject* object = Scene::find(name)) {
        // The loop runs over a copy, so a component may add or remove others while it handles the
        // message.
        for (Component* component : std::vector(object->components())) {
            if (component->isDestroyed()) continue;
            guarded([&] { known |= component->onMessage(method, text); });
        }
    }
    if (!known) QuenCore::Log::Warn("nobody takes the message " + method + " for " + name);
}

void callOnMainThread(std::function<void()> call) {
    std::lock_guard guard(queue().lock);
    queue().calls.push_back(std::move(call));
}

void postMessage(std::string object, std::string method, std::string text) {
    callOnMainThread([object = std::move(object), method = std::move(method), text = std::move(text)] {
        sendMessage(object, method, text);
    });
}

void deliverToMainThread() {
    std::vector<std::function<void()>> calls;
    {
        std::lock_guard guard(queue().lock);
        // Swapping keeps the lock short: a call that posts another one would otherwise lock the
        // mutex twice, and its new call waits for the next delivery.
        calls.swap(queue().calls);
    }
    for (const auto& call : calls) guarded(call);
}

} // namespace engine
