#include "localserver/Connections.h"

#include "core/Errors.h"
#include "core/Strings.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <string_view>

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace localserver {

namespace Strings = QuenCore::Strings;

namespace {

using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds kPatience{60};      // for a request to come whole, or its answer to be taken
constexpr std::size_t kSlowest = 4000;             // and a second more for so many bytes: some lines are that slow
constexpr std::chrono::seconds kLastPatience{1};   // when the server ends
constexpr std::size_t kMost = 800, kMostNew = 100; // connections: a process may have some 1000 files open
constexpr std::size_t kLongestHead = std::size_t(16) << 10;
constexpr std::size_t kLongestBody = std::size_t(16) << 20;
constexpr std::size_t kMostHeld = std::size_t(64) << 20; // of all that comes in and goes out
constexpr std::size_t kLong = std::size_t(1) << 20;
// Requests at work: each has a thread, and long ones are far larger once they are read.
constexpr int kMostAtWork = 500, kMostLongOnes = 4;

constexpr std::string_view kHeadEnd = "\r\n\r\n";

struct Head {
    Connections::Request request = {};
    std::size_t length = 0; // of the body
    int fault = 0;          // the status that says it
    bool isLast = false;    // the connection ends after it
};

Head readHead(std::string_view text) {
    Head head;
    const auto lines = Strings::split(text, '\n');
    const auto words = Strings::split(Strings::trim(lines[0]), ' ');
    if (words.size() != 3) return {.fault = 400, .isLast = true};
    head.request.method = words[0];
    head.request.path = words[1].substr(0, words[1].find('?'));
    head.isLast = words[2] != "HTTP/1.1";
    for (std::size_t i = 1; i < lines.size(); i++) {
        const std::size_t colon = lines[i].find(':');
        if (colon == std::string_view::npos) continue;
        const std::string_view value = Strings::trim(lines[i].substr(colon + 1));
        const auto is = [&](const char* name) { return Strings::equalIgnoringCase(lines[i].substr(0, colon), name); };
        if (is("Content-Length")) {
            const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), head.length);
            if (error != std::errc() || end != value.data() + value.size() || head.length > kLongestBody)
                return {.fault = 413, .isLast = true};
        } else if (is("Transfer-Encoding")) {
            return {.fault = 413, .isLast = true}; // it may be endless
        } else if (is("Content-Encoding") || is("Range")) {
            head.fault = 415; // no client of ours packs what it sends, or asks for a part
        } else if (is("Accept-Encoding")) {
            head.request.takesGzip = value.find("gzip") != std::string_view::npos;
        } else if (is("Connection")) {
            head.isLast = head.isLast || Strings::equalIgnoringCase(value, "close");
        }
    }
    return head;
}

std::string encoded(const Connections::Answer& answer, bool isLast) {
    std::string text = "HTTP/1.1 " + std::to_string(answer.status) + " \r\nContent-Type: " + answer.type +
                       "\r\nContent-Length: " + std::to_string(answer.text.size());
    if (answer.isGzipped) text += "\r\nContent-Encoding: gzip";
    if (isLast) text += "\r\nConnection: close";
    return text.append(kHeadEnd).append(answer.text);
}

} // namespace

struct Connections::Connection {
    explicit Connection(int socket) : socket(socket) {}
    Connection(const Connection&) = delete;
    ~Connection() { ::close(socket); }

    void become(State next) {
        state = next;
        since = Clock::now();
    }
    void answer(std::string text) {
        out = std::move(text);
        sent = 0;
        become(State::Sends);
    }
    void refuse(int status) {
        isLast = true;
        request = {};
        answer(encoded({.status = status}, isLast));
    }
    bool isPlayersTurn() const { return state == State::Receives || state == State::Sends; }
    std::chrono::seconds patience() const { return kPatience + std::chrono::seconds(held() / kSlowest); }
    std::size_t held() const { return state == State::IsAtWork ? 0 : in.size() + request.body.size() + out.size(); }

    const int socket;
    State state = State::Receives;
    Clock::time_point since = Clock::now(); // in this state, or the request has begun to come
    std::string in, out;
    std::size_t needed = 0, sent = 0; // of `in` until the request is whole, if its head has come; of `out`
    Request request;                  // that has come whole
    bool isLong = false, isLast = false;
};

Connections::Connections(int port, Handler handler) : handler_(std::move(handler)) {
    listener_ = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1;
    ::setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes); // also right after the last server
    sockaddr_in address{};
    socklen_t size = sizeof address;
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = ::htonl(INADDR_LOOPBACK);
    address.sin_port = ::htons(static_cast<std::uint16_t>(port));
    auto* const any = reinterpret_cast<sockaddr*>(&address);
    if (::bind(listener_, any, size) != 0 || ::listen(listener_, SOMAXCONN) != 0 ||
        ::getsockname(listener_, any, &size) != 0 || ::pipe2(awake_, O_NONBLOCK | O_CLOEXEC) != 0) {
        ::close(listener_);
        throw QuenCore::Error("port " + std::to_string(port) + " is taken");
    }
    port_ = ::ntohs(address.sin_port);
    server_ = std::thread([this] { serve(); });
}

Connections::~Connections() {
    isOver_ = true;
    wake();
    server_.join();
    {
        const std::lock_guard lock(mutex_); // nobody may miss it between his look at it and his sleep
    }
    hasWork_.notify_all();
    for (std::thread& worker : workers_) worker.join();
    for (const int file : awake_) ::close(file);
}

void Connections::wake() { [[maybe_unused]] const auto written = ::write(awake_[1], "", 1); }

void Connections::serve() {
    for (makeRoom(); !isOver_ || !connections_.empty(); makeRoom()) {
        if (isOver_ && listener_ >= 0) ::close(std::exchange(listener_, -1));
        std::vector<pollfd> events{{awake_[0], POLLIN, 0}, {listener_, POLLIN, 0}};
        for (const Connection& each : connections_)
            events.push_back({each.isPlayersTurn() ? each.socket : -1,
                              static_cast<short>(each.state == State::Sends ? POLLOUT : POLLIN), 0});
        constexpr int kSecond = 1000;
        ::poll(events.data(), events.size(), kSecond);

        auto event = events.begin() + 2;
        for (Connection& each : connections_) {
            if ((event++)->revents == 0) continue;
            each.state == State::Sends ? send(each) : receive(each);
        }
        if (events[0].revents != 0) takeAnswers();
        if (events[1].revents != 0) accept();
        begin();
    }
    if (listener_ >= 0) ::close(listener_);
}

void Connections::accept() {
    for (std::size_t i = 0; i < kMostNew; i++) {
        const int socket = ::accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0) return;
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        connections_.emplace_back(socket);
    }
}

// Clients whose connection has ended try again. Whoever holds most goes when all hold too much, and who has waited
// longest when they are too many: what an honest player sends is there at once.
void Connections::makeRoom() {
    const Clock::time_point now = Clock::now();
    std::size_t held = 0;
    std::erase_if(connections_, [&](const Connection& each) {
        const bool isLate = each.isPlayersTurn() && now - each.since > (isOver_ ? kLastPatience : each.patience());
        if (isLate || each.state == State::IsOver || (isOver_ && each.state == State::Receives)) return true;
        held += each.held();
        return false;
    });
    while (held > kMostHeld) {
        const auto most = std::ranges::max_element(connections_, {}, &Connection::held);
        held -= most->held();
        connections_.erase(most);
    }
    while (connections_.size() >= kMost)
        connections_.erase(std::ranges::min_element(connections_, {}, [](const Connection& each) {
            return std::pair(each.state == State::IsAtWork, each.since);
        }));
}

void Connections::receive(Connection& connection) {
    char piece[1 << 16];
    const ssize_t size = ::recv(connection.socket, piece, sizeof piece, 0);
    if (size < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (size <= 0) return connection.become(State::IsOver);
    if (connection.in.empty()) connection.since = Clock::now(); // it may have rested before
    connection.in.append(piece, static_cast<std::size_t>(size));
    if (connection.in.size() >= connection.needed) look(connection);
}

void Connections::look(Connection& connection) {
    std::string& in = connection.in;
    const std::size_t end = in.find(kHeadEnd);
    if (end > kLongestHead) { // or none yet
        if (in.size() > kLongestHead) connection.refuse(431);
        return;
    }
    Head head = readHead(std::string_view(in).substr(0, end));
    connection.isLast = head.isLast;
    const std::size_t begin = end + kHeadEnd.size(), size = begin + head.length;
    connection.needed = in.size() < size ? size : 0;
    if (connection.needed > 0) return;
    std::string rest = in.substr(size);
    in.resize(size);
    in.erase(0, begin);
    connection.request = std::move(head.request);
    connection.request.body = std::exchange(in, std::move(rest));
    head.fault == 0 ? connection.become(State::IsWhole) : connection.refuse(head.fault);
}

void Connections::send(Connection& connection) {
    const std::string_view left = std::string_view(connection.out).substr(connection.sent);
    const ssize_t size = ::send(connection.socket, left.data(), left.size(), MSG_NOSIGNAL);
    if (size < 0 && errno != EAGAIN && errno != EINTR) return connection.become(State::IsOver);
    connection.sent += static_cast<std::size_t>(std::max<ssize_t>(size, 0));
    if (connection.sent < connection.out.size()) return;
    std::string().swap(connection.out); // a resting connection keeps no memory
    connection.become(connection.isLast ? State::IsOver : State::Receives);
    if (!connection.isLast) look(connection); // the next one may be there already
}

// The shortest one first, and of long ones a few at a time.
void Connections::begin() {
    while (true) {
        const auto next = std::ranges::min_element(connections_, {}, [](const Connection& each) {
            return std::pair(each.state != State::IsWhole, each.request.body.size());
        });
        if (next == connections_.end() || next->state != State::IsWhole) return;
        next->isLong = next->request.body.size() > kLong;
        if (atWork_ == kMostAtWork || (next->isLong && longOnes_ == kMostLongOnes)) return;
        atWork_++;
        longOnes_ += next->isLong;
        next->become(State::IsAtWork);
        const std::lock_guard lock(mutex_);
        jobs_.push_back({&*next, std::move(next->request)});
        if (jobs_.size() > idle_) workers_.emplace_back([this] { work(); });
        hasWork_.notify_one();
    }
}

void Connections::work() {
    std::unique_lock lock(mutex_);
    while (true) {
        idle_++;
        hasWork_.wait(lock, [this] { return isOver_ || !jobs_.empty(); });
        idle_--;
        if (jobs_.empty()) return;
        const Job job = std::move(jobs_.front());
        jobs_.pop_front();
        lock.unlock();
        std::string text;
        try {
            text = encoded(handler_(job.request), job.connection->isLast);
        } catch (...) {
            text = encoded({.status = 500}, job.connection->isLast);
        }
        lock.lock();
        answers_.emplace_back(job.connection, std::move(text));
        wake();
    }
}

void Connections::takeAnswers() {
    char bytes[64];
    while (::read(awake_[0], bytes, sizeof bytes) > 0) {
    }
    std::vector<std::pair<Connection*, std::string>> answers;
    {
        const std::lock_guard lock(mutex_);
        answers.swap(answers_);
    }
    for (auto& [connection, text] : answers) {
        atWork_--;
        longOnes_ -= connection->isLong;
        connection->answer(std::move(text));
        send(*connection);
    }
}

} // namespace localserver
