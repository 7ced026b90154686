#include "platform/device/LocalStore.h"

#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/NumberText.h"

namespace device {

using namespace QuenCore;

std::string LocalStore::Product::priceText() const { return "$" + NumberText::format(price, "0.00"); }

void LocalStore::answer(const char* method, const Value& json) const {
    mainThread.postMessage(kReceiver, method, Json::encode(json));
}

void LocalStore::queryProductDetails(const std::vector<std::string>& ids) {
    const ArrayRef products = ASArray::make();
    for (const std::string& id : ids)
        if (const auto product = testShop ? testShop->find(id) : std::nullopt)
            products->push(ASObject::make(
                {{"id", id}, {"price", product->price}, {"currency", "USD"}, {"price_str", product->priceText()}}));
    hasReported = false;
    answer("onProductInfoReceived", products);
}

void LocalStore::purchaseItem(const std::string& productId) {
    const auto product = testShop ? testShop->find(productId) : std::nullopt;
    if (!product) return answer("onFailedTransaction", ASObject::make());
    testShop->ask(*product, [this, productId, asked = ++question](bool isPaid) {
        if (asked != question) return;
        if (isPaid)
            onPaid(productId);
        else
            answer("onFailedTransaction", ASObject::make());
    });
}

void LocalStore::onPaid(const std::string& productId) {
    const std::string id = Util::newGuid();
    const ObjectRef purchase =
        ASObject::make({{"productId", productId},
                        {"id", id},
                        {"purchaseData", Json::encode(ASObject::make({{"productId", productId}, {"id", id}}))},
                        {"receipt", "test"}});
    const ArrayRef open = journal();
    open->push(purchase);
    testShop->writeJournal(Json::encode(open));
    answer("onTransactionComplete", purchase);
}

void LocalStore::processPendingPurchases() {
    if (!testShop || std::exchange(hasReported, true)) return;
    const ArrayRef open = journal();
    for (const Value& purchase : *open) answer("onPendingTransactionComplete", purchase);
}

void LocalStore::finalizeTransaction(const std::string& transactionId) {
    if (!testShop) return;
    const ArrayRef known = journal(), open = ASArray::make();
    for (const Value& purchase : *known)
        if (purchase.object()->get("id") != Value(transactionId)) open->push(purchase);
    testShop->writeJournal(Json::encode(open));
}

ArrayRef LocalStore::journal() const {
    try {
        const Value known = Json::decode(testShop->readJournal());
        if (known.isArray()) return known.as<ArrayRef>();
    } catch (const Error&) { // empty, or of another kind
    }
    return ASArray::make();
}

} // namespace device
