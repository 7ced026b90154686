// Messages from the phone's own side: {"event", "data"}. Whoever waits for an event joins in by its name.
#pragma once

#include "core/Listeners.h"
#include "core/Value.h"
#include "platform/engine/Component.h"

#include <map>
#include <string>

namespace ZOL {

class MessageBridge : public engine::Component {
public:
    using Receivers = QuenCore::Listeners<const QuenCore::Value&>;

    // Listeners of that event. They last as long as the process.
    static Receivers& receivers(const std::string& event) { return _recievers[event]; }

    static void init(); // once per process

    static void onReceive(const std::string& msg);
    bool onMessage(std::string_view method, const std::string& text) override;

private:
    inline static std::map<std::string, Receivers> _recievers;
};

} // namespace ZOL
