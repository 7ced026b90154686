#include "rules/MatchInfo.h"

#include "core/Digest.h"
#include "core/Json.h"
#include "defs/BattleDefs.h"
#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"

#include <algorithm>
#include <cmath>

namespace ZOLBattle {

namespace {

Text text(const ASObject& o, std::string_view key) { return o.get(key).isText() ? Text(o.get(key).text()) : Text(); }

bool flag(const ASObject& o, std::string_view key) { return o.getInteger(key, 0) != 0; }

// The server stores a side as text and may send it so.
MatchUserInfo side(const Value& sent) {
    MatchUserInfo user;
    const Value object = sent.isText() ? Json::decode(sent.text()) : sent;
    if (object.isObject()) user.decode(*object.object());
    return user;
}

// The entry at the index, or the nearest one.
template<class T>
T nearest(const std::vector<T>& list, std::int32_t index) {
    if (list.empty()) return {};
    return list[static_cast<std::size_t>(std::clamp(index, 0, static_cast<std::int32_t>(list.size()) - 1))];
}

} // namespace

// ---- one side

ObjectRef MatchUserInfo::encode(bool hash) const {
    ObjectRef o = ASObject::make({{"userID", _userID},
                                  {"clanID", _clanID},
                                  {"name", _name},
                                  {"atk", _isAttacker ? 1 : 0},
                                  {"pIdx", _playerIdx},
                                  {"pvpRating", _pvpRating},
                                  {"pvpRank", _pvpRank},
                                  {"pvpRange", _pvpRange},
                                  {"pvpVP", _pvpVP},
                                  {"caMetaScore", _caMetaScore},
                                  {"vehXP", _vehicleXP},
                                  {"deckIdx", _cardDeckIdx},
                                  {"deck", CardDefs::encodeDeckCardIds(_cardDeck)},
                                  {"aiShift", _aiShift}});
    if (hash) o->put("v", digest());
    return o;
}

std::string MatchUserInfo::digest() const {
    std::string checked = _userID.str() + (_isAttacker ? '1' : '0');
    for (const std::int64_t number : {std::int64_t{_playerIdx}, _vehicleXP, std::int64_t{_cardDeckIdx}})
        checked += std::to_string(number);
    checked += CardDefs::buildVerifyHashData(_cardDeck);
    for (const std::int64_t number : {_pvpRating, _pvpRank, _pvpVP, _caMetaScore}) checked += std::to_string(number);
    return Util::MD5Hash(checked + _aiShift.str());
}

void MatchUserInfo::decode(const ASObject& o) {
    _userID = text(o, "userID");
    _clanID = text(o, "clanID");
    _name = text(o, "name");
    _isAttacker = flag(o, "atk");
    _playerIdx = o.getInteger("pIdx", 0);
    _pvpRating = o.getLong("pvpRating", 0);
    _pvpRank = o.getLong("pvpRank", 0);
    _pvpRange = o.getFloat("pvpRange", 0);
    _pvpVP = o.getLong("pvpVP", 0);
    _caMetaScore = o.getLong("caMetaScore", 0);
    _vehicleXP = o.getLong("vehXP", 0);
    _cardDeckIdx = o.getInteger("deckIdx", 0);
    _cardDeck = CardDefs::decodeDeckCardIds(o.get("deck").array());
    _aiShift = text(o, "aiShift");
}

// ---- the match

ObjectRef MatchActiveInfo::encode() const {
    return ASObject::make({{"stime", _startTime}, {"cframe", _curFrame}, {"userActions", _userActions}});
}

void MatchActiveInfo::decode(const ASObject& o) {
    _startTime = o.getLong("stime", 0);
    _curFrame = o.getLong("cframe", 0);
    _userActions = o.get("userActions").isArray() ? o.get("userActions").as<ArrayRef>() : nullptr;
}

ObjectRef MatchInfo::encode(bool hash) const {
    ObjectRef o = ASObject::make({{"bID", _battleID},
                                  {"preset", _preset},
                                  {"scenario", _scenario},
                                  {"rnd", _randSeed},
                                  {"live", _live ? 1 : 0},
                                  {"atkInfo", _atkUserInfo.encode(hash)},
                                  {"opInfo", _opUserInfo.encode(hash)},
                                  {"atkID", _atkID},
                                  {"opID", _opID},
                                  {"atime", _addTime}});
    if (_activeInfo) o->put("active", _activeInfo->encode());
    return o;
}

void MatchInfo::decode(const ASObject& o) {
    _battleID = text(o, "bID");
    _preset = text(o, "preset");
    _scenario = text(o, "scenario");
    _randSeed = o.getLong("rnd", 0);
    _live = flag(o, "live");
    _atkUserInfo = side(o.get("atkInfo"));
    _opUserInfo = side(o.get("opInfo"));
    _atkID = text(o, o.hasOwnProperty("atkID") ? "atkID" : "user");
    _opID = text(o, "opID");
    _addTime = o.getLong("atime", 0);
    if (o.get("active").isObject()) _activeInfo.emplace().decode(*o.get("active").object());
}

// ---- of an event

ObjectRef EventMatchInfo::encode(bool hash) const {
    ObjectRef o = MatchInfo::encode(hash);
    for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{{"eID", _eventID},
                                                                                         {"etime", _eventTime},
                                                                                         {"btime", _battleTime},
                                                                                         {"tries", _tries},
                                                                                         {"c", _completed ? 1 : 0},
                                                                                         {"win", _winResult},
                                                                                         {"stars", _winStars},
                                                                                         {"slotIdx", _slotIdx},
                                                                                         {"pvpRating", _pvpRating},
                                                                                         {"pvpRank", _pvpRank}})
        o->put(key, value);
    return o;
}

void EventMatchInfo::decode(const ASObject& o) {
    MatchInfo::decode(o);
    _eventID = text(o, "eID");
    _eventTime = o.getLong("etime", 0);
    _battleTime = o.getLong("btime", 0);
    _tries = o.getLong("tries", 0);
    _completed = flag(o, "c");
    _winResult = o.getInteger("win", 0);
    _winStars = o.getInteger("stars", 0);
    _slotIdx = o.getInteger("slotIdx", -1);
    _pvpRating = o.getLong("pvpRating", 0);
    _pvpRank = o.getLong("pvpRank", 0);
}

std::vector<std::shared_ptr<EventMatchInfo>> EventMatchInfo::decodeList(const ASArray* o) {
    std::vector<std::shared_ptr<EventMatchInfo>> matches;
    if (!o) return matches;
    for (const Value& match : *o) {
        matches.push_back(std::make_shared<EventMatchInfo>());
        if (match.isObject()) matches.back()->decode(*match.object());
    }
    return matches;
}

ZOL::CostSet EventMatchInfo::buildPVPCost(const BattleDefs& bdefs, bool payForVPMult) const {
    CurrencySet cost;
    cost.setCurrency(CurrencySet::CurrencyType::caPEnergy,
                     nearest(bdefs.pvpSlotCostCaPEnergy, _slotIdx) + (payForVPMult ? bdefs.pvpVPMultCost : 0));
    return ZOL::CostSet::createFromCurrency(cost);
}

std::optional<ZOL::RewardSet> EventMatchInfoExt::buildRewardSet(const EventMatchInfo& eventMatchInfo,
                                                                const BattleDefs& bdefs, const ZOL::CommonDefs& cdefs,
                                                                std::int32_t stars) {
    const std::int32_t slot = std::clamp(eventMatchInfo._slotIdx + 1, 1, std::max(1, bdefs.pvpMatchRewardSlots));
    const auto defined = cdefs.rewardDefs[bdefs.pvpSlotMatchRewardBase.str() + std::to_string(slot)];
    if (!defined) return std::nullopt;
    ZOL::RewardSet reward = *defined;
    reward.caVP =
        static_cast<std::int64_t>(std::ceil(nearest(bdefs.pvpStarVPMult, stars) * static_cast<float>(defined->caVP)));
    return reward;
}

} // namespace ZOLBattle
