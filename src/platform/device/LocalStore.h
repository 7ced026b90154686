// Stands in for the platform's store, where real money is paid. It is closed: it offers no products, and every purchase
// is answered as cancelled. Items for real money then disappear from the game's lists.
//
// For tests it can be open: it asks the player in a plain window, takes nothing, and remembers what was "paid" until
// the game has confirmed it, as a platform does.
#pragma once

#include "core/ASArray.h"
#include "platform/device/MainThread.h"

#include <optional>
#include <string>
#include <vector>

namespace device {

class LocalStore {
public:
    // The object of the scene that gets the answers.
    static constexpr const char* kReceiver = "InAppPurchaseManager";

    struct Product {
        std::string id, name;
        double price = 0; // US dollars

        std::string priceText() const;
    };
    struct TestShop {
        std::function<std::optional<Product>(const std::string& id)> find;
        std::function<void(const Product& product, std::function<void(bool isPaid)> answer)> ask;
        std::function<std::string()> readJournal; // what is paid and not confirmed outlives the process
        std::function<void(const std::string& journal)> writeJournal;
    };

    explicit LocalStore(MainThread mainThread, std::optional<TestShop> testShop = {})
        : mainThread(std::move(mainThread)), testShop(std::move(testShop)) {}

    void queryProductDetails(const std::vector<std::string>& ids);
    void purchaseItem(const std::string& productId);
    void processPendingPurchases(); // once for each query: two reports would be confirmed twice
    void finalizeTransaction(const std::string& transactionId);

private:
    void answer(const char* method, const QuenCore::Value& json) const;
    void onPaid(const std::string& productId);
    QuenCore::ArrayRef journal() const;

    const MainThread mainThread;
    const std::optional<TestShop> testShop;
    int question = 0; // only the last one is answered
    bool hasReported = true;
};

} // namespace device
