#include "client/CometInternal.h"

#include "core/Log.h"

#include <map>
#include <mutex>

namespace ClientCore {

using QuenCore::Log::Error;
using QuenCore::Log::Info;

namespace {

std::recursive_mutex mutex; // a listener may close its connection
std::map<int, CometInternal*> connections;

} // namespace

void CometInternal::init() {
    device::StreamedLoader::setCallback(
        [](int id, std::string_view event, QuenCore::ByteView data) { onSLEvent(id, event, QuenCore::textOf(data)); });
}

bool CometInternal::createConnection(const std::string& url, const device::Headers& headers, float connectTimeout,
                                     float timeout) {
    const int connection = device::StreamedLoader::init(url, headers, timeout, connectTimeout);
    if (connection < 0) return false;
    enter(connection);
    return true;
}

void CometInternal::enter(int connection) {
    const std::lock_guard lock(mutex);
    id = connection;
    connections[id] = this;
}

void CometInternal::destroy() {
    const std::lock_guard lock(mutex);
    const auto own = connections.find(id);
    if (own == connections.end() || own->second != this) return;
    Info("destroying connection");
    device::StreamedLoader::destroy(id);
    connections.erase(own);
}

void CometInternal::onSLEvent(int id, std::string_view event, std::string_view data) {
    const std::lock_guard lock(mutex);
    const auto connection = connections.find(id);
    if (connection == connections.end())
        Error("bad loader: " + std::to_string(id));
    else
        connection->second->onEvent(event, data);
}

void CometInternal::onEvent(std::string_view event, std::string_view data) {
    if (event == kConnectEvent)
        onConnectEvent();
    else if (event == kDisconnectEvent)
        onDisconnectEvent(data);
    else if (event == kReponseErrorEvent)
        onErrorEvent(data);
    else if (event == kResponseHeaders)
        onResponseEvent(data);
    else if (event == kDataEvent)
        onReadEvent(QuenCore::bytesOf(data));
}

} // namespace ClientCore
