// The rules of a battle: each side's card energy, times and what wins.
#pragma once

#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

class CardResParams {
public:
    // Every key gets the postfix: "" for the attacker, "Op" for the opponent.
    void setFromJSONObject(const ASObject& o, std::string_view postfix);

    Fix64 resStart, resInitMax, resMax;
    Fix64 resRatePerFrame;
    std::vector<std::int64_t> resRampFrame; // from these frames on
    std::vector<Fix64> resRampRatePerFrame; // the rate is this
    bool resInfinite = false;
};

class BattleMode {
public:
    void setFromJSONObject(std::string_view id, const ASObject& o);

    std::string id;
    CardResParams atkCardResParams, opCardResParams;
    bool resBonusAtk = false, resBonusOp = false, resBonusNeutral = false;
    Fix64 prepTime; // seconds
    std::int64_t maxFrames = 0;
    bool countDown = false, timeoutVictory = false;
    std::int64_t timeoutBonusFrames = 0;
    bool winAtkHall = false, winOpHall = false;
    std::int32_t winAtkCnt = 0, winOpCnt = 0; // −1: doesn't count
    bool aiPlaceCard = false;
    Fix64 dbgAIMinCardPlaceTime, dbgAIRangeCardPlaceTime; // seconds
};

} // namespace ZOLCore
