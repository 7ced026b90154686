// One long-lived request whose answer arrives in pieces and that can be written to. The device's streamed loader does
// the work; its events find their connection here by its id.
#pragma once

#include "core/Bytes.h"
#include "core/Listeners.h"
#include "platform/device/StreamedLoader.h"

#include <string>
#include <string_view>

namespace ClientCore {

class CometInternal {
public:
    // As the device spells them.
    static constexpr const char *kConnectEvent = "sl-connect", *kDisconnectEvent = "sl-disconnect",
                                *kReponseErrorEvent = "sl-response-error", *kResponseHeaders = "sl-reponse-hdrs",
                                *kDataEvent = "sl-data";

    CometInternal() = default;
    CometInternal(const CometInternal&) = delete;
    ~CometInternal() { destroy(); }

    static void init(); // once: from now on events reach their connections

    // False when the device can't open it. Times are in seconds.
    bool createConnection(const std::string& url, const device::Headers& headers, float connectTimeout, float timeout);
    void writeBytes(QuenCore::ByteView bytes) const { device::StreamedLoader::writeBytes(id, bytes); }
    void destroy();

    // On any thread; an unknown connection is an error in the log.
    static void onSLEvent(int id, std::string_view event, std::string_view data);

    QuenCore::Listeners<QuenCore::ByteView> onReadEvent;
    QuenCore::Listeners<> onConnectEvent;
    QuenCore::Listeners<std::string_view> onResponseEvent, onErrorEvent, onDisconnectEvent; // headers; errors; why

    int id = -1;

protected:
    void enter(int connection); // into the map

private:
    void onEvent(std::string_view event, std::string_view data);
};

} // namespace ClientCore
