/*
 * Turns the decoded rules of a battle into values counted in frames. Both sides' energy settings
 * come from the same object, told apart by the postfix on their keys, and the battle's own times
 * and victory flags follow. Limits and ramp times both become frame counts, but they round in
 * opposite directions.
 */
#include "defs/BattleMode.h"

#include "defs/BattleTiming.h"
#include "defs/Reader.h"

namespace ZOLCore {

namespace {

// Limits are rounded up, unlike delays: 180 s are 10800 frames.
std::int64_t limitInFrames(Fix64 seconds) {
    return static_cast<std::int64_t>(Fix64::Ceiling(seconds / BattleTiming::kFrameTime));
}

} // namespace

void CardResParams::setFromJSONObject(const ASObject& o, std::string_view postfix) {
    const Reader read(o, postfix);
    resStart = read.wholeFixed("resStart");
    resInitMax = read.wholeFixed("resInitMax");
    resMax = read.wholeFixed("resMax");
    // The data give a rate per second: 0.6 becomes about 0.01 a frame.
    resRatePerFrame = read.fixed("resRate") * BattleTiming::kFrameTime;
    resInfinite = read.flag("infRes");

    // Unless both lists are there, the ramp stays empty. Entries pair up by index, and the times
    // decide how many are read.
    if (!read.get("resRampTime").isArray() || !read.get("resRampRate").isArray()) return;
    const ArrayRef times = read.list("resRampTime"), rates = read.list("resRampRate");
    for (std::int32_t i = 0; i < times->length(); ++i) {
        // The cast drops the fraction, so a ramp time of 10 s becomes frame 599.
        resRampFrame.push_back(static_cast<std::int64_t>(toFixed(times->get(i)) * BattleTiming::kRFrameTime));
        resRampRatePerFrame.push_back(toFixed(rates->get(i)) * BattleTiming::kFrameTime);
    }
}

void BattleMode::setFromJSONObject(std::string_view modeId, const ASObject& o) {
    const Reader read(o);
    id = modeId;
    atkCardResParams.setFromJSONObject(o, "");
    opCardResParams.setFromJSONObject(o, "Op");
    resBonusAtk = read.flag("resBonusAtk");
    resBonusOp = read.flag("resBonusOp");
    resBonusNeutral = read.flag("resBonusNeutral");
    prepTime = read.fixed("prepTime");
    maxFrames = limitInFrames(read.fixed("battleTime"));
    countDown = read.flag("countDown");
    timeoutVictory = read.flag("timeoutVictory");
    timeoutBonusFrames = limitInFrames(read.fixed("timeoutBonus"));
    winAtkHall = read.flag("winAtkHall");
    winOpHall = read.flag("winOpHall");
    winAtkCnt = winAtkHall ? 0 : -1;
    winOpCnt = winOpHall ? 0 : -1;
    aiPlaceCard = read.flag("aiPlaceCard");
    dbgAIMinCardPlaceTime = read.fixed("dbgAIMinCardPlaceTime");
    // Stored as a span above the minimum: 2 and 5 give 3.
    dbgAIRangeCardPlaceTime = read.fixed("dbgAIMaxCardPlaceTime") - dbgAIMinCardPlaceTime;
}

} // namespace ZOLCore
