// With what a battle is run: players, seed and switches. The server reruns a battle from these, so the keys, the kinds
// of value and the defaults of their object form are part of the protocol.
#pragma once

#include "battle/ai/BotType.h"
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "core/Text.h"
#include "defs/UnitClassIdentifier.h"

#include <memory>
#include <string_view>
#include <vector>

namespace ZOLBattle {

// One side of a battle. A copy shares the card list.
class BattlePlayer {
public:
    using CardList = std::vector<UnitClassIdentifier>;

    BattlePlayer() = default;
    BattlePlayer(std::int32_t idx, Text userID, bool isAttacker, BotType aiType, Text aiOverride,
                 std::shared_ptr<const CardList> cardList, std::int64_t vehicleXP);

    ObjectRef encode() const;
    void decode(const ASObject& o);
    BattlePlayer clone() const { return *this; }
    static std::vector<BattlePlayer> clonePlayers(const std::vector<BattlePlayer>& players) { return players; }
    static ArrayRef encodePlayers(const std::vector<BattlePlayer>& players);
    static std::vector<BattlePlayer> decodePlayers(const ASArray& players);
    // The behaviour trees that players bring along, each once.
    static std::vector<std::string> buildAdditionalBTreesList(const std::vector<BattlePlayer>& players);

    std::int32_t _idx = 0;
    Text _userID;
    bool _isAttacker = false;
    BotType _aiType = BotType::None;
    Text _aiOverride;                          // a behaviour tree instead of the scenario's or the wave's
    std::shared_ptr<const CardList> _cardList; // may be null
    std::int64_t _vehicleXP = 0;
};

class BattleRunParams {
public:
    void reset() { *this = {}; }
    BattleRunParams clone() const { return *this; }
    ObjectRef serialize() const;
    void deserialize(const ASObject& o);
    // True too for null and unknown ids.
    bool checkIsUserAttacker(const Text& userID) const;
    // Of a player who may be missing.
    const BattlePlayer::CardList& cardsOf(std::size_t player) const;
    std::int64_t vehicleXPOf(std::size_t player) const;

    Text _battleDefID = "";
    Text _campaignID, _scenarioID;
    std::vector<BattlePlayer> _battlePlayers;
    std::int64_t _randSeed = 0;
    bool _pvpClient = false; // live against a player: the server confirms the actions
    bool _pauseOnWaveChange = true;
    bool _recordStats = false;
    Text _env;
    Text _verifyUserID;   // whose side a rerun judges
    bool _verify = false; // this run is a rerun
    bool _verifyAllFrames = false;
    bool _cu = false; // debug commands were used
    bool _dbgReplayRecord = false;
    bool _disablePathJitter = false;
    ArrayRef _opLevels;
    Fix64 _rband;
    Text _clienTOC, _clientDataZ;
};

} // namespace ZOLBattle
