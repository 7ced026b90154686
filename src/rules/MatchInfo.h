// A battle between two players, as client and server tell each other of it: who attacks whom with which cards, on which
// map and from which seed. Both simulate the same battle from it.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Namespaces.h"
#include "core/Text.h"
#include "defs/CostSet.h"
#include "defs/RewardSet.h"
#include "defs/UnitClassIdentifier.h"

#include <memory>
#include <optional>
#include <vector>

namespace ZOL {
class CommonDefs;
}
namespace ZOLCore {
class BattleDefs;
}

namespace ZOLBattle {

// One side.
class MatchUserInfo {
public:
    // With a hash it also has the digest "v", by which the server sees that nobody has changed it.
    ObjectRef encode(bool hash) const;
    void decode(const ASObject& o);
    MatchUserInfo clone() const { return *this; }

    Text userID, clanID, name;
    bool isAttacker = false;
    std::int32_t playerIdx = 0;
    std::int64_t pvpRating = 0, pvpRank = 0;
    float pvpRange = 0;
    std::int64_t pvpVP = 0; // victory points
    std::int64_t caMetaScore = 0, vehicleXP = 0;
    std::int32_t cardDeckIdx = 0;
    std::vector<UnitClassIdentifier> cardDeck;
    Text aiShift; // the behaviour tree that plays this side; none: the scenario's

private:
    std::string digest() const;
};

// How far a battle that is played live has come.
class MatchActiveInfo {
public:
    ObjectRef encode() const;
    void decode(const ASObject& o);

    std::int64_t startTime = 0, curFrame = 0;
    ArrayRef userActions; // action frames; may be null
};

class MatchInfo {
public:
    virtual ~MatchInfo() = default;
    virtual ObjectRef encode(bool hash) const;
    virtual void decode(const ASObject& o); // without a live state the one so far stays

    Text battleID, preset, scenario;
    std::int64_t randSeed = 0;
    bool live = false;
    MatchUserInfo atkUserInfo, opUserInfo;
    Text atkID, opID;
    std::int64_t addTime = 0;
    std::optional<MatchActiveInfo> activeInfo;
};

// One of the opponents that an event offers. The computer plays his cards.
class EventMatchInfo : public MatchInfo {
public:
    ObjectRef encode(bool hash) const override;
    void decode(const ASObject& o) override;
    static std::vector<std::shared_ptr<EventMatchInfo>> decodeList(const ASArray* o); // null: none

    // Energy; with the price for more victory points if the player wants them.
    ZOL::CostSet buildPVPCost(const BattleDefs& bdefs, bool payForVPMult) const;

    Text eventID;
    std::int64_t eventTime = 0, battleTime = 0, tries = 0;
    bool completed = false;
    std::int32_t winResult = 0, winStars = 0;
    std::int32_t slotIdx = -1; // the higher, the stronger
    std::int64_t pvpRating = 0, pvpRank = 0;
};

namespace EventMatchInfoExt {

// What a victory with so many stars pays. None where the data have no reward for the slot.
std::optional<ZOL::RewardSet> buildRewardSet(const EventMatchInfo& eventMatchInfo, const BattleDefs& bdefs,
                                             const ZOL::CommonDefs& cdefs, std::int32_t stars);

} // namespace EventMatchInfoExt

} // namespace ZOLBattle
