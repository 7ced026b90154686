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
    ObjectRef o = ASObject::make({{"userID", userID},
                                  {"clanID", clanID},
                                  {"name", name},
                                  {"atk", isAttacker ? 1 : 0},
                                  {"pIdx", playerIdx},
                                  {"pvpRating", pvpRating},
                                  {"pvpRank", pvpRank},
                                  {"pvpRange", pvpRange},
                                  {"pvpVP", pvpVP},
                                  {"caMetaScore", caMetaScore},
                                  {"vehXP", vehicleXP},
                                  {"deckIdx", cardDeckIdx},
                                  {"deck", CardDefs::encodeDeckCardIds(cardDeck)},
                                  {"aiShift", aiShift}});
    if (hash) o->put("v", digest());
    return o;
}

std::string MatchUserInfo::digest() const {
    std::string checked = userID.str() + (isAttacker ? '1' : '0');
    for (const std::int64_t number : {std::int64_t{playerIdx}, vehicleXP, std::int64_t{cardDeckIdx}})
        checked += std::to_string(number);
    checked += CardDefs::buildVerifyHashData(cardDeck);
    for (const std::int64_t number : {pvpRating, pvpRank, pvpVP, caMetaScore}) checked += std::to_string(number);
    return Util::MD5Hash(checked + aiShift.str());
}

void MatchUserInfo::decode(const ASObject& o) {
    userID = text(o, "userID");
    clanID = text(o, "clanID");
    name = text(o, "name");
    isAttacker = flag(o, "atk");
    playerIdx = o.getInteger("pIdx", 0);
    pvpRating = o.getLong("pvpRating", 0);
    pvpRank = o.getLong("pvpRank", 0);
    pvpRange = o.getFloat("pvpRange", 0);
    pvpVP = o.getLong("pvpVP", 0);
    caMetaScore = o.getLong("caMetaScore", 0);
    vehicleXP = o.getLong("vehXP", 0);
    cardDeckIdx = o.getInteger("deckIdx", 0);
    cardDeck = CardDefs::decodeDeckCardIds(o.get("deck").array());
    aiShift = text(o, "aiShift");
}

// ---- the match

ObjectRef MatchActiveInfo::encode() const {
    return ASObject::make({{"stime", startTime}, {"cframe", curFrame}, {"userActions", userActions}});
}

void MatchActiveInfo::decode(const ASObject& o) {
    startTime = o.getLong("stime", 0);
    curFrame = o.getLong("cframe", 0);
    userActions = o.get("userActions").isArray() ? o.get("userActions").as<ArrayRef>() : nullptr;
}

ObjectRef MatchInfo::encode(bool hash) const {
    ObjectRef o = ASObject::make({{"bID", battleID},
                                  {"preset", preset},
                                  {"scenario", scenario},
                                  {"rnd", randSeed},
                                  {"live", live ? 1 : 0},
                                  {"atkInfo", atkUserInfo.encode(hash)},
                                  {"opInfo", opUserInfo.encode(hash)},
                                  {"atkID", atkID},
                                  {"opID", opID},
                                  {"atime", addTime}});
    if (activeInfo) o->put("active", activeInfo->encode());
    return o;
}

void MatchInfo::decode(const ASObject& o) {
    battleID = text(o, "bID");
    preset = text(o, "preset");
    scenario = text(o, "scenario");
    randSeed = o.getLong("rnd", 0);
    live = flag(o, "live");
    atkUserInfo = side(o.get("atkInfo"));
    opUserInfo = side(o.get("opInfo"));
    atkID = text(o, o.hasOwnProperty("atkID") ? "atkID" : "user");
    opID = text(o, "opID");
    addTime = o.getLong("atime", 0);
    if (o.get("active").isObject()) activeInfo.emplace().decode(*o.get("active").object());
}

// ---- of an event

ObjectRef EventMatchInfo::encode(bool hash) const {
    ObjectRef o = MatchInfo::encode(hash);
    for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{{"eID", eventID},
                                                                                         {"etime", eventTime},
                                                                                         {"btime", battleTime},
                                                                                         {"tries", tries},
                                                                                         {"c", completed ? 1 : 0},
                                                                                         {"win", winResult},
                                                                                         {"stars", winStars},
                                                                                         {"slotIdx", slotIdx},
                                                                                         {"pvpRating", pvpRating},
                                                                                         {"pvpRank", pvpRank}})
        o->put(key, value);
    return o;
}

void EventMatchInfo::decode(const ASObject& o) {
    MatchInfo::decode(o);
    eventID = text(o, "eID");
    eventTime = o.getLong("etime", 0);
    battleTime = o.getLong("btime", 0);
    tries = o.getLong("tries", 0);
    completed = flag(o, "c");
    winResult = o.getInteger("win", 0);
    winStars = o.getInteger("stars", 0);
    slotIdx = o.getInteger("slotIdx", -1);
    pvpRating = o.getLong("pvpRating", 0);
    pvpRank = o.getLong("pvpRank", 0);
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
                     nearest(bdefs.pvpSlotCostCaPEnergy, slotIdx) + (payForVPMult ? bdefs.pvpVPMultCost : 0));
    return ZOL::CostSet::createFromCurrency(cost);
}

std::optional<ZOL::RewardSet> EventMatchInfoExt::buildRewardSet(const EventMatchInfo& eventMatchInfo,
                                                                const BattleDefs& bdefs, const ZOL::CommonDefs& cdefs,
                                                                std::int32_t stars) {
    const std::int32_t slot = std::clamp(eventMatchInfo.slotIdx + 1, 1, std::max(1, bdefs.pvpMatchRewardSlots));
    const auto defined = cdefs.rewardDefs[bdefs.pvpSlotMatchRewardBase.str() + std::to_string(slot)];
    if (!defined) return std::nullopt;
    ZOL::RewardSet reward = *defined;
    reward.caVP =
        static_cast<std::int64_t>(std::ceil(nearest(bdefs.pvpStarVPMult, stars) * static_cast<float>(defined->caVP)));
    return reward;
}

} // namespace ZOLBattle
