#include "localserver/Raids.h"

namespace localserver {

using namespace QuenCore;

std::int64_t timeOfAttempts(const Call& call, const ZOL::DayCount& count, std::int64_t times, std::int32_t allowed,
                            std::int64_t dayStart) {
    constexpr std::int64_t kDay = 86'400;
    const std::int64_t now = Date::currentTimeSecs(),
                       before = std::clamp(std::max(call.session->sent / 1000, count.dailyTime), now - kDay,
                                           now - kOnItsWay);
    ZOL::DayCount today = count, yesterday = count;
    today.startDay(now, dayStart);
    yesterday.startDay(before, dayStart);
    const bool hasBegun = today.dailyTime == count.dailyTime;
    return hasBegun || yesterday.left(allowed) < times ? now : before;
}

Value performRaids(Call& call, Training training, const RaidPayment& pay) {
    constexpr std::int64_t kMost = 999; // of one mission at once
    const Value ids = call.json("arrayCampaignID");
    const std::int64_t times = call.number("performCount");
    if (!ids.isArray() || times < 1 || times > kMost) throw BadRequest{"no such raid"};

    Player player = playerOf(call);
    ZOL::RewardSummary sum;
    ObjectRef individual = ASObject::make();
    for (const Value& id : *ids.array()) {
        const std::string missionID = id.ToString();
        const std::string rewardID = pay(player, missionID, times);
        ArrayRef rewards = ASArray::make();
        for (std::int64_t i = 0; i < times; ++i) {
            const auto reward = player.expandReward(rewardID); // each raid draws its own
            if (!reward) throw Refused{missionID + " can't be raided"};
            sum = addReward(sum, *reward);
            rewards->push(reward->serialise());
        }
        individual->put(missionID, rewards);
    }
    player.receive(sum.allRewards(),
                   training == Training::CurrentDeck ? player.currentDeck() : std::vector<std::string>());
    player.save();
    call.countDeed("raid", times * ids.array()->length());
    return ASObject::make({{"res", "ok"}, {"reward", sum.serialise()}, {"individualRewards", individual}});
}

} // namespace localserver
