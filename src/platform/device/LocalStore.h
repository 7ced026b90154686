// Stands in for the platform's store, and is closed: it offers no products, and every purchase is answered as
// cancelled. Items for real money then disappear from the game's lists.
#pragma once

#include "platform/device/MainThread.h"

#include <string>
#include <vector>

namespace device {

class LocalStore {
public:
    // The object of the scene that gets "onProductInfoReceived" and "onFailedTransaction".
    static constexpr const char* kReceiver = "InAppPurchaseManager";

    explicit LocalStore(MainThread mainThread) : mainThread(std::move(mainThread)) {}

    void queryProductDetails(const std::vector<std::string>& /*ids*/) { answer("onProductInfoReceived", "[]"); }
    void purchaseItem(const std::string& /*productId*/) { answer("onFailedTransaction", "{}"); }
    void processPendingPurchases() {}
    void finalizeTransaction(const std::string& /*transactionId*/) {}

private:
    void answer(const char* method, const char* json) { mainThread.postMessage(kReceiver, method, json); }

    const MainThread mainThread;
};

} // namespace device
