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

    Text _userID, _clanID, _name;
    bool _isAttacker = false;
    std::int32_t _playerIdx = 0;
    std::int64_t _pvpRating = 0, _pvpRank = 0;
    float _pvpRange = 0;
    std::int64_t _pvpVP = 0; // victory points
    std::int64_t _caMetaScore = 0, _vehicleXP = 0;
    std::int32_t _cardDeckIdx = 0;
    std::vector<UnitClassIdentifier> _cardDeck;
    Text _aiShift; // the behaviour tree that plays this side; none: the scenario's

private:
    std::string digest() const;
};

// How far a battle that is played live has come.
class MatchActiveInfo {
public:
    ObjectRef encode() const;
    void decode(const ASObject& o);

    std::int64_t _startTime = 0, _curFrame = 0;
    ArrayRef _userActions; // action frames; may be null
};

class MatchInfo {
public:
    virtual ~MatchInfo() = default;
    virtual ObjectRef encode(bool hash) const;
    virtual void decode(const ASObject& o); // without a live state the one so far stays

    Text _battleID, _preset, _scenario;
    std::int64_t _randSeed = 0;
    bool _live = false;
    MatchUserInfo _atkUserInfo, _opUserInfo;
    Text _atkID, _opID;
    std::int64_t _addTime = 0;
    std::optional<MatchActiveInfo> _activeInfo;
};

// One of the opponents that an event offers. The computer plays his cards.
class EventMatchInfo : public MatchInfo {
public:
    ObjectRef encode(bool hash) const override;
    void decode(const ASObject& o) override;
    static std::vector<std::shared_ptr<EventMatchInfo>> decodeList(const ASArray* o); // null: none

    // Energy; with the price for more victory points if the player wants them.
    ZOL::CostSet buildPVPCost(const BattleDefs& bdefs, bool payForVPMult) const;

    Text _eventID;
    std::int64_t _eventTime = 0, _battleTime = 0, _tries = 0;
    bool _completed = false;
    std::int32_t _winResult = 0, _winStars = 0;
    std::int32_t _slotIdx = -1; // the higher, the stronger
    std::int64_t _pvpRating = 0, _pvpRank = 0;
};

namespace EventMatchInfoExt {

// What a victory with so many stars pays. None where the data have no reward for the slot.
std::optional<ZOL::RewardSet> buildRewardSet(const EventMatchInfo& eventMatchInfo, const BattleDefs& bdefs,
                                             const ZOL::CommonDefs& cdefs, std::int32_t stars);

} // namespace EventMatchInfoExt

} // namespace ZOLBattle
