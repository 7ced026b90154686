// Speaks HTTP with many at once. One thread takes in all requests and gives out all answers: however slow somebody is,
// he keeps nobody waiting. Only a request that has come whole gets a thread.
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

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
    };
    using Handler = std::function<Answer(const Request&)>; // called from many threads at once

    // For programs of this machine. Port 0 picks a free one. It listens when the constructor returns.
    Connections(int port, Handler handler);
    ~Connections(); // gives the answers that are under way

    int port() const { return port_; }

private:
    enum class State { Receives, IsWhole, IsAtWork, Sends, IsOver };
    struct Connection;
    struct Job {
        Connection* connection;
        Request request;
    };

    void serve();
    void accept();
    void makeRoom();
    void receive(Connection& connection);
    void look(Connection& connection); // whether a request has come whole
    void send(Connection& connection);
    void begin();
    void takeAnswers();
    void work();
    void wake();

    const Handler handler_;
    int listener_ = -1, port_ = 0;
    int awake_[2] = {-1, -1}; // a pipe: what comes through it ends the wait for others

    std::list<Connection> connections_; // these are only the serving thread's
    int atWork_ = 0, longOnes_ = 0;     // requests, and those of them that are long

    std::mutex mutex_; // of the rest
    std::condition_variable hasWork_;
    std::deque<Job> jobs_;
    std::vector<std::pair<Connection*, std::string>> answers_;
    std::vector<std::thread> workers_;
    std::size_t idle_ = 0;
    std::atomic<bool> isOver_ = false;
    std::thread server_;
};

} // namespace localserver
