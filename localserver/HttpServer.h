// The two servers of the game on one port of this machine: "/gateway/COMMAND" and "/content/NAME".
#pragma once

#include "localserver/ContentStore.h"
#include "localserver/Gateway.h"

#include <memory>
#include <thread>

namespace httplib {
class Server;
}

namespace localserver {

class HttpServer {
public:
    // Port 0 picks a free one. It listens when the constructor returns.
    HttpServer(Gateway& gateway, const ContentStore& content, int port = 0);
    ~HttpServer();

    int port() const { return port_; }
    void stop();

private:
    std::unique_ptr<httplib::Server> server_;
    int port_;
    std::thread thread_;
};

} // namespace localserver
