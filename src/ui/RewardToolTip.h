// Explains a reward that the player taps: what it is, what it is for, how much of it he has. It stays until he touches
// something again. All rewards of a screen share one:
//     _rewardToolTip = std::make_unique<RewardToolTip>(*this);
//     RewardCard::factory(item, _rewardToolTip->onTap());
#pragma once

#include "ui/BaseScreen.h"
#include "ui/RewardCard.h"

namespace ZOL {

class RewardToolTip : public movie::DisplayOwner {
public:
    explicit RewardToolTip(BaseScreen& parent) : _parent(parent) {}
    ~RewardToolTip() override;
    RewardToolTip(const RewardToolTip&) = delete;

    RewardCard::ToolTip onTap(); // for cards, which may live longer

private:
    struct Content {
        std::string heading, desc;
        std::int64_t currentCount = -1; // −1: isn't counted
    };
    static Content contentOf(const RewardCard::Item& reward);
    void show(const MovieClipPtr& card, const RewardCard::Item& reward);
    void close();

    BaseScreen& _parent;
    MovieClipPtr _clip;                             // once it was shown
    std::shared_ptr<movie::EventDispatcher> _stage; // while it is open
};

} // namespace ZOL
