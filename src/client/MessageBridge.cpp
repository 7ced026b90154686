/*
 * Brings messages from the phone's side to whoever listens for their event. init creates the
 * receiving object, which outlives scene loads; onMessage passes the text to onReceive, which
 * decodes it and calls the listeners registered under the event's name.
 */
#include "client/MessageBridge.h"

#include "core/ASObject.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "platform/device/PlatformBridge.h"
#include "platform/engine/SceneObject.h"

namespace ZOL {

using namespace QuenCore;

void MessageBridge::init() {
    engine::SceneObject* object = engine::SceneObject::create(device::PlatformBridge::kReceiver);
    object->keepThroughLoads();
    object->add<MessageBridge>();
}

bool MessageBridge::onMessage(std::string_view method, const std::string& text) {
    if (method != "onReceive") return false;
    onReceive(text);
    return true;
}

void MessageBridge::onReceive(const std::string& msg) {
    Log::Info("receive message: " + msg);
    // Stays null when decoding fails, so the object check below covers broken JSON as well as JSON
    // of another kind.
    Value message;
    try {
        message = Json::decode(msg);
    } catch (const Error&) {
    }
    if (!message.isObject()) {
        Log::Error("invalid JSON message: " + msg);
        return;
    }
    // Looked up with find, so that an event without listeners adds no entry to the map.
    const auto waiting = _recievers.find(message.object()->get("event").ToString());
    if (waiting != _recievers.end()) waiting->second(message.object()->get("data"));
}

} // namespace ZOL
