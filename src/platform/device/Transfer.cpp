#include "platform/device/Transfer.h"

#include "platform/device/TransferThread.h"

namespace device {

std::shared_ptr<Transfer> Transfer::start(TransferRequest request) {
    auto transfer = std::make_shared<Transfer>(std::move(request));
    if (carrier)
        carrier(transfer);
    else
        TransferThread::shared().add(transfer);
    return transfer;
}

void Transfer::setLaneLimits(int foreground, int background) {
    TransferThread::shared().setLimits(foreground, background);
}

void Transfer::abort() {
    {
        std::lock_guard guard(callbackLock); // waits for a callback that runs
        if (aborted.exchange(true)) return;
    }
    if (!isDone() && !carrier) TransferThread::shared().wake();
}

void Transfer::tellResponse() {
    if (std::exchange(hasResponse, true)) return;
    std::lock_guard guard(callbackLock);
    if (request.onResponse && !isAborted()) request.onResponse();
}

void Transfer::finish(TransferResult result) {
    if (result.error.empty()) {
        tellResponse(); // an empty answer is one too
        tellProgress(1);
    }
    outcome = std::move(result);
    done.store(true, std::memory_order_release);
    std::lock_guard guard(callbackLock);
    if (request.onDone && !isAborted()) request.onDone(outcome);
}

} // namespace device
