#include "platform/device/TransferThread.h"

#include "platform/device/Exchange.h"

#include <algorithm>
#include <csignal>
#include <pthread.h>

namespace device {
namespace {

struct CurlLibrary {
    CurlLibrary() { curl_global_init(CURL_GLOBAL_DEFAULT); }
    ~CurlLibrary() { curl_global_cleanup(); }
};

CURLM* openMulti() {
    CURLM* const multi = curl_multi_init();
#if LIBCURL_VERSION_NUM >= 0x081400 // from 8.20 on, names are looked up by threads of its own: see Exchange
    curl_multi_setopt(multi, CURLMOPT_QUICK_EXIT, 1L);
#endif
    return multi;
}

void serveFile(Transfer& transfer) {
    const TransferRequest& request = transfer.request;
    TransferResult result;
    try {
        ContentSink content(request.file, request.keepBytes, request.unpackGzip);
        engine::Files::read(request.localFile, [&](QuenCore::ByteView piece) { content.write(piece); });
        content.finish();
        result.size = content.size();
        result.bytes = content.takeBytes();
    } catch (const std::exception& error) {
        result = {error.what()};
    }
    transfer.finish(std::move(result));
}

} // namespace

TransferThread& TransferThread::shared() {
    static CurlLibrary library;
    static TransferThread thread;
    return thread;
}

void TransferThread::CloseMulti::operator()(void* opened) const { curl_multi_cleanup(opened); }

TransferThread::TransferThread()
    : multi(openMulti()), worker("transfers", [this](const std::stop_token& stop) { run(stop); }) {}

TransferThread::~TransferThread() = default;

void TransferThread::wake() { curl_multi_wakeup(multi.get()); }

void TransferThread::add(std::shared_ptr<Transfer> transfer) {
    {
        std::lock_guard guard(lock);
        lanes[size_t(transfer->request.lane)].transfers.push_back(std::move(transfer));
    }
    wake();
}

void TransferThread::setLimits(int foreground, int background) {
    {
        std::lock_guard guard(lock);
        lanes[size_t(Lane::Foreground)].limit = foreground;
        lanes[size_t(Lane::Background)].limit = background;
    }
    wake();
}

void TransferThread::run(const std::stop_token& stop) {
    // A server that hangs up while we send must not end the process.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    const std::stop_callback waking(stop, [this] { wake(); });
    while (!stop.stop_requested()) {
        int running = 0;
        curl_multi_perform(multi.get(), &running);
        takeFinished();
        dropStale();
        startWaiting();
        // `wake` and whatever arrives end the wait; the time bounds how late a silent server is noticed.
        curl_multi_poll(multi.get(), nullptr, 0, exchanges.empty() ? 10'000 : 100, nullptr);
    }
    endAll();
}

// The process ends: nobody is told any more, and who still holds a transfer finds it done.
void TransferThread::endAll() {
    for (const auto& exchange : exchanges) exchange->transfer().abort();
    dropStale();
    std::lock_guard guard(lock);
    for (const Waiting& lane : lanes) {
        for (const auto& transfer : lane.transfers) {
            transfer->abort();
            transfer->finish({"aborted"});
        }
    }
}

void TransferThread::takeFinished() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi.get(), &left)) {
        const CURLcode code = message->data.result; // gone with the handle
        release(message->easy_handle)->finish(code);
    }
}

void TransferThread::dropStale() {
    for (size_t i = exchanges.size(); i-- > 0;) {
        if (exchanges[i]->transfer().isAborted()) {
            release(exchanges[i]->handle())->fail("aborted");
        } else if (exchanges[i]->isSilentTooLong()) {
            release(exchanges[i]->handle())->fail("timed out");
            lastSilence = std::chrono::steady_clock::now();
        }
    }
}

std::unique_ptr<Exchange> TransferThread::release(void* easy) {
    curl_multi_remove_handle(multi.get(), easy);
    const auto found = std::find_if(exchanges.begin(), exchanges.end(), [=](auto& e) { return e->handle() == easy; });
    std::unique_ptr<Exchange> exchange = std::move(*found);
    exchanges.erase(found);
    return exchange;
}

void TransferThread::startWaiting() {
    // A lane whose transfers end at once has room again.
    for (auto next = takeWaiting(); !next.empty(); next = takeWaiting()) {
        for (const auto& transfer : next) start(transfer);
    }
}

std::vector<std::shared_ptr<Transfer>> TransferThread::takeWaiting() {
    std::array<int, 3> underWay{};
    for (const auto& exchange : exchanges) underWay[size_t(exchange->transfer().request.lane)]++;

    std::vector<std::shared_ptr<Transfer>> next;
    std::lock_guard guard(lock);
    for (size_t i = 0; i < lanes.size(); i++) {
        auto& waiting = lanes[i].transfers;
        std::erase_if(waiting, [](auto& transfer) { return transfer->isAborted(); });
        for (; underWay[i] < lanes[i].limit && !waiting.empty(); underWay[i]++) {
            next.push_back(std::move(waiting.front()));
            waiting.pop_front();
        }
    }
    return next;
}

void TransferThread::start(const std::shared_ptr<Transfer>& transfer) {
    if (!transfer->request.localFile.empty()) return serveFile(*transfer);
    try {
        exchanges.push_back(std::make_unique<Exchange>(transfer));
        CURL* const easy = exchanges.back()->handle();
        // When the device changes its network, its connections don't end: they only fall silent. So after one has, none
        // that was idle meanwhile is used again.
        constexpr long kLongestIdle = 118; // s; libcurl's own
        const auto since = std::chrono::steady_clock::now() - lastSilence;
        curl_easy_setopt(easy, CURLOPT_MAXAGE_CONN, // 0 is no limit to newer ones
                         std::clamp(long(std::chrono::floor<std::chrono::seconds>(since).count()), 1L, kLongestIdle));
        curl_multi_add_handle(multi.get(), easy);
    } catch (const std::exception& error) {
        transfer->finish({error.what()});
    }
}

} // namespace device
