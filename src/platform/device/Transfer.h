// One request on its way. All of them run on one background thread, whatever the main thread does.
#pragma once

#include "core/Bytes.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace device {

using Headers = std::vector<std::pair<std::string, std::string>>;

// Transfers of one lane wait for each other when too many are under way; the direct lane has no limit.
enum class Lane { Direct, Foreground, Background };

struct TransferResult {
    std::string error; // empty after a success
    std::int64_t size = 0;
    QuenCore::Bytes bytes;
    Headers headers; // of the last response, after redirects
};

struct TransferRequest {
    std::string url;                     // http or https
    std::string localFile;               // read instead, when set
    std::optional<QuenCore::Bytes> body; // makes it a POST
    Headers headers;
    double timeout = 60; // seconds without any progress
    Lane lane = Lane::Direct;

    std::string file;        // where the content goes; it is there, whole, before the transfer is done
    bool keepBytes = true;   // in memory
    bool unpackGzip = false; // where the content is gzip data

    // Called on the transfers' thread, never after an abort.
    std::function<void()> onResponse; // the content begins to arrive
    std::function<void(const TransferResult& result)> onDone;
};

class Transfer {
public:
    static std::shared_ptr<Transfer> start(TransferRequest request);
    explicit Transfer(TransferRequest request) : request(std::move(request)) {}

    // Takes all transfers in place of the network, where set: it hands each one's result to finish(). For tests.
    inline static std::function<void(std::shared_ptr<Transfer>)> carrier;

    // How many may be under way at the same time; 4 and 1 at first.
    static void setLaneLimits(int foreground, int background);

    // No callback runs after this call, and the transfer ends soon.
    void abort();

    double progress() const { return part.load(std::memory_order_relaxed); } // 0 to 1
    bool isDone() const { return done.load(std::memory_order_acquire); }
    const TransferResult& result() const { return outcome; } // only once it is done

    // For the thread that runs it.
    const TransferRequest request;
    bool isAborted() const { return aborted.load(std::memory_order_relaxed); }
    void tellResponse();
    void tellProgress(double now) { part.store(now, std::memory_order_relaxed); }
    void finish(TransferResult result);

private:
    TransferResult outcome; // written before `done`, read after
    std::atomic<double> part = 0;
    std::atomic<bool> done = false, aborted = false;
    std::mutex callbackLock;
    bool hasResponse = false;
};

} // namespace device
