// Speaks HTTP with many at once. One thread takes in all requests and gives out all answers: however slow somebody is,
// he keeps nobody waiting. Only a request that has come whole gets a thread.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace localserver {

class Connections {
public:
    struct Request {
        std::string method, path, body;
        bool takesGzip = false;
    };
    struct Answer {
        int status = 200;
        std::string text = {};
        const char* type = "text/plain";
        bool isGzipped = false;
        std::filesystem::path file = {}; // instead of the text. It is read while it is sent, and takes no memory
    };
    using Handler = std::function<Answer(const Request&)>; // called from many threads at once

    // For programs of this machine. Port 0 picks a free one. It listens when the constructor returns.
    Connections(int port, Handler handler);
    ~Connections(); // gives the answers that are under way

    int port() const;

private:
    class Server;
    const std::unique_ptr<Server> server_;
};

} // namespace localserver
