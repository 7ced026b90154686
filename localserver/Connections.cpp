#include "localserver/Connections.h"

#include "core/Errors.h"
#include "core/Log.h"

#include <algorithm>
#include <chrono>
#include <fcntl.h>
#include <set>
#include <thread>
#include <utility>

// Coroutines: the library doesn't notice that newer compilers have them, too.
#define BOOST_ASIO_HAS_CO_AWAIT 1
#define BOOST_ASIO_HAS_STD_COROUTINE 1
#ifdef __SANITIZE_THREAD__ // knows no fences
#define BOOST_ASIO_DISABLE_FENCED_BLOCK 1
#endif
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>

// What the library itself allocates and frees for a coroutine, gcc takes for a mistake.
#pragma GCC diagnostic ignored "-Wmismatched-new-delete"

namespace localserver {

namespace {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::awaitable;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::error_code;

using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds kPatience{60};    // for a request to come whole, or its answer to be taken
constexpr std::size_t kSlowest = 4000;           // and a second more for so many bytes: some lines are that slow
constexpr std::chrono::seconds kLastPatience{1}; // when the server ends
constexpr std::size_t kMost = 800; // connections, and files that they send: a process may have some 1000 open
constexpr std::uint32_t kLongestHead = 16 << 10;
constexpr std::size_t kLongestBody = 16 << 20, kLong = 256 << 10; // players' own are shorter
constexpr std::size_t kMostHeld = 64 << 20;                       // of all that comes in and goes out
constexpr int kMostOnTheWay = 64 << 10; // of an answer: the system has little memory for all who take theirs slowly
// All long answers together take so long for a byte, after some without a pause: else calls would wait for downloads.
constexpr std::chrono::nanoseconds kForByte{12};
constexpr std::chrono::milliseconds kAtFullSpeed{50};
// Requests at work: each has a thread, also when its connection has ended. Long ones are some twenty times as large
// once they are read, so they have so many bytes together. Whoever sends such holds up others who do, but nobody who
// has only played.
constexpr int kMostAtWork = kMost + 200;
constexpr std::size_t kMostInLongOnes = kLongestBody;

// Programs that this one starts would keep it open.
void keepToOurselves(int socket) { ::fcntl(socket, F_SETFD, FD_CLOEXEC); }

Connections::Request plain(http::request<http::string_body> request) {
    const auto target = request.target().substr(0, request.target().find('?'));
    return {.method = std::string(request.method_string()),
            .path = std::string(target),
            .body = std::move(request.body()),
            .takesGzip = request[http::field::accept_encoding].find("gzip") != boost::string_view::npos};
}

// Who calls from this machine may have got the port of a server that starts anew, for a moment.
tcp::acceptor listenAt(asio::io_context& context, int port) {
    const tcp::endpoint place(asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(port));
    for (int tries = 0; port != 0 && tries < 20; tries++) {
        try {
            return {context, place};
        } catch (const boost::system::system_error&) {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    }
    return {context, place};
}

template<class Body>
http::response<Body> encoded(const Connections::Answer& answer, typename Body::value_type body, bool isLast) {
    http::response<Body> response(static_cast<http::status>(answer.status), 11, std::move(body));
    response.set(http::field::content_type, answer.type);
    if (answer.isGzipped) response.set(http::field::content_encoding, "gzip");
    response.keep_alive(!isLast);
    response.prepare_payload();
    return response;
}

} // namespace

class Connections::Server {
public:
    Server(int port, Handler handler);
    ~Server();

    int port() const { return port_; }

private:
    struct Connection {
        explicit Connection(tcp::socket socket) : stream(std::move(socket)) {}

        boost::beast::tcp_stream stream;
        std::size_t held = 0;                   // bytes that come in or go out
        Clock::time_point since = Clock::now(); // it has announced these, or taken some of them
        bool isAtWork = false, sendsFile = false;
    };
    using ConnectionPtr = std::shared_ptr<Connection>;

    awaitable<void> accept();
    awaitable<void> serve(ConnectionPtr connection);
    awaitable<Answer> answerTo(Request request, Connection& connection);
    template<class Body>
    awaitable<void> write(http::response<Body> response, Connection& connection);
    awaitable<Answer> work(const Request& request) { co_return handler_(request); }
    void makeRoom();
    void hold(Connection& connection, std::size_t size, std::size_t onDisk = 0);
    void end(ConnectionPtr connection);

    const Handler handler_;
    asio::io_context context_{1}; // what follows is only its thread's
    tcp::acceptor acceptor_;
    const int port_;
    std::set<ConnectionPtr> connections_;
    std::size_t held_ = 0;       // by all of them
    int atWork_ = 0;             // requests
    std::size_t inLongOnes_ = 0; // bytes
    asio::steady_timer change_;  // of these; it never ends by itself, cancel() wakes those who wait
    bool isOver_ = false;
    Clock::time_point nextPart_; // of any long answer may be sent

    asio::io_context work_; // the handler's calls
    const asio::executor_work_guard<asio::io_context::executor_type> hasWork_{work_.get_executor()};
    std::vector<std::jthread> workers_; // as many as there have been requests at work
    std::jthread thread_;
};

Connections::Server::Server(int port, Handler handler)
    : handler_(std::move(handler)), acceptor_(listenAt(context_, port)), port_(acceptor_.local_endpoint().port()),
      change_(context_, Clock::time_point::max()) {
    keepToOurselves(acceptor_.native_handle());
    asio::co_spawn(context_, accept(), asio::detached);
    thread_ = std::jthread([this] { context_.run(); });
}

Connections::Server::~Server() {
    asio::post(context_, [this] {
        isOver_ = true;
        acceptor_.close();
        for (const ConnectionPtr& each : std::set(connections_))
            if (!each->isAtWork) end(each);
    });
    thread_.join();
    work_.stop();
}

awaitable<void> Connections::Server::accept() {
    while (acceptor_.is_open()) {
        error_code fault;
        tcp::socket socket = co_await acceptor_.async_accept(asio::redirect_error(use_awaitable, fault));
        if (fault) continue;
        keepToOurselves(socket.native_handle());
        socket.set_option(tcp::no_delay(true), fault);
        socket.set_option(tcp::socket::send_buffer_size(kMostOnTheWay), fault);
        makeRoom();
        const auto connection = std::make_shared<Connection>(std::move(socket));
        connections_.insert(connection);
        asio::co_spawn(context_, serve(connection), asio::detached);
    }
}

awaitable<void> Connections::Server::serve(ConnectionPtr connection) {
    boost::beast::tcp_stream& stream = connection->stream;
    boost::beast::flat_buffer in;
    try {
        for (bool isLast = false; !isLast && !isOver_;) {
            in.shrink_to_fit(); // it may rest now, and keeps no memory
            hold(*connection, 0);
            error_code fault;
            auto noted = asio::redirect_error(use_awaitable, fault);
            if (in.size() == 0) in.commit(co_await stream.async_read_some(in.prepare(1000), noted));
            if (fault) break;

            http::request_parser<http::string_body> parser;
            parser.header_limit(kLongestHead);
            parser.body_limit(kLongestBody);
            hold(*connection, 0);
            co_await http::async_read_header(stream, in, parser, noted);
            if (!fault) {
                hold(*connection, parser.chunked() ? kLongestBody : parser.content_length().value_or(0));
                co_await http::async_read(stream, in, parser, noted);
            }
            if (!stream.socket().is_open()) break; // it has been ended
            http::request<http::string_body> request = parser.release();
            isLast = fault || !request.keep_alive();

            Answer answer;
            if (fault)
                answer.status = fault == http::error::body_limit ? 413 : 400;
            else if (request.count(http::field::content_encoding) || request.count(http::field::range))
                answer.status = 415; // no client of ours packs what it sends, or asks for a part
            else
                answer = co_await answerTo(plain(std::move(request)), *connection);

            http::file_body::value_type file;
            if (!answer.file.empty()) {
                file.open(answer.file.c_str(), boost::beast::file_mode::scan, fault);
                if (fault) answer = {.status = 404}; // its maker has taken it away
            }
            if (file.is_open()) {
                hold(*connection, 0, file.size());
                makeRoom();
                connection->sendsFile = true;
                co_await write(encoded<http::file_body>(answer, std::move(file), isLast), *connection);
                connection->sendsFile = false;
            } else {
                hold(*connection, answer.text.size());
                co_await write(encoded<http::string_body>(answer, std::move(answer.text), isLast), *connection);
            }
        }
    } catch (const std::exception&) { // somebody has ended it, or there is no thread left
    }
    end(connection);
}

awaitable<Connections::Answer> Connections::Server::answerTo(Request request, Connection& connection) {
    const std::size_t size = request.body.size() > kLong ? request.body.size() : 0;
    error_code woken;
    while (atWork_ == kMostAtWork || (size > 0 && inLongOnes_ + size > kMostInLongOnes)) {
        co_await change_.async_wait(asio::redirect_error(use_awaitable, woken));
        if (!connection.stream.socket().is_open()) co_return Answer();
    }
    if (std::ssize(workers_) == atWork_) workers_.emplace_back([this] { work_.run(); });
    atWork_++;
    inLongOnes_ += size;
    connection.isAtWork = true;
    hold(connection, 0);
    Answer answer{.status = 500};
    try {
        answer = co_await asio::co_spawn(work_, work(request), use_awaitable);
    } catch (const std::exception& failure) { // when what has been done can't be kept, for instance
        QuenCore::Log::Error(failure.what());
    } catch (...) { // a refusal
    }
    connection.isAtWork = false;
    inLongOnes_ -= size;
    atWork_--;
    change_.cancel();
    co_return answer;
}

// Whoever takes what he has asked for, however slow his line is, doesn't count as one who holds it for long.
template<class Body>
awaitable<void> Connections::Server::write(http::response<Body> response, Connection& connection) {
    for (http::response_serializer<Body> rest(response); !rest.is_done();) {
        const std::size_t sent = co_await http::async_write_some(connection.stream, rest, use_awaitable);
        const std::size_t taken = std::min(sent, connection.held); // neither the head nor a file is held
        connection.held -= taken;
        held_ -= taken;
        connection.since = Clock::now();
        if (rest.is_done()) break;
        nextPart_ = std::max(nextPart_, connection.since - kAtFullSpeed) + sent * kForByte;
        if (nextPart_ > connection.since) co_await asio::steady_timer(context_, nextPart_).async_wait(use_awaitable);
    }
}

// For one more. When they are too many, who has waited longest goes: what an honest player sends is there at once.
void Connections::Server::makeRoom() {
    while (connections_.size() + std::size_t(std::ranges::count(connections_, true, &Connection::sendsFile)) >= kMost)
        end(*std::ranges::min_element(
            connections_, {}, [](const ConnectionPtr& each) { return std::pair(each->isAtWork, each->since); }));
}

// Gives it time for so many bytes. When all hold too much, whoever has held much for long goes: what an honest client
// asks for is large now and then, but soon taken.
void Connections::Server::hold(Connection& connection, std::size_t size, std::size_t onDisk) {
    if (!connection.stream.socket().is_open()) return; // it has been ended, and notices that next
    held_ += size - std::exchange(connection.held, size);
    connection.since = Clock::now();
    connection.stream.expires_after(isOver_ ? kLastPatience
                                            : kPatience + std::chrono::seconds((size + onDisk) / kSlowest));
    while (held_ > kMostHeld)
        end(*std::ranges::max_element(connections_, {}, [now = Clock::now()](const ConnectionPtr& each) {
            return static_cast<double>(each->held) * std::chrono::duration<double>(now - each->since).count();
        }));
}

void Connections::Server::end(ConnectionPtr connection) {
    connection->stream.close();
    held_ -= std::exchange(connection->held, 0);
    connections_.erase(connection);
    change_.cancel();
}

Connections::Connections(int port, Handler handler) try : server_(std::make_unique<Server>(port, std::move(handler))) {
} catch (const boost::system::system_error&) {
    throw QuenCore::Error("port " + std::to_string(port) + " is taken");
}

Connections::~Connections() = default;

int Connections::port() const { return server_->port(); }

} // namespace localserver
