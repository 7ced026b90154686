#include "localserver/Turns.h"

#include <algorithm>
#include <utility>

namespace localserver {

std::size_t Turns::waiting() {
    const std::lock_guard lock(mutex_);
    return waiting_.size();
}

// Who was away counts like the one who had it last: nobody saves turns up.
void Turns::arrive(Share& share, Clock::duration least) {
    if (share.turns++ == 0) share.had = std::max(share.had, least);
}

void Turns::begin(Turn& turn) {
    std::unique_lock lock(mutex_);
    turn.sender_ = &senders_[turn.name_];
    turn.member_ = &turn.sender_->members[turn.memberName_];
    arrive(*turn.sender_, least_);
    arrive(*turn.member_, turn.sender_->least);
    if (isTaken_) {
        turn.isNext_ = false;
        waiting_.push_back(&turn);
        turn.woken_.wait(lock, [&] { return turn.isNext_; });
    }
    isTaken_ = true;
    least_ = std::max(least_, turn.sender_->had);
    turn.sender_->least = std::max(turn.sender_->least, turn.member_->had);
    since_ = now_();
}

void Turns::end(Turn& turn) {
    const std::lock_guard lock(mutex_);
    const Clock::duration worked = now_() - since_;
    // Those who wait would have had as much each, had it been shared out: or members that come anew again and again
    // would always go before one who was served a moment ago.
    Sender& sender = *turn.sender_;
    const std::int64_t present =
        std::ranges::count_if(sender.members, [](const auto& each) { return each.second.turns > 0; });
    sender.least += worked / present;
    // Honest players may be many, too: together they count as some.
    constexpr std::int64_t kMostCounted = 20;
    sender.had += worked / std::min(present, kMostCounted);
    turn.member_->had += worked;
    for (Share* share : {static_cast<Share*>(&sender), turn.member_}) share->turns--;
    const auto isForgotten = [](Clock::duration least) {
        return [least](const auto& entry) { return entry.second.turns == 0 && entry.second.had <= least; };
    };
    std::erase_if(sender.members, isForgotten(sender.least));
    std::erase_if(senders_, isForgotten(least_));
    isTaken_ = !waiting_.empty();
    if (!isTaken_) return;
    const auto next = std::ranges::min_element(waiting_, {}, [](const Turn* each) {
        const Clock::duration rest = each->goesOn_ ? kLength : Clock::duration();
        const bool isOneOfMany = each->sender_->members.size() > 1; // then it counts among them
        return std::pair(each->sender_->had + (isOneOfMany ? Clock::duration() : rest), each->member_->had + rest);
    });
    (*next)->isNext_ = true;
    (*next)->woken_.notify_one();
    waiting_.erase(next);
}

} // namespace localserver
