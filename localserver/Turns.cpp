#include "localserver/Turns.h"

#include <algorithm>
#include <utility>

namespace localserver {

Turns::Clock::duration Turns::heldBy(const std::string& sender) const {
    const auto found = held_.find(sender);
    return found == held_.end() ? least_ : std::max(least_, found->second);
}

std::size_t Turns::waiting() {
    const std::lock_guard lock(mutex_);
    return waiting_.size();
}

void Turns::begin(Turn& turn) {
    std::unique_lock lock(mutex_);
    if (isTaken_) {
        turn.since_ = Clock::now();
        turn.isNext_ = false;
        waiting_.push_back(&turn);
        turn.woken_.wait(lock, [&] { return turn.isNext_; });
    }
    isTaken_ = true;
    least_ = heldBy(turn.sender_);
    turn.since_ = Clock::now();
}

void Turns::end(Turn& turn) {
    constexpr std::chrono::seconds kPatience{3};    // then even the rest of something long is as good as new
    constexpr std::chrono::milliseconds kBehind{5}; // before, it counts as if its sender had had half a turn more
    const std::lock_guard lock(mutex_);
    const Clock::time_point now = Clock::now();
    held_[turn.sender_] = heldBy(turn.sender_) + (now - turn.since_);
    std::erase_if(held_, [this](const auto& entry) { return entry.second <= least_; });
    isTaken_ = !waiting_.empty();
    if (!isTaken_) return;
    const auto next = std::ranges::min_element(waiting_, {}, [&](const Turn* each) {
        const bool isRest = each->goesOn_ && now - each->since_ < kPatience;
        return heldBy(each->sender_) + (isRest ? kBehind : Clock::duration());
    });
    (*next)->isNext_ = true;
    (*next)->woken_.notify_one();
    waiting_.erase(next);
}

} // namespace localserver
