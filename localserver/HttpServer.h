// The two servers of the game on one port of this machine: "/gateway/COMMAND" and "/content/NAME".
#pragma once

#include "localserver/Connections.h"
#include "localserver/ContentBuild.h"
#include "localserver/ContentStore.h"
#include "localserver/Gateway.h"

#include <functional>
#include <memory>

namespace localserver {

// How a phone far away would reach the game server; content comes at once.
struct Line {
    int delay = 0;                   // milliseconds, there and back
    int lost = 0;                    // of a hundred calls: half of them never arrive, of the others the answer is lost
    int late = 0;                    // of a hundred calls: they are on their way for a minute
    std::function<void()> hold = {}; // each call waits here before the server hears of it
};

class HttpServer {
public:
    // Port 0 picks a free one. It listens when the constructor returns.
    // With `build` it also takes "/gateway/contentBuild/METHOD".
    HttpServer(Gateway& gateway, const ContentStore& content, int port = 0, Line line = {},
               ContentBuild* build = nullptr);
    ~HttpServer();

    int port() const { return port_; }
    void stop();

private:
    Gateway& gateway_;
    std::unique_ptr<Connections> connections_;
    const int port_;
};

} // namespace localserver
