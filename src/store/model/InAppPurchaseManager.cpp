/*
 * Passes purchases between the game's store items and the platform's store. A purchase sets
 * _pendingItem and _onPurchaseResult; the answer comes back later as a named JSON message through
 * onMessage, which turns it into a state and calls the waiting callback. Pending transactions go
 * to _onPendingPurchaseResult instead, and are asked for once product information has arrived.
 * finalizePurchase then closes a transaction by its id.
 */
#include "store/model/InAppPurchaseManager.h"

#include "client/Devices.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "platform/device/LocalStore.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/SceneObject.h"

#include <cstdlib>

namespace ZOL {

namespace {

device::LocalStore::TestShop testShop() {
    constexpr const char* kJournal = "testShopPurchases";
    return {.find = [](const std::string& id) -> std::optional<device::LocalStore::Product> {
                const StoreDefs::ItemRef item = InAppPurchaseManager::findGemPackFromProductID(id);
                if (!item || !item->iap->price) return std::nullopt;
                return device::LocalStore::Product{id, item->locID.str(), item->iap->price->getDouble("USD", 0)};
            },
            .ask =
                [](const device::LocalStore::Product& product,
                   std::function<void(bool)> answer) { // a joint takes no defaults
                    InAppPurchaseManager::askForTestPayment(product.name, product.priceText(), answer);
                },
            .readJournal = [] { return engine::Preferences::getText(kJournal); },
            .writeJournal =
                [](const std::string& journal) {
                    // The journal is saved right after it is set, so that test purchases outlast a
                    // restart.
                    engine::Preferences::set(kJournal, journal);
                    engine::Preferences::save();
                }};
}

device::LocalStore& platformStore() {
    // The store is a function-local static: the environment variable is looked at on first use,
    // and setting it later changes nothing.
    static device::LocalStore store = std::getenv(InAppPurchaseManager::kTestShop)
                                          ? device::LocalStore(ClientCore::mainThread(), testShop())
                                          : device::LocalStore(ClientCore::mainThread());
    return store;
}

} // namespace

void InAppPurchaseManager::init() {
    static bool hasObject = false;
    // The receiver object is created once and kept through loads, but each init drops the pending
    // item and both callbacks, so they have to be registered again afterwards.
    if (!std::exchange(hasObject, true)) {
        engine::SceneObject* object = engine::SceneObject::create(device::LocalStore::kReceiver);
        object->keepThroughLoads();
        object->add<InAppPurchaseManager>();
    }
    _pendingItem = nullptr;
    _onPurchaseResult = _onPendingPurchaseResult = {};
}

void InAppPurchaseManager::getProductInformation() {
    std::vector<std::string> ids;
    for (const auto& [id, item] : StoreDefs::instance()->items)
        if (item->iap) ids.push_back(item->iap->google.str());
    platformStore().queryProductDetails(ids);
}

void InAppPurchaseManager::processPendingPurchases() { platformStore().processPendingPurchases(); }

bool InAppPurchaseManager::purchaseIAPPack(const StoreDefs::ItemRef& storeItem, OnResult onResult) {
    if (!storeItem->iap || storeItem->iap->google.empty()) return false;
    // Item and callback are in place before the platform is asked, so the answer finds them. A new
    // purchase replaces the callback of one still running.
    _pendingItem = storeItem;
    _onPurchaseResult = std::move(onResult);
    platformStore().purchaseItem(storeItem->iap->google.str());
    return true;
}

void InAppPurchaseManager::finalizePurchase(const std::string& transactionID) {
    platformStore().finalizeTransaction(transactionID);
}

void InAppPurchaseManager::notifyPurchaseResponse(Transaction_State state, const ObjectRef& result) {
    // The purchase callback works once: it is taken out before it runs, so it may start another
    // purchase itself. The pending one is copied and stays for later messages; it also gets
    // answers that no purchase callback waits for.
    const OnResult callback = _onPurchaseResult ? std::exchange(_onPurchaseResult, {}) : _onPendingPurchaseResult;
    if (callback) callback(state, result, _pendingItem);
}

StoreDefs::ItemRef InAppPurchaseManager::findGemPackFromProductID(std::string_view id) {
    for (const auto& [itemID, item] : StoreDefs::instance()->items)
        if (item->iap && item->iap->google == id) return item;
    return nullptr;
}

// ---- answers

bool InAppPurchaseManager::onMessage(std::string_view method, const std::string& text) {
    Log::Info("InAppPurchaseManager: " + std::string(method));
    const Value message = Json::decode(text);
    const ObjectRef result = message.isObject() ? message.as<ObjectRef>() : ASObject::make();
    if (method == "onProductInfoReceived") {
        onProductInfoReceived(message);
    } else if (method == "onTransactionComplete") {
        // The product in the answer decides the item, not what was asked for last; the item is
        // null when none has that id.
        _pendingItem = findGemPackFromProductID(result->get("productId").ToString());
        notifyPurchaseResponse(Transaction_State::Complete, result);
    } else if (method == "onPendingTransactionComplete") {
        onPendingTransactionComplete(result);
    } else if (method == "onFailedTransaction") {
        notifyPurchaseResponse(Transaction_State::Cancelled, result);
    } else if (method == "onRestoreTransaction") {
        notifyPurchaseResponse(Transaction_State::Restored, result);
    } else {
        return false;
    }
    return true;
}

void InAppPurchaseManager::onProductInfoReceived(const Value& products) {
    if (products.isArray())
        for (const Value& product : *products.array())
            if (product.isObject())
                if (const auto item = findGemPackFromProductID(product.object()->get("id").ToString()))
                    item->iap->storeInfo = product.as<ObjectRef>();
    // This comes after storeInfo is filled in, and also runs when the message holds no product
    // list.
    processPendingPurchases();
}

void InAppPurchaseManager::onPendingTransactionComplete(const ObjectRef& result) {
    // Without a listener the transaction isn't finalized here, so it isn't closed before somebody
    // could hand the goods out.
    if (!_onPendingPurchaseResult) return;
    // purchaseData is JSON text inside the JSON message, so it is decoded a second time.
    const Value purchase = Json::decode(result->get("purchaseData").ToString());
    const auto item = purchase.isObject() ? findGemPackFromProductID(purchase.object()->get("productId").ToString())
                                          : StoreDefs::ItemRef();
    if (item)
        _onPendingPurchaseResult(Transaction_State::Complete, result, item);
    else
        finalizePurchase(result->get("id").ToString());
}

} // namespace ZOL
