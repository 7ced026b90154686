// A web server on a free port of this machine, for as long as a test runs.
#pragma once

#include <httplib.h>

#include <string>
#include <thread>

class LoopbackServer {
public:
    LoopbackServer() {
        server.set_keep_alive_max_count(1); // else its end waits for idle connections
        port = server.bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running()) std::this_thread::yield();
    }
    ~LoopbackServer() {
        server.stop();
        thread.join();
    }

    std::string url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port) + path; }

    httplib::Server server;

private:
    int port = 0;
    std::thread thread;
};
