// From a tap on something in the store to the receipt.
#include "client/Shell.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/Stage.h"
#include "player/UserManager.h"
#include "store/screens/ConfirmPurchaseScreen.h"
#include "store/screens/GachaScreen.h"
#include "store/screens/StoreScreen.h"
#include "ui/IconAnimator.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using Type = RewardSet::RewardType;

namespace {

// The chest is told by the icon's name alone: silver gives Rare, gold gives Epic, and any other
// icon Common. Renaming those icons changes which chest is opened.
GachaScreen::Chest getChest(const StoreItem& item) {
    const std::string_view icon = item.icon.view();
    if (icon.find("StoreItem_ChestSilver") != icon.npos) return GachaScreen::Chest::Rare;
    return icon.find("StoreItem_ChestGold") != icon.npos ? GachaScreen::Chest::Epic : GachaScreen::Chest::Common;
}

} // namespace

// Items sold for money go straight to the purchase; the others are confirmed in a screen of their
// own first. Both ways end in _onPurchaseSuccess().
void StoreScreen::onClick(const ItemRef& item) {
    if (getFirstNavChild()) return; // a second finger
    if (isSoldForMoney(*item)) return buyForMoney(item);
    const auto group = StoreDefs::instance()->groups[item->group.view()];
    // Stock is handed on just for groups that aren't fixed. For a fixed or unknown group it is
    // null.
    const auto stock = group && !group->isFixed ? UserManager::user->store->groups[item->group.view()] : nullptr;
    const auto question = ConfirmPurchaseScreen::factory(item, stock);
    if (!question) return;
    // The callback works on this screen, hence whileAlive. It holds its own `item`, as the
    // parameter is a reference that needn't last until the answer.
    question->onPurchaseSuccess.add(
        whileAlive(this, [this, item](const RewardSummary& reward, const std::vector<std::string>& newItems) {
            _onPurchaseSuccess(item, reward, newItems);
        }));
    addChild(question);
}

void StoreScreen::buyForMoney(const ItemRef& item) {
    Shell::pauseResetCheck = true;
    Log::Info("Purchasing Item " + item->id.str());
    const ScreenPtr busy = UIUtil::showBusyCircle();
    // Captures the circle and not the screen, so it can run even when the store has been closed in
    // the meantime. Otherwise the circle would stay and pauseResetCheck would remain set.
    const auto end = [busy] {
        busy->destroyScreen();
        Shell::pauseResetCheck = false;
    };
    const auto onBought = whileAlive(this, [=, this](const std::shared_ptr<Store::PurchaseResult>& bought) {
        _onPurchaseSuccess(item, bought->reward, bought->newItems);
    });
    // `end` hangs on always, for success and failure alike. A failure is just logged, and leaves
    // the list and the receipts as they were.
    UserManager::user->store->purchaseItem(item->group.str(), item->id.str(), analyticsLoopStr(), 1)
        ->always(end)
        ->done(onBought)
        ->fail([](const std::string& why) { Log::Info("Purchase failed " + why); });
}

void StoreScreen::_onPurchaseSuccess(const ItemRef& item, const RewardSummary& reward,
                                     const std::vector<std::string>& newItems) {
    const auto content = StoreDefs::instance()->content[item->content.view()];
    // A chest screen tells what was won when the item is a gacha, or when its content isn't final
    // yet. There are no receipts and no flying icons then.
    if (item->category == "gacha" || (content && !content->reward.isFinalRewards())) {
        if (const auto chest = GachaScreen::showRewardSummary(reward, newItems, getChest(*item))) addChild(chest);
        return;
    }
    const RewardSet all = reward.allRewards();
    const auto note = [this](const RewardSet::ContentItem& thing) {
        // True lets the walk go on: an unknown thing gets no receipt, but those after it do.
        if (thing.type == Type::UNKNOWN) return true;
        // A currency has its amount in its own field, and a card counts as one whatever its
        // `count` says.
        const std::int64_t amount = thing.type == Type::CURRENCY ? thing.currency.val
                                    : thing.type == Type::CARD   ? 1
                                                                 : thing.count;
        const std::string name = thing.type == Type::CARD ? LocaleManager::instance()->getUnitName(thing.id)
                                                          : LocaleManager::text(LocaleManager::getLocId(thing));
        _receipts.push_back(
            LocaleManager::text("purchase_receipt", {{"val", Culture::number(amount)}, {"item", name}}));
        return true;
    };
    all.walkContent(CommonDefs::instance()->rewardTables, note, false);
    // If a receipt is in sight this returns at once, and the new lines wait in the queue until
    // that one has ended.
    _showArrayPurchaseReceiptPopup();
    flyToBars(all);
}

void StoreScreen::flyToBars(const RewardSet& reward) const {
    const movie::Stage* stage = _movie->stage();
    if (!stage) return;
    const movie::Point finger = stage->pointer();
    // The pointer's y is turned over, as the animator counts from the opposite edge: with a height
    // of 1000, a y of 200 becomes 800. Just the reward's currencies are handed over.
    IconAnimator::instance()->flyToBars(reward.cur, {finger.x, float(engine::Display::height()) - finger.y});
}

// One after the other, also those of several purchases.
void StoreScreen::_showArrayPurchaseReceiptPopup() {
    // An empty queue ends the chain. Without a popup clip the lines stay in the queue.
    if (_receiptPopupActive || !_receiptPopup || _receipts.empty()) return;
    _receiptPopupActive = true;
    UIUtil::setUIText(_receiptPopup, "content/txt", _receipts.front());
    _receipts.pop_front();
    _receiptPopup->setVisible(true);
    // Frames count from 0 here, so the last of 30 is 29. Its script clears the flag before it
    // calls this method again, as the next receipt would otherwise be turned away. Each receipt
    // thus waits until the one before has played to its end.
    _receiptPopup->addFrameScript(_receiptPopup->totalFrames() - 1,
                                  movie::Listener(life(),
                                                  [this] {
                                                      _receiptPopup->setVisible(false);
                                                      _receiptPopupActive = false;
                                                      _showArrayPurchaseReceiptPopup();
                                                  }),
                                  true);
    _receiptPopup->gotoAndPlay("in");
}

} // namespace ZOL
