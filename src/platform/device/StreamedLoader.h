// Connections whose answers arrive in pieces for as long as they stay open. The game never opens one, and here none
// can be opened.
#pragma once

#include "platform/device/Transfer.h"

namespace device::StreamedLoader {

// On any thread: "sl-connect", "sl-reponse-hdrs", "sl-data", "sl-response-error" or "sl-disconnect" of a connection.
using EventCallback = std::function<void(int id, std::string_view event, QuenCore::ByteView data)>;
inline void setCallback(EventCallback /*onEvent*/) {}

// The connection's id; negative when it failed. Times are in seconds.
inline int init(const std::string& /*url*/, const Headers& /*headers*/, float /*timeout*/, float /*connectTimeout*/) {
    return -1;
}
inline void writeBytes(int /*id*/, QuenCore::ByteView /*bytes*/) {}
inline void destroy(int /*id*/) {}

} // namespace device::StreamedLoader
