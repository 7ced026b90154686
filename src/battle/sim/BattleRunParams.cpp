/*
 * Turns the players and switches of a battle into objects and back, and answers questions about
 * players who may not be there. serialize and deserialize handle the whole set and pass the list
 * of players on to BattlePlayer. The two directions must agree key by key. Most absent values fall
 * back to a default, but the lists of players and of cards are required.
 */
#include "battle/sim/BattleRunParams.h"

#include "core/Convert.h"
#include "defs/DataError.h"

#include <algorithm>

namespace ZOLBattle {

namespace {

// Lists that must be there: without them the record is unusable.
const ASArray& needArray(const ASObject& o, std::string_view key) {
    // A key that is absent and a value that is not a list end in the same error.
    const ASArray* list = o.get(key).array();
    if (!list) throw KeyNotFoundError("no \"" + std::string(key) + "\"");
    return *list;
}

} // namespace

BattlePlayer::BattlePlayer(std::int32_t idx, Text userID, bool isAttacker, BotType aiType, Text aiOverride,
                           std::shared_ptr<const CardList> cardList, std::int64_t vehicleXP)
    : _idx(idx), _userID(std::move(userID)), _isAttacker(isAttacker), _aiType(aiType),
      _aiOverride(std::move(aiOverride)), _cardList(std::move(cardList)), _vehicleXP(vehicleXP) {}

ObjectRef BattlePlayer::encode() const {
    // A player without a card list is written with an empty deck, since decode insists on one.
    // After a round trip the pointer is therefore set and the list empty.
    const ArrayRef deck = ASArray::make();
    if (_cardList) {
        for (const UnitClassIdentifier& card : *_cardList) deck->push(card.encodeObj());
    }
    // The side and the bot type travel as numbers. Renumbering BotType would change the meaning of
    // records already written.
    return ASObject::make({{"id", _userID},
                           {"idx", _idx},
                           {"atk", _isAttacker ? 1 : 0},
                           {"ai", static_cast<std::int32_t>(_aiType)},
                           {"aiOvr", _aiOverride},
                           {"deck", deck},
                           {"vehXP", _vehicleXP}});
}

void BattlePlayer::decode(const ASObject& o) {
    _userID = o.get("id").as<Text>();
    _idx = o.getInteger("idx", 0);
    _isAttacker = o.getInteger("atk", 0) != 0;
    _aiType = static_cast<BotType>(o.getInteger("ai", 0));
    _aiOverride = o.get("aiOvr").as<Text>();
    // Filled as a new list and then swapped in, because copies of this player may share the old
    // one and must not see it change.
    auto cards = std::make_shared<CardList>();
    for (const Value& card : needArray(o, "deck")) cards->emplace_back(needObject(card, "deck"));
    _cardList = std::move(cards);
    _vehicleXP = o.getLong("vehXP", 0);
}

ArrayRef BattlePlayer::encodePlayers(const std::vector<BattlePlayer>& players) {
    const ArrayRef list = ASArray::make();
    for (const BattlePlayer& player : players) list->push(player.encode());
    return list;
}

std::vector<BattlePlayer> BattlePlayer::decodePlayers(const ASArray& players) {
    std::vector<BattlePlayer> list;
    // The player is added empty and decoded in place. If one entry fails, the exception leaves
    // with the list and no players are returned.
    for (const Value& player : players) list.emplace_back().decode(needObject(player, "player"));
    return list;
}

std::vector<std::string> BattlePlayer::buildAdditionalBTreesList(const std::vector<BattlePlayer>& players) {
    std::vector<std::string> trees;
    for (const BattlePlayer& player : players) {
        // Keeps the order of first appearance: overrides a, null, a, b give a, b. The null test
        // has to come before the text is read.
        if (!player._aiOverride.isNull() && std::ranges::find(trees, player._aiOverride.str()) == trees.end())
            trees.push_back(player._aiOverride.str());
    }
    return trees;
}

ObjectRef BattleRunParams::serialize() const {
    // Switches go out as 1 or 0, not as booleans, because the kind of value is part of the
    // protocol.
    const auto number = [](bool flag) { return flag ? 1 : 0; };
    const ObjectRef o = ASObject::make({{"defID", _battleDefID},
                                        {"campaignID", _campaignID},
                                        {"scenarioID", _scenarioID},
                                        {"players", BattlePlayer::encodePlayers(_battlePlayers)},
                                        {"randSeed", _randSeed},
                                        {"pvpClient", number(_pvpClient)},
                                        {"pauseOnWaveChange", number(_pauseOnWaveChange)},
                                        {"recordStats", number(_recordStats)}});
    // Unlike the other texts, this key is left out when the text is null.
    if (!_env.isNull()) o->put("env", _env);
    o->put("verifyUserID", _verifyUserID);
    o->put("verify", number(_verify));
    o->put("verifyall", number(_verifyAllFrames));
    o->put("cu", number(_cu));
    o->put("dbgReplayRec", number(_dbgReplayRecord));
    o->put("noJitter", number(_disablePathJitter));
    o->put("opLevels", _opLevels);
    // The raw value keeps the fixed-point number exact. deserialize takes it back with FromRaw, so
    // both ends have to use the same scale.
    o->put("rband", _rband.RawValue());
    o->put("clienTOC", _clienTOC);
    o->put("cdz", _clientDataZ);
    return o;
}

void BattleRunParams::deserialize(const ASObject& o) {
    const auto text = [&](std::string_view key) { return o.get(key).as<Text>(); };
    const auto flag = [&](std::string_view key) { return Convert::toBool(o.get(key)); };
    _battleDefID = text("defID");
    _campaignID = text("campaignID");
    _scenarioID = text("scenarioID");
    // Throws when the list is absent or a player in it cannot be read. The three ids above have
    // been replaced by then, so after a failure this object is a mixture and should not be run.
    _battlePlayers = BattlePlayer::decodePlayers(needArray(o, "players"));
    _randSeed = o.getLong("randSeed", 0);
    _pvpClient = flag("pvpClient");
    _pauseOnWaveChange = flag("pauseOnWaveChange");
    _recordStats = flag("recordStats");
    _env = text("env");
    _verifyUserID = text("verifyUserID");
    _verify = flag("verify");
    _verifyAllFrames = flag("verifyall");
    _cu = flag("cu");
    _dbgReplayRecord = flag("dbgReplayRec");
    _disablePathJitter = flag("noJitter");
    // Anything but a list counts as no levels and gives null.
    _opLevels = o.get("opLevels").isArray() ? o.get("opLevels").as<ArrayRef>() : nullptr;
    _rband = Fix64::FromRaw(o.getLong("rband", 0));
    _clienTOC = text("clienTOC");
    _clientDataZ = text("cdz");
}

bool BattleRunParams::checkIsUserAttacker(const Text& userID) const {
    if (userID.isNull()) return true;
    // Should an id occur twice, the first player decides. The test against the end must stay in
    // front of the access to the player.
    const auto player = std::ranges::find(_battlePlayers, userID, &BattlePlayer::_userID);
    return player == _battlePlayers.end() || player->_isAttacker;
}

const BattlePlayer::CardList& BattleRunParams::cardsOf(std::size_t player) const {
    // Lives as long as the program, so the reference returned for an absent player or list stays
    // valid.
    static const BattlePlayer::CardList none;
    // The argument is the place in the list, not the player's _idx. With two players, 2 is already
    // outside and gives the empty list.
    const bool has = player < _battlePlayers.size() && _battlePlayers[player]._cardList;
    return has ? *_battlePlayers[player]._cardList : none;
}

std::int64_t BattleRunParams::vehicleXPOf(std::size_t player) const {
    // Counts places as cardsOf does, and gives 0 for a player who is not there.
    return player < _battlePlayers.size() ? _battlePlayers[player]._vehicleXP : 0;
}

} // namespace ZOLBattle
