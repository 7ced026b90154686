#include "localserver/Turns.h"

#include <algorithm>
#include <utility>

namespace localserver {

std::size_t Turns::waiting() {
    const std::lock_guard lock(mutex_);
    return waiting_.size();
}

void Turns::begin(Turn& turn) {
    std::unique_lock lock(mutex_);
    turn.sender_ = &senders_[turn.name_];
    // Who was away counts like the one who had it last: nobody saves turns up.
    if (turn.sender_->turns++ == 0) turn.sender_->had = std::max(turn.sender_->had, least_);
    if (isTaken_) {
        turn.isNext_ = false;
        waiting_.push_back(&turn);
        turn.woken_.wait(lock, [&] { return turn.isNext_; });
    }
    isTaken_ = true;
    least_ = std::max(least_, turn.sender_->had);
    since_ = Clock::now();
}

void Turns::end(Turn& turn) {
    const std::lock_guard lock(mutex_);
    turn.sender_->had += Clock::now() - since_;
    turn.sender_->turns--;
    std::erase_if(senders_, [this](const auto& entry) {
        const Sender& sender = entry.second;
        return sender.turns == 0 && sender.had <= least_;
    });
    isTaken_ = !waiting_.empty();
    if (!isTaken_) return;
    const auto next = std::ranges::min_element(waiting_, {}, [](const Turn* each) {
        return each->sender_->had + (each->goesOn_ ? kLength : Clock::duration());
    });
    (*next)->isNext_ = true;
    (*next)->woken_.notify_one();
    waiting_.erase(next);
}

} // namespace localserver
