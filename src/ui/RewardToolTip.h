// Explains a reward that the player taps: what it is, what it is for, how much of it he has, or still needs. It stays
// until he touches something again. All rewards of a screen share one:
//     _rewardToolTip = std::make_unique<RewardToolTip>(*this);
//     RewardCard::factory(item, _rewardToolTip->onTap());
//
// What is bought by a tap explains itself while a finger rests on it: see hold.
#pragma once

#include "ui/BaseScreen.h"
#include "ui/RewardCard.h"

#include <optional>

namespace ZOL {

class StoreItem;

class RewardToolTip : public movie::DisplayOwner {
public:
    explicit RewardToolTip(BaseScreen& parent) : _parent(parent) {}
    ~RewardToolTip() override;
    RewardToolTip(const RewardToolTip&) = delete;

    RewardCard::ToolTip onTap();                              // for cards, which may live longer
    bool hasJustClosed() const { return _closed != nullptr; } // by the latest press, whose tap then did its work

    // ---- for offers
    void hold(const MovieClipPtr& target, const StoreItem& item); // a finger has come down on it
    bool wasHeld(const MovieClipPtr& target) const { return target && target == _lastTarget; } // this tap buys nothing
    void update(float dt);
    void lateUpdate();

private:
    enum class Layout { Item, FullCard, Upgrade };
    struct RewardToolTipContent {
        std::string heading, desc;
        Layout layout = Layout::FullCard;
        std::int64_t currentCount = 0, targetCount = 0;
        std::string icon = {};
    };
    static RewardToolTipContent GetRewardToolTipContent(const RewardCard::Item& reward);
    static RewardToolTipContent fillContentOfItemReward(const ItemDef& item);
    static RewardToolTipContent GetRewardToolTipContent(const StoreItem& item);
    void show(const MovieClipPtr& card, const RewardToolTipContent& content);
    void setContent(const MovieClipPtr& bubble, const RewardToolTipContent& content) const;
    void close();
    void onPress();

    void trackMouseMoveForHold(movie::Event& event);
    void endHold();

    BaseScreen& _parent;
    MovieClipPtr _toolTip;                          // once it was shown
    std::shared_ptr<movie::EventDispatcher> _stage; // from then on
    MovieClipPtr _explained;                        // while it is open
    MovieClipPtr _closed;                           // by the latest press, whose tap doesn't open it again

    struct Hold {
        MovieClipPtr target;
        RewardToolTipContent content;
        float time = 0; // s that the finger rests
        std::optional<float> startY;
        std::shared_ptr<movie::EventDispatcher> stage;
    };
    Hold _hold;
    MovieClipPtr _lastTarget; // was explained by this press; known until the frame after its end
};

} // namespace ZOL
