// One request that its owner polls: sounds, tools, files of the cache. It starts at once and goes on while the main
// thread is busy. "file://" reads a local file; the rest is its path as it stands.
#pragma once

#include "platform/device/Transfer.h"

namespace device {

class WebRequest {
public:
    // A POST when there is a body, else a GET.
    explicit WebRequest(std::string url, std::optional<QuenCore::Bytes> body = {}, Headers headers = {});
    ~WebRequest(); // aborts what still runs

    WebRequest(const WebRequest&) = delete;
    WebRequest& operator=(const WebRequest&) = delete;

    const std::string& url() const { return transfer->request.url; }
    double progress() const { return transfer->progress(); } // 0 to 1
    bool isDone() const { return transfer->isDone(); }

    // Empty, 0 or none until it is done.
    const std::string& error() const { return result().error; } // and after a success
    std::int64_t size() const { return result().size; }
    const QuenCore::Bytes& bytes() const { return result().bytes; }
    std::string text() const;                               // UTF-8
    const std::string* header(std::string_view name) const; // in any case

private:
    const TransferResult& result() const;

    std::shared_ptr<Transfer> transfer;
};

} // namespace device
