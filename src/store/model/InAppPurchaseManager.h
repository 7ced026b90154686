// The platform's own shop: what it says of the products, and payments with real money. It answers with messages to the
// object of the scene that carries this. One purchase at a time.
#pragma once

#include "core/Joint.h"
#include "defs/StoreDefs.h"
#include "platform/engine/Component.h"

#include <functional>
#include <string>

namespace ZOL {

using namespace QuenCore;

class InAppPurchaseManager : public engine::Component {
public:
    enum class Transaction_State { Complete = 0, Failed = 1, Cancelled = 2, Disabled = 3, Restored = 4 };
    using OnResult = std::function<void(Transaction_State, const ObjectRef& result, const StoreDefs::ItemRef& item)>;

    // Nobody takes money here: the shop is closed, unless this variable opens one for tests, for the server too.
    static constexpr const char* kTestShop = "ZOL_TEST_SHOP";
    inline static Joint<void(const std::string& product, const std::string& price,
                             const std::function<void(bool isPaid)>& answer)>
        askForTestPayment{"InAppPurchaseManager.askForTestPayment"};

    // At each start of the game: whoever waited before it is gone.
    static void init();
    static void getProductInformation();
    static void setOnPendingPurchaseResult(OnResult callback) { _onPendingPurchaseResult = std::move(callback); }
    static void processPendingPurchases();
    // False when it isn't for sale there: then nobody answers.
    static bool purchaseIAPPack(const StoreDefs::ItemRef& storeItem, OnResult onResult);
    static void finalizePurchase(const std::string& transactionID);
    static void notifyPurchaseResponse(Transaction_State state, const ObjectRef& result);
    static StoreDefs::ItemRef findGemPackFromProductID(std::string_view id); // null: none

    bool onMessage(std::string_view method, const std::string& text) override;

private:
    static void onProductInfoReceived(const Value& products);
    static void onPendingTransactionComplete(const ObjectRef& result);

    inline static StoreDefs::ItemRef _pendingItem;
    inline static OnResult _onPurchaseResult, _onPendingPurchaseResult;
};

} // namespace ZOL
