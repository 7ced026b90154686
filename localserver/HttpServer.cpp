#include "localserver/HttpServer.h"

#include "core/Errors.h"

#include <httplib.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace localserver {

namespace {

constexpr const char* kLoopback = "127.0.0.1";
constexpr std::size_t kMaxBody = std::size_t(16) << 20;
constexpr std::chrono::seconds kLongestBody{10}; // to send it

// A slow connection or a player who waits for another keeps a thread busy: there is always one more, up to a number that
// the machine can bear.
class Threads : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> job) override {
        const std::lock_guard lock(mutex_);
        jobs_.push_back(std::move(job));
        constexpr std::size_t kMost = 1000;
        if (jobs_.size() > idle_ && threads_.size() < kMost) threads_.emplace_back([this] { work(); });
        hasWork_.notify_one();
    }
    void shutdown() override {
        {
            const std::lock_guard lock(mutex_);
            isOver_ = true;
        }
        hasWork_.notify_all();
        for (std::thread& thread : threads_) thread.join();
    }

private:
    void work() {
        std::unique_lock lock(mutex_);
        while (true) {
            idle_++;
            hasWork_.wait(lock, [this] { return isOver_ || !jobs_.empty(); });
            idle_--;
            if (jobs_.empty()) return;
            const std::function<void()> job = std::move(jobs_.front());
            jobs_.pop_front();
            lock.unlock();
            job();
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable hasWork_;
    std::deque<std::function<void()>> jobs_;
    std::vector<std::thread> threads_;
    std::size_t idle_ = 0;
    bool isOver_ = false;
};

class Listener : public httplib::Server {
public:
    // Many may knock at once: the library lets five wait, and who comes then tries again a second later.
    void letManyWait() { ::listen(svr_sock_, SOMAXCONN); }
};

std::string carry(const Line& line, const std::function<std::string()>& answer) {
    const auto travel = [&line] { std::this_thread::sleep_for(std::chrono::milliseconds(line.delay / 2)); };
    static std::atomic<int> calls = 0;
    // Evenly, so that every session meets it.
    const int call = calls++, every = line.lost > 0 ? 100 / line.lost : 0;
    const bool isLost = every > 0 && call % every == every - 1;
    travel();
    if (line.hold) line.hold();
    if (isLost && call / every % 2 == 0) return {};
    std::string text = answer();
    travel();
    return isLost ? std::string() : text;
}

// The server reads it itself, as httplib refuses forms above 8 KB: calls that waited for a while come to more. None: it
// is too long or too slow, and the answer says so.
std::optional<std::string> readBody(const httplib::ContentReader& read, httplib::Response& response) {
    std::string body;
    const auto end = std::chrono::steady_clock::now() + kLongestBody;
    const bool isWhole = read([&](const char* data, std::size_t size) {
        if (body.size() + size > kMaxBody) return false; // its length needn't have been announced
        if (std::chrono::steady_clock::now() > end) return false;
        body.append(data, size);
        return true;
    });
    if (isWhole) return body;
    response.status = 413;
    return std::nullopt;
}

} // namespace

HttpServer::HttpServer(Gateway& gateway, const ContentStore& content, int port, Line line, ContentBuild* build)
    : gateway_(gateway), server_(std::make_unique<Listener>()) {
    server_->new_task_queue = [] { return new Threads; };
    server_->set_payload_max_length(kMaxBody);
    // A packed body may be any size once it is unpacked, and each range of a file is a copy of it. No client sends or
    // asks for these, nor a form in parts.
    server_->set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (!request.has_header("Content-Encoding") && !request.has_header("Range") &&
            !request.is_multipart_form_data())
            return httplib::Server::HandlerResponse::Unhandled;
        response.status = 415;
        return httplib::Server::HandlerResponse::Handled;
    });
    server_->set_tcp_nodelay(true);
    server_->set_keep_alive_max_count(1000);
    server_->set_keep_alive_timeout(1); // seconds; stopping waits for it
    if (build)
        server_->Post(
            "/gateway/contentBuild/(.+)",
            [build](const httplib::Request& request, httplib::Response& response, const httplib::ContentReader& read) {
                const auto body = readBody(read, response);
                if (!body) return;
                const ContentBuild::Answer answer = build->answer(request.matches[1], *body);
                response.status = answer.status;
                response.set_content(answer.text, "text/plain");
            });
    server_->Post("/gateway/(.+)", [&gateway, line](const httplib::Request& request, httplib::Response& response,
                                                    const httplib::ContentReader& read) {
        const auto body = readBody(read, response);
        if (!body) return;
        const std::string text = carry(line, [&] { return gateway.answer(request.matches[1], *body); });
        response.status = text.empty() ? 503 : 200;
        response.set_content(text, "application/json");
    });
    server_->Get("/content/(.+)", [&content](const httplib::Request& request, httplib::Response& response) {
        const bool gzip = request.get_header_value("Accept-Encoding").find("gzip") != std::string::npos;
        const auto answer = content.get(request.matches[1], gzip);
        if (!answer) {
            response.status = 404;
            return;
        }
        if (answer->gzipped) response.set_header("Content-Encoding", "gzip");
        response.set_content(answer->body, "application/octet-stream");
    });
    port_ = port == 0 ? server_->bind_to_any_port(kLoopback) : server_->bind_to_port(kLoopback, port) ? port : -1;
    if (port_ < 0) throw QuenCore::Error("port " + std::to_string(port) + " is taken");
    static_cast<Listener&>(*server_).letManyWait();
    thread_ = std::thread([this] { server_->listen_after_bind(); });
    while (!server_->is_running()) std::this_thread::yield();
}

HttpServer::~HttpServer() { stop(); }

void HttpServer::stop() {
    gateway_.letWait(false);
    server_->stop();
    if (thread_.joinable()) thread_.join();
    gateway_.letWait(true);
}

} // namespace localserver
