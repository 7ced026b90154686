#include "localserver/HttpServer.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <string>
#include <thread>

namespace localserver {

namespace {

using Request = Connections::Request;
using Answer = Connections::Answer;

Answer give(const ContentStore& content, const std::string& name, bool takesGzip) {
    constexpr const char* kType = "application/octet-stream";
    if (auto file = content.fileOf(name); !file.empty()) return {.type = kType, .file = std::move(file)};
    auto found = content.get(name, takesGzip);
    if (!found) return {.status = 404};
    return {.text = std::move(found->body), .type = kType, .isGzipped = found->gzipped};
}

std::string carry(const Line& line, const std::function<std::string()>& answer) {
    const auto travel = [&line] { std::this_thread::sleep_for(std::chrono::milliseconds(line.delay / 2)); };
    static std::atomic<int> calls = 0;
    // Evenly, so that every session meets it.
    const int call = calls++;
    const auto isOneOf = [call](int percent) { return percent > 0 && call * percent % 100 >= 100 - percent; };
    const bool isLost = isOneOf(line.lost);
    travel();
    if (isOneOf(line.late)) std::this_thread::sleep_for(std::chrono::minutes(1));
    if (line.hold) line.hold();
    if (isLost && call * line.lost / 100 % 2 == 0) return {};
    std::string text = answer();
    travel();
    return isLost ? std::string() : text;
}

// What stands where.
Connections::Handler addresses(Gateway& gateway, const ContentStore& content, const Line& line, ContentBuild* build) {
    return [=, &gateway, &content](const Request& request) -> Answer {
        const auto nameIn = [&](std::string_view folder) {
            return request.path.starts_with(folder) ? request.path.substr(folder.size()) : std::string();
        };
        if (request.method == "GET") return give(content, nameIn("/content/"), request.takesGzip);
        if (request.method != "POST") return {.status = 405};
        if (const std::string method = nameIn("/gateway/contentBuild/"); build && !method.empty()) {
            ContentBuild::Answer answer = build->answer(method, request.body);
            return {.status = answer.status, .text = std::move(answer.text)};
        }
        const std::string command = nameIn("/gateway/");
        if (command.empty()) return {.status = 404};
        std::string text = carry(line, [&] { return gateway.answer(command, request.body); });
        return {.status = text.empty() ? 503 : 200, .text = std::move(text), .type = "application/json"};
    };
}

} // namespace

HttpServer::HttpServer(Gateway& gateway, const ContentStore& content, int port, Line line, ContentBuild* build)
    : gateway_(gateway), connections_(std::make_unique<Connections>(port, addresses(gateway, content, line, build))),
      port_(connections_->port()) {}

HttpServer::~HttpServer() { stop(); }

void HttpServer::stop() {
    gateway_.letWait(false);
    connections_.reset();
    gateway_.letWait(true);
}

} // namespace localserver
